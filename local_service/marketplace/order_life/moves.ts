/*
 * Plays the people whom no user controls: sellers, couriers and receivers of money. movesOf
 * derives from the order's present state what each could do next, with a wait and a function that
 * does it. stepOrder makes the earliest move at once, while playOrders keeps a timer for each and
 * reviews them whenever the order changes. Moves hold no progress of their own, so a change made
 * by a user simply alters which ones are possible.
 */
import type { World } from '../../world';
import { assignCourier } from './agreement/couriers';
import { DRIVE_MS, handOver, isAccessOpen, moveDelivery } from './delivery/delivery';
import { type Assignment, type OrderLife, orderLives, type Portion } from './life';
import { advanceOf, askAtDoor, doorPayments, isAdvanced } from './money/courier_money';
import { moveDispute, receiverStepOf, receivingPortion } from './money/disputes';
import { askPayment, isPaidDirectly, isReceived, movePayment, paymentsOf, portionAmount } from './money/payments';
import { stateOf } from './recipient/invitations';
import { preparationBlockers } from './recipient/roles';

/** Something that a played person will do. It keeps its wait for as long as a move of its name is possible. */
export type Move = { name: string; afterMs: number; run: () => void };

/**
 * Returns a list of one, so that callers can spread it or answer with an empty list when nothing
 * is possible.
 */
export const move = (name: string, seconds: number, run: () => void): Move[] => [
  { name, afterMs: seconds * 1000, run },
];

const noOthers = (): Array<(life: OrderLife) => Move[]> => [];
/** Other subjects add the moves of their played people here. */
export const otherMoves = (world: World) => world.part(noOthers);

/**
 * Accepting and asking for the money belong together: a directly paid portion needs its payment
 * before the buyer has anything to report.
 */
export function acceptPortion(world: World, life: OrderLife, portion: Portion): void {
  portion.status = 'ACCEPTED';
  if (isPaidDirectly(life, portion)) askPayment(world, life, 'C_SELLER', portionAmount(life, portion), portion);
}

function sellerMoves(world: World, life: OrderLife, portion: Portion): Move[] {
  // Points in workedPoints make their own decisions, so no moves are played for them.
  if (life.workedPoints.has(portion.point.id) || preparationBlockers(life).length > 0) return [];
  const step = (deed: string, seconds: number, status: Portion['status']) =>
    move(`${portion.point.sellerName} (${portion.point.label}) ${deed}`, seconds, () => {
      if (status === 'ACCEPTED') acceptPortion(world, life, portion);
      else portion.status = status;
    });
  if (portion.status === 'PENDING') return step('accepts', 4, 'ACCEPTED');
  if (portion.status === 'ACCEPTED') return step('begins to prepare', 4, 'PREPARING');
  if (portion.status === 'PREPARING') return step('is ready', 20, 'READY');
  // A portion paid through the courier has no payments of its own, and every holds for an empty
  // list, so for it the advance alone decides.
  const isPaid =
    isAdvanced(life) && life.payments.filter(({ portionId }) => portionId === portion.id).every(isReceived);
  const isFetched = portion.status === 'READY' && life.assignment !== null && life.holds.size === 0;
  return isFetched && isPaid ? step('hands over', 15, 'HANDED_OVER') : [];
}

function receiverMoves(world: World, life: OrderLife): Move[] {
  // Money for the courier has no portion and therefore counts as played. A seller's money does not
  // when that point is in workedPoints.
  const isPlayed = (portionId: string | null) =>
    !life.portions.some(({ id, point }) => id === portionId && life.workedPoints.has(point.id));
  return [
    ...life.payments
      .filter(({ state, portionId }) => state === 'SENT' && isPlayed(portionId))
      .flatMap((payment) => move(`Payment ${payment.id} is confirmed`, 5, () => movePayment(payment, 'RECEIVED'))),
    ...life.disputes.flatMap((dispute) => {
      const next = isPlayed(receivingPortion(life, dispute)?.id ?? null) && receiverStepOf(dispute);
      return next ? move(`Case ${dispute.id} becomes ${next}`, 5, () => moveDispute(world, life, dispute, next)) : [];
    }),
  ];
}

function doorMoves(world: World, life: OrderLife, assignment: Assignment): Move[] {
  const { access } = assignment;
  if (access && isAccessOpen(world, assignment)) {
    // The wait is what is left until the deadline. The move then pulls the deadline back to now if
    // it still lies ahead, for instance when stepOrder runs it early.
    return move('The courier stays at ground level', (access.deadline - world.clock.now()) / 1000, () => {
      access.deadline = Math.min(access.deadline, world.clock.now());
    });
  }
  const due = doorPayments(life);
  // The money is asked once, as the new payments make the list non-empty. The goods stay with the
  // courier until each of those is received.
  if (due.length === 0) return move('The courier asks for the money', 3, () => askAtDoor(world, life));
  if (!due.every(isReceived)) return [];
  const unpack = () => moveDelivery(world, assignment, 'HANDOFF_PENDING');
  if (!life.recipient) return move('The courier offers the goods', 3, unpack);
  const code = life.challenges.find((one) => one.purpose === 'HANDOFF' && stateOf(world, one) === 'AWAITING');
  // With a recipient the handover waits until the code has been opened.
  if (!code?.opened) return [];
  return move('The courier takes the recipient’s code', 10, () => {
    code.state = 'CONSUMED';
    unpack();
    handOver(world, life);
  });
}

function courierMoves(world: World, life: OrderLife): Move[] {
  const { assignment, search } = life;
  if (!assignment) {
    const isAsked = search?.state === 'SEARCHING' || search?.state === 'PERSONAL_WAITING';
    return isAsked ? move('A courier takes the order', 8, () => assignCourier(world, life)) : [];
  }
  if (assignment.state === 'AT_DELIVERY_LOCATION') return doorMoves(world, life, assignment);
  if (assignment.state === 'DEPARTED_MARKET') {
    return move('The courier arrives', DRIVE_MS / 1000, () => moveDelivery(world, assignment, 'AT_DELIVERY_LOCATION'));
  }
  if (assignment.state !== 'PREPARING') return [];
  // A paying recipient has agreed to the plan, and has no page on which to agree to the advance.
  if (life.recipient?.pays && advanceOf(life) > 0 && paymentsOf(life, 'A1_PREFUND').length === 0) {
    // Without this move the advance would stay unasked, isAdvanced would remain false and the
    // courier could not set out.
    return move('The courier asks for the advance', 3, () => askPayment(world, life, 'A1_PREFUND', advanceOf(life)));
  }
  const hasAll = life.portions.every(({ status }) => status === 'HANDED_OVER') && life.holds.size === 0;
  if (!hasAll || !isAdvanced(life)) return [];
  return move('The courier sets out', 5, () => moveDelivery(world, assignment, 'DEPARTED_MARKET'));
}

/** All that the played people could do now. What only the buyer can do is never among it. */
export const movesOf = (world: World, life: OrderLife): Move[] =>
  life.cancelled
    ? []
    : [
        ...receiverMoves(world, life),
        ...life.portions.flatMap((portion) => sellerMoves(world, life, portion)),
        ...courierMoves(world, life),
        ...otherMoves(world).flatMap((movesIn) => movesIn(life)),
      ];

/** Makes the move that would come first; says which it was. */
export function stepOrder(world: World, life: OrderLife): string | null {
  // The sort is stable, so of moves with equal waits the one listed first wins, and receivers come
  // before sellers and couriers.
  const [first] = movesOf(world, life).sort((a, b) => a.afterMs - b.afterMs);
  if (!first) return null;
  first.run();
  orderLives(world).changed(life);
  return first.name;
}

export function playOrders(world: World): void {
  const lives = orderLives(world);
  // For each order, the running waits by key, each with the function that cancels it.
  const waitsByOrder = new Map<string, Map<string, () => void>>();
  lives.listen((life) => {
    const before = waitsByOrder.get(life.id) ?? new Map<string, () => void>();
    const waits = new Map<string, () => void>();
    waitsByOrder.set(life.id, waits);
    // A paused order has no moves here, so the last loop cancels its waits. On resuming they start
    // from the full time.
    for (const { name, afterMs } of life.paused ? [] : movesOf(world, life)) {
      // The pace is part of the key, so changing it drops the old wait and starts a new one: 20
      // seconds at pace 4 become 5.
      const key = `${name} at ${life.pace}`;
      if (waits.has(key)) continue;
      const make = () => {
        // The key goes before the move runs. Otherwise the next review would carry over a timer
        // that has already fired, and a move of the same name would not happen again.
        waitsByOrder.get(life.id)?.delete(key);
        // The move is looked up afresh, since the one found when the timer started may hold an
        // outdated state. If it is no longer possible, nothing runs.
        movesOf(world, life)
          .find((possible) => possible.name === name)
          ?.run();
        lives.changed(life);
      };
      // A wait already running is kept, so unrelated changes to the order do not start it over.
      waits.set(key, before.get(key) ?? world.clock.after(afterMs / life.pace, make));
    }
    // What was waiting but is no longer possible is cancelled.
    for (const [key, cancel] of before) if (!waits.has(key)) cancel();
  });
}
