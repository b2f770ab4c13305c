/*
 * Renders the page frame with its recovery, scrolling and control parts, and checks what a person
 * sees and which callbacks run. Fake timers stand in for waiting, and a simulated phone moves
 * between background and foreground. Most tests render through `page`, act through `press` or a
 * wake, and let time go by with `pass` before they look. The scrolling tests also replace
 * `measureInWindow`, since they need a layout with known positions.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useContext, useRef } from 'react';
import { ScrollView, View, type ViewProps } from 'react-native';
import { DialogHost } from '../../../platform/dialogs';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { phone, resetPhone } from '../../../test_kit/phone';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { LIFECYCLE_RETRY_AVAILABLE, READBACK_UNSUPPORTED } from '../../runtime/settlement/families';
import { Blockers } from '../controls/blockers';
import { Button } from '../controls/button';
import { DiscoveryLabels } from '../controls/discovery_labels';
import { errorCode } from '../format/error_code';
import { recoveryKind } from '../recovery/recovery_kind';
import { AutomaticRead } from './automatic_read';
import { Failure } from './error_card';
import { Frame, type FrameProps } from './frame';
import { FrameRevealContext, FrameScrollContext } from './frame_scroll';

/**
 * Filled in before the first test runs, but after the `test.each` tables are built, so those
 * tables can't use it.
 */
let t: FrameProps['t'];
beforeAll(async () => {
  t = await loadMarketplaceTexts('en');
});
beforeEach(async () => {
  // Awaited while the timers are still real, so the reset can't wait on a clock that nobody
  // advances.
  await resetPhone();
  jest.useFakeTimers();
});
afterEach(() => jest.useRealTimers());

/**
 * `DialogHost` stands beside the frame so that a confirmation can be drawn and pressed in the same
 * tree.
 */
const page = (props: Partial<FrameProps>) => (
  <>
    <Frame t={t} title="Shop" {...props} />
    <DialogHost />
  </>
);
/**
 * The async variant lets promise callbacks run between timers, and `act` applies the state updates
 * they cause.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
/**
 * `getByRole` throws when no button or more than one has the name, so a press also proves that the
 * button is there once.
 */
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * The shape of a failed HTTP answer, with the server's code as `detail` if there is one.
 */
const reply = (status: number, detail?: string) => ({ response: { status, data: { detail } } });

// The status alone doesn't decide: a 409 is a matter of revision or of business depending on its
// detail.
test.each([
  ['KELVO_AUTH_CHANGED', 'auth'],
  ['KELVO_CONTEXT_INACTIVE', 'privacy'],
  ['KELVO_CURRENT_BINDING_REQUIRED', 'revision'],
  ['KELVO_UNKNOWN_RESULT_RECONCILE_REQUIRED', 'unknown'],
  ['DIRECT_TRANSFER_POLICY_NOT_CONFIGURED', 'business'],
  ['KELVO_CONNECTION_RECONCILE_REQUIRED', 'connection'],
  [reply(500), 'read'],
  [reply(409, 'PRODUCT_EXPIRED'), 'revision'],
  [reply(409, 'MODE_B_VENUE_PAYMENT_POLICY_REQUIRED'), 'business'],
  [reply(403, 'CURRENT_CAMERA_PHOTO_ALREADY_USED_TAKE_NEW_PHOTO'), 'business'],
])('the failure %j is of the kind %s', (failure, kind) => {
  expect(recoveryKind(failure)).toBe(kind);
});

test('a burst of wakes is one read, owed while the page is busy, and a failing reader stops no other', async () => {
  let wake = () => {};
  const end = jest.fn();
  // Keeps the `lost` callback, so that calling `wake` plays a lost watch. The returned `end`
  // counts how often the watch is stopped.
  const watchProtocol = (_receive: unknown, lost: () => void) => {
    wake = lost;
    return end;
  };
  // Rejects each time, so the counts of `second` prove that a failed read doesn't keep the next
  // reader from running.
  const onRefresh = jest.fn(() => Promise.reject(new Error('offline')));
  const second = jest.fn();
  const props = { watchProtocol, onRefresh, children: <AutomaticRead onRead={second} /> };
  const reads = () => [onRefresh.mock.calls.length, second.mock.calls.length];
  render(page(props));
  // Two wakes 100 ms apart must come to one call of each reader.
  wake();
  await pass(100);
  wake();
  await pass(1000);
  expect(reads()).toEqual([1, 1]);

  // Thirty seconds of a busy page bring no read. Once it is free again, one read follows within
  // 200 ms, however long the wait was.
  screen.rerender(page({ ...props, busy: true }));
  await pass(30_000);
  expect(reads()).toEqual([1, 1]);
  screen.rerender(page(props));
  await pass(200);
  expect(reads()).toEqual([2, 2]);

  // The background stops the watch, and a late wake reads nothing there for a minute. The return
  // brings one read to each reader.
  act(() => phone.app.background());
  wake();
  await pass(60_000);
  expect([reads(), end.mock.calls.length]).toEqual([[2, 2], 1]);
  act(() => phone.app.foreground());
  await pass(200);
  expect(reads()).toEqual([3, 3]);

  // An inactive page neither reads nor shows its title.
  screen.rerender(page({ ...props, inactive: true }));
  await pass(60_000);
  expect(reads()).toEqual([3, 3]);
  expect(screen.queryByText('Shop')).toBeNull();
});

test('an absent write is sent again once, only in the foreground and only for the exact code', () => {
  const props = { pending: true, verdict: LIFECYCLE_RETRY_AVAILABLE, onRetryOriginal: jest.fn() };
  render(page(props));
  expect(screen.getByText('The server has no record of this action.')).toBeTruthy();
  expect(screen.queryByText('Could not update details.')).toBeNull();
  // A press in the background must do nothing, and must not use up the one retry: the first press
  // after the return still counts.
  act(() => phone.app.background());
  press('Retry');
  expect(props.onRetryOriginal).not.toHaveBeenCalled();
  act(() => phone.app.foreground());
  press('Retry');
  // The second press is the double tap that must not send the write twice.
  press('Retry');
  expect(props.onRetryOriginal).toHaveBeenCalledTimes(1);
  // Each change is applied to the original props alone, so each by itself has to remove the
  // button.
  for (const change of [{ busy: true }, { verdict: READBACK_UNSUPPORTED }, { pending: false }]) {
    screen.rerender(page({ ...props, ...change }));
    expect(screen.queryByText('Retry')).toBeNull();
  }
});

test('a wait is given up only after a confirmation', async () => {
  const onAbandon = jest.fn();
  render(page({ pending: true, onAbandon, verdict: READBACK_UNSUPPORTED }));
  // Nobody was asked, and the person may have to look for what is done already.
  expect(screen.queryByText('The server has no record of this action.')).toBeNull();
  expect(screen.getByText(/^The action may still have gone through/)).toBeTruthy();
  // The first press only asks. `pass(0)` lets a pending promise settle before the callback is
  // checked.
  press('Close wait');
  await pass(0);
  expect(onAbandon).not.toHaveBeenCalled();
  // The page's button and the dialog's now share a name. The dialog is rendered after the frame,
  // so the last match is the one that confirms.
  fireEvent.press(screen.getAllByRole('button', { name: /close wait/i }).at(-1) as never);
  await pass(0);
  expect(onAbandon).toHaveBeenCalledTimes(1);
});

test('a failure shows in words, and the recovery card takes its place', () => {
  // The detail behind the colon must neither show nor change the message.
  render(page({ error: 'KELVO_RESPONSE_STALE:basket' }));
  expect(screen.getByText('Details changed. Get current data before acting.')).toBeTruthy();
  // A `lastReadAt` of 0 is a real time and must not pass for a missing one. The pattern leaves the
  // hour open, as it depends on the zone.
  screen.rerender(page({ error: 'KELVO_RESPONSE_STALE', recovery: { kind: 'read' }, lastReadAt: 0 }));
  expect(screen.queryByText(/Details changed/)).toBeNull();
  expect(screen.getByText(/^Last update · \d\d:\d\d [AP]M$/)).toBeTruthy();
  // For this kind of recovery the time of the last read stays hidden, though it is given.
  screen.rerender(page({ recovery: { kind: 'auth' }, lastReadAt: 0 }));
  expect(screen.queryByText(/Last update/)).toBeNull();
});

test('a telling blocker hides the generic ones', () => {
  render(
    <Blockers
      t={t}
      values={['KELVO_RESPONSE_STALE', { code: 'OFFER_NOT_ELIGIBLE', detail: { blockers: ['PRODUCT_EXPIRED:1'] } }]}
    />,
  );
  // The pattern matches every text that isn't empty, so one leftover generic line would fail the
  // test.
  expect(screen.getAllByText(/./).map(({ props }) => props.children)).toEqual(['The offer has expired.']);
});

// A 500 reads as a failed update in spite of its detail, while a 422 with a code that has no text
// still reads as a refusal.
test.each([
  ['a lost connection', new Error('Network Error'), 'Could not update details.'],
  ['a server that breaks down', reply(500, 'internal_error'), 'Could not update details.'],
  ['a change meanwhile', new Error('KELVO_RESPONSE_STALE'), 'Details changed. Get current data before acting.'],
  ['a refusal', reply(422, 'venue_closed'), 'A current requirement needs review. Refresh or contact support.'],
  ['a refusal with a text', reply(409, 'PRODUCT_EXPIRED'), 'The offer has expired.'],
])('%s that fails a part of a page reads as what it is, and the part can be read again', (_, failure, text) => {
  const onRead = jest.fn();
  render(<Failure error={errorCode(failure)} t={t} onRead={onRead} />);
  expect(screen.getByText(text)).toBeTruthy();
  press('Refresh current state');
  expect(onRead).toHaveBeenCalledTimes(1);
});

test("a badge lasts as long as the server's clock says", async () => {
  // The server's clock stands at 0.5 s and the badge ends at 2 s, which leaves 1500 ms: in sight
  // after 1400, gone after 1600. Measured by a present-day clock it would have expired long ago.
  const label = { kind: 'NEW_ARRIVAL', at: '2001-01-01T00:00:00Z', expires_at: '2001-01-01T00:00:02Z' };
  render(
    <DiscoveryLabels language="en" source={{ server_time: '2001-01-01T00:00:00.500Z', discovery_labels: [label] }} />,
  );
  await pass(1400);
  expect(screen.getByText('New arrival')).toBeTruthy();
  await pass(200);
  expect(screen.queryByText('New arrival')).toBeNull();
});

test('a select reaches the options after its thirtieth', () => {
  const onChange = jest.fn();
  // 45 options make a page of 30 and one of 15. The value 44 is the last, and choosing it also
  // closes the list.
  const options = Array.from({ length: 45 }, (_, value) => ({ value, label: `Market ${value}` }));
  render(<CompactSelect title="Market" placeholder="Choose" value="" options={options} onChange={onChange} />);
  fireEvent.press(screen.getByRole('combobox'));
  expect(screen.getAllByRole('radio')).toHaveLength(30);
  fireEvent.press(screen.getByText('31–45 / 45'));
  fireEvent.press(screen.getByText('Market 44'));
  expect([onChange.mock.calls, screen.queryAllByRole('radio')]).toEqual([[[44]], []]);
});

function ToTop() {
  // A component of its own, because the context has its value only below the frame.
  return <Button title="To the top" onPress={useContext(FrameScrollContext)} />;
}

test('a new page jumps to its top, but takes a scroll that is under way there', async () => {
  const open = (pageKey: string) => page({ pageKey, children: <ToTop /> });
  render(open('order'));
  const { scrollTo } = screen.UNSAFE_getByType(ScrollView).instance;
  press('To the top');
  // The page changes while the animated scroll is still running, so no jump may replace it. After
  // a second that scroll counts as over, and the next page jumps.
  screen.rerender(open('receipt'));
  expect(scrollTo).toHaveBeenLastCalledWith({ y: 0, animated: true });
  await pass(1000);
  screen.rerender(open('orders'));
  expect(scrollTo).toHaveBeenLastCalledWith({ y: 0, animated: false });
});

function ToCard() {
  const reveal = useContext(FrameRevealContext);
  const card = useRef<View>(null);
  // The ref is read at the press, when the card has been mounted.
  return (
    <>
      <Button title="To the card" onPress={() => reveal(card.current)} />
      <View ref={card} testID="card" />
    </>
  );
}

test('a card is found at its place while the page scrolls, also when it passes by', async () => {
  render(page({ pageKey: 'order', children: <ToCard /> }));
  const { measureInWindow } = screen.UNSAFE_getByProps({ testID: 'card' }).instance;
  const begun = Date.now();
  let place = 2000;
  // The page moves by a pixel each millisecond, and an answer takes five. What has children stands around the page.
  measureInWindow.mockImplementation(function (this: { props: ViewProps }, answer: (...box: number[]) => void) {
    const { testID, children } = this.props;
    // Card and content move alike, so their distance stays 2000 only if both are measured at the
    // same moment; asked one after the other, they would differ by the pixels moved meanwhile. The
    // expected 1984 is 2000 less a margin of 16.
    const top = () => (testID === 'card' ? place : 0) - (Date.now() - begun);
    setTimeout(() => (children ? answer(0, 0, 360, 500) : answer(0, top(), 360, 100)), 5);
  });
  const scroll = screen.UNSAFE_getByType(ScrollView);
  fireEvent(scroll, 'scroll');
  await pass(100);
  press('To the card');
  await pass(100);
  expect(scroll.instance.scrollTo).toHaveBeenLastCalledWith({ y: 1984, animated: true });
  // The content changes its size and the card now lies at 400, so the scroll must be aimed anew,
  // at 400 - 16 = 384.
  place = 400;
  fireEvent(scroll, 'contentSizeChange');
  await pass(100);
  expect(scroll.instance.scrollTo).toHaveBeenLastCalledWith({ y: 384, animated: true });
  // Removes the made-up layout, so that it can't answer in a later test.
  measureInWindow.mockReset();
});

test('a page doesn’t move for a card that has gone', async () => {
  render(page({ pageKey: 'order', children: <ToCard /> }));
  const { measureInWindow } = screen.UNSAFE_getByProps({ testID: 'card' }).instance;
  const scroll = screen.UNSAFE_getByType(ScrollView);
  // The phone answers with zeros for it, and the page is scrolled by 300.
  measureInWindow.mockImplementation(function (this: { props: ViewProps }, answer: (...box: number[]) => void) {
    // The viewport's top is at 50 and the content's at -250. Taken at its word, the zero for the
    // card would put it 250 below the content's top.
    if (this.props.children) answer(0, 50, 360, 500);
    else answer(0, this.props.testID ? 0 : -250, 360, 0);
  });
  fireEvent(scroll, 'scroll');
  // Forgets earlier scrolls, so that the check below sees only what the press causes.
  scroll.instance.scrollTo.mockClear();
  press('To the card');
  await pass(100);
  expect(scroll.instance.scrollTo).not.toHaveBeenCalled();
  measureInWindow.mockReset();
});

test('a page that tells something at its top stays there for a card that is in sight, too', async () => {
  const both = (
    <>
      <ToTop />
      <ToCard />
    </>
  );
  render(page({ pageKey: 'order', children: both }));
  const { measureInWindow } = screen.UNSAFE_getByProps({ testID: 'card' }).instance;
  // The card lies at 160 and is 30 high, well within the viewport of 500.
  measureInWindow.mockImplementation(function (this: { props: ViewProps }, answer: (...box: number[]) => void) {
    if (this.props.children) answer(0, 0, 360, 500);
    else answer(0, this.props.testID ? 160 : 0, 360, 30);
  });
  const scroll = screen.UNSAFE_getByType(ScrollView);
  fireEvent(scroll, 'scroll');
  // The order matters: the scroll to the top is asked for first, and revealing a card already in
  // sight must not replace it.
  press('To the top');
  press('To the card');
  await pass(100);
  expect(scroll.instance.scrollTo).toHaveBeenLastCalledWith({ y: 0, animated: true });
  measureInWindow.mockReset();
});
