/*
 * Builds the view of shopping work that the app receives with an order: a task record for a venue
 * whose collection has got past the offer, a packing manifest, and the shoppers as people of the
 * order. The code here reads the order and its life and changes neither. Several states are
 * derived while reading, because the courier's departure is recorded on the assignment and not on
 * the collections. shopper_routes.ts plugs collectionProgress and shoppersOfOrder into the order's
 * description, and uses linesIn and rewardFor for the terms that a buyer agrees to.
 */
import { exactMoney } from '../../rides/fares';
import { findReward } from '../baskets/baskets';
import { type Line, sourceTypeOf } from '../baskets/lines';
import type { OrderPerson } from '../order_life/delivery/order_person';
import { type Collection, isPrepared, type OrderLife, type PlacedVenue } from '../order_life/life';
import { currentLines, type Order } from '../orders/orders';
import { collectionAt, feeTerms, hasCourierLeft, isGathered, isTaken } from './collections';

export const linesIn = (order: Order, venue: PlacedVenue): Line[] =>
  currentLines(order).filter(({ source }) => source.venue.id === venue.id);

/**
 * Prices just the lines passed in, by putting them into a copy of the basket. taskLine asks about
 * a single line, groupOf about a whole venue. Where no reward applies the result is a formatted
 * zero, so callers need no check for a missing value.
 */
export const rewardFor = ({ basket }: Order, lines: Line[]): string =>
  findReward({ ...basket, lines })?.maximum_exposure ?? exactMoney(0);

function taskLine(order: Order, collection: Collection, line: Line) {
  const { terms } = line.source;
  const currency = order.life.town.currency.code;
  // At most one matches: a new offer starts with an empty list, and accepting adds one candidate
  // for a line with a find. Other lines get no rewards and no candidate.
  const candidate = collection.candidates.find(({ lineId }) => lineId === line.id);
  return {
    id: line.id,
    name: terms.name,
    names: terms.names,
    source_type: sourceTypeOf(line),
    budget: exactMoney(line.maximum),
    rewards: candidate ? [{ family: 'FIND_FOR_ME_SEARCH_REWARD', amount: rewardFor(order, [line]), currency }] : [],
    candidate: candidate && {
      id: candidate.id,
      revision: 1,
      data: {
        state: candidate.state,
        assignment_generation: collection.generation,
        actual_quantity: line.quantity,
        unit: terms.unit,
        unit_price: line.find?.maximumUnitPrice,
        actual_amount: exactMoney(line.amount),
        currency_code: currency,
        buyer_deadline: candidate.deadline,
        qualified: true,
      },
    },
  };
}

/**
 * Gives one record or an empty array; flatMap in collectionProgress accepts both, so a venue with
 * nothing to show drops out.
 */
function taskRecords(order: Order, venue: PlacedVenue) {
  const { life } = order;
  const collection = collectionAt(life, venue.id);
  if (!collection || collection.state === 'OFFERED') return [];
  const current = linesIn(order, venue);
  // A find that was declined has left the order, and still shows with what became of it.
  const dropped = order.lines.filter(
    ({ id }) => !current.some((line) => line.id === id) && collection.candidates.some(({ lineId }) => lineId === id),
  );
  // The stored state remains CONSOLIDATED_READY when the courier leaves, so the handover to the
  // courier is worked out here.
  return {
    id: venue.groupId,
    order_id: life.id,
    venue_group_id: venue.groupId,
    state: isGathered(collection) && hasCourierLeft(life) ? 'HANDED_TO_COURIER' : collection.state,
    revision: collection.revision,
    assignment_generation: collection.generation,
    primary_driver_id: collection.shopper.id,
    compensation_terms: feeTerms(life),
    lines: [...current, ...dropped].map((line) => taskLine(order, collection, line)),
  };
}

/**
 * Checks the furthest stage first, since earlier conditions stay true later on: a delivered order
 * also has a courier who left. Null means not packed yet. A line without a point has no seller's
 * portion to match, so it waits for its collection.
 */
function packageState(life: OrderLife, { source: { point, venue } }: Line): string | null {
  const collection = collectionAt(life, venue.id);
  if (life.assignment?.state === 'DELIVERED' || collection?.state === 'HANDED_TO_BUYER') return 'HANDED_TO_BUYER';
  if (hasCourierLeft(life)) return 'HANDED_TO_COURIER';
  if (isGathered(collection)) return 'CONSOLIDATED_READY';
  return life.portions.some((portion) => portion.point.id === point?.id && isPrepared(portion)) ? 'READY' : null;
}

/** Each line fills one package. There is no manifest before the first of them is packed. */
function manifestRecord(order: Order) {
  // Unpacked lines stay in the list with no packages and a null prepared quantity, and still count
  // for the labels. If the first and third of three lines are packed, their labels are № 1 and №
  // 3.
  const lines = currentLines(order).map((line, at) => {
    const { terms, venue, point } = line.source;
    const state = packageState(order.life, line);
    return {
      line_id: line.id,
      product_name: terms.name,
      product_names: terms.names,
      market_name: venue.name,
      seller_name: point?.sellerName,
      agreed_quantity: line.quantity,
      prepared_quantity: state && line.quantity,
      unit: terms.unit,
      packages: state ? [{ package_id: line.id, label: packageLabel(at), state }] : [],
    };
  });
  return lines.some(({ packages }) => packages.length > 0) ? { lines } : null;
}

/** By the place of its line in the order. */
export const packageLabel = (at: number): string => `№ ${at + 1}`;

export const collectionProgress = (order: Order) => ({
  zemra_groups: order.life.venues.flatMap((venue) => taskRecords(order, venue)),
  packing_manifest: manifestRecord(order),
});

export const shoppersOfOrder = ({ collections }: OrderLife): OrderPerson[] =>
  collections
    .filter(isTaken)
    .map(({ shopper }) => ({ slot_id: shopper.id, role: 'ZEMRA', display_name: shopper.name }));
