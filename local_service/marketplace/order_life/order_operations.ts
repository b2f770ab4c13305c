/*
 * Adds named operations that look at a person's newest order or disturb it: pause, hurry or step
 * its sellers and courier, dispute a transfer, change terms or find stairs. Each one goes through
 * `add`, which finds the order by phone, runs the change, announces it to the listeners and
 * returns a summary. A `Refusal` thrown by the change ends the operation before anything is
 * announced.
 */
import { requiredPerson } from '../../accounts/people';
import type { OperationInput } from '../../operations';
import { Refusal } from '../../refusal';
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { stairFee } from './agreement/quotes';
import { type OrderLife, orderLives } from './life';
import { doorPayments } from './money/courier_money';
import { movePayment, paymentsOf } from './money/payments';
import { movesOf, stepOrder } from './moves';

const ACCESS_DECISION_MS = 5 * 60_000;

/**
 * Takes the last of the person's orders as `all()` lists them. Cancelled and delivered orders are
 * not left out, so the newest may be one that no longer moves.
 */
export function newestOrderOf(world: World, phone: string): OrderLife {
  const { id } = requiredPerson(world, phone);
  const life = orderLives(world)
    .all()
    .filter(({ buyerId }) => buyerId === id)
    .at(-1);
  if (!life) throw new Refusal(409, 'This person has not ordered any goods.');
  return life;
}

export function addOrderOperations(world: World): void {
  // Built after the change, so it shows the new state and the moves that now come next.
  const summary = (life: OrderLife) => ({
    order: life.id,
    paused: life.paused,
    sellers: life.portions.map(({ point, status }) => `${point.sellerName}: ${status}`),
    courier: life.assignment && `${life.assignment.courier.name}: ${life.assignment.state}`,
    payments: life.payments.map(({ kind, amount, state }) => `${kind} ${exactMoney(amount)}: ${state}`),
    next: movesOf(world, life).map(({ name }) => name),
  });
  const add = (name: string, about: string, example: object, run: (life: OrderLife, input: OperationInput) => void) =>
    world.operations.add(name, about, { phone: '+992901234567', ...example }, (input) => {
      const life = newestOrderOf(world, input.phone);
      run(life, input);
      orderLives(world).changed(life);
      return summary(life);
    });

  add('order_state', 'What sellers and courier see of the newest order, and what they will do next', {}, () => {});
  add('order_pause', 'Sellers and courier wait; false lets them go on', { paused: true }, (life, { paused = true }) => {
    life.paused = Boolean(paused);
  });
  add('order_speed', 'Sellers and courier work this many times as fast', { times: 5 }, (life, { times }) => {
    // Written as a negated comparison to catch what is not a number too: a missing `times` becomes
    // NaN, which is not above 0 and is refused along with 0 and negative values.
    if (!(Number(times) > 0)) throw new Refusal(422, '"times" is a number above 0.');
    life.pace = Number(times);
  });
  add('order_step', 'Sellers and courier make their next moves at once', { moves: 1 }, (life, { moves = 1 }) => {
    // The work happens in the condition. It stops after `moves` steps, or earlier when `stepOrder`
    // has no further move to make.
    for (let made = 0; made < moves && stepOrder(world, life); made++);
  });
  add(
    'seller_disputes_transfer',
    'A seller says that a reported transfer did not arrive ("NOT_RECEIVED") or was short ("AMOUNT_MISMATCH")',
    { problem: 'NOT_RECEIVED' },
    (life, { problem = 'NOT_RECEIVED' }) => {
      // Once a courier has collected goods, their payment can no longer be disputed here. With two
      // portions, one of them HANDED_OVER, only the other's payment is looked for.
      const collected = life.portions.filter(({ status }) => status === 'HANDED_OVER').map(({ id }) => id);
      const payment = paymentsOf(life, 'C_SELLER').find(
        ({ state, portionId }) => (state === 'SENT' || state === 'RECEIVED') && !collected.includes(String(portionId)),
      );
      if (!payment) throw new Refusal(409, 'No transfer is reported for goods that are still at a seller.');
      movePayment(payment, 'PROBLEM', String(problem));
    },
  );
  add(
    'payment_terms_change',
    'The terms of payment change before a courier is found; the buyer chooses anew',
    {},
    (life) => {
      if (!life.plan || life.assignment) throw new Refusal(409, 'This needs a payment plan and no courier yet.');
      // Plan and search go together, since the search was begun under the old terms. A route
      // revision of 1 becomes 2, which marks the new terms.
      Object.assign(life, { plan: null, search: null, routeRevision: life.routeRevision + 1 });
    },
  );
  add('trusted_courier_declines', 'The courier who was asked in person says no', {}, ({ search }) => {
    if (search?.state !== 'PERSONAL_WAITING') throw new Refusal(409, 'No courier is being asked in person.');
    // With a fallback the search goes on among other couriers; without one it ends and waits for
    // the buyer.
    Object.assign(search, { chosen: null, state: search.fallback ? 'SEARCHING' : 'PERSONAL_WAIT_ENDED' });
  });
  add(
    'courier_in_tunnel',
    'The courier reports no position for these seconds',
    { seconds: 25 },
    (life, { seconds = 25 }) => {
      if (!life.assignment) throw new Refusal(409, 'No courier has taken this order yet.');
      life.assignment.silentUntil = world.clock.now() + seconds * 1000;
    },
  );
  add(
    'courier_finds_stairs',
    'The courier finds more stairs than were agreed; the payer chooses',
    { floor: 6, trips: 2 },
    (life, { floor = 6, trips = 2 }) => {
      const { assignment } = life;
      // Extra stairs change what is due at the door, so they can't be found once door payments
      // exist.
      if (!assignment || doorPayments(life).length > 0) {
        throw new Refusal(409, 'This needs a courier who has not yet asked for the money.');
      }
      const fee = stairFee(life, { floor, required_stair_trips: trips, suitable_working_elevator: false });
      const deadline = world.clock.now() + ACCESS_DECISION_MS;
      // A new id each time: finding stairs again replaces the proposal, and an answer that names
      // the earlier one no longer matches. The payer has 300,000 ms from now, and `choice` stays
      // null until then or until a decision.
      assignment.access = { id: world.random.uuid(), floor, trips, fee, deadline, choice: null };
      assignment.revision += 1;
    },
  );
}
