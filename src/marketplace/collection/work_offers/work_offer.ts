/*
 * Checks server replies against a schema and answers what may be done with the offers they hold.
 * The rules build on each other: offerCountdown decides how much time is left, currentPromptOffer
 * needs that to be above zero, and mayDecide adds the right to the decision in question. No state
 * is kept here, so the caller passes the actor and a reading of the monotonic clock, and an old
 * reading gives an old answer. preparationOfferAccepted stands apart: it reads raw portion fields
 * without the schema.
 */
import { z } from 'zod';
import { instantOf } from '../../../localisation/dates';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { rows } from '../../ui_kit/format/reads';
import { manyOf, maybeFigure, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

const place = { venue_name: maybeText, point_label: maybeText };
const payment = { state: maybeText, payment_action: maybeText };

// Loose, like the binding: a decision is made on all the terms, also those that no card shows.
const executorDetail = z.looseObject({
  executor: maybeText,
  earnings: maybeFigure,
  currency: maybeText,
  earnings_kind: maybeText,
  financial_consent_ready: maybeFlag,
  variable_part: z.unknown().optional(),
  collection: maybeFigure,
  delivery: maybeFigure,
  conditional_extra: maybeFigure,
  venue_name: maybeText,
  point_labels: manyOf(maybeText),
  pickup_locations: manyOf(z.looseObject(place)),
  pickup_label: maybeText,
  handoff_address: maybeText,
  seller_count: maybeFigure,
  delivery_area: maybeText,
  detail_scope: maybeText,
  delivery_address: maybeText,
  stops: maybeFigure,
  venue_count: maybeFigure,
  item_names: manyOf(maybeText),
  line_count: maybeFigure,
  package_count: maybeFigure,
  weight_kg: maybeFigure,
  volume: maybeFigure,
  distance_km: maybeFigure,
  duration_min: maybeFigure,
  requirements: manyOf(z.string()),
  estimated_operation_seconds: maybeFigure,
  goods_payment: z
    .looseObject({
      all_seller_confirmed: maybeFlag,
      portions: manyOf(
        z.looseObject({ ...place, ...payment, lines: manyOf(z.looseObject({ name: maybeText, ...payment })) }),
      ),
    })
    .nullish(),
  payment_status: maybeText,
  purchase_cash_required: maybeFigure,
  security_reserve: maybeFigure,
});
export type ExecutorOfferDetail = z.infer<typeof executorDetail>;

/**
 * An entry without a text id, a numeric generation or a text state fails the parse. Unknown keys
 * survive, except inside client_clock, where z.object drops them.
 */
export const workOfferRecord = z.looseObject({
  id: z.string(),
  generation: z.number(),
  state: z.string(),
  actor_user_id: maybeText,
  family: maybeText,
  executor_family: maybeText,
  /** Several market shoppers have this offer, and the first to accept gets the work. */
  competition: maybeFlag,
  is_current_generation: maybeFlag,
  can_accept: maybeFlag,
  can_decline: maybeFlag,
  server_now: maybeText,
  deadline: maybeText,
  client_clock: z
    .object({ received_monotonic_ms: z.number().nullish(), round_trip_ms: z.number().nullish() })
    .nullish(),
  binding: z
    .looseObject({
      portion_id: maybeText,
      business_id: maybeText,
      order_revision: z.number().nullish(),
      venue_kind: maybeText,
    })
    .nullish(),
  executor_detail: executorDetail.nullish(),
  order_number: maybeFigure,
  venue_name: maybeText,
  blockers: manyOf(z.unknown()),
});
export type WorkOffer = z.infer<typeof workOfferRecord>;

/**
 * Throws as a whole: one entry that breaks the schema costs the caller the full list, not just
 * that entry.
 */
export const workOffersOf = (reply: unknown): WorkOffer[] => workOfferRecord.array().parse(rows(reply));

export type Decision = 'accept' | 'decline';
export type ExecutorDecision = { generation: number; reason: string };
export type OfferVisibilityStage = 'DELIVERED' | 'SHOWN';

/**
 * Inclusive: a round trip of 2000 ms still counts, one of 2001 ms gives no countdown.
 */
const SLOWEST_TRUSTED_REPLY_MS = 2000;

/** Whole seconds left at this reading of the monotonic clock; null when the phone can't tell. */
export function offerCountdown(offer: WorkOffer, now: number): number | null {
  // NaN, not 0, stands for a missing measurement: it spreads through the sum and fails the checks
  // below, where 0 would pass for an instant reply.
  const roundTrip = offer.client_clock?.round_trip_ms ?? Number.NaN;
  const elapsed = now - (offer.client_clock?.received_monotonic_ms ?? Number.NaN);
  // The two server times are subtracted from each other, so the phone's own date never matters.
  // The full round trip comes off, because the reply doesn't tell when within it the server read
  // its clock. With 60 s between the two, a round trip of 500 ms and 1200 ms elapsed, 58,300 ms
  // are left, shown as 59 s.
  const left = instantOf(offer.deadline) - instantOf(offer.server_now) - roundTrip - elapsed;
  const isTrusted = Number.isFinite(left) && elapsed >= 0 && roundTrip >= 0 && roundTrip <= SLOWEST_TRUSTED_REPLY_MS;
  // Rounding up keeps 0 for the moment when the time has really run out: 1 ms left still reads as
  // 1. Time overrun is clamped to 0, so a passed deadline stays distinct from null.
  return offer.state === 'OFFERED' && isTrusted ? Math.max(0, Math.ceil(left / 1000)) : null;
}

/**
 * The generation is part of the key, so an offer made again under the same id counts as a new one.
 */
export const offerKey = ({ id, generation }: WorkOffer): string => JSON.stringify([id, generation]);

export const isExecutorOffer = (offer: WorkOffer): boolean =>
  offer.family === 'ZEMRA' || offer.executor_family === 'COURIER';

/**
 * The explicit test of the actor keeps a null actor from matching an offer whose actor_user_id is
 * null. An unknown countdown counts as 0 here, so an offer with an unreliable clock can't be
 * decided on.
 */
export const currentPromptOffer = (offer: WorkOffer, actor: string | null, now: number): boolean =>
  Boolean(actor) &&
  actor === offer.actor_user_id &&
  offer.is_current_generation === true &&
  Number.isInteger(offer.generation) &&
  (offer.can_accept === true || offer.can_decline === true) &&
  (offerCountdown(offer, now) ?? 0) > 0;

/**
 * Consent blocks only when it is explicitly false; a missing detail or a null flag lets the
 * decision through.
 */
export const mayDecide = (offer: WorkOffer, decision: Decision, actor: string | null, now: number): boolean =>
  currentPromptOffer(offer, actor, now) &&
  offer[`can_${decision}`] === true &&
  offer.executor_detail?.financial_consent_ready !== false;

export const decisionBody = ({ generation }: WorkOffer, decision: Decision): ExecutorDecision => ({
  generation,
  reason: decision === 'accept' ? 'EXECUTOR_EXPLICIT_ACCEPT' : 'EXECUTOR_EXPLICIT_DECLINE',
});

type OfferedPortion = { id: string; venue_group_id?: unknown; work_offer?: unknown; merchant_staff_offer?: unknown };

/** At a market whoever took the business's offer prepares; in a shop, the employee who took their own. */
export function preparationOfferAccepted(portion: OfferedPortion, actor: string | null): boolean {
  // A portion outside a venue group needs no accepted offer.
  if (!portion.venue_group_id) return true;
  const business = fieldsOf(portion.work_offer);
  if (!actor || business.state !== 'ACCEPTED') return false;
  if (fieldsOf(business.binding).venue_kind === 'MARKET') return business.actor_user_id === actor;
  const { state, actor_user_id, binding } = fieldsOf(portion.merchant_staff_offer);
  // The portion id must match too, so accepting the staff offer for one portion doesn't open
  // another.
  return state === 'ACCEPTED' && actor_user_id === actor && fieldsOf(binding).portion_id === portion.id;
}
