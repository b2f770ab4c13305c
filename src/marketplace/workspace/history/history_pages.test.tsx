import '../../../test_kit/marketplace_edition';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { requiredPerson } from '../../../../local_service/accounts/people';
import { newestOrderOf } from '../../../../local_service/marketplace/order_life/order_operations';
import { orders } from '../../../../local_service/marketplace/orders/orders';
import type { LocalService } from '../../../../local_service/server';
import * as dialogs from '../../../platform/dialogs';
import { startTestService } from '../../../test_kit/service';
import { press, road, see } from '../../../test_kit/shop_page';
import { drawWorkspace, signInBuyer } from '../../../test_kit/workspace';
import { expenseHistorySchema } from '../../buyer/history/expense_record';
import { required } from '../../ui_kit/format/bindings';
import { readOf } from '../store/buyer_state';
import type { Workspace } from '../store/buyer_store';

const phone = '+12695550100';
let service: LocalService;
let workspace: Workspace;
/** The newest first; the oldest is cancelled. */
let ids: string[];

beforeAll(async () => {
  service = await startTestService();
  const { world } = service;
  requiredPerson(world, phone).countryCode = 'TJ';
  await signInBuyer(phone);
  for (let made = 0; made < 9; made += 1) {
    world.operations.run('market_order', { phone, lines: 1 });
    world.operations.run('order_pause', { phone });
    newestOrderOf(world, phone).cancelled = made === 0;
  }
  ids = orders(world)
    .all.map(({ life }) => life.id)
    .reverse();
});
afterEach(() => service.world.switches.clear());
afterAll(() => service.close());

const refuse = (match: string, status: number) =>
  service.world.switches.add({ match: `GET /api/kelvo${match}`, times: 9, refuse: { status, body: {} } });

road('the history filters its page of eight, and points to the next one', async () => {
  refuse(`/orders/${ids[0]}/expenses`, 404);
  workspace = await drawWorkspace({ tab: 'orders' });
  expect(await see('Limit for goods and agreed services')).toHaveLength(7);
  expect(screen.getAllByText('Goods')).toHaveLength(1);
  await press('Cancelled', 'radio');
  await see('No orders of this type on this page. Check other pages.');
  await press(/Next page/);
  await see(new RegExp(`#${ids[8]?.slice(-8)}`));
  expect(screen.getByRole('button', { name: /Next page/ })).toBeDisabled();
});

road("the expenses list an order that can't be read, and lead to another's estimate and breakdown", async () => {
  refuse(`/orders/${ids[1]}`, 404);
  workspace = await drawWorkspace({ tab: 'expenses', offset: 1 });
  expect(await see('Limit for goods and agreed services')).toHaveLength(7);
  expect(screen.getAllByText('Cancelled')).toHaveLength(1);
  await press(`Order ${ids[2]}`);
  await see('Limit for goods and agreed services');
  expect(screen.queryByText('Order cost')).toBeNull();
  await press('Expense details');
  await see('Payment obligations have not been issued yet.');
  await press('Open settlement');
  // The way back leads to the first orders, not to as many as were passed among the expenses.
  expect(workspace.get()).toMatchObject({ tab: 'order', orderID: ids[2], details: true, offset: 0 });
});

test('no expenses may also come as no list at all', () => {
  expect(expenseHistorySchema.parse({ orders: null }).orders).toEqual([]);
});

road('a half typed purchase list outlives a new revision of its order', async () => {
  workspace = await drawWorkspace({ tab: 'order', orderID: ids[2], details: true });
  await press('Procurement lists');
  fireEvent.changeText(screen.getByLabelText('List name'), 'Weekly');
  const life = required(orders(service.world).all.find((order) => order.life.id === ids[2])).life;
  life.revision += 1;
  await act(workspace.refresh);
  await waitFor(() => expect(readOf(workspace.get()).orderFamily?.order.current_revision).toBe(life.revision));
  expect(screen.getByLabelText('List name').props.value).toBe('Weekly');
});

road('a purchase list whose save got no answer is among the lists once its wait is closed', async () => {
  jest.spyOn(dialogs, 'showAlert').mockImplementation((_, __, buttons) => void buttons?.at(-1)?.onPress?.());
  workspace = await drawWorkspace({ tab: 'order', orderID: ids[3], details: true });
  await press('Procurement lists');
  fireEvent.changeText(screen.getByLabelText('List name'), 'Weekly');
  service.world.switches.add({ match: 'POST /api/kelvo/procurement-lists', dropReply: true });
  await press('Save list');
  await press('Check');
  expect(screen.queryByText(/could not be confirmed/)).toBeNull();
  await press('Close wait');
  await see('Weekly');
  jest.restoreAllMocks();
});

for (const [tab, path] of [
  ['basket', '/basket'],
  ['orders', '/orders'],
  ['expenses', '/expense-history'],
] as const) {
  road(`"${tab}" isn't called empty when its read has failed`, async () => {
    refuse(path, 500);
    workspace = await drawWorkspace({ tab });
    await waitFor(() => expect(workspace.get()).toMatchObject({ stale: true, loading: false }));
    expect(screen.queryByText(/No goods in your cart|No orders|Nothing to show/)).toBeNull();
  });
}
