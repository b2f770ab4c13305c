import '../../../test_kit/marketplace_edition';
import { act, cleanup, fireEvent, screen, userEvent, waitFor } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { requiredPerson } from '../../../../local_service/accounts/people';
import { orderLives } from '../../../../local_service/marketplace/order_life/life';
import { receivingNumber } from '../../../../local_service/marketplace/order_life/money/transfer_workspace';
import { newestOrderOf } from '../../../../local_service/marketplace/order_life/order_operations';
import type { LocalService } from '../../../../local_service/server';
import { noConnection } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { phone as device } from '../../../test_kit/phone';
import { startTestService } from '../../../test_kit/service';
import { press, road, see, settled, tick } from '../../../test_kit/shop_page';
import { drawWorkspace, signInBuyer } from '../../../test_kit/workspace';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { orderCopy } from '../../buyer/checkout/order_copy';
import { isBusy } from '../store/buyer_state';
import type { Workspace } from '../store/buyer_store';
import { showSettled } from '../store/settled_write';
import { openTab, openOrder as showOrder } from '../store/tabs';

const phone = '+12695550100';
let service: LocalService;
let workspace: Workspace;
let t: (key: string) => string;

beforeAll(async () => {
  service = await startTestService();
  t = await loadMarketplaceTexts('en');
  requiredPerson(service.world, phone).countryCode = 'TJ';
  await signInBuyer(phone);
});
afterEach(() => jest.restoreAllMocks());
afterAll(() => service.close());

const operate = (name: string, input = {}) => service.world.operations.run(name, { phone, ...input });
const othersMove = (moves: number) => operate('order_step', { moves });
async function pressAll(...keys: string[]) {
  for (const key of keys) await press(t(`kelvo.${key}`));
}
async function drawOrder(input = {}) {
  operate('market_order', { lines: 1, ...input });
  operate('order_pause');
  const life = newestOrderOf(service.world, phone);
  workspace = await drawWorkspace({ tab: 'order', orderID: life.id });
  return life;
}
async function openOrder(input = {}) {
  const life = await drawOrder(input);
  await press('Order details');
  return life;
}

async function agreeAndAskForCourier() {
  await pressAll('requestQuote', 'acceptQuote', 'chooseRoute', 'consentPlan');
  othersMove(3);
  await pressAll('requestCourier');
  await see('Searching for a courier.');
}

road('a delivery from its quote to the buyer’s hands, with a disputed transfer on the way', async () => {
  const life = await openOrder();
  await press(t('kelvo.requestQuote'));
  await see(t('kelvo.acceptQuote'));
  fireEvent.changeText(screen.getByLabelText(t('kelvo.floor')), '5');
  expect(screen.getByRole('button', { name: t('kelvo.acceptQuote') })).toBeDisabled();
  await pressAll('useQuotedDestination', 'acceptQuote', 'chooseRoute', 'consentPlan');
  othersMove(3);
  await see('Sellers have prepared their goods');

  await press(t('kelvo.transfer.sent'));
  await see(t('kelvo.transfer.doNotRepeat'));
  operate('seller_disputes_transfer');
  await see('Seller reports no receipt');
  fireEvent.changeText(screen.getByLabelText('Reason'), 'It left my account');
  await press('Clarify payment');
  await see('Report a previous transfer');
  await press(t('kelvo.requestCourier'));
  await see('Searching for a courier.');
  fireEvent.changeText(screen.getByLabelText('Reason'), 'It left my account');
  await tick('I checked the actual transfer or receipt.');
  await press('Report a previous transfer');
  await see('Check whether the money arrived.');

  othersMove(4);
  await see('The courier has your order');
  await screen.findByLabelText(`Working portrait of ${life.assignment?.courier.name}`);
  othersMove(2);
  await see(new RegExp(`^\\${receivingNumber(life, life.assignment?.courier.id ?? '')}\\sORVA`));
  expect(screen.queryByText(t('kelvo.state.UNKNOWN'))).toBeNull();
  await press(t('kelvo.markSent'));
  await see(t('kelvo.transfer.noRepeat'));
  othersMove(2);
  await press('Get receipt code');
  const [digits] = await see(/^\d{6}$/);
  operate('delivery_enter_code', { code: digits?.props.children });
  await press('Open settlement');
  await see(t('kelvo.receiptHistory'));
  await press('Trusted couriers');
  await press('Add to trusted couriers');
  await see('Remove from trusted couriers');
});

const yellowButtons = () =>
  screen
    .getAllByRole('button')
    .filter(({ props }) => StyleSheet.flatten(props.style).backgroundColor === orvaColors.accent)
    .map(({ props }) => props.accessibilityLabel ?? props['aria-label']);

road('the yellow buttons are what the buyer must do now', async () => {
  await openOrder({ family: 'B' });
  for (const step of ['requestQuote', 'acceptQuote', 'chooseRoute', 'consentPlan', 'requestCourier']) {
    if (step === 'requestCourier') othersMove(3);
    await see(t(`kelvo.${step}`));
    await waitFor(() => expect(yellowButtons()).toEqual(['Open', t(`kelvo.${step}`)]));
    await press(t(`kelvo.${step}`));
  }
  await see('Searching for a courier.');
  await waitFor(() => expect(yellowButtons()).toEqual([]));
  othersMove(3);
  await see('Request receiving code');
  expect(yellowButtons()).toEqual([]);
});

road(
  'a recipient’s question is yellow until it is asked, then its answer, and after a no the cancellation',
  async () => {
    await openOrder({ recipient: 'receives' });
    const [invite, open] = ['invite', 'openInbox'].map((key) => t(`kelvo.recipient.${key}`));
    await waitFor(() => expect(yellowButtons()).toEqual(['Open', invite, t('kelvo.requestQuote')]));
    await press(String(invite));
    await waitFor(() => expect(yellowButtons()).toEqual(['Open', open, t('kelvo.requestQuote')]));
    await press(String(open));
    await press(t('kelvo.recipient.decline'));
    await waitFor(() => expect(yellowButtons()).toEqual(['Open', 'Request cancellation']));
    fireEvent.changeText(screen.getByLabelText('Describe the reason'), 'Nobody is there');
    await press('Request cancellation');
    await waitFor(() => expect(yellowButtons()).toEqual([]));
  },
);

async function askToCancel(wayBack = {}) {
  await press('Resolve a problem');
  fireEvent.changeText(await screen.findByLabelText('Describe the reason'), 'I changed my mind');
  await press('Request cancellation');
  act(() => openTab(workspace, 'order', wayBack));
}

road('the search for a shopper is yellow only while the order needs one', async () => {
  const search = 'Find a Kelvo Boy';
  await openOrder();
  await press('Choose a Kelvo Boy to collect these goods');
  await see(search);
  await waitFor(() => expect(yellowButtons()).toEqual(['Open', t('kelvo.requestQuote')]));
  cleanup();
  await drawOrder({ pickup: true });
  await waitFor(() => expect(yellowButtons()).toEqual(['Open', search]));
  await askToCancel();
  await see(search);
  await waitFor(() => expect(yellowButtons()).toEqual([]));
});

road('a price that the recipient has to agree to first is not yellow', async () => {
  const life = await openOrder({ recipient: 'pays' });
  life.willingness = 'AFFIRMED';
  life.consents.add('GOODS');
  await press(t('kelvo.requestQuote'));
  await see(t('kelvo.acceptQuote'));
  await waitFor(() => expect(yellowButtons()).toEqual(['Open', t('kelvo.recipient.quoteConsent')]));
});

road('a press that the page’s answer has overtaken agrees to nothing', async () => {
  const life = await openOrder();
  await see(t('kelvo.requestQuote'));
  const answered = new Promise<void>((resolve) => {
    workspace.store.subscribe((now, before) => before.writing && !now.writing && resolve());
  });
  await press(t('kelvo.requestQuote'));
  await answered;
  const [accept] = await screen.findAllByRole('button', { name: t('kelvo.acceptQuote') });
  await userEvent.press(accept as never);
  await settled();
  expect(life.agreement).toBeNull();
  await press(t('kelvo.acceptQuote'));
  await waitFor(() => expect(life.agreement).not.toBeNull());
});

road('a transfer whose report was lost is not yellow', async () => {
  await openOrder();
  othersMove(2);
  await see(t('kelvo.transfer.sent'));
  service.world.switches.add({ match: '*/payment-workspace/sent', dropReply: true });
  service.world.switches.add({ match: '*readback*', times: 99, refuse: { status: 503, body: {} } });
  await press(t('kelvo.transfer.sent'));
  await see('Result unknown. Do not submit another operation.');
  expect(yellowButtons()).not.toContain(t('kelvo.transfer.sent'));
  service.world.switches.clear();
  await press('Check');
  await see(t('kelvo.transfer.doNotRepeat'));
});

road('nor is the advance of an order that is being cancelled', async () => {
  await openOrder({ family: 'A' });
  await agreeAndAskForCourier();
  othersMove(1);
  await waitFor(() => expect(yellowButtons()).toEqual(['Open', t('kelvo.consentA1')]));
  await askToCancel({ details: true });
  await see(t('kelvo.consentA1'));
  await waitFor(() => expect(yellowButtons()).toEqual([]));
});

road('what may still fall is called a limit, and by its name once it is final', async () => {
  await openOrder();
  othersMove(1);
  await see(t('kelvo.goodsSubtotal'));
  expect(screen.queryAllByText('Goods').length).toBe(0);
  expect(screen.getAllByText('Limit for goods and agreed services').length).toBe(2);
  othersMove(2);
  await see('Goods');
  expect(screen.queryAllByText('Limit for goods and agreed services').length).toBe(0);
});

road('goods and delivery are paid in cash at the door, each counted when the courier confirms it', async () => {
  const life = await openOrder({ family: 'B' });
  await agreeAndAskForCourier();
  othersMove(5);
  await press('I handed over this cash');
  await see(t('kelvo.cash.waitingCourier'));
  othersMove(2);
  await see('Cash receipt confirmed by Courier');
  expect(life.payments.map(({ state }) => state)).toEqual(['RECEIVED', 'DUE']);
  expect(life.assignment?.state).toBe('AT_DELIVERY_LOCATION');
});

road('a recipient who pays agrees for themselves, and the orderer gets no button for their money', async () => {
  const life = await openOrder({ recipient: 'pays' });
  for (const key of ['invite', 'openInbox']) await press(t(`kelvo.recipient.${key}`));
  await see(/^\d+ \w+ \d{4}, \d\d:\d\d · Local time \(UTC\+05:00\)$/);
  await press(t('kelvo.recipient.affirm'));
  await see(t('kelvo.recipient.goodsConsent'));
  expect(screen.queryByText(t('kelvo.recipient.handoffIssue'))).toBeNull();
  for (const key of ['goodsConsent', 'openInbox']) await press(t(`kelvo.recipient.${key}`));
  await screen.findByRole('checkbox');
  expect(screen.getByRole('button', { name: 'Approve payment' })).toBeDisabled();
  await press(t('kelvo.recipient.explicitFinancialConsent'), 'checkbox');
  const detail = 'RECIPIENT_CHALLENGE_GENERATION_STALE';
  service.world.switches.add({ match: '*/decision', refuse: { status: 409, body: { detail } } });
  await press('Approve payment');
  // The page says it too, but under the window.
  await waitFor(() => expect(screen.getAllByText(t(`kelvo.blocker.${detail}`)).length).toBe(2));
  await press('Approve payment');
  await waitFor(() => expect(life.consents.has('GOODS')).toBe(true));
  othersMove(1);
  await see(/^Payment details · /);
  for (const key of ['how', 'next', 'sent']) expect(screen.queryByText(t(`kelvo.transfer.${key}`))).toBeNull();
  expect(life.portions[0]?.status).toBe('ACCEPTED');
});

road('while one courier is searched another can be asked, in the place of that search', async () => {
  const life = await openOrder({ family: 'B' });
  await agreeAndAskForCourier();
  const first = life.search?.token;
  await pressAll('requestCourier');
  await waitFor(() =>
    expect(life.search).toMatchObject({ state: 'SEARCHING', token: expect.not.stringMatching(`${first}`) }),
  );
});

road('goods that failed inspection have the name by which the buyer ordered them', async () => {
  await openOrder();
  operate('order_fail_inspection');
  await see('Goods did not pass inspection');
  await screen.findByRole('heading', { name: 'Apples' });
  expect(screen.queryAllByText(/Себ/)).toEqual([]);
});

road('a lost reply keeps the whole page of the same revision; of a newer one it shows the order alone', async () => {
  const life = await openOrder({ family: 'B' });
  await agreeAndAskForCourier();
  othersMove(3);
  await see(t('kelvo.state.DEPARTED_MARKET'));

  jest.spyOn(workspace.owner.api, 'quotes').mockRejectedValue(noConnection());
  operate('order_state');
  await waitFor(() => expect(workspace.get().stale).toBe(true));
  expect(screen.getByText(t('kelvo.deliveryProgress'))).toBeOnTheScreen();

  orderLives(service.world).revised(life);
  await waitFor(() => expect(screen.queryAllByText(t('kelvo.deliveryProgress')).length).toBe(0));
  expect(screen.getByText(t('kelvo.courierAssigned'))).toBeOnTheScreen();
  expect(screen.queryByText('Finding an executor')).toBeNull();
  expect(workspace.get()).toMatchObject({ stale: true, recovery: { kind: 'connection' } });
});

road('an advance is paid, what is left of it comes back, and more stairs are paid only with a tick', async () => {
  const life = await openOrder({ family: 'A' });
  await agreeAndAskForCourier();
  othersMove(1);
  await pressAll('consentA1', 'markSent');
  await see(t('kelvo.state.PAYER_REPORTED_SENT'));
  othersMove(3);

  fireEvent.changeText(await screen.findByLabelText('Reason'), 'The rest of my advance');
  await press('Return or adjustment');
  await waitFor(() => expect(screen.queryAllByLabelText('Reason').length).toBe(0));
  await see(t('kelvo.transfer.remaining'));
  othersMove(1);
  fireEvent.changeText(await screen.findByLabelText('Reason'), 'It has arrived');
  await tick('I checked the actual transfer or receipt.');
  await press('Confirm receipt');
  await see('Refund confirmed.');

  operate('courier_finds_stairs');
  await see('Agree to disclosed paid stair work');
  await waitFor(() => expect(isBusy(workspace.get())).toBe(false));
  expect(screen.getByRole('button', { name: 'Agree to disclosed paid stair work' })).toBeDisabled();
  await tick(t('kelvo.recipient.explicitFinancialConsent'));
  await press('Agree to disclosed paid stair work');
  await waitFor(() => expect(life.assignment?.access?.choice).toBe('PAID_STAIRS'));
});

road('the bottom button leads to what became the buyer’s turn while the details were open', async () => {
  await openOrder();
  await screen.findByRole('button', { name: orderCopy('en', 'hideDetails') });
  othersMove(2);
  const wayOn = await screen.findByRole('button', { name: 'Next step' });
  expect(wayOn).toHaveStyle({ backgroundColor: orvaColors.accent });
  await press('Next step');
  await screen.findByRole('button', { name: orderCopy('en', 'hideDetails') });
});

road('the details open though what waits for the buyer stands outside them', async () => {
  await drawOrder({ pickup: true });
  await screen.findByRole('button', { name: t('kelvo.open') });
  await press('Order details');
  await screen.findByRole('button', { name: orderCopy('en', 'hideDetails') });
});

road('changed terms of payment pause the order until a route is chosen anew, or it is cancelled', async () => {
  const life = await openOrder();
  await agreeAndAskForCourier();
  await press(orderCopy('en', 'hideDetails'));
  await screen.findByRole('tab', { name: 'Orders' });
  operate('payment_terms_change');
  await see('Payment conditions');
  expect(screen.queryAllByRole('tab').length).toBe(0);
  await press('Open order');
  await pressAll('chooseRoute', 'consentPlan', 'requestCourier');
  await see('Searching for a courier.');

  await press(orderCopy('en', 'hideDetails'));
  operate('payment_terms_change');
  await see('Payment conditions');
  life.cancelled = true;
  life.revision += 1;
  await act(() => workspace.refresh());
  await see('Cancelled');
});

road('a cancelled order offers nobody to collect or bring it, and awaits no courier', async () => {
  const life = await openOrder();
  const offers = [
    'Choose a Kelvo Boy to collect these goods',
    'The courier has not departed for the recipient yet.',
    t('kelvo.requestQuote'),
  ];
  for (const text of offers) await see(text);
  life.cancelled = true;
  life.revision += 1;
  await act(() => workspace.refresh());
  await see('Cancelled');
  // Nor does it ask for the money that a seller would have got.
  expect(screen.queryByText('Pay for goods')).toBeNull();
  expect(screen.queryByText(receivingNumber(life, String(life.portions[0]?.point.businessId)))).toBeNull();
  expect(offers.filter((text) => screen.queryAllByText(text).length > 0)).toEqual([]);
});

road('a cancelled order with an advance asks for nothing, and tells what was paid', async () => {
  const life = await openOrder({ family: 'A' });
  await agreeAndAskForCourier();
  othersMove(1);
  await pressAll('consentA1');
  await see(t('kelvo.markSent'));
  await pressAll('expense.details');
  const asks = ['markSent', 'expense.unpaid', 'expense.estimate', 'expense.notFinal', 'expense.payment.NOT_YET_PAID'];
  for (const key of asks) await see(t(`kelvo.${key}`));
  life.cancelled = true;
  life.revision += 1;
  await act(() => workspace.refresh());
  await see('Cancelled');
  expect(asks.filter((key) => screen.queryAllByText(t(`kelvo.${key}`)).length > 0)).toEqual([]);
  const number = receivingNumber(life, life.assignment?.courier.id ?? '');
  expect(screen.queryByText(number, { exact: false })).toBeNull();
  await see(t('kelvo.expense.paid'));
});

road('of a cancelled order only the goods that the courier has paid for are still owed', async () => {
  const life = await openOrder({ family: 'B' });
  await agreeAndAskForCourier();
  othersMove(5);
  await see(t('kelvo.cash.reportHanded'));
  const asks = ['servicePayment', 'deliveryAmount', 'cash.total', 'cash.remaining'];
  for (const key of asks) await see(t(`kelvo.${key}`));
  life.cancelled = true;
  life.revision += 1;
  await act(() => workspace.refresh());
  await see('Cancelled');
  expect(asks.filter((key) => screen.queryAllByText(t(`kelvo.${key}`)).length > 0)).toEqual([]);
  expect(screen.getAllByText(t('kelvo.cash.reportHanded')).length).toBe(1);
  screen.getByText(t('kelvo.cash.kind.B_REIMBURSEMENT'));
});

road('a line, a payment and an expense of a new kind hide nothing else of their order', async () => {
  const life = await openOrder();
  const { api } = workspace.owner;
  const { order, expenses } = api;
  jest.spyOn(api, 'order').mockImplementation(async (id) => {
    const read = fieldsOf(await order(id));
    const data = fieldsOf(read.data);
    const wrap = {
      id: 'wrap',
      quantity: { sheets: 2 },
      snapshot: { names: { en: 'Gift wrap' }, unit_price: { each: 1 } },
    };
    const payments = fieldsOf(read.payment_workspace);
    const cards = [...listOf(payments.cards), { id: 'voucher', instruction: null }];
    return {
      ...read,
      data: { ...data, lines: [wrap, ...listOf(data.lines)] },
      payment_workspace: { ...payments, cards },
    };
  });
  jest.spyOn(api, 'expenses').mockImplementation(async (id) => ({ ...fieldsOf(await expenses(id)), order_id: 7 }));
  await act(() => workspace.refresh());
  await see(/^Gift wrap · /);
  await see(/^Apples · /);
  await pressAll('requestQuote');
  await waitFor(() => expect(life.quotes.length).toBe(1));
});

const turns = () => screen.queryAllByRole('button', { name: t('kelvo.open') }).length;

async function openAtTransfer() {
  await openOrder();
  await pressAll('requestQuote', 'acceptQuote', 'chooseRoute', 'consentPlan');
  othersMove(1);
  await waitFor(() => expect(turns()).toBe(1));
}

/** `meanwhile` happens between the server's answer and the read after it. */
async function reportTransfer(meanwhile: () => unknown) {
  const { api } = workspace.owner;
  const { paymentSent } = api;
  jest.spyOn(api, 'paymentSent').mockImplementation(async (...sent) => {
    const reply = await paymentSent(...sent);
    await meanwhile();
    return reply;
  });
  await pressAll('transfer.sent');
}

const loseOrder = () => jest.spyOn(workspace.owner.api, 'order').mockRejectedValue(noConnection());

road('a transfer that was reported is not asked for again before the order was read anew', async () => {
  await openAtTransfer();
  loseOrder();
  const { orderID } = workspace.get();
  const report = { path: `/orders/${orderID}/payment-workspace/sent`, reply: {}, isAwaited: false };
  act(() => showSettled(workspace, report));
  await act(() => workspace.refresh());
  expect(turns()).toBe(0);
  jest.restoreAllMocks();
  await act(() => workspace.refresh());
  await waitFor(() => expect(turns()).toBe(1));

  await reportTransfer(loseOrder);
  await waitFor(() => expect(turns()).toBe(0));
});

road('nor is one while nobody knows whether the report arrived, until the wait for it is closed', async () => {
  await openAtTransfer();
  service.world.switches.add({ match: 'POST */payment-workspace/sent', refuse: { status: 503 } });
  await pressAll('transfer.sent');
  await screen.findByRole('button', { name: 'Close wait' });
  expect(turns()).toBe(0);
  await press('Close wait');
  device.dialogs.press('Close wait');
  await waitFor(() => expect(turns()).toBe(1));
});

road('nor is one when the app was left before that read, and no other succeeds', async () => {
  await openAtTransfer();
  await reportTransfer(() =>
    loseOrder().mockImplementationOnce(async () => {
      device.app.background();
      device.app.foreground();
      await waitFor(() => expect(workspace.get().session.active).toBe(true));
      throw noConnection();
    }),
  );
  await waitFor(() => expect(workspace.get()).toMatchObject({ stale: true, writing: false }));
  expect(turns()).toBe(0);
});

road('nor is one when the buyer looked at another page meanwhile, and neither could be read', async () => {
  await openAtTransfer();
  await reportTransfer(() => {
    loseOrder();
    jest.spyOn(workspace.owner.api, 'orders').mockRejectedValue(noConnection());
    openTab(workspace, 'orders');
  });
  await waitFor(() => expect(workspace.get()).toMatchObject({ tab: 'orders', stale: true, writing: false }));
  act(() => openTab(workspace, 'order'));
  await screen.findByRole('button', { name: orderCopy('en', 'hideDetails') });
  expect(turns()).toBe(0);
});

road('another order that is opened before the report is answered keeps its next step', async () => {
  operate('market_order', { lines: 1 });
  operate('order_pause');
  const other = newestOrderOf(service.world, phone);
  await openAtTransfer();
  await reportTransfer(async () => {
    showOrder(workspace, other.id);
    await waitFor(() => expect(workspace.get().projection?.read.orderFamily?.order.id).toBe(other.id));
    loseOrder();
  });
  await waitFor(() => expect(workspace.get()).toMatchObject({ stale: true, writing: false }));
  expect(turns()).toBe(1);
});

road('a step whose read is lost leaves the page where it is while the buyer’s turn stays the same', async () => {
  await openOrder();
  await pressAll('requestQuote', 'acceptQuote', 'chooseRoute', 'consentPlan');
  othersMove(3);
  await pressAll('open');
  const { api } = workspace.owner;
  const { generate } = api;
  const read = jest.spyOn(api, 'order');
  jest.spyOn(api, 'generate').mockImplementation(async (...asked) => {
    const reply = await generate(...asked);
    read.mockRejectedValue(noConnection());
    return reply;
  });
  const set = jest.spyOn(workspace, 'set');
  await pressAll('requestCourier');
  await waitFor(() => expect(workspace.get().stale).toBe(true));
  read.mockRestore();
  await act(() => workspace.refresh());
  await see('Searching for a courier.');
  expect(set.mock.calls.flatMap(([change]) => change.aim ?? [])).toEqual([]);
  screen.getByRole('button', { name: orderCopy('en', 'hideDetails') });
});

road('a pickup whose order is cancelled promises no terms that are still to come', async () => {
  const life = await openOrder({ pickup: true });
  othersMove(7);
  await see('Personal pickup');
  life.cancelled = true;
  life.revision += 1;
  await act(() => workspace.refresh());
  await see('Cancelled');
  expect(screen.queryByText('Collection or pickup terms are not confirmed yet.')).toBeNull();
});

road('a pickup names its goods in the buyer’s language, though its read knows only the country’s', async () => {
  await openOrder({ pickup: true });
  othersMove(7);
  await see('Personal pickup');
  await see('Apples');
  expect(screen.queryByText('Себ')).toBeNull();
});

road('the details of a delivery name the market in the buyer’s language, as the header does', async () => {
  await openOrder();
  othersMove(3);
  await see('Items and packages');
  expect(screen.queryAllByText(/Бозори Сабз/).length).toBe(0);
});
