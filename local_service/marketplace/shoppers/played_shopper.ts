/*
 * Plays the market shoppers, whom no real person stands behind here. For each venue of an order,
 * shopperMoves looks at the current collection and proposes the next step: ask, accept, then
 * collect. Accepting opens a decision for the buyer on each line with a find, and the goods can't
 * be reported as collected while one is open. That decision ends through decideCandidate, called
 * by the buyer's routes or by the clock.
 */
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import {
  type Candidate,
  type Collection,
  isPrepared,
  type OrderLife,
  orderLives,
  type PlacedVenue,
  type Portion,
} from '../order_life/life';
import { type Move, move, otherMoves } from '../order_life/moves';
import { newestOrderOf } from '../order_life/order_operations';
import { preparationBlockers } from '../order_life/recipient/roles';
import { orderOf } from '../orders/orders';
import {
  collectionAt,
  isFetchedByShopper,
  isHeldByOthers,
  isUnderWay,
  linesAt,
  moveCollection,
  offerCollection,
  shoppersFor,
} from './collections';

/**
 * Ten minutes. It sets both the deadline that the buyer sees and the timer that enforces it, so
 * the two agree.
 */
const DECISION_MS = 600_000;

export const isUndecided = ({ state }: Candidate): boolean => state === 'AWAITING_BUYER_DECISION';

/** What the buyer declined, or let lapse, leaves the order and is not paid for. */
export function decideCandidate(world: World, life: OrderLife, candidate: Candidate, state: Candidate['state']): void {
  // The timer from accept isn't cancelled when the buyer answers, so it still fires later. This
  // check turns that late call into a no-op and makes the first decision final.
  if (!isUndecided(candidate) || life.cancelled) return;
  candidate.state = state;
  if (state === 'APPROVED_TO_PURCHASE') {
    orderLives(world).changed(life);
    return;
  }
  life.lines = life.lines.filter(({ id }) => id !== candidate.lineId);
  // With two lines, declining one leaves the order alive; declining the other leaves none and
  // cancels it.
  life.cancelled = life.lines.length === 0;
  orderLives(world).revised(life);
}

function accept(world: World, life: OrderLife, collection: Collection): void {
  moveCollection(collection, 'ACCEPTED');
  for (const { id: lineId } of linesAt(life, collection.venueId)) {
    // The placed line doesn't tell whether it is a find, so the order's own line is looked up by
    // id. Lines without a find need no decision.
    if (!orderOf(world, life)?.lines.some(({ id, find }) => id === lineId && find)) continue;
    const deadline = world.clock.iso(DECISION_MS);
    const candidate: Candidate = { id: world.random.uuid(), lineId, state: 'AWAITING_BUYER_DECISION', deadline };
    collection.candidates.push(candidate);
    world.clock.after(DECISION_MS, () => decideCandidate(world, life, candidate, 'BUYER_DECISION_EXPIRED'));
  }
}

/** A played seller gives out what is ready; a person has to hand it over. */
const isWithShopper = (life: OrderLife, portion: Portion): boolean =>
  life.workedPoints.has(portion.point.id) && isFetchedByShopper(life, portion)
    ? portion.status === 'HANDED_OVER'
    : isPrepared(portion);

function shopperMoves(world: World, life: OrderLife, { id, name }: PlacedVenue): Move[] {
  const collection = collectionAt(life, id);
  const [free] = shoppersFor(life, id);
  if (preparationBlockers(life).length > 0 || linesAt(life, id).length === 0) return [];
  if (!collection || !isUnderWay(collection)) {
    // Who collects in person agrees to the fee at the meeting, so such an order needn't wait for a choice.
    return free && !life.destination
      ? move(`A market shopper at ${name} is asked`, 30, () => offerCollection(life, id, free, true))
      : [];
  }
  const who = `${collection.shopper.name} at ${name}`;
  if (collection.state === 'OFFERED') return move(`${who} accepts`, 6, () => accept(world, life, collection));
  // isHeldByOthers leaves out the two holds that the shoppers themselves cause. Otherwise a
  // delivery order would deadlock: AT_WORK lasts until the goods are gathered, and gathering would
  // wait for AT_WORK to go. Portions of other venues don't count.
  const hasAll =
    !isHeldByOthers(life) &&
    !collection.candidates.some(isUndecided) &&
    life.portions.every((one) => one.venueId !== id || isWithShopper(life, one));
  return collection.state === 'ACCEPTED' && hasAll
    ? move(`${who} has collected the goods`, 20, () => moveCollection(collection, 'CONSOLIDATED_READY'))
    : [];
}

export function playShoppers(world: World): void {
  otherMoves(world).push((life) => life.venues.flatMap((venue) => shopperMoves(world, life, venue)));

  world.operations.add(
    'shopper_declines',
    'The market shopper who was offered the newest order says no',
    { phone: '+992901234567' },
    ({ phone }) => {
      const life = newestOrderOf(world, phone);
      const collection = life.collections.find(({ state }) => state === 'OFFERED');
      if (!collection) throw new Refusal(409, 'No market shopper is being asked.');
      const { venueId, shopper, fallback } = collection;
      // Another shopper is asked only if the buyer allowed a fallback. The new offer replaces the
      // old and raises the generation, say from 1 to 2; without a successor the collection stays,
      // marked as declined.
      const next = fallback && shoppersFor(life, venueId).find(({ id }) => id !== shopper.id);
      if (next) offerCollection(life, venueId, next, true);
      else moveCollection(collection, 'DECLINED');
      orderLives(world).changed(life);
    },
  );
}
