import '../../../test_kit/marketplace_edition';
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { requiredPerson } from '../../../../local_service/accounts/people';
import { sources } from '../../../../local_service/marketplace/baskets/sources';
import { closeCase, refusalCases } from '../../../../local_service/marketplace/order_life/refusals/cases';
import { orderAtStall } from '../../../../local_service/marketplace/order_life/refusals/order_at_stall';
import type { LocalService } from '../../../../local_service/server';
import * as dialogs from '../../../platform/dialogs';
import { noConnection } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { phone as device } from '../../../test_kit/phone';
import { startTestService } from '../../../test_kit/service';
import { press, road, see, settled, usable } from '../../../test_kit/shop_page';
import { drawWorkspace, signInBuyer } from '../../../test_kit/workspace';
import { basketOf, isBusy } from '../store/buyer_state';
import type { Workspace } from '../store/buyer_store';
import { rootBack } from '../store/tabs';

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
const reaches = (tab: string) => waitFor(() => expect(workspace.get().tab).toBe(tab));

async function openProblems(refused: number[], input = {}) {
  const life = orderAtStall(service.world, phone, input);
  for (const line of refused) operate('courier_refuses_line', { line });
  workspace = await drawWorkspace({ tab: 'order', orderID: life.id });
  await press('Resolve a problem');
  return life;
}

function closeElsewhere(life: ReturnType<typeof orderAtStall>) {
  const [one] = refusalCases(service.world, life);
  if (one) closeCase(service.world, life, one, 'ACCEPTED_AS_IS');
}

async function chooseOffer() {
  await press(t('kelvo.chooseReplacement'));
  await chooseShownOffer();
}

async function chooseShownOffer() {
  // A press on the page is lost while it is still drawn as reading.
  await waitFor(() => {
    fireEvent.press(screen.getByLabelText(`${t('kelvo.chooseReplacement')} · Pears`));
    expect(workspace.get().tab).toBe('resolution');
  });
  await see(/^Replacement: /);
}

road(
  'each case shows its own photo, and the order opens after the last decision, though its reply is lost',
  async () => {
    const life = await openProblems([1, 2], { lines: 3 });
    await press(t('kelvo.viewEvidence'));
    expect(await screen.findAllByRole('img', { name: t('kelvo.viewEvidence') })).toHaveLength(1);
    await press(t('kelvo.remove'));
    await waitFor(() => expect(screen.getAllByText('Visible damage').length).toBe(1));
    expect(screen.queryByRole('img', { name: t('kelvo.viewEvidence') })).toBeNull();
    expect(life.lines).toHaveLength(2);

    service.world.switches.add({ match: '*/accept-as-is', dropReply: true });
    await press(t('kelvo.acceptAsIs'));
    await reaches('order');
    // The app asks by itself what became of the decision.
    await waitFor(() => expect(workspace.get().pending).toBe(false));
    expect(screen.queryByText('What happened?')).toBeNull();
    expect(life.holds.size).toBe(0);
  },
);

road('the order opens after the last decision also when the first read after it brings the order alone', async () => {
  const life = await openProblems([1], { lines: 2 });
  await see(t('kelvo.remove'));
  const { api } = workspace.owner;
  const read = api.refusal;
  let isLost = false;
  jest.spyOn(api, 'refusal').mockImplementation((...asked) => {
    if (isLost || life.lines.length > 1) return read(...asked);
    isLost = true;
    return Promise.reject(noConnection());
  });
  await press(t('kelvo.remove'));
  await waitFor(() => expect(isLost).toBe(true));
  await act(workspace.refresh);
  await reaches('order');
});

road('after a restart a lost decision leads to the order, though its case is never on screen again', async () => {
  const life = await openProblems([1], { lines: 2 });
  service.world.switches.add({ match: '*/remove', dropReply: true });
  await press(t('kelvo.remove'));
  await waitFor(() => expect(workspace.get().pending).toBe(true));
  cleanup();
  const { api } = workspace.owner;
  jest.spyOn(api, 'reconcile').mockRejectedValue(noConnection());
  // It says nothing of another order, whose page of problems stays open.
  const other = orderAtStall(service.world, phone);
  workspace = await drawWorkspace({ tab: 'resolution', orderID: other.id });
  await see('What happened?');
  cleanup();
  workspace = await drawWorkspace({ tab: 'resolution', orderID: life.id });
  await reaches('order');
  jest.restoreAllMocks();
  await api.reconcile();
});

road('typed terms outlive a failed read, and a price that has moved is refused inside the window', async () => {
  const life = await openProblems([1]);
  const before = life.lines.map(({ id }) => id);
  await chooseOffer();
  jest.spyOn(workspace.owner.api, 'refusal').mockRejectedValueOnce(noConnection());
  await waitFor(() => expect(isBusy(workspace.get())).toBe(false));
  await act(async () => {
    const reading = workspace.refresh();
    fireEvent.changeText(screen.getByLabelText(t('kelvo.quantity')), '2');
    await reading;
  });
  expect(screen.getByLabelText(t('kelvo.quantity'))).toHaveDisplayValue('2');
  await act(workspace.refresh);

  await press(t('kelvo.previewExposure'));
  await see('Not required');
  expect(screen.getByRole('button', { name: t('kelvo.confirmReplacement') })).toBeDisabled();
  await press(/^I agree to the exact replacement/, 'checkbox');
  Object.assign(sources(service.world).get(String(workspace.get().replacement?.offer?.id)) ?? {}, { revision: 2 });
  await press(t('kelvo.confirmReplacement'));
  // The page says it too, but under the window.
  const refusal = () => screen.getAllByText('Replacement terms changed; refresh and review');
  await waitFor(() => expect(refusal().length).toBe(2));
  expect(life.lines.map(({ id }) => id)).toEqual(before);
});

road('among the sellers the choice stays one of a replacement, and back from its terms shows all answers', async () => {
  const life = await openProblems([1]);
  await press(t('kelvo.chooseReplacement'));
  expect(screen.queryByText(t('kelvo.scope.otherPoints'))).toBeNull();
  await press('About');
  await press(t('kelvo.market.sellers'), 'radio');
  await press(new RegExp(`^${t('kelvo.scope.openStorefront')}`));
  await waitFor(() => expect(workspace.get().shopping?.kind).toBe('STOREFRONT'));
  expect(workspace.get().tab).toBe('replace');
  await chooseShownOffer();
  fireEvent.changeText(screen.getByLabelText(t('kelvo.extraWork')), '-5');
  await see('Enter an amount of zero or more');
  expect(screen.getByRole('button', { name: t('kelvo.previewExposure') })).toBeDisabled();
  // The page's own button lies under the window.
  fireEvent.press(screen.getAllByLabelText(t('kelvo.back')).at(-1) as never);
  await press(t('kelvo.remove'));
  await reaches('order');
  const [left] = life.lines;
  await press('Order details');
  await press('All goods');
  await reaches('basket');
  await waitFor(() => expect(basketOf(workspace.get())?.data.lines.map(({ id }) => id)).toEqual([left?.id]));
});

road('a replacement whose reply was lost waits for the courier’s amount and the payer’s consent', async () => {
  const alert = jest.spyOn(dialogs, 'showAlert').mockImplementation(() => {});
  const life = await openProblems([1]);
  await chooseOffer();
  fireEvent.changeText(screen.getByLabelText(t('kelvo.extraWork')), '3,5');
  await press(t('kelvo.previewExposure'));
  await press(/^I agree to the exact replacement/, 'checkbox');
  service.world.switches.add({ match: '*/replace', dropReply: true });
  await press(t('kelvo.confirmReplacement'));
  // The terms must not stay over what follows from them, once the app has found that they arrived.
  await see(t('kelvo.expense.extra.PROPOSED'));
  expect(screen.queryByRole('button', { name: t('kelvo.confirmReplacement') })).toBeNull();
  operate('courier_asks_extra_work', { amount: '8' });
  await press(t('kelvo.confirm'));
  await press(t('kelvo.replacementPayerConsent'));
  const [, question, buttons] = alert.mock.calls[0] ?? [];
  expect(question).toContain(`${t('kelvo.extraWork')}: 8.00 TJS`);
  // The page has begun to read under the dialog.
  await act(async () => {
    void workspace.refresh();
    buttons?.[1]?.onPress?.();
  });
  await see(t('kelvo.replacementPayerConfirmed'));
  operate('order_step');
  await reaches('order');
  expect(life.extraWork).toBe(800);
});

road('a case that was closed while its replacement was looked for leads to the order', async () => {
  const life = await openProblems([1], { lines: 2 });
  await press(t('kelvo.chooseReplacement'));
  closeElsewhere(life);
  await press(`${t('kelvo.chooseReplacement')} · Pears`);
  await reaches('order');
  expect(screen.queryByText('What happened?')).toBeNull();
});

for (const when of ['at once', 'after a lost read']) {
  road(`a decision on a case that was closed meanwhile is refused, and the order tells of it ${when}`, async () => {
    const life = await openProblems([1], { lines: 2 });
    await usable(t('kelvo.acceptAsIs'));
    await settled(() => {
      closeElsewhere(life);
      if (when !== 'at once') jest.spyOn(workspace.owner.api, 'order').mockRejectedValueOnce(noConnection());
      // At once: the page is about to hear of it.
      fireEvent.press(screen.getByRole('button', { name: t('kelvo.acceptAsIs') }));
    });
    await reaches('order');
    await waitFor(() => expect(isBusy(workspace.get())).toBe(false));
    expect(workspace.get().failure).toBe('REFUSAL_CASE_REVISION_STALE');
  });
}

road('who leaves the page and the app before the answer comes hears of no change on the order', async () => {
  await openProblems([1], { lines: 2 });
  const decision = service.world.switches.hold({ match: '*/accept-as-is' });
  await press(t('kelvo.acceptAsIs'));
  await decision.arrived;
  act(() => void rootBack(workspace));
  act(() => device.app.background());
  decision.release();
  await waitFor(() => expect(workspace.get().writing).toBe(false));
  expect(workspace.get()).toMatchObject({ tab: 'order', failure: null });
  act(() => device.app.foreground());
  await waitFor(() => expect(workspace.get()).toMatchObject({ pending: true }));
  await waitFor(() => expect(workspace.get()).toMatchObject({ pending: false }));
});

road('a recipient who pays is shown the new goods, and only their consent lets them in', async () => {
  const life = await openProblems([1], { recipient: 'pays', lines: 1 });
  const { amount } = life.lines[0] ?? {};
  await chooseOffer();
  await press(t('kelvo.previewExposure'));
  await press(/^I agree to the exact replacement/, 'checkbox');
  await press(t('kelvo.confirmReplacement'));
  await press(t('kelvo.extraPayerInvite'));
  await waitFor(() => expect(life.challenges.length).toBe(1));
  expect(screen.queryByText(t('kelvo.replacementPayerConsent'))).toBeNull();
  await press(t('kelvo.back'));
  await press('Order details');
  await press(t('kelvo.recipient.openInbox'));
  await press(t('kelvo.recipient.explicitFinancialConsent'), 'checkbox');
  const terms = screen.getAllByText(t('kelvo.replacementIncrementalMaximum'), { includeHiddenElements: true });
  expect(terms.length).toBe(2);
  await press('Approve payment');
  await see(t('kelvo.replacementPayerConfirmed'));
  expect(life.lines[0]?.amount).toBe(amount);
  operate('order_step');
  expect(life.lines[0]?.amount).not.toBe(amount);
});

road('without a case the report is only a draft, and back walks its steps', async () => {
  await openProblems([]);
  await see('What happened?');
  expect(screen.getByRole('button', { name: 'Continue' })).toBeDisabled();
  await press('Missing product', 'radio');
  await press('Continue');
  expect(screen.getByRole('button', { name: 'Send for review' })).toBeDisabled();
  await press(t('kelvo.back'));
  expect(screen.getByRole('radio', { name: 'Missing product' })).toBeChecked();
  await press(t('kelvo.details'));
  await press('Choose a replacement');
  await see(/^A replacement is available only for a reported problem/);
});

road('a case that opens over the described draft is left with one press', async () => {
  await openProblems([]);
  await press('Missing product', 'radio');
  await press('Continue');
  operate('courier_refuses_line');
  await see(t('kelvo.acceptAsIs'));
  await press(t('kelvo.back'));
  await reaches('order');
});
