import { instantOf } from '../../../localisation/dates';
import { isSamePoint, toLatLon } from '../../../toolkit/points';
import {
  deliveryBinding,
  participantBinding,
  planBinding,
  quoteDestination,
  reason,
  required,
} from '../../ui_kit/format/bindings';
import { orderBucket } from '../../ui_kit/format/order_presentation';
import { type DestinationEntry, withoutSavedAddress } from '../checkout/destination';
import type {
  Delivery,
  FollowedOrder,
  ParticipantPayments,
  PaymentAttempt,
  PlanRead,
  QuotedDestination,
  ServiceQuote,
} from './order_reads';

export const isPickup = (order: { data: { receipt_method?: string | null } }): boolean =>
  order.data.receipt_method === 'BUYER_PICKUP';

export const ordererPays = (order: FollowedOrder): boolean => order.data.payer_kind !== 'RECIPIENT';

export const isAcceptable = (quote: ServiceQuote): boolean =>
  quote.validity_status === 'CURRENT_UNACCEPTED_REVALIDATION_REQUIRED';

export const awaitsCourier = (order: FollowedOrder): boolean =>
  orderBucket(order) !== 'cancelled' &&
  !order.assignment_reference &&
  order.courier_search?.state !== 'COMPLETED' &&
  order.delivery_summary?.assignment_state !== 'COMPLETED';

/** Also while one is being searched: the new request takes the place of that search. */
export const canRequestCourier = (order: FollowedOrder, plan: PlanRead | null): boolean =>
  awaitsCourier(order) && plan?.readiness?.state === 'PREASSIGNMENT_MODE_READY';

/** The order stands still until a courier is asked. */
export const needsCourierRequest = (order: FollowedOrder, plan: PlanRead | null): boolean =>
  canRequestCourier(order, plan) && !['SEARCHING', 'PERSONAL_WAITING'].includes(order.courier_search?.state ?? '');

/** The first list that is present counts, even when it is empty. */
export const planBlockers = (read: PlanRead | null): readonly string[] =>
  read?.blockers ?? read?.readiness?.blockers ?? read?.plan?.blockers ?? [];

export const isPaymentPaused = (order: FollowedOrder, blockers: readonly string[]): boolean =>
  orderBucket(order) !== 'cancelled' && blockers.includes('PAYMENT_ROUTE_REVISION_STALE');

/** From the handoff on, the receipt takes the place of the order's summary. */
export const isAtReceipt = (order: FollowedOrder, delivery: Delivery | null): boolean =>
  Boolean(order.assignment_reference) &&
  delivery?.protocol_revision === 2 &&
  ['HANDOFF_PENDING', 'DELIVERED'].includes(delivery.physical_delivery_state ?? '');

/** The courier waits there for whoever receives the goods. */
export const isAtDoor = (read: Pick<Delivery, 'physical_delivery_state'> | null | undefined): boolean =>
  ['AT_DELIVERY_LOCATION', 'HANDOFF_PENDING'].includes(read?.physical_delivery_state ?? '');

/** While the payer may still decide on other stairs than were agreed. By the server's clock alone: no time is no. */
export const isAccessOpen = (delivery: Delivery | null): boolean =>
  Boolean(delivery?.access_change && !delivery.access_change.payer_choice) &&
  instantOf(delivery?.server_now) < instantOf(delivery?.access_change?.payer_decision_deadline);

/** Without a cash settlement the service is paid by transfer. */
export const serviceAttempts = ({ financial }: Delivery): readonly PaymentAttempt[] =>
  financial?.cash_workspace
    ? []
    : (financial?.service_attempts ?? (financial?.service_attempt ? [financial.service_attempt] : []));

/** Of a delivery from before the receipt had a code. */
export const canConfirmReceipt = (order: FollowedOrder, delivery: Delivery): boolean =>
  delivery.protocol_revision !== 2 &&
  delivery.state !== 'DELIVERED' &&
  !delivery.failed_handoff &&
  !delivery.recipient_confirmation_id &&
  order.data.delivery?.recipient !== 'THIRD_PARTY';

const UNPAID: readonly unknown[] = ['NOT_PAID', 'AWAITING_TRANSFER', 'CASH_DUE'];

/** Nobody pays for a cancelled order any more, but for what was laid out for it already. */
export const isStillAsked = (order: FollowedOrder, { state, kind }: Partial<PaymentAttempt>): boolean =>
  orderBucket(order) !== 'cancelled' || !UNPAID.includes(state) || /REIMBURSEMENT/.test(kind ?? '');

/** The exact advance is agreed to once, on the plan's second revision and before any payment. */
export const mayApproveAdvance = (
  order: FollowedOrder,
  plan: PlanRead | null,
  participant: ParticipantPayments | null,
): boolean =>
  Boolean(participant?.a1_terms) &&
  orderBucket(order) !== 'cancelled' &&
  ordererPays(order) &&
  plan?.plan?.current_revision === 2 &&
  participant?.attempts.length === 0;

/** The courier's transfers that the orderer reports. */
export const reportsTransfers = (order: FollowedOrder, plan: PlanRead | null): boolean =>
  ordererPays(order) && plan?.plan?.data?.route?.method !== 'CASH';

/** The ways of payment to choose from. */
export const openRoutes = (order: FollowedOrder, read: PlanRead | null) =>
  read && !read.plan
    ? read.available_routes.filter((route) => route.family === order.data.settlement?.family && route.enabled)
    : [];

export const withQuotedDestination = (form: DestinationEntry, quoted: QuotedDestination): DestinationEntry => ({
  ...form,
  address: quoted.address ?? '',
  instructions: quoted.instructions ?? '',
  lat: String(quoted.lat ?? ''),
  lon: String(quoted.lon ?? ''),
  floor: String(quoted.floor ?? ''),
  suitable_working_elevator: quoted.suitable_working_elevator === true,
  required_stair_trips: String(quoted.required_stair_trips ?? ''),
});

/** Takes the quoted address back. Another saved one, looked at meanwhile, doesn't go with it. */
export function backToQuoted(form: DestinationEntry, quoted: QuotedDestination): DestinationEntry {
  // Two saved addresses may read alike.
  const isSamePlace =
    form.address === quoted.address && isSamePoint(toLatLon(form.lat, form.lon), toLatLon(quoted.lat, quoted.lon));
  return withQuotedDestination(isSamePlace ? form : withoutSavedAddress(form), quoted);
}

const about = (order: FollowedOrder) => ({ reason, context_generation: required(order.context_generation) });

export const quoteBody = (order: FollowedOrder, quotes: readonly ServiceQuote[], form: DestinationEntry) => ({
  ...about(order),
  expected_order_revision: order.current_revision,
  expected_service_generation: quotes[0]?.generation ?? 0,
  destination: quoteDestination(form, order.data.delivery?.country_code, order.data.delivery?.city_id),
});

export const acceptQuoteBody = (order: FollowedOrder, quote: ServiceQuote) => ({
  ...about(order),
  expected_order_revision: order.current_revision,
  quote_id: quote.id,
  quote_revision: 1,
  service_generation: quote.generation,
  consent: true,
});

export function planConsentBody(order: FollowedOrder, read: PlanRead) {
  const plan = required(read.plan);
  const route = required(read.available_routes.find(({ id }) => id === plan.data?.route_id));
  const { family, a_route, route_id, route_revision, payer_country, ...terms } = planBinding(order, read, route);
  return {
    ...terms,
    plan_id: plan.id,
    expected_plan_revision: plan.current_revision,
    consent: true,
    terms_version: 'KELVO_PREASSIGNMENT_PLAN_V1',
  };
}

export const courierSearchBody = (order: FollowedOrder) => ({
  ...about(order),
  order_revision: order.current_revision,
  expected_search_id: order.courier_search?.request_token || null,
});

export const paymentBase = (order: FollowedOrder, read: PlanRead | null, portionId?: string | null) =>
  participantBinding(order.assignment_reference, order, read?.plan, order.context_generation, null, portionId);

export const canHandCash = (order: FollowedOrder, card: PaymentAttempt): boolean =>
  ordererPays(order) && card.state === 'CASH_DUE' && card.repeat_payment_allowed === true;

export function buyerCashBinding(order: FollowedOrder, delivery: Delivery, card: PaymentAttempt) {
  const { attempt_id, revision } = card;
  const isCurrent =
    delivery.order_revision === order.current_revision &&
    delivery.assignment_generation === order.assignment_reference?.generation &&
    delivery.financial?.cash_workspace?.cards.some(
      (held) => held.attempt_id === attempt_id && held.revision === revision,
    );
  if (!isCurrent || !canHandCash(order, card)) throw new Error('KELVO_CASH_RECONCILIATION_REQUIRED');
  return { ...deliveryBinding(delivery, order.context_generation), attempt_id, attempt_revision: revision };
}
