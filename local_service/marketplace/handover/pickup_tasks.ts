/*
 * Holds the state of personal pickups, one task per place, and derives their progress from it.
 * Routes and played sides change the payment, codes, agreement and problem on the shared task
 * objects; the progress itself isn't stored but worked out on each call. It starts from scopeKey,
 * which exists once the goods are gathered and prepared. pickupState adds meeting, agreement and
 * payment, and pickupProgress sums up the places for the order.
 */
import { sha256 } from '../../sha256';
import type { World } from '../../world';
import { isPrepared, type OrderLife, type PlacedVenue, sumOf } from '../order_life/life';
import { collectionAt, feeOf, isGathered, linesAt } from '../shoppers/collections';
import type { Code } from './codes';

export type PickupPayment = {
  id: string;
  revision: number;
  state: 'AWAITING_TRANSFER' | 'PAYER_REPORTED_SENT' | 'RECIPIENT_CONFIRMED_RECEIVED';
};

/** The handoff at one place of an order that its buyer collects. */
export type PickupTask = {
  life: OrderLife;
  venue: PlacedVenue;
  /** The scope that the buyer agreed to. */
  acceptedScope: string | null;
  payment: PickupPayment | null;
  codes: { pair?: Code; money?: Code; goods?: Code };
  problem: string | null;
  /** The person who works this place in the workbench; else its market shopper is played. */
  workerId?: string;
  evidenceId?: string;
};

const create = () => new Map<OrderLife, PickupTask[]>();

/**
 * Creates the tasks of an order once and hands out the same objects from then on, so changes made
 * to them last. The filter runs on each call: a place without lines drops out of the result, yet
 * its task is kept.
 */
export function pickupTasks(world: World, life: OrderLife): PickupTask[] {
  if (life.destination) return [];
  const held = world.part(create);
  const tasks =
    held.get(life) ??
    life.venues.map((venue) => ({ life, venue, acceptedScope: null, payment: null, codes: {}, problem: null }));
  held.set(life, tasks);
  return tasks.filter((task) => linesAt(life, task.venue.id).length > 0);
}

export const portionsAt = ({ life, venue }: PickupTask) => life.portions.filter(({ venueId }) => venueId === venue.id);
export const collectionOf = ({ life, venue }: PickupTask) => collectionAt(life, venue.id);
export const goodsAt = ({ life, venue }: PickupTask) => sumOf(linesAt(life, venue.id).map(({ amount }) => amount));
export const feeAt = (task: PickupTask): number => feeOf(task.life, collectionOf(task));
export const amountAt = (task: PickupTask): number => goodsAt(task) + feeAt(task);

export const isMet = (task: PickupTask): boolean => task.codes.pair?.isUsed === true;
export const isCollected = (task: PickupTask): boolean => task.codes.goods?.isUsed === true;

/** Names the goods and amounts; none until they are prepared and nothing about them is open. */
export function scopeKey(task: PickupTask): string | null {
  const { life } = task;
  const isReady = isGathered(collectionOf(task)) && portionsAt(task).every(isPrepared);
  // A collected task keeps a key whatever happens to the order later. Before that, a cancellation,
  // a hold or an unprepared portion takes the key away.
  if (!isCollected(task) && (life.cancelled || life.holds.size > 0 || !isReady)) return null;
  return sha256(JSON.stringify([task.venue.groupId, linesAt(life, task.venue.id)]));
}

/**
 * Without the null check, a task with neither agreement nor key would count as agreed.
 */
export const isAgreed = (task: PickupTask): boolean =>
  task.acceptedScope !== null && task.acceptedScope === scopeKey(task);

export function pickupState(task: PickupTask) {
  if (isCollected(task)) return 'RECEIVED';
  if (!scopeKey(task)) return 'COLLECTING';
  // Where nothing is due, no payment has to be opened.
  const isPaid = amountAt(task) === 0 || task.payment?.state === 'RECIPIENT_CONFIRMED_RECEIVED';
  return isMet(task) && isAgreed(task) && isPaid && !task.problem ? 'READY_FOR_HANDOFF' : 'AWAITING_BUYER';
}

/** The order's own word on all of its places. */
export function pickupProgress(world: World, life: OrderLife) {
  const tasks = pickupTasks(world, life);
  // `every` is true for an empty list, so without this return an order that has no pickup tasks
  // would be reported as COMPLETED.
  if (tasks.length === 0) return {};
  const isDone = tasks.every(isCollected);
  const waiting = tasks.every(scopeKey) ? 'READY_FOR_PICKUP' : 'COLLECTING';
  // With one of two places collected, the state is PARTIALLY_RECEIVED and `status` is left out
  // altogether.
  return {
    ...(isDone && { status: 'COMPLETED' }),
    buyer_pickup: {
      all_groups_received: isDone,
      state: isDone ? 'RECEIVED' : tasks.some(isCollected) ? 'PARTIALLY_RECEIVED' : waiting,
    },
  };
}

const PAID_STATES = {
  AWAITING_TRANSFER: 'DUE',
  PAYER_REPORTED_SENT: 'SENT',
  RECIPIENT_CONFIRMED_RECEIVED: 'RECEIVED',
} as const;

/** A place's settlement, as the order's expenses count it. */
export const paidAt = (task: PickupTask) =>
  task.payment ? [{ id: task.payment.id, state: PAID_STATES[task.payment.state], amount: amountAt(task) }] : [];
