/*
 * Walks the buyer's pickup, delivery receipt and goods recovery screens against a local service,
 * so both sides of a handoff are played out. The buyer presses and types; the other side moves
 * through buyer.operate, and buyer.wake then makes the page read the change. Failures are queued
 * as one-time answers of buyer.answer, which the next request uses up. Every test is one long walk
 * whose steps build on the state left by the earlier ones, so their order matters.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { assignCourier } from '../../../../local_service/marketplace/order_life/agreement/couriers';
import type { LocalService } from '../../../../local_service/server';
import * as dialogs from '../../../platform/dialogs';
import { steadyAppState } from '../../../platform/system_dialogs';
import { noConnection, refusal } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { servedBuyer } from '../../../test_kit/served_buyer';
import { startTestService } from '../../../test_kit/service';
import { press, see, tick, usable } from '../../../test_kit/shop_page';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { FinalReceiptWorkspace } from '../../collection/receipt/final_receipt_workspace';
import { GoodsRecoveryWorkspace } from '../../protocol/recovery/goods_recovery_workspace';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';
import { BuyerOrderSurfaceContext, type Presentation } from '../../ui_kit/frame/order_surface';
import { BuyerPickupWorkspace } from './buyer_pickup_workspace';

// A walk makes many requests and waits, which can outlast Jest's default of five seconds.
jest.setTimeout(60_000);

let service: LocalService;
let t: (key: string) => string;
/**
 * Filled by the mocked subscribe and emptied by its unsubscribe, so turnApp reaches the listeners
 * mounted at that moment.
 */
const stateListeners = new Set<Parameters<typeof steadyAppState.subscribe>[0]>();

/**
 * Changes what current() returns before telling the listeners, so one that asks for the state
 * while being told gets the new one.
 */
function turnApp(state: 'active' | 'background') {
  jest.spyOn(steadyAppState, 'current').mockReturnValue(state);
  return act(async () => {
    // Goes over a copy, as a listener may subscribe or unsubscribe while it is called, and a Set
    // also visits entries added during the loop.
    for (const hear of [...stateListeners]) hear(state);
  });
}

beforeEach(async () => {
  service = await startTestService();
  t = await loadMarketplaceTexts();
  jest.spyOn(steadyAppState, 'current').mockReturnValue('active');
  jest.spyOn(steadyAppState, 'subscribe').mockImplementation((hear) => {
    stateListeners.add(hear);
    return () => void stateListeners.delete(hear);
  });
});
afterEach(() => service.close());

/**
 * A language in this context switches the pickup to the shop look, with the page's button and the
 * code window.
 */
const shopping = (page: ReactElement) => <BuyerShoppingContext value="en">{page}</BuyerShoppingContext>;
/**
 * Counts the matches, because queryByText throws when a text is there more than once.
 */
const gone = (text: string) => waitFor(() => expect(screen.queryAllByText(text).length).toBe(0));
/** Ticks a statement after a look at its buttons without it. */
async function tickNeeded(statement: RegExp, button = statement, lookWithout = () => {}) {
  const usableButtons = () => screen.queryAllByRole('button', { name: button, disabled: false }).length;
  await tick(statement);
  expect(usableButtons()).toBeGreaterThan(0);
  // The statement may fit a button as well, as with 'Goods checked', so the match without that
  // role is the toggle.
  const toggle = screen.getAllByLabelText(statement).find(({ props }) => props.role !== 'button');
  fireEvent(toggle as never, 'valueChange', false);
  expect(usableButtons()).toBe(0);
  lookWithout();
  // Ticked again, so that the caller goes on with a usable button.
  await tick(statement);
}
/**
 * Undefined while the code is hidden or still shown as dots.
 */
const shownDigits = () => screen.queryByText(/^\d{6}$/)?.props.children as string | undefined;

test('a pickup goes from the meeting to the receipt, through a wrong code and a failed read', async () => {
  const buyer = await servedBuyer(service, { destination: null });
  // Asked anew at each use, as the meeting and settlement codes are needed at different stages.
  const side = () => (buyer.operate('pickup_side') as Array<Record<string, string>>)[0];
  const otherSideMoves = () => {
    buyer.operate('order_step');
    act(buyer.wake);
  };
  // The action last registered by the workspace. The page's button is not drawn here, so the test
  // looks at it through this.
  let bottom: Presentation['action'];
  // The allowed name is the one the workspace makes from its task: 'pickup:' and 'group'.
  const surface = {
    ...{ identity: 'page', allowed: ['pickup:group'], enabled: true, epoch: {}, isLive: () => true },
    register(shown: Presentation) {
      bottom = shown.action;
      return () => {};
    },
  };
  const scrollToTop = jest.fn();
  // Takes the flag as an argument, so a rerender can play a page that is held up by a write and
  // then let go.
  const page = (disabled: boolean) =>
    shopping(
      <BuyerOrderSurfaceContext value={surface}>
        <FrameScrollContext value={scrollToTop}>
          <BuyerPickupWorkspace
            {...buyer.inputs}
            order={buyer.life.id}
            task="group"
            language="en"
            t={t}
            disabled={disabled}
            run={(write) => write()}
          />
        </FrameScrollContext>
      </BuyerOrderSurfaceContext>,
    );
  render(page(false));
  await see('Collection or pickup terms are not confirmed yet.');
  // Seven moves take this order from unconfirmed terms to a pickup the buyer can come to.
  for (let moves = 0; moves < 7; moves++) otherSideMoves();
  // The buyer is to come, and sees the step for it.
  await see('Ready for pickup');
  expect(screen.queryByText('Collection or pickup terms are not confirmed yet.')).toBeNull();

  const meetingCode = () => screen.getByLabelText('One-time code · Meeting at pickup');
  await tick(/^I checked the participant/);
  // The tick for the participant does not open Confirm, which is pressed further down, after the
  // meeting code and 'I agree'.
  expect(screen.getByRole('button', { name: 'Confirm' })).toBeDisabled();
  expect(screen.queryByText(/^Agree exact amount/)).toBeNull();
  // Five digits leave the button shut; the sixth opens it, as long as the tick is there.
  fireEvent.changeText(meetingCode(), '00000');
  expect(screen.getByRole('button', { name: 'Verify meeting code' })).toBeDisabled();
  fireEvent.changeText(meetingCode(), '000000');
  await tickNeeded(/^I checked the participant/, /^Verify meeting code/);
  // Leaving the foreground empties the ticks and typed codes, so the field is blank on return and
  // the participant has to be ticked anew.
  await turnApp('background');
  await turnApp('active');
  await see('Meeting at pickup');
  expect(meetingCode().props.value).toBe('');

  await tick(/^I checked the participant/);
  // Surely a wrong code: zeros, unless the service drew just those, and then ones.
  fireEvent.changeText(meetingCode(), side()?.meeting_code === '000000' ? '111111' : '000000');
  await press('Verify meeting code');
  await see(/^The action or code was not confirmed/);
  // The effect also runs on mount, but with the flag off, so the one call comes from the wrong
  // code.
  expect(scrollToTop).toHaveBeenCalledTimes(1);

  // The wrong try emptied both the tick and the field.
  await tick(/^I checked the participant/);
  fireEvent.changeText(meetingCode(), side()?.meeting_code);
  // The wake uses up this failure. After a failed read the details are not fresh, which bars the
  // button although tick and code are complete.
  buyer.answer.mockRejectedValueOnce(noConnection());
  act(buyer.wake);
  await see('Could not update details.');
  expect(screen.getByRole('button', { name: 'Verify meeting code' })).toBeDisabled();
  // Going from disabled to enabled makes the page read exactly once more. The stage is the same
  // after it, so the tick and the code stay and the button works at once.
  const reads = buyer.sent().length;
  screen.rerender(page(true));
  screen.rerender(page(false));
  expect(buyer.sent()).toHaveLength(reads + 1);
  await press('Verify meeting code');

  await gone('Meeting at pickup');
  await tick(/^I agree/);
  await press('Confirm');
  await press('Agree exact amount · 46.75 TJS');
  await tickNeeded(/^Money handed over/);
  await press('Money handed over');
  await gone('Money handed over');
  otherSideMoves();
  fireEvent.changeText(
    await screen.findByLabelText('One-time code · Settlement with Kelvo Boy'),
    side()?.settlement_code,
  );
  await press('Verify settlement code');

  // The page has its own button for this step, so the panel is folded and must be opened to reach
  // the tick.
  await press('Goods, place and cost');
  // The look without the tick covers the page's button too, which must shut together with the one
  // in the panel.
  await tickNeeded(/^Goods checked/, /^Goods checked/, () => expect(bottom?.disabled).toBe(true));
  expect(bottom).toMatchObject({ title: 'Goods checked and received · show code', disabled: false });
  await press(/^Goods checked/);
  await see(/^\d{6}$/);
  // The digits folded the panel, so it is opened once more.
  await press('Goods, place and cost');
  await usable('Show goods receipt code');
  const code = shownDigits();
  expect(code).toBeDefined();
  expect(bottom).toMatchObject({ title: 'Show goods receipt code', secondary: true });
  // A failed read leaves the controls disabled, and while they are disabled a code is not taken
  // for spent, so the digits stay.
  buyer.answer.mockRejectedValueOnce(noConnection());
  act(buyer.wake);
  await see('Could not update details.');
  expect(shownDigits()).toBe(code);

  await turnApp('background');
  expect(shownDigits()).toBeUndefined();
  await turnApp('active');
  await waitFor(() => expect(bottom?.secondary).toBe(false));
  await press('Show goods receipt code');
  // The service's own answer with another user's id put in. fetchCode turns it down, and the six
  // dots remain.
  buyer.answer.mockImplementationOnce(async (request) =>
    Object.assign(await buyer.serve(request), { actor_user_id: 'somebody else' }),
  );
  await press('Show pickup code');
  await usable('Show pickup code');
  expect(screen.getAllByText('•')).toHaveLength(6);
  // The page's own notice lies under the window.
  buyer.answer.mockRejectedValueOnce(noConnection()).mockRejectedValueOnce(noConnection());
  // The fetch fails, and so does the refresh that follows it, which is why two rejections are
  // queued. One notice is on the page, the other in the window.
  await press('Show pickup code');
  await waitFor(() => expect(screen.getAllByText('Could not update details.').length).toBe(2));
  // A good read makes the window's button usable again.
  act(buyer.wake);
  await press('Show pickup code');
  await gone('•');
  await usable('Show pickup code');

  // After six minutes the issued code has lapsed. The fetch brings nothing, the refresh finds no
  // goods code awaited, and the window closes itself.
  service.world.clock.advance(6 * 60_000);
  await press('Show pickup code');
  await gone('Pickup code');
  await tick(/^Goods checked/);
  await press(/^Goods checked/);
  await see(/^\d{6}$/);
  expect(screen.queryByText('Pickup code')).toBeNull();
  // The other side enters the digits taken from the buyer's screen.
  buyer.operate('pickup_enter_code', { code: shownDigits() });
  act(buyer.wake);
  await see('Receipt confirmed');
  expect(screen.queryByText('You · Receipt code required')).toBeNull();
  expect(screen.queryByText('Pickup code')).toBeNull();
});

test('the receipt code survives a lost reply, a fast phone clock and the page’s reads, and goes once it is spent', async () => {
  const buyer = await servedBuyer(service);
  const { life } = buyer;
  // Puts a courier on the order and moves the assignment to the handoff directly in the service's
  // state, which skips the delivery itself.
  life.search = { token: 'token', state: 'SEARCHING', chosen: null, fallback: false };
  assignCourier(service.world, life);
  Object.assign(life.assignment ?? {}, { state: 'HANDOFF_PENDING' });
  // Kept from before the mock, which would otherwise call itself without end.
  const phoneNow = Date.now;
  const serviceNow = service.world.clock.now();
  // The service's clock stands still and the phone's runs six minutes ahead, so an expiry compared
  // with the phone's time would come six minutes early.
  jest.spyOn(service.world.clock, 'now').mockReturnValue(serviceNow);
  const fastClock = jest.spyOn(Date, 'now').mockImplementation(() => phoneNow() + 6 * 60_000);
  const order = { id: life.id, current_revision: 1, data: { lines: [] } };
  const page = (blocked: boolean) =>
    shopping(
      <FinalReceiptWorkspace
        {...buyer.inputs}
        assignment={life.assignment?.id ?? ''}
        context={1}
        participant="BUYER"
        language="en"
        t={t}
        order={order}
        blocked={blocked}
        onChanged={() => {}}
      />,
    );
  render(page(false));

  // Keeps the arguments of each alert, so that one of its buttons can be pressed by hand below.
  const ask = jest.spyOn(dialogs, 'showAlert').mockImplementation(() => {});
  await usable('Get receipt code');
  // This failure comes before the service is asked, so nothing was issued. In the lost reply
  // further down the service has already done its work.
  buyer.answer.mockRejectedValueOnce(noConnection());
  await press('Get receipt code');
  await press('Read original result');
  await press('Close wait');
  // The alert's buttons are its third argument; this presses the second of them.
  await act(async () => ask.mock.calls[0]?.[2]?.[1]?.onPress?.());

  // A refusal is an answer, so the same button comes back and there is no result to look up.
  buyer.answer.mockRejectedValueOnce(refusal(409, 'DELIVERY_NOT_AT_HANDOFF'));
  await press('Get receipt code');
  await see(/Details changed/);
  await usable('Get receipt code');
  // The service carries out the write and only the reply is lost, so the code has to be found
  // through the original result, not by issuing again.
  buyer.answer.mockImplementationOnce((request) => buyer.serve(request).then(() => Promise.reject(noConnection())));
  await press('Get receipt code');
  await see('Read original result');
  // The page has found the write in the journal too, and holds back all others.
  screen.rerender(page(true));
  await press('Read original result');
  await gone('Read original result');
  screen.rerender(page(false));
  await press('Show my private code');
  await see('Six-digit code');
  // One post was lost on the way, one refused and one carried out. Reading the result and showing
  // the code added none.
  expect(buyer.sent().filter((line) => /^post .*final$/i.test(line))).toHaveLength(3);

  const code = shownDigits();
  screen.rerender(page(true));
  screen.rerender(page(false));
  // The button may be hidden from accessibility while the digits are up, so hidden elements are
  // searched too.
  await waitFor(() =>
    expect(screen.getByLabelText('Show my private code', { includeHiddenElements: true })).toBeEnabled(),
  );
  expect(shownDigits()).toBe(code);

  await turnApp('background');
  expect(shownDigits()).toBeUndefined();
  await turnApp('active');
  await press('Show my private code');
  await see('Six-digit code');

  // A wrong entry throws and spends nothing: the right code is still accepted after it.
  expect(() => buyer.operate('delivery_enter_code', { code: 'other' })).toThrow();
  buyer.operate('delivery_enter_code', { code });
  act(buyer.wake);
  await see('Purchase completed');
  expect(shownDigits()).toBeUndefined();

  // After a restart, on a page that must first settle a write.
  screen.unmount();
  render(page(true));
  await see('Purchase completed');

  // A write of another page may still be open.
  act(() => buyer.inputs.api.openWrite.setState({ lost: {} }));
  await see('Read original result');
  fastClock.mockRestore();
});

test('failed goods are corrected; a refused cancellation says so, and the next one cancels', async () => {
  const buyer = await servedBuyer(service);
  const { life } = buyer;
  buyer.operate('order_fail_inspection');
  const order = { id: life.id, current_revision: 1, context_generation: 1 };
  const page = (status?: string) =>
    shopping(
      <GoodsRecoveryWorkspace
        {...buyer.inputs}
        order={{ ...order, ...{ status } }}
        audience="BUYER"
        language="en"
        t={t}
        onChanged={() => {}}
      />,
    );
  render(page());
  await press('Request corrected goods');
  await see('Another participant or case review is required.');
  expect(life.holds.size).toBe(1);
  // Steps until no hold is left, so the walk does not depend on how many steps that takes.
  while (life.holds.size > 0) buyer.operate('order_step');
  act(buyer.wake);
  await see(/^Corrected goods were accepted/);

  // A cancelled order still tells how the correction ended, but offers no further cancellation.
  screen.rerender(page('CANCELLED'));
  await see(/^Corrected goods were accepted/);
  expect(screen.queryByText('Request cancellation')).toBeNull();
  expect(screen.queryByLabelText('Describe the reason')).toBeNull();
  screen.rerender(page());

  expect(screen.getByRole('button', { name: 'Request cancellation' })).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText('Describe the reason'), ' Plans changed ');
  // Counts host elements only: the component around each has a function as its type and would
  // otherwise be counted as well.
  const notices = () =>
    screen.root.findAll(({ type, props }) => String(type) === 'Text' && props.accessibilityLiveRegion === 'polite')
      .length;
  const button = await usable('Request cancellation');
  const before = notices();
  // The service moves on by a revision the page has not read, so the next request goes out with an
  // outdated one and is refused.
  life.revision += 1;
  fireEvent.press(button);
  await usable('Request cancellation');
  expect(notices()).toBe(before + 1);

  await press('Request cancellation');
  await see('Cancellation recovery');
  while (!life.cancelled) buyer.operate('order_step');
  act(buyer.wake);
  await see('Physical obligations are closed.');
  // Back to the earlier count, so the notice of the refusal has not outlived the success.
  expect(notices()).toBe(before);
});
