/*
 * Lets a person read their orders and expenses over HTTP, and adds two operations that fill a
 * basket or place an order in one step. The reads find orders through `ordersOf`, which keeps
 * those whose life carries the person's own id, so a foreign order looks the same as one that does
 * not exist. The operations share `fillBasket`: one stops at the basket, the other hands it on to
 * `placeOrder` with made-up delivery details.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fieldsOf, sizeOrNull } from '../../../src/toolkit/lenient_values';
import { countryOfPhone, requiredPerson } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import type { OperationInput } from '../../operations';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { openBasket } from '../baskets/baskets';
import { type FindRequest, pricedLine } from '../baskets/lines';
import { type Source, sources } from '../baskets/sources';
import { changes } from '../ground/changes';
import { missing, paramOf } from '../order_life/requests';
import { expenseRecord } from './expenses';
import { type Order, orderRecord, orders, placeOrder } from './orders';

/** The newest first. */
const ordersOf = (world: World, request: FastifyRequest): Order[] => {
  // `filter` makes a new array, so the `reverse` after it leaves the stored orders in their
  // oldest-first order.
  const { id } = passengerOf(world, request);
  return orders(world)
    .all.filter(({ life }) => life.buyerId === id)
    .reverse();
};

/**
 * The id comes from the route unless a caller passes one. It may be of any type: the strict
 * comparison matches nothing for null or a number, which ends in ORDER_NOT_FOUND.
 */
export function ownOrder(world: World, request: FastifyRequest, id: unknown = paramOf(request, 'order')): Order {
  const order = ordersOf(world, request).find(({ life }) => life.id === id);
  if (!order) throw missing('ORDER_NOT_FOUND');
  return order;
}

/**
 * Cuts one page out of the person's orders. With 45 orders and no limit, offset 20 gives orders 20
 * to 39 and `next_offset` 40; offset 40 gives the last five and null, because 60 is past the end.
 */
function pageOf(world: World, request: FastifyRequest) {
  const { limit, offset } = fieldsOf(request.query);
  const from = sizeOrNull(offset) ?? 0;
  const to = from + (sizeOrNull(limit) ?? 20);
  const all = ordersOf(world, request);
  return { page: all.slice(from, to), next_offset: to < all.length ? to : null };
}

/** A new basket with the least quantity of the first goods of the person's country: sold, seen at a stall, sought. */
function fillBasket(world: World, { phone, lines = 2, observed = 0, finds = 0, stall }: OperationInput) {
  const person = requiredPerson(world, phone);
  // An account's country follows its phone's place, and the simulated phone starts where nothing is sold.
  const country = person.countryCode === 'US' ? countryOfPhone(phone) : person.countryCode;
  const all = [...sources(world).values()].filter(
    ({ orderable, venue }) => orderable && venue.town.countryCode === country,
  );
  // Sources without a point serve both the observed lines and the finds.
  const seen = all.filter(({ point }) => !point);
  // Prices a line at the smallest quantity that the source's rules allow, or at 1 where they set
  // no minimum. Passing `find` makes it a sought line with a price ceiling.
  const least = (one: Source, find: FindRequest | null = null) =>
    pricedLine(world.random.uuid(), one, one.terms.quantity_rules?.minimum ?? '1', find);
  // The finds start where the observed lines stop, so no source is used for both: with `observed`
  // 1 and `finds` 2, the first of `seen` is observed and the next two are sought. Where there are
  // too few sources, the slices come out shorter without an error.
  const goods = [
    ...all
      .filter(({ point }) => point && (!stall || point.label === stall))
      .slice(0, lines)
      .map((one) => least(one)),
    ...seen.slice(0, observed).map((one) => least(one)),
    ...seen
      .slice(observed, observed + finds)
      .map((one) => least(one, { maximumUnitPrice: one.terms.unit_price, requirements: {} })),
  ];
  // Checked before the basket is opened, so a refusal leaves no empty basket behind. The first
  // line also decides the basket's town.
  if (!goods[0]) throw new Refusal(409, "Nothing is on sale in this person's country.");
  const basket = openBasket(world, person.id, goods[0].source.venue.town);
  basket.lines = goods;
  changes(world).wake(person.id, basket.id, basket.revision);
  return basket;
}

function orderAtOnce(world: World, input: OperationInput) {
  const { family = 'C', pickup = false, recipient = null } = input;
  const basket = fillBasket(world, input);
  const { center, countryCode: country_code, cityId: city_id } = basket.town;
  // About 900 metres north of the town's centre and a little to the east.
  const door = { lat: center.lat + 0.008, lon: center.lon + 0.006, address: 'Main Street, 12', instructions: '' };
  // A null recipient stays null, which below means that the person orders for themselves.
  const other = recipient && { name: 'Nigina', timing: '18:00', pays: recipient === 'pays' };
  const payer = other?.pays ? 'RECIPIENT' : 'ORDERER';
  // The same facts go in twice: the first object shapes the order's life, the second is repeated
  // in the `data` of the order's record. Spreading `false` adds nothing, so a pickup carries no
  // address there.
  const { life } = placeOrder(
    world,
    basket,
    { family, directPointIds: [], destination: pickup ? null : door, recipient: other },
    {
      delivery: { ...(!pickup && door), country_code, city_id, recipient: other ? 'THIRD_PARTY' : 'SELF' },
      recipient_details: other && { name: other.name, phone: '+992900000001', timing_context: other.timing, payer },
    },
  );
  return { order: life.id };
}

export function registerOrders(app: FastifyInstance, world: World): void {
  app.get('/api/kelvo/orders', async (request) =>
    pageOf(world, request).page.map(({ life }) => ({ id: life.id, current_revision: life.revision })),
  );
  app.get('/api/kelvo/orders/:order', async (request) => orderRecord(world, ownOrder(world, request)));
  app.get('/api/kelvo/orders/:order/expenses', async (request) => expenseRecord(world, ownOrder(world, request)));
  app.get('/api/kelvo/expense-history', async (request) => {
    // The sums share the paging of the order list, but here the next offset is returned too.
    const { page, next_offset } = pageOf(world, request);
    // Without what the sums are made of.
    const sums = page.map((order) => ({ ...expenseRecord(world, order), components: undefined, goods: undefined }));
    return { orders: sums, next_offset };
  });

  // Shared by both operations; the second adds its own fields to it.
  const example = { phone: '+992901234567', lines: 2, observed: 0, finds: 0, stall: '' };
  world.operations.add('market_basket', 'Gives the person a new basket with goods in it', example, (input) => ({
    basket: fillBasket(world, input).id,
  }));
  world.operations.add(
    'market_order',
    'Orders goods for the person in one step; "recipient" is null, "receives" or "pays"',
    { ...example, family: 'C', pickup: false, recipient: null },
    (input) => orderAtOnce(world, input),
  );
}
