/*
 * Drives the seller's portion page through its drawn controls against a local service, and checks
 * the service's own records as well as the screen. `order` and `readyOrder` put a portion into the
 * service's world, `open` draws the seller's workspace and goes to that portion, and `pressUntil`
 * carries most steps from there. The service, the buyer and the phone are set up once and shared
 * by the whole file, so `newest` looks up the latest order of that phone. Where a test needs a
 * colleague, the buyer or a stranger, it calls the service directly beside the page.
 */
import '../../../../test_kit/marketplace_edition';
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { BAHOR } from '../../../../../local_service/marketplace/business/businesses';
import { portionWire } from '../../../../../local_service/marketplace/business/fulfilment/portion_wire';
import { type Fulfilment, fulfilments } from '../../../../../local_service/marketplace/business/fulfilment/portions';
import { agreedLines } from '../../../../../local_service/marketplace/business/fulfilment/preparation';
import { workPoint } from '../../../../../local_service/marketplace/business/fulfilment/worked_points';
import { changes } from '../../../../../local_service/marketplace/ground/changes';
import { WORKBENCH_PEOPLE } from '../../../../../local_service/marketplace/ground/people';
import { packagesIn, releaseOf } from '../../../../../local_service/marketplace/handover/seller/release';
import { orderLives, type Payment } from '../../../../../local_service/marketplace/order_life/life';
import { moveDispute, openDispute } from '../../../../../local_service/marketplace/order_life/money/disputes';
import { movePayment } from '../../../../../local_service/marketplace/order_life/money/payments';
import { newestOrderOf } from '../../../../../local_service/marketplace/order_life/order_operations';
import { orderAtStall } from '../../../../../local_service/marketplace/order_life/refusals/order_at_stall';
import type { LocalService } from '../../../../../local_service/server';
import { phone as device } from '../../../../test_kit/phone';
import { drawSeller, workbenchPerson } from '../../../../test_kit/seller';
import { startTestService } from '../../../../test_kit/service';
import { atRest, press, road, see, settled } from '../../../../test_kit/shop_page';
import { shopper } from '../../../../test_kit/shopping';
import { businessOrderReference } from '../../../business/portions/portion_display';
import { goodsRecoveryText } from '../../../protocol/recovery/goods_recovery_text';
import { customerKelvo } from '../../../runtime/owner';
import { publicProductName } from '../../../ui_kit/format/product_name';

let service: LocalService;
let buyer: Awaited<ReturnType<typeof shopper>>;
let phone: string;

beforeAll(async () => {
  service = await startTestService();
  buyer = await shopper(service);
  phone = buyer.phone;
});
afterAll(() => service.close());

const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
/**
 * Gives back a check rather than an answer, so that `pressUntil` can ask again on each try.
 * Whoever wants the answer at once calls the result too, as in `shows(text)()`.
 */
const shows = (text: string | RegExp) => () => screen.queryAllByText(text).length > 0;

/** The page and its panels take no press while they read. */
const pressUntil = (name: string | RegExp, isDone: () => boolean, role = 'button') =>
  waitFor(() => {
    // Once the goal is reached no control is looked up, so the last try presses nothing. Until
    // then each try presses the first enabled match, and the throw below is what makes `waitFor`
    // try again. A control may therefore be pressed more than once: use this for actions that bear
    // repeating or whose control goes away or is disabled after the first press.
    const [control] = isDone() ? [] : screen.queryAllByRole(role, { name, disabled: false });
    if (control) fireEvent.press(control);
    if (!isDone()) throw new Error(`Nothing came of "${name}".`);
  });

/**
 * Passes at once without a press if the text isn't on the screen, so make sure first that it is
 * there.
 */
const pressUntilGone = (name: string) => pressUntil(name, () => !shows(name)());
const unfoldOptions = () => pressUntil('Additional actions', shows('Assigned working people'));

/**
 * Stops with the picture taken but not confirmed, so that a test can change something before the
 * confirming press.
 */
async function takePhoto(button: string) {
  device.permissions.allow('camera');
  device.camera.setNext({ bytes: Uint8Array.from([255, 216, 1]), type: 'image/jpeg' });
  await pressUntil(button, shows('Capture and submit'));
  await pressUntil('Capture and submit', shows('Confirm this photo'));
}

/**
 * The cast drops undefined from the type, so this may only be called once an order with a portion
 * exists.
 */
const newest = () =>
  fulfilments(service.world).get(newestOrderOf(service.world, phone).portions[0]?.id ?? '') as Fulfilment;

/**
 * `input` is spread last and so replaces the defaults, as `{ lines: 2 }` does. Don't pass another
 * phone: the pause and `newest` still use the shared one.
 */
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

/**
 * The portion is found by the reference that the queue shows, not by its id. The filter is a radio
 * known by the start of its name: new portions by default, `/^In progress/` for those under way.
 * The row's disappearance is taken as the sign that the page has replaced the queue.
 */
async function open({ life }: Fulfilment, filter = /^New/) {
  await drawSeller(service, { initialBusinessId: BAHOR.id, initialSellerTab: 'portions' });
  const reference = businessOrderReference(life);
  await pressUntil(filter, shows(`Order ${reference}`), 'radio');
  await pressUntil(`Open order ${reference}`, () => !shows(`Order ${reference}`)());
}

/** As a wake makes the page do. */
async function readAgain({ life }: Fulfilment) {
  // The change is announced over a socket, so one has to be connected first, or the announcement
  // would reach nobody and the wait below would run out.
  await waitFor(() => expect(changes(service.world).sockets.size).toBeGreaterThan(0));
  await settled();
  // Set only after the page has settled, so that an earlier read isn't taken for the one that the
  // change brings. `flat` joins the arguments of all calls, so the path is looked for among them.
  const read = jest.spyOn(customerKelvo().runtime, 'read');
  orderLives(service.world).changed(life);
  await waitFor(() => expect(read.mock.calls.flat()).toContain('/businesses'));
  read.mockRestore();
  await settled();
}

road('an order is accepted and prepared; a colleague’s newer facts replace the saved ones', async () => {
  const colleague = await workbenchPerson(service, 'preparer');
  const one = order();
  await open(one);
  await pressUntil('Accept exact portion', shows('Prepare every agreed item.'));
  expect(one.life.payments).toMatchObject([{ kind: 'C_SELLER', state: 'DUE' }]);
  const reference = businessOrderReference(one.life);
  await press('Back');
  await pressUntil(`Open order ${reference}`, shows('Prepare every agreed item.'));
  // Nothing is prepared yet, so the page must not offer this step.
  expect(screen.queryByRole('button', { name: 'Order ready' })).toBeNull();

  await atRest();
  // The quantity is complained of first: 0,6 lies outside the agreed range. With 0,55 that
  // complaint is gone and the packages come next, as two are counted but only "Red" is named.
  type('Actual prepared quantity', '0,6');
  type('Package count', '2');
  type('Package labels · comma separated', 'Red');
  await pressUntil('Save preparation facts', shows('Quantity is outside the agreed range. Correct it.'));
  await atRest();
  type('Actual prepared quantity', '0,55');
  await readAgain(one);
  await pressUntil('Save preparation facts', shows('Enter the package count and one unique label for each package.'));

  await atRest();
  const path = `/businesses/${BAHOR.id}/portions/${one.portion.id}/fulfillment`;
  // Here the facts agree with each other: two packages and two different labels.
  const line = {
    order_line_id: one.lines[0]?.id,
    actual_quantity: '0.5',
    package_count: 2,
    package_labels: ['Red', 'Blue'],
    expiry_date: null,
  };
  // The history has one entry for each revision, so a fresh portion is at 1 and an accepted one at
  // 2. Its length is therefore the revision that the colleague must have seen for the write to be
  // taken.
  await act(() =>
    colleague.call(`${path}/preparation`, {
      order_revision: 1,
      expected_revision: one.history.length,
      lines: [line],
    }),
  );
  await see('Red · Blue');
  await atRest();
  // A typed batch reference that isn't saved yet holds back the ready step, because being ready
  // would freeze the facts without it.
  type('Batch reference', '7');
  expect(screen.queryByRole('button', { name: 'Order ready' })).toBeNull();
  await pressUntil('Save preparation facts', () => one.prepared[line.order_line_id ?? '']?.batch_reference === '7');
  await pressUntil('Order ready', shows('The pickup details will appear here automatically.'));
  // Four saves were tried, the colleague's among them, but only three left a PREPARING entry: one
  // that doesn't go through adds nothing to the history.
  expect(one.history.map(({ state }) => state)).toEqual([
    'AGREED_PENDING_FULFILLMENT',
    'ACCEPTED',
    'PREPARING',
    'PREPARING',
    'PREPARING',
    'READY',
  ]);
});

road('an acceptance of goods that have changed unseen is refused', async () => {
  const one = order();
  await open(one);
  const { runtime } = customerKelvo();
  // Taken out before the spy is set, since a call through `runtime.mutate` inside the replacement
  // would end in the spy again.
  const { mutate } = runtime;
  // Raises the order's revision after the page has put its write together and before it is sent.
  // The write then carries the older number, and the service answers 409.
  const sent = jest.spyOn(runtime, 'mutate').mockImplementationOnce((...write) => {
    one.life.revision += 1;
    return mutate(...write);
  });
  await pressUntil('Accept exact portion', () => sent.mock.calls.length > 0);
  // The spy keeps the promise that the page was given, so the refusal can be checked here even
  // though the page deals with it itself.
  await act(() => expect(sent.mock.results[0]?.value).rejects.toMatchObject({ response: { status: 409 } }));
  sent.mockRestore();
  expect(one.portion.status).toBe('PENDING');
});

road('the reason for a rejection outlasts a read and a pause, but not a change of the order', async () => {
  const one = order({ lines: 2 });
  await open(one);
  await pressUntil('Cannot prepare', shows('Reject this portion'));
  type('Reason / note', 'Sold out');
  await act(async () => device.background());
  await act(async () => device.foreground());
  expect(await screen.findByLabelText('Reason / note')).toHaveDisplayValue('Sold out');
  // Makes the next read fail, to show that a failed read leaves the typed reason alone just as one
  // that finds nothing new does.
  service.world.switches.add({ match: 'GET /api/kelvo/businesses', times: 3, refuse: { status: 503 } });
  await readAgain(one);
  // The page's own notice lies under the window.
  await waitFor(() => expect(screen.getAllByText('Could not update details.').length).toBe(2));
  service.world.switches.clear();
  await readAgain(one);
  expect(screen.getByLabelText('Reason / note')).toHaveDisplayValue('Sold out');
  // The order's revision is part of `portionIdentity`, which a decision rests on. The reads before
  // this one left the identity as it was, so the window stayed; now both window and reason go.
  one.life.revision += 1;
  await readAgain(one);
  expect(screen.queryAllByLabelText('Reason / note').length).toBe(0);

  // The window opens afresh, and this time one item of two is ticked instead of a reason being
  // typed. The rejection names only that item, yet the whole order is cancelled.
  await pressUntil('Cannot prepare', shows('Reject this portion'));
  fireEvent(
    screen.getByLabelText(publicProductName(agreedLines(service.world, one)[1]?.source.terms, 'en')),
    'valueChange',
    true,
  );
  await pressUntilGone('Reject this portion');
  await waitFor(() => expect(one.rejection).toBe(`SELLER_CANNOT_FULFILL; items: ${one.lines[1]?.id}`));
  expect(one.life.cancelled).toBe(true);
});

road(
  'the seller confirms a transfer, reports spoilt goods, proves them again and stops for a cancellation',
  async () => {
    const one = readyOrder();
    const [transfer] = one.life.payments;
    // The seller can only confirm money that is said to be sent, so the payment is moved on before
    // the page is drawn.
    if (transfer) movePayment(transfer, 'SENT');
    await open(one, /^In progress/);
    await see('Hand over order');
    await unfoldOptions();
    await pressUntil('Money received', () => transfer?.state === 'RECEIVED');

    const text = (key: Parameters<typeof goodsRecoveryText>[1]) => goodsRecoveryText('en', key);
    async function photograph(button: string) {
      await takePhoto(button);
      // The photo is confirmed while the panel reads behind the camera.
      const { runtime } = customerKelvo();
      // Kept before the spy is set, so that a held read can go on to the real one afterwards.
      const { read } = runtime;
      const held: Array<() => void> = [];
      const slow = jest.spyOn(runtime, 'read').mockImplementation(async (path, ...rest) => {
        // Only the panel's own read waits, until its `goOn` is called; reads of other paths pass
        // straight through.
        if (path.endsWith('/goods-recovery')) await new Promise<void>((goOn) => held.push(goOn));
        return read(path, ...rest);
      });
      // The order matters: the change sets off the read, the photo is confirmed only when that
      // read is seen to be held, and the spy is removed before the read is let go. Reads that
      // follow then take their usual way.
      orderLives(service.world).changed(one.life);
      await waitFor(() => expect(held.length).toBe(1));
      await pressUntilGone('Confirm this photo');
      slow.mockRestore();
      held[0]?.();
    }
    // The goal is the expanded state of the title button, not the sight of its text, which is
    // there while the panel is still folded.
    await pressUntil(
      text('title'),
      () => screen.queryAllByRole('button', { name: text('title'), expanded: true }).length > 0,
    );
    type(text('reason'), 'Wet box');
    type(text('location'), 'Under the counter');
    await photograph(text('photo'));
    await see(text('hold'));
    // The spoilt goods put one hold on the order; the second photo, with the goods stated to be
    // fit again, has to take it off.
    expect(one.life.holds.size).toBe(1);
    fireEvent(screen.getByLabelText(text('safe')), 'valueChange', true);
    await photograph(text('correctionPhoto'));
    await see(text('revalidated'));
    expect(one.life.holds.size).toBe(0);

    // The buyer asks through the service, with the order's generation and revision as they stand
    // at this moment, because the steps above have changed the order.
    await act(() =>
      buyer.call(`/orders/${one.life.id}/goods-recovery/cancellations/request`, {
        context_generation: one.life.contextGeneration,
        order_revision: one.life.revision,
        reason: 'Too late',
      }),
    );
    await see(text('cancellation'));
    // The same step is run twice. Before the seller has stated that work has stopped it must not
    // cancel the order; after the statement it leads on to the money.
    service.world.operations.run('order_step', { phone });
    expect(one.life.cancelled).toBe(false);
    fireEvent(screen.getByLabelText(text('ceaseTruth')), 'valueChange', true);
    await pressUntilGone(text('cease'));
    service.world.operations.run('order_step', { phone });
    await see(text('money'));
    expect(screen.queryByLabelText(text('reason'))).toBeNull();
  },
);

/** Where it was lost, and after a restart by the page. Every panel waits for it, but one place tells of it. */
for (const [button, notice, isRestarted] of [
  ['Read original result', 'Check the payment status before paying again.', false],
  ['Check', 'Result unknown. Do not submit another operation.', true],
] as const) {
  road(`a lost answer about a payment is found by "${button}", which frees the whole page`, async () => {
    const one = readyOrder();
    const transfer = one.life.payments[0] as Payment;
    // The payment counts as not received and its dispute waits for the receiver, who is the seller
    // here. That is what makes the page ask for a statement with a reason.
    movePayment(transfer, 'PROBLEM', 'NOT_RECEIVED');
    const question = openDispute(service.world, one.life, 'PRE_SENT_PAYMENT', transfer);
    moveDispute(service.world, one.life, question, 'AWAITING_RECEIVER_STATEMENT');
    await open(one, /^In progress/);
    await waitFor(() => type('Reason', 'Nothing came'));
    await atRest();
    fireEvent(screen.getByLabelText('I checked the actual transfer or receipt.'), 'valueChange', true);
    // Only the reply is dropped, so the statement may already stand at the service while the page
    // can't tell.
    service.world.switches.add({ match: 'POST /api/kelvo/orders/*', dropReply: true });
    await pressUntil('I did not receive money', shows('Check the payment status before paying again.'));
    if (isRestarted) {
      // Takes away the drawn page with its component state, so the notice after the restart can't
      // come from there.
      cleanup();
      await open(one, /^In progress/);
    }
    await see(notice);
    expect(screen.queryAllByText(/action was saved|command result is unknown|saved result/)).toEqual([]);
    expect(screen.getAllByRole('button', { name: /^(Check|Read original result|Check status)/ })).toHaveLength(1);
    // The button only has to find out what became of the statement. The dispute's state below
    // shows that the one statement did count.
    await pressUntil(button, () => !shows(notice)());
    expect(question.state).toBe('NO_TRANSFER_ESTABLISHED');
  });
}

road('a package that the courier has not taken yet is photographed', async () => {
  const one = readyOrder();
  const [box] = packagesIn(service.world, releaseOf(service.world, one.life, one.portion));
  // Set by hand to bring the package to the stage before the courier takes it, without playing the
  // handover through.
  if (box) box.progress.state = 'HANDED_OVER';
  await open(one, /^In progress/);
  await see('Hand over order');
  await unfoldOptions();
  // Read before the photo, so that the check can ask for a rise of exactly one, say from 1 to 2.
  // Two uploads of the same photo would show as 3.
  const before = box?.progress.revision ?? 0;
  await takePhoto('Live app camera');
  await pressUntilGone('Confirm this photo');
  await waitFor(() => expect(box?.progress.revision).toBe(before + 1));
  await atRest();
});

road('a portion that comes as a work offer is offered again, taken and passed to an employee', async () => {
  workPoint(service.world, BAHOR.pointIds[0] ?? '');
  const one = order({ stall: 'A-1' });
  // Lets the first offer run out, so that the page has to let the seller ask for it again.
  service.world.operations.run('work_offers_expire', {});
  await open(one);
  await see('Goods at your point');
  expect(screen.queryAllByText(/Accept exact portion|Cannot prepare/).length).toBe(0);
  await see('Offer again');
  await pressUntilGone('Offer again');
  // The inbox reads every five seconds, but at once when the app comes to the front.
  device.background();
  // Lets the page take in the move to the background before the app comes back; the return is what
  // sets off the read.
  await act(async () => {});
  device.foreground();
  await pressUntil('ACCEPT', () => one.portion.status === 'ACCEPTED');
  await see('Prepare order');
  await unfoldOptions();
  await see(WORKBENCH_PEOPLE.preparer.fullName);
  // The employee's name is the button itself, and it goes once the work is offered. The offer is
  // then only OFFERED, as nobody has taken it yet.
  await pressUntilGone(WORKBENCH_PEOPLE.preparer.fullName);
  expect(portionWire(service.world, one)).toMatchObject({ merchant_staff_offer: { state: 'OFFERED' } });
  await atRest();
});

// No page is drawn here: the rules have to hold for whoever calls the service directly.
test('the service lets only the staff decide, and only on what they saw', async () => {
  workPoint(service.world, BAHOR.pointIds[1] ?? '');
  const one = order();
  const accept = `/businesses/${BAHOR.id}/portions/${one.portion.id}/fulfillment/accept`;
  const [owner, stranger] = [await workbenchPerson(service, 'owner'), await workbenchPerson(service, 'newcomer')];
  // A fresh portion is at revision 1. Claiming 0 is refused with 409, the true 1 is taken, and
  // accepting moves the portion to 2. The ready call then names 2 correctly and still gets 409,
  // because nothing has been prepared.
  const seen = { order_revision: 1, expected_revision: 1 };
  expect((await stranger.call(accept, seen)).status).toBe(403);
  expect((await stranger.call(`/orders/${one.life.id}/goods-recovery`)).status).toBe(404);
  expect((await owner.call(accept, { ...seen, expected_revision: 0 })).status).toBe(409);
  expect((await owner.call(accept, seen)).status).toBe(200);
  expect((await owner.call(accept.replace('accept', 'ready'), { ...seen, expected_revision: 2 })).status).toBe(409);

  // The step leaves the accepted portion alone as long as the point is worked by its sellers.
  // After they have gone home the same step starts the preparation for them.
  service.world.operations.run('order_step', { phone });
  expect(one.portion.status).toBe('ACCEPTED');
  service.world.operations.run('sellers_go_home', {});
  service.world.operations.run('order_step', { phone });
  expect(one.portion.status).toBe('PREPARING');
});
