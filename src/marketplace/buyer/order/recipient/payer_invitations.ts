/*
 * Works out what a recipient who pays can be asked right now, as a list of invitations with a
 * title, a purpose and the ids to send along. Consents to goods, quotes, a plan and market
 * shoppers come first, then payments that are still due. Everything is derived from the facts
 * passed in, and nothing is kept between calls.
 */
import { venueName } from '../../../discovery/places/commerce_search';
import { languageFromT, type Translate } from '../../../ui_kit/copy/language_from_t';
import { orderBucket } from '../../../ui_kit/format/order_presentation';
import { amount } from '../../../ui_kit/format/reads';
import { awaitsPayer } from '../../payment/attempt_rules';
import type { RecipientProjection, RecipientRoles } from '../../recipient/recipient_records';
import { isAcceptable, isStillAsked } from '../order_decisions';
import type {
  Delivery,
  FollowedOrder,
  ParticipantPayments,
  PaymentAttempt,
  PlanRead,
  ServiceQuote,
} from '../order_reads';

export type Invitation = { title: string; purpose: string; extra: object };

export type PayerFacts = {
  order: FollowedOrder;
  projection: RecipientProjection | null;
  quotes: readonly ServiceQuote[];
  plan: PlanRead['plan'];
  delivery: Delivery | null;
  participant: ParticipantPayments | null;
  t: Translate;
};

/**
 * Without a projection the left side is undefined and never equals an order id, so the answer is
 * false.
 */
export const isCurrent = (order: FollowedOrder, projection: RecipientProjection | null): boolean =>
  projection?.order_id === order.id && projection.order_revision === order.current_revision;

/**
 * A group in a state outside this list, or with no state, leaves its venue without a shopper.
 */
const STAFFED = ['OFFERED', 'ACCEPTED', 'CONSOLIDATED_READY', 'HANDED_TO_COURIER'];

/** The venues that need a market shopper and have none yet. */
function unstaffedMarkets({ order, t }: PayerFacts) {
  return order.data.venue_groups.flatMap(({ id, venue_id, venue }) => {
    const lines = order.data.lines.filter(({ snapshot }) => snapshot.market_id === venue_id);
    // One line from anything but a registered seller is enough; a venue with no lines needs
    // nobody.
    const needsShopper = lines.some(({ snapshot }) => snapshot.source_type !== 'REGISTERED_SELLER');
    const isStaffed = order.zemra_groups.some(
      (group) => group.venue_group_id === id && STAFFED.includes(group.state ?? ''),
    );
    // An empty name falls through as well as a missing one, down to the general word for a venue.
    const name = venueName(venue, languageFromT(t)) || lines[0]?.snapshot.market_name || t('kelvo.transfer.venue');
    return needsShopper && !isStaffed ? [{ id, name }] : [];
  });
}

/**
 * Gathers money from three places: unpaid transfer cards, the participant's advances, and what is
 * due at the door. `isStillAsked` then has the last word on every one of them.
 */
function duePayments({ order, delivery, participant }: PayerFacts) {
  const advances = (participant?.attempts ?? []).map(({ attempt }) => attempt).filter(awaitsPayer);
  const transfers = (order.payment_workspace?.cards ?? []).filter(({ state }) => state === 'NOT_PAID');
  const cash = delivery?.financial?.cash_workspace;
  // The service attempts are a fallback for when there are no cash cards at all; an empty list of
  // cards still counts as an answer and hides them.
  const atDoor = (cash?.cards ?? delivery?.financial?.service_attempts ?? []).filter(
    ({ state }) => state === 'CASH_DUE' || state === 'AWAITING_TRANSFER',
  );
  const isAsked = (one: Partial<PaymentAttempt>) => isStillAsked(order, one);
  return [
    ...transfers.filter(isAsked).map(({ id, instruction }) => ({
      id,
      sum: amount(instruction.amount, instruction.currency),
    })),
    ...[...advances, ...atDoor].filter(isAsked).map((one) => ({
      id: one.attempt_id,
      sum: amount(one.amount ?? one.data?.amount, cash?.currency ?? one.data?.currency),
    })),
  ];
}

/** All that can still be agreed to with a recipient who pays. */
function consents(roles: RecipientRoles, facts: PayerFacts): Invitation[] {
  const { order, projection, quotes, plan, t } = facts;
  // Only consents stop here. Payments of a cancelled order are left to `isStillAsked`, since some
  // may still be owed.
  if (orderBucket(order) === 'cancelled') return [];
  const consent = (title: string, extra = {}) => ({ title, purpose: 'PAYER_CONSENT', extra });
  // Approval is looked up by a prefixed key: quote q1 counts as approved once the keys include
  // 'QUOTE:q1'. With no projection nothing counts as approved.
  const isApproved = ({ id }: ServiceQuote) => projection?.payer_consent_keys.includes(`QUOTE:${id}`) === true;
  return [
    ...(roles.payer_consent_current ? [] : [consent(t('kelvo.recipient.goodsConsent'))]),
    ...quotes
      .filter((quote) => isAcceptable(quote) && !isApproved(quote))
      .map(({ id }) => consent(t('kelvo.recipient.quoteConsent'), { quote_id: id })),
    ...(plan?.state === 'PENDING_PAYER_CONSENT'
      ? [consent(t('kelvo.recipient.planConsent'), { plan_id: plan.id })]
      : []),
    ...unstaffedMarkets(facts).map(({ id, name }) =>
      consent(`${t('kelvo.recipient.zemraConsent')} · ${name}`, { zemra_group_id: id }),
    ),
  ];
}

/** All that a recipient who pays can be asked now, in the order of its buttons. */
export function payerInvitations(roles: RecipientRoles, facts: PayerFacts): Invitation[] {
  if (roles.payer_kind !== 'RECIPIENT') return [];
  return [
    ...consents(roles, facts),
    ...duePayments(facts).map(({ id, sum }) => ({
      title: `${facts.t('kelvo.recipient.paymentClaim')} · ${sum}`,
      purpose: 'PAYMENT_SENT',
      extra: { attempt_id: id },
    })),
  ];
}
