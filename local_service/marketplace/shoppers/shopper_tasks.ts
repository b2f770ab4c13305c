import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { type Line, sourceTypeOf } from '../baskets/lines';
import { type OrderLife, orderLives, type PlacedVenue } from '../order_life/life';
import { currentLines, type Order, orders } from '../orders/orders';

const HOLD = 'ZEMRA_COLLECTION_NOT_READY';
const ACCEPTS_MS = 6000;
const COLLECTS_MS = 20_000;
const DECISION_MS = 600_000;

export type Candidate = { id: string; lineId: string; state: string; deadline: string };

/** The collection of one venue's goods, from the offer to a shopper on. */
export type ShopperTask = {
  id: string;
  order: Order;
  venue: PlacedVenue;
  driverId: string;
  state: 'OFFERED' | 'ACCEPTED' | 'CONSOLIDATED_READY';
  revision: number;
  candidates: Candidate[];
};

const create = () => new Map<string, ShopperTask>();
/** By the id of the venue group. */
export const shopperTasks = (world: World): Map<string, ShopperTask> => world.part(create);

export const linesIn = (order: Order, venue: PlacedVenue): Line[] =>
  currentLines(order).filter(({ source }) => source.venue.id === venue.id);

export const feeTerms = ({ town }: OrderLife) => ({
  maximum_fee: exactMoney(town.fare.base * 200),
  currency: town.currency.code,
  fee_policy_revision: 1,
});

/** The courier waits for goods that no seller prepares, and for every collection that has begun. */
export function holdForShoppers(world: World, life: OrderLife): void {
  const isAwaited = life.venues.some(({ id, groupId }) => {
    const task = shopperTasks(world).get(groupId);
    return task ? task.state !== 'CONSOLIDATED_READY' : life.lines.some((line) => line.venueId === id && !line.point);
  });
  if (isAwaited && life.destination) life.holds.add(HOLD);
  else life.holds.delete(HOLD);
}

function moved(world: World, task: ShopperTask): void {
  task.revision += 1;
  holdForShoppers(world, task.order.life);
  orderLives(world).changed(task.order.life);
}

function later(world: World, task: ShopperTask, delayMs: number, run: () => void): void {
  const { life } = task.order;
  world.clock.after(delayMs / life.pace, () => life.cancelled || run());
}

function collectOnceDecided(world: World, task: ShopperTask): void {
  moved(world, task);
  if (task.candidates.some(({ state }) => state === 'AWAITING_BUYER_DECISION')) return;
  later(world, task, COLLECTS_MS, () => {
    task.state = 'CONSOLIDATED_READY';
    moved(world, task);
  });
}

/** What the buyer declined, or let lapse, leaves the order and is not paid for. */
export function decideCandidate(world: World, task: ShopperTask, candidate: Candidate, state: string): void {
  if (candidate.state !== 'AWAITING_BUYER_DECISION') return;
  const { life } = task.order;
  candidate.state = state;
  if (state !== 'APPROVED_TO_PURCHASE') {
    life.lines = life.lines.filter(({ id }) => id !== candidate.lineId);
    life.cancelled ||= life.lines.length === 0;
    orderLives(world).revised(life);
  }
  collectOnceDecided(world, task);
}

export function offerTask(world: World, order: Order, venue: PlacedVenue, driverId: string): void {
  const task: ShopperTask = {
    id: world.random.uuid(),
    order,
    venue,
    driverId,
    state: 'OFFERED',
    revision: 0,
    candidates: [],
  };
  shopperTasks(world).set(venue.groupId, task);
  moved(world, task);
  later(world, task, ACCEPTS_MS, () => {
    task.state = 'ACCEPTED';
    for (const line of linesIn(order, venue).filter(({ find }) => find)) {
      const candidate = {
        id: world.random.uuid(),
        lineId: line.id,
        state: 'AWAITING_BUYER_DECISION',
        deadline: world.clock.iso(DECISION_MS),
      };
      task.candidates.push(candidate);
      later(world, task, DECISION_MS * order.life.pace, () =>
        decideCandidate(world, task, candidate, 'BUYER_DECISION_EXPIRED'),
      );
    }
    collectOnceDecided(world, task);
  });
}

function taskLine(task: ShopperTask, line: Line) {
  const { terms } = line.source;
  const candidate = task.candidates.find(({ lineId }) => lineId === line.id);
  const unit_price = line.find?.maximumUnitPrice;
  return {
    id: line.id,
    name: terms.name,
    names: terms.names,
    source_type: sourceTypeOf(line),
    budget: exactMoney(line.maximum),
    candidate: candidate && {
      id: candidate.id,
      revision: 1,
      data: {
        state: candidate.state,
        assignment_generation: 1,
        actual_quantity: line.quantity,
        unit: terms.unit,
        unit_price,
        actual_amount: exactMoney(line.amount),
        currency_code: task.order.life.town.currency.code,
        buyer_deadline: candidate.deadline,
        qualified: true,
      },
    },
  };
}

/** An order that the buyer collects has its tasks from the pickup's own model. */
export function describeTasks(world: World): void {
  orders(world).describers.push((order) =>
    order.life.destination === null
      ? {}
      : {
          zemra_groups: [...shopperTasks(world).values()]
            .filter((task) => task.order === order && task.state !== 'OFFERED')
            .map((task) => ({
              id: task.id,
              order_id: order.life.id,
              venue_group_id: task.venue.groupId,
              state: task.state,
              revision: task.revision,
              assignment_generation: 1,
              primary_driver_id: task.driverId,
              compensation_terms: feeTerms(order.life),
              lines: linesIn(order, task.venue).map((line) => taskLine(task, line)),
            })),
        },
  );
}
