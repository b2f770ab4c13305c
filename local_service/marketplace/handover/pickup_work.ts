/*
 * Lets the workbench's shopper work a personal pickup while the buyer is played. The operation
 * finds an open pickup or has one ordered, assigns the worker and steps the order until its goods
 * are ready. After that, changes to the order wake the worker, and buyerMoves enters the codes
 * that the worker shows, pays, and finally shows the goods code.
 */
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { changes } from '../ground/changes';
import { WORKBENCH_PEOPLE } from '../ground/people';
import { workbenchPersonId } from '../ground/workbench_people';
import { orderLives } from '../order_life/life';
import { type Move, move, otherMoves, stepOrder } from '../order_life/moves';
import { enterCode, isOpen, issueCode } from './codes';
import { isCollected, isMet, type PickupTask, pickupState, pickupTasks, scopeKey } from './pickup_tasks';

/** Has no buyer's app, so the service plays her. */
const PLAYED_BUYER = 'newcomer';

function buyerMoves(world: World, task: PickupTask): Move[] {
  const { pair, money, goods } = task.codes;
  const step = (deed: string, run: () => void) => move(`At ${task.venue.name} the buyer ${deed}`, 8, run);
  if (task.life.buyerId !== workbenchPersonId(PLAYED_BUYER)) return [];
  if (pair?.wasShown && isOpen(world, pair)) {
    return step('enters the meeting code', () => enterCode(world, pair, pair.id, pair.digits));
  }
  // A missing payment counts as AWAITING_TRANSFER, so this covers the first payment and one that
  // the shopper sent back. Either way a new attempt takes its place, with its own id, revision 1,
  // and already reported as sent.
  if (isMet(task) && (task.payment?.state ?? 'AWAITING_TRANSFER') === 'AWAITING_TRANSFER') {
    return step('agrees and pays', () => {
      task.acceptedScope = scopeKey(task);
      task.payment = { id: world.random.uuid(), revision: 1, state: 'PAYER_REPORTED_SENT' };
    });
  }
  if (task.payment && money?.wasShown && isOpen(world, money)) {
    const received = { ...task.payment, state: 'RECIPIENT_CONFIRMED_RECEIVED' } as const;
    return step('enters the settlement code', () => {
      enterCode(world, money, money.id, money.digits);
      task.payment = received;
    });
  }
  if (pickupState(task) !== 'READY_FOR_HANDOFF' || isOpen(world, goods)) return [];
  return step('shows the goods code', () => {
    task.codes.goods = issueCode(world, 'FINAL_DELIVERY_RECEIPT', true);
  });
}

/** Lets the workbench's market shopper stand in for the played one at a personal pickup. */
export function offerPickupWork(world: World): void {
  const lives = orderLives(world);
  const newestOpen = () =>
    lives
      .all()
      .flatMap((life) => (life.cancelled ? [] : pickupTasks(world, life)))
      .findLast((task) => !isCollected(task));

  // Shared by all orders, so each wake carries a higher number than the one before.
  let wakes = 0;
  lives.listen((life) => {
    for (const { workerId } of pickupTasks(world, life)) if (workerId) changes(world).wake(workerId, life.id, ++wakes);
  });
  otherMoves(world).push((life) => pickupTasks(world, life).flatMap((task) => buyerMoves(world, task)));

  world.operations.add(
    'pickup_take_over',
    "The workbench's market shopper takes the newest personal pickup; without one, a played buyer orders",
    {},
    () => {
      if (!newestOpen())
        world.operations.run('market_order', { phone: WORKBENCH_PEOPLE[PLAYED_BUYER].phone, pickup: true });
      const task = newestOpen();
      if (!task) throw new Refusal(409, 'There is no personal pickup.');
      // Drops a code of the played shopper, so that the worker issues a new one. After the meeting
      // it must stay, since isMet reads its `isUsed`.
      if (!task.workerId && !isMet(task)) task.codes.pair = undefined;
      task.workerId = workbenchPersonId('shopper');
      // Ends at the first scope key, or when stepOrder returns a falsy value. The worker is set
      // beforehand, so shopperMoves already leaves the codes to them.
      while (!scopeKey(task) && stepOrder(world, task.life));
      lives.changed(task.life);
      return { order: task.life.id, task: task.venue.groupId };
    },
  );
}
