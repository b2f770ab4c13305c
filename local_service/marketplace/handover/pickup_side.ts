/*
 * Plays the market shopper at personal pickups and carries out the final handover. For a place
 * without a worker, shopperMoves reads the task's current state and offers the next step: show the
 * meeting code, show the settlement code once the buyer reports the money as sent, then type the
 * buyer's goods code. Played and working shoppers both finish through takeGoodsCode. Two
 * operations let a person see the codes and type the goods code.
 */
import { Refusal } from '../../refusal';
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { orderLives } from '../order_life/life';
import { type Move, move, otherMoves } from '../order_life/moves';
import { newestOrderOf } from '../order_life/order_operations';
import { moveCollection } from '../shoppers/collections';
import { enterCode, isOpen, issueCode } from './codes';
import {
  amountAt,
  collectionOf,
  isMet,
  type PickupTask,
  pickupState,
  pickupTasks,
  portionsAt,
  scopeKey,
} from './pickup_tasks';

/**
 * Checks the state before it enters the code, because a used goods code turns the state into
 * RECEIVED. A wrong code leaves the portions and the collection as they were. The current code's
 * id is passed on here, so a caller with a challenge id compares it beforehand.
 */
export function takeGoodsCode(world: World, task: PickupTask, digits: unknown): boolean {
  const { goods } = task.codes;
  if (pickupState(task) !== 'READY_FOR_HANDOFF' || !enterCode(world, goods, goods?.id, digits)) return false;
  for (const portion of portionsAt(task)) portion.status = 'HANDED_OVER';
  const collection = collectionOf(task);
  if (collection) moveCollection(collection, 'HANDED_TO_BUYER');
  return true;
}

function shopperMoves(world: World, task: PickupTask): Move[] {
  const { codes } = task;
  const step = (deed: string, seconds: number, run: () => void) =>
    move(`At ${task.venue.name} the market shopper ${deed}`, seconds, run);
  if (!scopeKey(task)) return [];
  // Stands before the worker check, so a problem is settled this way at worked places too.
  if (task.problem) return step('settles the problem', 20, () => Object.assign(task, { problem: null }));
  if (task.workerId) return [];
  if (!isMet(task) && !isOpen(world, codes.pair)) {
    return step('shows the meeting code', 1, () =>
      Object.assign(codes, { pair: issueCode(world, 'PAIR_MEETING', true) }),
    );
  }
  if (task.payment?.state === 'PAYER_REPORTED_SENT' && !isOpen(world, codes.money)) {
    return step('counts the money', 3, () => Object.assign(codes, { money: issueCode(world, 'MONEY_RECEIPT', true) }));
  }
  // An issued code that the buyer hasn't shown yet isn't typed.
  if (!codes.goods?.wasShown || !isOpen(world, codes.goods) || pickupState(task) !== 'READY_FOR_HANDOFF') return [];
  return step('enters the buyer’s code', 12, () => takeGoodsCode(world, task, codes.goods?.digits));
}

export function playPickupSide(world: World): void {
  otherMoves(world).push((life) => pickupTasks(world, life).flatMap((task) => shopperMoves(world, task)));

  const phone = '+992901234567';
  world.operations.add(
    'pickup_side',
    'What the other side shows at a personal pickup: the codes to type, and the amount',
    { phone },
    (input) =>
      pickupTasks(world, newestOrderOf(world, input.phone)).map((task) => ({
        place: task.venue.name,
        state: pickupState(task),
        amount: exactMoney(amountAt(task)),
        meeting_code: isOpen(world, task.codes.pair) ? task.codes.pair?.digits : null,
        settlement_code: isOpen(world, task.codes.money) ? task.codes.money?.digits : null,
        goods_code: task.workerId && isOpen(world, task.codes.goods) ? task.codes.goods?.digits : null,
        problem: task.problem,
      })),
  );
  world.operations.add(
    'pickup_enter_code',
    "The market shopper types the buyer's goods code",
    { phone, code: '123456' },
    (input) => {
      const life = newestOrderOf(world, input.phone);
      const accepted = pickupTasks(world, life).some((task) => takeGoodsCode(world, task, input.code));
      // Comes before the refusal, so a failed entry is announced as well.
      orderLives(world).changed(life);
      if (!accepted) throw new Refusal(409, 'This is not the current code.');
    },
  );
}
