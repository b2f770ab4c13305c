import type { Fields } from '../../../src/toolkit/lenient_values';
import type { World } from '../../world';
import type { Basket } from '../baskets/baskets';
import { type Line, lineRecord, totalsOf, venueRecord, venuesOf } from '../baskets/lines';
import { changes } from '../ground/changes';
import { type OrderLife, orderLives, type PlacedOrder } from '../order_life/life';
import { orderDataProgress, orderProgress } from '../order_life/order_wire';

/** What was agreed at the checkout; all that moves afterwards is in `life`. */
export type Order = {
  life: OrderLife;
  basket: Basket;
  createdAt: string;
  /** Every line that the order ever had; the life says which of them still count. */
  lines: Line[];
  /** Parts of the confirmation that the order's `data` repeats. */
  agreed: Fields;
};

const create = () => ({
  /** The oldest first. */
  all: [] as Order[],
  /** Other subjects add their fields to the order's record here. */
  describers: [] as Array<(order: Order) => Fields>,
});
export const orders = (world: World) => world.part(create);

/** None for a life that a test began without a basket. */
export const orderOf = (world: World, life: OrderLife): Order | undefined =>
  orders(world).all.find((one) => one.life === life);

type Choices = Pick<PlacedOrder, 'family' | 'directPointIds' | 'destination' | 'recipient'>;

export function placeOrder(world: World, basket: Basket, choices: Choices, agreed: Fields): Order {
  const life = orderLives(world).begin({
    ...choices,
    id: world.random.uuid(),
    buyerId: basket.buyerId,
    contextGeneration: basket.contextGeneration,
    town: basket.town,
    venues: venuesOf(basket.lines).map(({ id, name, kind, position }) => ({
      groupId: world.random.uuid(),
      id,
      name,
      kind,
      position,
    })),
    lines: basket.lines.map(({ id, source, quantity, amount, maximum }) => ({
      id,
      venueId: source.venue.id,
      point: source.point,
      quantity,
      amount,
      maximum,
    })),
  });
  const order = { life, basket, createdAt: world.clock.iso(), lines: [...basket.lines], agreed };
  orders(world).all.push(order);
  basket.orderId = life.id;
  basket.revision += 1;
  changes(world).wake(basket.buyerId, basket.id, basket.revision);
  return order;
}

export const currentLines = ({ life, lines }: Order): Line[] =>
  life.lines.flatMap(({ id, quantity, amount, maximum }) =>
    lines.filter((line) => line.id === id).map((line) => ({ ...line, quantity, amount, maximum })),
  );

export const receiptMethodOf = (life: OrderLife) => (life.destination ? 'COURIER_DELIVERY' : 'BUYER_PICKUP');
export const payerKindOf = (life: OrderLife) => (life.recipient?.pays ? 'RECIPIENT' : 'ORDERER');

export function orderRecord(world: World, order: Order) {
  const { life } = order;
  const others: Fields = Object.assign({}, ...orders(world).describers.map((describe) => describe(order)));
  return {
    id: life.id,
    buyer_id: life.buyerId,
    basket_id: order.basket.id,
    market_id: life.venues[0]?.id,
    context_generation: life.contextGeneration,
    created_at: order.createdAt,
    // By these the app knows that a write whose reply it lost made an order.
    portions: life.portions.map(({ id }) => ({ id })),
    ...orderProgress(life),
    ...others,
    data: {
      ...order.agreed,
      composition: 'MULTI_VENUE_V2',
      receipt_method: receiptMethodOf(life),
      payer_kind: payerKindOf(life),
      settlement: { family: life.family },
      lines: currentLines(order).map(lineRecord),
      totals: totalsOf(life.lines, life.town.currency.code),
      venue_groups: venuesOf(order.lines).map((venue) => ({
        id: life.venues.find(({ id }) => id === venue.id)?.groupId,
        revision: 1,
        venue_id: venue.id,
        venue: venueRecord(venue),
      })),
      ...orderDataProgress(life),
    },
  };
}
