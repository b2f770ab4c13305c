/*
 * Decides what a snapshot still allows one to say as it ages, and which notices follow from that.
 * trackingFacts does all the reckoning with time; the notice functions only read its result, so
 * calling them again with a later time is enough to count down or go stale. Nothing is stored
 * between calls.
 */
import { numberOrNull } from '../../../toolkit/lenient_values';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { type OrderTrackingSnapshot, STALE_AFTER_MS, type TrackingState } from './order_tracking';
import type { TrackingKey } from './tracking_text';

/**
 * Used when the server gives no lifetime for a position.
 */
const POSITION_VALID_S = 10;

/** What may still be said of a snapshot at the monotonic time `now`. */
export function trackingFacts(value: OrderTrackingSnapshot, state: TrackingState, now: number) {
  const age = Math.max(0, now - (state.receivedAt ?? 0)) / 1000;
  const stale = state.stale || age * 1000 >= STALE_AFTER_MS;
  const active = value.tracking_active === true;
  // A position can expire before the snapshot does: one valid for 3 seconds is gone at an age of
  // 3, though the snapshot goes stale only at 10.
  const isPlaced = !stale && active && age < (value.courier_position?.valid_for_seconds ?? POSITION_VALID_S);
  const courier = (isPlaced && value.courier_position) || null;
  const isEstimated = courier?.status === 'CURRENT' && value.eta?.status === 'CURRENT_REMAINING_ROAD_ESTIMATE';
  // An estimate needs a current position as well, so it vanishes together with the courier.
  const minutes = isEstimated ? numberOrNull(value.eta?.road_minutes) : null;
  const wait = value.recipient_wait?.state;
  const remaining = value.recipient_wait?.remaining_seconds;
  // Minutes are rounded up and never below 1: 3.2 gives 4, and 0 gives 1, while a negative figure
  // counts as no estimate. The wait is the server's remainder less the snapshot's age, down to 0.
  return {
    stale,
    active,
    courier,
    route: (!stale && value.current_route) || null,
    etaMinutes: minutes === null || minutes < 0 ? null : Math.max(1, Math.ceil(minutes)),
    wait,
    waitLeft: remaining == null ? null : Math.max(0, remaining - age),
    arrived: wait === 'FREE_WAIT' || wait === 'FREE_WAIT_EXPIRED',
  };
}

export type TrackingFacts = ReturnType<typeof trackingFacts>;

export type TrackingMapProps = Pick<TrackingFacts, 'route' | 'courier'> & {
  country: string;
  venues: NonNullable<OrderTrackingSnapshot['groups']>;
  destination: OrderTrackingSnapshot['destination'];
  t: Translate;
};

/**
 * Keys come back in the order in which they are written, so moving a line in the objects below
 * moves the notice on the screen.
 */
const those = (notices: Partial<Record<TrackingKey, boolean>>) =>
  (Object.keys(notices) as TrackingKey[]).filter((key) => notices[key]);

export const isCountingDown = ({ wait, waitLeft }: TrackingFacts) =>
  wait === 'FREE_WAIT' && waitLeft !== null && waitLeft > 0;

/** While it is the buyer's turn, nobody waits for a courier who isn't there yet, and the turn's card counts the wait. */
export const compactNotices = (facts: TrackingFacts, hasCourier: boolean, isBuyersTurn = false): TrackingKey[] =>
  facts.stale
    ? ['stale']
    : those({
        arrived: facts.arrived,
        before: !facts.active && !hasCourier && !isBuyersTurn,
        wait: isCountingDown(facts) && !isBuyersTurn,
      });

/** The notices under the map, in their order. */
export function fullNotices(facts: TrackingFacts): TrackingKey[] {
  const { stale, active, arrived, wait, waitLeft, etaMinutes } = facts;
  if (stale) return [];
  // True when there is no arrival, completion or estimate to show. Exactly one of before, position
  // and positionAndWait then fills the gap.
  const isUntold = !arrived && wait !== 'COMPLETED' && etaMinutes === null;
  return those({
    eta: etaMinutes !== null,
    arrived,
    wait: isCountingDown(facts),
    expired: wait === 'FREE_WAIT_EXPIRED' || (wait === 'FREE_WAIT' && waitLeft === 0),
    unknown: wait === 'UNKNOWN' && etaMinutes !== null,
    complete: wait === 'COMPLETED',
    before: isUntold && !active,
    position: isUntold && active && wait !== 'UNKNOWN',
    positionAndWait: isUntold && active && wait === 'UNKNOWN',
    noFee: arrived,
  });
}
