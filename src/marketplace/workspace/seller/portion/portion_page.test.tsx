import '../../../../test_kit/marketplace_edition';
import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { WORKBENCH_PEOPLE } from '../../../../../e2e/workbench/people';
import { BAHOR } from '../../../../../local_service/marketplace/business/businesses';
import { portionWire } from '../../../../../local_service/marketplace/business/fulfilment/portion_wire';
import { type Fulfilment, fulfilments } from '../../../../../local_service/marketplace/business/fulfilment/portions';
import { agreedLines } from '../../../../../local_service/marketplace/business/fulfilment/preparation';
import { workPoint } from '../../../../../local_service/marketplace/business/fulfilment/worked_points';
import { packagesIn, releaseOf } from '../../../../../local_service/marketplace/handover/seller/release';
import { orderLives } from '../../../../../local_service/marketplace/order_life/life';
import { movePayment } from '../../../../../local_service/marketplace/order_life/money/payments';
import { newestOrderOf } from '../../../../../local_service/marketplace/order_life/order_operations';
import { orderAtStall } from '../../../../../local_service/marketplace/order_life/refusals/order_at_stall';
import type { LocalService } from '../../../../../local_service/server';
import { phone as device } from '../../../../test_kit/phone';
import { drawSeller, workbenchPerson } from '../../../../test_kit/seller';
import { startTestService } from '../../../../test_kit/service';
import { shopper } from '../../../../test_kit/shopping';
import { businessOrderReference } from '../../../business/portions/portion_display';
import { goodsRecoveryText } from '../../../protocol/recovery/goods_recovery_text';
import { customerKelvo } from '../../../runtime/owner';

const PATIENT = { timeout: 10_000 };
let service: LocalService;
let buyer: Awaited<ReturnType<typeof shopper>>;
let phone: string;

beforeAll(async () => {
  service = await startTestService();
  buyer = await shopper(service);
  phone = buyer.phone;
});
afterAll(() => service.close());

/** The page is taken down with the test's last step: a read that is still under way would else draw outside `act`. */
const road = (name: string, walk: () => Promise<void>) => test(name, () => walk().finally(cleanup), 60_000);

const see = (text: string | RegExp) => screen.findAllByText(text, undefined, PATIENT);
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
const isBusy = () => screen.queryByLabelText('Loading') !== null;
const atRest = () => waitFor(() => expect(isBusy()).toBe(false), PATIENT);
/** The page takes no press while it reads. */
const press = (name: string | RegExp, role = 'button') =>
  waitFor(() => {
    expect(isBusy()).toBe(false);
    fireEvent.press(screen.getAllByRole(role, { name, disabled: false })[0] as never);
  }, PATIENT);

const newest = () =>
  fulfilments(service.world).get(newestOrderOf(service.world, phone).portions[0]?.id ?? '') as Fulfilment;

function order(input = {}): Fulfilment {
  service.world.operations.run('market_order', { phone, lines: 1, stall: 'B-5', ...input });
  service.world.operations.run('order_pause', { phone });
  return newest();
}

/** Ready, with its courier at the stall. */
function readyOrder(): Fulfilment {
  service.world.operations.run('sellers_go_home', {});
  const life = orderAtStall(service.world, phone, { lines: 1, stall: 'B-5' });
  life.plan = { id: 'plan', revision: 2, routeId: 'route-c-transfer', consented: true };
  workPoint(service.world, BAHOR.pointIds[1] ?? '');
  return newest();
}

async function open({ life }: Fulfilment, filter = /^New/) {
  await drawSeller(service, { initialBusinessId: BAHOR.id, initialSellerTab: 'portions' });
  await press(filter, 'radio');
  await press(`Open order ${businessOrderReference(life)}`);
}

/** Until the read that a wake asks for is under way. */
async function wake({ life }: Fulfilment) {
  const read = jest.spyOn(customerKelvo().runtime, 'read');
  const hasRead = () => read.mock.calls.some(([path]) => path === '/businesses');
  await waitFor(
    () => {
      // The socket may still be opening.
      if (!hasRead()) orderLives(service.world).changed(life);
      expect(hasRead()).toBe(true);
    },
    { ...PATIENT, interval: 500 },
  );
  read.mockRestore();
}

async function readAgain(one: Fulfilment) {
  await wake(one);
  await atRest();
}

road('an order is accepted and prepared; a colleague’s newer facts replace the saved ones', async () => {
  const one = order();
  await open(one);
  await press('Accept exact portion');
  await see('Prepare every agreed item.');
  expect(one.life.payments).toMatchObject([{ kind: 'C_SELLER', state: 'DUE' }]);
  expect(screen.getByRole('button', { name: 'Order ready' })).toBeDisabled();

  await atRest();
  type('Actual prepared quantity', '0,6');
  type('Package count', '2');
  type('Package labels · comma separated', 'Red');
  await press('Save preparation facts');
  await see('Quantity is outside the agreed range. Correct it.');
  await atRest();
  type('Actual prepared quantity', '0,55');
  await readAgain(one);
  await press('Save preparation facts');
  await see('Enter the package count and one unique label for each package.');

  await atRest();
  const colleague = await workbenchPerson(service, 'preparer');
  const path = `/businesses/${BAHOR.id}/portions/${one.portion.id}/fulfillment`;
  const line = {
    order_line_id: one.lines[0]?.id,
    actual_quantity: '0.5',
    package_count: 2,
    package_labels: ['Red', 'Blue'],
    expiry_date: null,
  };
  await colleague.call(`${path}/preparation`, {
    order_revision: 1,
    expected_revision: one.history.length,
    lines: [line],
  });
  await see('Red · Blue');
  await press('Order ready');
  await see('The pickup details will appear here automatically.');
  expect(one.history.map(({ state }) => state)).toEqual([
    'AGREED_PENDING_FULFILLMENT',
    'ACCEPTED',
    'PREPARING',
    'PREPARING',
    'READY',
  ]);
});

road('an acceptance of goods that have changed unseen is refused', async () => {
  const one = order();
  await open(one);
  await see('What to do');
  await readAgain(one);
  one.life.revision += 1;
  await press('Accept exact portion');
  await see('The order changed. Review the current items.');
  expect(one.portion.status).toBe('PENDING');
});

road('the reason for a rejection outlasts a read, but not a change of the order', async () => {
  const one = order({ lines: 2 });
  await open(one);
  await press('Cannot prepare');
  type('Reason / note', 'Sold out');
  await readAgain(one);
  expect(screen.getByLabelText('Reason / note')).toHaveDisplayValue('Sold out');
  one.life.revision += 1;
  await readAgain(one);
  expect(screen.queryAllByLabelText('Reason / note').length).toBe(0);

  await press('Cannot prepare');
  fireEvent(screen.getByLabelText(agreedLines(service.world, one)[1]?.source.terms.name ?? ''), 'valueChange', true);
  await press('Reject this portion');
  await waitFor(() => expect(one.rejection).toBe(`SELLER_CANNOT_FULFILL; items: ${one.lines[1]?.id}`), PATIENT);
  expect(one.life.cancelled).toBe(true);
});

road(
  'the seller confirms a transfer, reports spoilt goods, proves them again and stops for a cancellation',
  async () => {
    const one = readyOrder();
    const [transfer] = one.life.payments;
    if (transfer) movePayment(transfer, 'SENT');
    await open(one, /^In progress/);
    await see('Hand over order');
    await press('Additional actions');
    await press('Money received');
    await waitFor(() => expect(transfer?.state).toBe('RECEIVED'), PATIENT);

    const text = (key: Parameters<typeof goodsRecoveryText>[1]) => goodsRecoveryText('en', key);
    async function photograph(button: string) {
      device.camera.setNext({ bytes: Uint8Array.from([255, 216, 1]), type: 'image/jpeg' });
      await press(button);
      await press('Capture and submit');
      await screen.findByRole('button', { name: 'Confirm this photo', disabled: false }, PATIENT);
      await wake(one);
      fireEvent.press(screen.getByRole('button', { name: 'Confirm this photo' }));
    }
    device.permissions.allow('camera');
    await press(text('title'));
    type(text('reason'), 'Wet box');
    type(text('location'), 'Under the counter');
    await photograph(text('photo'));
    await see(text('hold'));
    expect(one.life.holds.size).toBe(1);
    fireEvent(screen.getByLabelText(text('safe')), 'valueChange', true);
    await photograph(text('correctionPhoto'));
    await see(text('revalidated'));
    expect(one.life.holds.size).toBe(0);

    await buyer.call(`/orders/${one.life.id}/goods-recovery/cancellations/request`, {
      context_generation: one.life.contextGeneration,
      order_revision: one.life.revision,
      reason: 'Too late',
    });
    await see(text('cancellation'));
    service.world.operations.run('order_step', { phone });
    expect(one.life.cancelled).toBe(false);
    fireEvent(screen.getByLabelText(text('ceaseTruth')), 'valueChange', true);
    // The panel reads after the page, and takes no press meanwhile.
    await waitFor(() => {
      const [cease] = screen.queryAllByRole('button', { name: text('cease') });
      if (cease) fireEvent.press(cease);
      expect(cease === undefined).toBe(true);
    }, PATIENT);
    service.world.operations.run('order_step', { phone });
    await see(text('money'));
  },
);

road('a package that the courier has not taken yet is photographed', async () => {
  const one = readyOrder();
  const [box] = packagesIn(service.world, releaseOf(service.world, one.life, one.portion));
  if (box) box.progress.state = 'HANDED_OVER';
  await open(one, /^In progress/);
  await see('Hand over order');
  await press('Additional actions');
  device.permissions.allow('camera');
  device.camera.setNext({ bytes: Uint8Array.from([255, 216, 1]), type: 'image/jpeg' });
  const before = box?.progress.revision ?? 0;
  for (const name of ['Live app camera', 'Capture and submit', 'Confirm this photo']) await press(name);
  await waitFor(() => expect(box?.progress.revision).toBe(before + 1), PATIENT);
  await atRest();
});

road('a portion that comes as a work offer is offered again, taken and passed to an employee', async () => {
  workPoint(service.world, BAHOR.pointIds[0] ?? '');
  const one = order({ stall: 'A-1' });
  service.world.operations.run('work_offers_expire', {});
  await open(one);
  await see('Goods at your point');
  expect(screen.queryAllByText(/Accept exact portion|Cannot prepare/).length).toBe(0);
  await press('Offer again');
  await waitFor(() => {
    for (const accept of screen.queryAllByRole('button', { name: 'ACCEPT' })) fireEvent.press(accept);
    expect(one.portion.status).toBe('ACCEPTED');
  }, PATIENT);
  await see('Prepare order');
  await press('Additional actions');
  await press(WORKBENCH_PEOPLE.preparer.fullName);
  await waitFor(
    () => expect(portionWire(service.world, one)).toMatchObject({ merchant_staff_offer: { state: 'OFFERED' } }),
    PATIENT,
  );
  await atRest();
});

test('the service lets only the staff decide, and only on what they saw', async () => {
  workPoint(service.world, BAHOR.pointIds[1] ?? '');
  const one = order();
  const accept = `/businesses/${BAHOR.id}/portions/${one.portion.id}/fulfillment/accept`;
  const [owner, stranger] = [await workbenchPerson(service, 'owner'), await workbenchPerson(service, 'newcomer')];
  const seen = { order_revision: 1, expected_revision: 1 };
  expect((await stranger.call(accept, seen)).status).toBe(403);
  expect((await stranger.call(`/orders/${one.life.id}/goods-recovery`)).status).toBe(404);
  expect((await owner.call(accept, { ...seen, expected_revision: 0 })).status).toBe(409);
  expect((await owner.call(accept, seen)).status).toBe(200);
  expect((await owner.call(accept.replace('accept', 'ready'), { ...seen, expected_revision: 2 })).status).toBe(409);

  service.world.operations.run('order_step', { phone });
  expect(one.portion.status).toBe('ACCEPTED');
  service.world.operations.run('sellers_go_home', {});
  service.world.operations.run('order_step', { phone });
  expect(one.portion.status).toBe('PREPARING');
});
