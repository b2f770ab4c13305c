import { startTestService } from '../../../src/test_kit/service';
import { shopper } from '../../../src/test_kit/shopping';
import type { Fields } from '../../../src/toolkit/lenient_values';
import type { LocalService } from '../../server';
import { assignCourier } from '../order_life/agreement/couriers';
import { type OrderLife, orderLives } from '../order_life/life';

let service: LocalService;
beforeEach(async () => {
  service = await startTestService();
});
afterEach(() => service.close());

type Buyer = Awaited<ReturnType<typeof shopper>>;

function orderOf(buyer: Buyer, goods: Fields) {
  const operate = (name: string, input = {}) => service.world.operations.run(name, { phone: buyer.phone, ...input });
  const { order } = operate('market_order', goods) as { order: string };
  const life = orderLives(service.world).get(order) as OrderLife;
  operate('order_pause');
  const group = `/venue-groups/${life.venues[0]?.groupId}`;
  const call = (path = '', body?: Fields) => buyer.call(`/orders/${order}${path}`, body);
  const read = async (path = '') => (await call(path)).body;
  async function dispatch(changes: Fields = {}) {
    const terms = await read(`${group}/zemra-dispatch/preview`);
    return call(`${group}/zemra-dispatch`, {
      ...terms,
      mode: 'GENERAL',
      maximum_zemra_fee: terms.compensation_terms.maximum_fee,
      acknowledge_zemra_fee: true,
      acknowledge_find_reward_exposure: true,
      ...changes,
    });
  }
  return { life, group, operate, call, read, dispatch, playOn: () => operate('order_step', { moves: 30 }) };
}

test('a delivery waits for its shopper, and the door asks for the goods at their agreed new price and for the fee', async () => {
  const { life, operate, call, read, dispatch, playOn } = orderOf(await shopper(service), {
    lines: 0,
    observed: 1,
    family: 'B',
  });
  life.search = { token: 'token', state: 'SEARCHING', chosen: null, fallback: false };
  assignCourier(service.world, life);
  playOn();
  expect(life.assignment?.state).toBe('PREPARING');
  expect((await dispatch({ maximum_zemra_fee: '0.01' })).status).toBe(409);
  await dispatch();

  operate('order_stall_changes_price', { unit_price: '40' });
  playOn();
  expect(life.collections).toMatchObject([{ state: 'ACCEPTED' }]);
  const { cases, order_revision } = await read('/goods-recovery');
  const quantity = cases[0].data.proposed_terms.requested_quantity;
  await call(`/goods-recovery/observed-sources/${cases[0].binding.line_id}/confirm`, {
    context_generation: life.contextGeneration,
    order_revision,
    expected_revision: cases[0].revision,
    approve_exact_successor_terms: true,
    quantity,
  });
  playOn();

  const goods = Number(quantity) * 4000;
  expect(life.payments.map(({ kind, amount }) => [kind, amount])).toEqual([
    ['B_REIMBURSEMENT', goods],
    ['FINAL_SERVICE', goods / 10],
  ]);
  expect((await read('/expenses')).not_yet_paid).toBe((goods * 0.011).toFixed(2));
  expect(await read()).toMatchObject({
    zemra_groups: [{ state: 'HANDED_TO_COURIER' }],
    packing_manifest: { lines: [{ prepared_quantity: quantity, packages: [{ state: 'HANDED_TO_COURIER' }] }] },
  });
});

test('a delivery’s quote counts the most that its shopper can ask for', async () => {
  const { life, group, call, read } = orderOf(await shopper(service), { lines: 0, observed: 1 });
  const { body } = await call('/service-quotes', {
    context_generation: life.contextGeneration,
    expected_order_revision: life.revision,
    expected_service_generation: 0,
    destination: { ...life.destination, floor: 0, required_stair_trips: 0 },
  });
  const { goods_maximum_exposure: goods, delivery_service_amount: delivery, ...components } = body.data.components;
  const { maximum_fee } = (await read(`${group}/zemra-dispatch/preview`)).compensation_terms;
  expect(Number(maximum_fee)).toBeGreaterThan(0);
  expect(Number(components.total_buyer_exposure)).toBeCloseTo(Number(goods) + Number(delivery) + Number(maximum_fee));
});

test('only a shopper who has collected is trusted, and a fourth only in place of another', async () => {
  const buyer = await shopper(service);
  const names = async (venue?: string) =>
    (await buyer.call(`/zemra/trusted?venue_id=${venue}`)).body.relations.map(({ public_name }: Fields) => public_name);
  let first: string | undefined;
  for (const turn of [1, 2, 3, 4]) {
    const { life, dispatch, playOn } = orderOf(buyer, { lines: 0, observed: 1 });
    await dispatch();
    const { venueId, shopper: collector } = life.collections[0] ?? {};
    const trust = async (more = {}) => {
      const body = { operation: 'ADD', order_id: life.id, expected_revision: 0, ...more };
      return (await buyer.call(`/zemra/trusted/${venueId}/${collector?.id}`, body)).status;
    };
    first ??= collector?.id;
    expect(await trust()).toBe(409);
    playOn();
    expect(await trust()).toBe(turn < 4 ? 200 : 409);
    if (turn < 4) continue;
    await trust({ replace_driver_id: first, replace_revision: 1 });
    expect(await names(venueId)).toEqual(['Madina', 'Rustam', 'Zarina']);
  }
});
