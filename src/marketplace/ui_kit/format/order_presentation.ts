// What all of the buyer's pages say alike of an order and its lines.
import { formatClock24, formatLongDate, readMoment, type WallTime, wallTime } from '../../../localisation/dates';
import type { AppLanguage } from '../../../localisation/languages';
import { type Fields, fieldsOf, listOf, textOf } from '../../../toolkit/lenient_values';
import { businessCopy } from '../copy/business_copy';
import { compactBuyerLabel, MISSING } from './labels';

/**
 * The number grows with progress. 0: nothing has begun. 1: a seller prepares, or a group is
 * accepted. 2: ready for pickup, or departed from the market. 3: on the way, or partly received.
 * 4: delivered, or wholly received.
 */
export type OrderStage = 0 | 1 | 2 | 3 | 4;
export type OrderBucket = 'active' | 'completed' | 'cancelled';
/**
 * Amounts stay decimal text as the server sent them; null marks one that is absent or not a plain
 * decimal.
 */
export type OrderServices = {
  currency: string;
  delivery: string | null;
  stairs: string | null;
  maximum: string | null;
};

/**
 * A courier waiting at the door still counts as on the way: only DELIVERED moves the order to
 * stage 4.
 */
const ON_THE_WAY = ['DEPARTED_MARKET', 'EN_ROUTE_TO_RECIPIENT', 'AT_DELIVERY_LOCATION', 'HANDOFF_PENDING'];
const CANCELLED = ['CANCELLED', 'CANCELED', 'CLOSED_CANCELLED'];

/**
 * Follows the path one name at a time, passing each level through `fieldsOf` before indexing it.
 * The result is still unknown, so callers narrow it themselves.
 */
const at = (read: unknown, ...path: string[]): unknown => path.reduce((value, name) => fieldsOf(value)[name], read);
const someIn = (list: unknown, name: string, states: readonly unknown[]) =>
  listOf(list).some((entry) => states.includes(textOf(at(entry, name))));
const isPickup = (order: unknown) => at(order, 'data', 'receipt_method') === 'BUYER_PICKUP';
const deliveryState = (order: unknown) => textOf(at(order, 'delivery_summary', 'physical_delivery_state'));
const venuesOf = (order: unknown) => listOf(at(order, 'data', 'venue_groups')).map((group) => at(group, 'venue'));

/**
 * Tests run from the furthest stage back, so a complete receipt wins over whatever `state` says.
 * The groups are consulted only when `buyer_pickup` itself tells of no progress.
 */
function pickupStage(order: unknown): OrderStage {
  const { all_groups_received, state } = fieldsOf(at(order, 'buyer_pickup'));
  if (all_groups_received === true) return 4;
  if (state === 'PARTIALLY_RECEIVED') return 3;
  if (state === 'READY_FOR_PICKUP') return 2;
  // One accepted group among several is enough for stage 1; an empty list gives 0.
  return someIn(at(order, 'zemra_groups'), 'state', ['ACCEPTED', 'CONSOLIDATED_READY']) ? 1 : 0;
}

/** Of a seller's part of an order: what is handed over was prepared, too. */
export const PREPARATION_BEGUN: readonly unknown[] = ['PREPARING', 'READY', 'HANDED_OVER'];

/** A cancelled order has a stage too: ask for its bucket first. */
export function orderStage(order: unknown): OrderStage {
  // Pickup orders leave here, so courier states and the market departure never affect their stage.
  if (isPickup(order)) return pickupStage(order);
  if (deliveryState(order) === 'DELIVERED') return 4;
  // Must stand before the departure test: an order that is EN_ROUTE_TO_RECIPIENT with its
  // departure executed is at 3, not at 2.
  if (ON_THE_WAY.includes(deliveryState(order))) return 3;
  if (at(order, 'pickup_closure', 'market_departure_executed') === true) return 2;
  return someIn(at(order, 'fulfillment', 'portions'), 'status', PREPARATION_BEGUN) ? 1 : 0;
}

export function orderBucket(order: unknown): OrderBucket {
  // Completion is tested before cancellation, so a delivered order with a cancelled status is
  // still completed. The second test matters for pickup orders, whose stage doesn't look at the
  // delivery state.
  if (orderStage(order) === 4 || deliveryState(order) === 'DELIVERED') return 'completed';
  return CANCELLED.includes(textOf(at(order, 'status'))) ? 'cancelled' : 'active';
}

/**
 * The totals inside `data` win; the order's own are used only when those are absent.
 */
export const orderTotals = (order: unknown): Fields => fieldsOf(at(order, 'data', 'totals') || at(order, 'totals'));

/** For a record that no schema has read; where one has, the lines keep their type. @public */
export function orderLines<Line = Fields>(
  order: { data?: { lines?: readonly Line[] | null } | null } | null | undefined,
) {
  return listOf(order?.data?.lines) as readonly Line[];
}

/**
 * The last eight characters, so "order-12345678" reads as "12345678". A shorter id is shown whole.
 */
export const orderReference = (id: unknown): string => (typeof id === 'string' ? id.slice(-8) : MISSING);

/** Null unless this buyer agreed to them, in the order's own currency. */
export function orderServices(order: unknown): OrderServices | null {
  const agreement = fieldsOf(at(order, 'data', 'service_agreement'));
  const components = fieldsOf(at(agreement, 'quote', 'components'));
  const currency = textOf(components.currency);
  // The agreement's `buyer_id` must be filled in before it is compared, or two absent ids would
  // count as a match. Consent must be exactly true, and the quote's revision a whole number from 1
  // up.
  const isAgreed =
    agreement.buyer_id &&
    agreement.buyer_id === at(order, 'buyer_id') &&
    agreement.consent === true &&
    agreement.quote_id &&
    Number.isInteger(agreement.quote_revision) &&
    Number(agreement.quote_revision) >= 1 &&
    typeof agreement.accepted_at === 'string';
  // Prices in another currency than the totals' would mislead beside them, so the whole result is
  // dropped rather than a single price.
  if (!isAgreed || !currency || currency !== orderTotals(order).currency_code) return null;
  // Accepts "12" and "12.50", but not "-3", ".5" or "1e3". One unreadable amount becomes null and
  // leaves the others standing.
  const price = (name: string) => /^\d+(?:\.\d+)?$/.exec(textOf(components[name]))?.[0] ?? null;
  return {
    currency,
    delivery: price('delivery_service_amount'),
    stairs: price('stair_fee'),
    maximum: price('total_buyer_exposure'),
  };
}

/** Where the courier drives: the address of the accepted delivery price, which may be another than the order's first. */
export const deliveredTo = (order: unknown): string =>
  textOf(
    at(order, 'data', 'service_agreement', 'quote', 'truth', 'destination', 'address') ||
      at(order, 'data', 'delivery', 'address'),
  );

function wallTimeIn(moment: Date, zone: string | null | undefined): WallTime | null {
  try {
    return zone ? wallTime(moment, zone) : null;
  } catch {
    // A zone that `wallTime` throws on is treated like an absent one, so the caller can fall back
    // to UTC.
    return null;
  }
}

/** In the venue's zone, never the phone's; without a usable zone in UTC, and it says so. */
export function orderDate(timestamp: unknown, language: AppLanguage, zone?: string | null): string {
  // Only a time that ends in Z or in an offset such as +02:00 names a definite moment.
  // "2001-01-01T10:00:00" gives MISSING.
  const moment = /(Z|[+-]\d{2}:\d{2})$/.test(textOf(timestamp)) ? readMoment(timestamp) : null;
  if (!moment) return MISSING;
  const local = wallTimeIn(moment, zone);
  // `local` is kept apart from `wall` because it decides below whether the remark about the
  // unknown zone is added.
  const wall = local ?? wallTime(moment, 'UTC');
  const text = `${formatLongDate(wall, language)} · ${formatClock24(wall)}`;
  return local ? text : `${text} · ${businessCopy(language, 'timezoneUnknown')}`;
}

/** The zone that all of the order's venues share. */
export function orderTimezone(order: unknown): string | null {
  // Without venues `first` is undefined and the result is null. A single venue with a different or
  // absent zone also makes it null.
  const [first, ...others] = venuesOf(order).map((venue) => at(venue, 'venue_facts', 'operating_timezone'));
  return typeof first === 'string' && others.every((zone) => zone === first) ? first : null;
}

export function buyerOrderHeaderLocation(order: unknown, language: AppLanguage): string {
  // The Set names a city or shop once, even when several venues share it. A name in the buyer's
  // language wins over the plain one.
  const named = (translated: string, plain: string) =>
    new Set(
      venuesOf(order)
        .map((venue) => textOf(at(venue, translated, language) || at(venue, plain)))
        .filter(Boolean),
    );
  // A pickup order ends with its cities, any other with the date it was created.
  const after = isPickup(order)
    ? named('city_names', 'city_name')
    : [orderDate(at(order, 'created_at'), language, orderTimezone(order))];
  return [...named('display_names', 'name'), ...after].join(' · ');
}

/** The id of the order that this buyer's confirmed basket became. */
export function confirmedOrderTarget(basket: unknown, order: unknown, buyerId: unknown): string | null {
  const from = fieldsOf(basket);
  const { id, buyer_id, basket_id } = fieldsOf(order);
  // `buyerId` is tested first so that three absent ids don't pass as the same buyer.
  const isOwn = buyerId && from.buyer_id === buyerId && buyer_id === buyerId;
  return isOwn && from.status === 'CONFIRMED' && basket_id === from.id && typeof id === 'string' ? id : null;
}

const snapshotOf = (line: unknown) => fieldsOf(at(line, 'snapshot'));
const isObserved = (line: unknown) => snapshotOf(line).source_type === 'ZEMRA_OBSERVED';

/** What a line's thumbnail is drawn from. An observation that has moved on since the order never lends its photo. */
export function lineMediaSource(line: unknown, language: AppLanguage): Fields {
  const snapshot = snapshotOf(line);
  const name = at(snapshot, 'names', language) || snapshot.product_name || snapshot.name;
  // An ordinary offer needs no check against an observation; its id and revision come from the
  // snapshot.
  if (!isObserved(line)) return { ...snapshot, id: snapshot.offer_id, revision: snapshot.offer_revision, name };
  const id = snapshot.source_id || snapshot.observation_id;
  const revision = snapshot.source_revision ?? snapshot.observation_revision;
  const observation = fieldsOf(snapshot.observation);
  // If the order holds revision 2 and the observation is at 3, the photo is withheld. A snapshot
  // without an observation hasn't moved on.
  const hasMovedOn = snapshot.observation && (observation.id !== id || observation.revision !== revision);
  const current = hasMovedOn ? { usable_source: false, photo_evidence_id: undefined } : observation;
  // The order of the spreads matters: `current` overrides the snapshot, even with an undefined
  // photo, and the ordered id, revision and name override both.
  return { ...snapshot, ...current, id, revision, name };
}

export function lineSourceName(line: unknown, language: AppLanguage, fallback?: string): string {
  const source = lineMediaSource(line, language);
  // `fallback` serves only lines that weren't observed.
  const name = isObserved(line) ? source.observer_name || 'Kelvo Boy' : source.seller_name || fallback;
  return compactBuyerLabel(name, language, 'seller');
}

export function lineSourcePlace(line: unknown, language: AppLanguage): string {
  // When the observation has moved on, its place label is dropped with it, leaving the snapshot's
  // own label and then `point_label`.
  const observedAt = isObserved(line) && lineMediaSource(line, language).source_place_label;
  const place = textOf(observedAt || snapshotOf(line).point_label);
  return place && compactBuyerLabel(place, language, 'point');
}
