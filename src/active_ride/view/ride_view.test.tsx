import { setTimeout as sleep } from 'node:timers/promises';
import { act, fireEvent, screen, userEvent, within } from '@testing-library/react-native';
import { Animated, ScrollView, StyleSheet } from 'react-native';
import { useRideChatUnreadStore } from '../../communication/chat/ride_chat_unread_store';
import { LANGUAGE_PREFERENCE_KEY } from '../../localisation/languages';
import { clock } from '../../platform/clock';
import { beginTap, endTap } from '../../platform/double_tap';
import { secureStore } from '../../platform/secure_store';
import { Modal } from '../../platform/tap_guard';
import { drawInApp } from '../../test_kit/render';
import { rideScreenBench } from '../../test_kit/ride_screen';
import { createActiveRide } from '../active_ride';
import { selectPlaceTexts } from '../map/sheet_texts';
import { statusToPhase } from '../record/phases';
import { CurrentRide } from '../ride_context';
import type { RideState } from '../ride_state';
import { continuationProjection } from '../truth/continuation';
import { earlyCompleteBottomPx, rideCheckBottomPx, rideCheckTopPx, walkCardBottomPx } from './cards/card_places';
import { EarlyCompleteCard } from './cards/early_complete_card';
import { toastPlace } from './cards/ride_toast';
import { RouteEditPanel } from './cards/route_edit_panel';
import { RouteFarePrompt } from './cards/route_fare_prompt';
import { SearchFoot } from './cards/search_foot';
import { RideView } from './ride_view';
import { ActiveRideBottomSheet } from './sheet/bottom_sheet';

const bench = rideScreenBench();

/** The state of a real ride, in a store that stands still, so that a test alone changes it. */
async function settledRide(status: 'matching' | 'accepted') {
  await bench.order(status);
  if (status === 'matching') bench.world().clock.advance(181_000);
  const running = bench.reopen();
  await running.reaches((s) => s.rideHydrated && s.fareRecoveryHydrated && !s.cancellationBlocking);
  const settled = running.ride.get();
  running.close();
  const ride = createActiveRide(settled, running.ride.navigation);
  ride.set(settled);
  // The progress bar would go on drawing between the steps of a test.
  jest.spyOn(Animated, 'timing').mockReturnValue({ start() {}, stop() {}, reset() {} });
  return { ride, settled, change: (state: Partial<RideState>) => act(async () => ride.set(state)) };
}

/** The names of the buttons, those that are off in brackets. */
const buttons = (root: Pick<typeof screen, 'getAllByRole'> = screen) =>
  root.getAllByRole('button').map(({ props }) => {
    return props.accessibilityState?.disabled ? `(${props.accessibilityLabel})` : props.accessibilityLabel;
  });

/** A settled ride isn't run: a press that is heard is answered with a dialog. */
async function hearsCancel(): Promise<boolean> {
  await userEvent.press(screen.getByRole('button', { name: 'Cancel ride' }));
  return screen.queryByText('Ride is refreshing. Try again in a moment.') !== null;
}

test('whose hand shakes beside “SOS” presses it with the next tap', async () => {
  const { ride } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <ActiveRideBottomSheet topPx={0} />
    </CurrentRide>,
  );
  const tapOn = (textContent: string) => {
    const tap = { atMs: clock.monotonic(), x: 250, y: 650, view: { textContent, contains: () => false } };
    return { isBlind: beginTap(tap), end: () => endTap(tap) };
  };
  const missed = tapOn('Share ride');
  const touchHistory = { touchBank: [], numberActiveTouches: 0 };
  await act(async () => screen.getByTestId('ride-sheet').props.onResponderGrant({ touchHistory }));
  missed.end();
  expect(tapOn('SOS').isBlind).toBe(false);
});

test('the sheet offers in each state of a ride what may be done then', async () => {
  const { ride, settled, change } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <ActiveRideBottomSheet topPx={0} />
    </CurrentRide>,
  );
  const contact = ['Call driver coming soon', 'Message driver'];
  const safety = ['Share ride', 'SOS'];
  const noSafety = ['(Share ride)', '(SOS)'];
  const stop = (status: string, by = 'passenger') => ({
    rideStops: [{ id: 's1', status, created_by_actor_type: by, lat: 42, lon: -85, arrived_at: new Date().toJSON() }],
  });
  const atDropoff = { dropoff_completion: { id: 'a1', arrived_at: '2026-03-01T10:00:00Z' } };
  const cases: [status: string, state: Partial<RideState>, record: object, offered: string[]][] = [
    ['accepted', {}, {}, ['Change', ...contact, 'STOP', ...noSafety, 'Cancel ride']],
    ['accepted', { rideTruthFresh: false }, {}, [...contact, '(STOP)', ...noSafety, '(Cancel ride)']],
    ['accepted', { recoveryState: 'SENDING' }, {}, ['Change', ...contact, 'STOP', ...noSafety, '(Cancelling...)']],
    ['in_progress', {}, {}, ['Change', 'STOP', ...safety]],
    [
      'in_progress',
      { routeMutationBusy: true, sosBusy: true },
      {},
      ['(Change)', '(STOP)', 'Share ride', '(Sending...)'],
    ],
    ['in_progress', stop('pending'), {}, ['Cancel', 'Change', ...safety]],
    ['in_progress', stop('waiting_free'), {}, ['Cancel', ...contact, ...safety]],
    ['in_progress', stop('completed'), {}, ['Change', ...safety]],
    ['in_progress', stop('cancelled'), {}, ['Change', 'STOP', ...safety]],
    ['in_progress', stop('pending', 'driver'), {}, ['Change', 'STOP', ...safety]],
    ['in_progress', {}, atDropoff, ['Change', 'I am no longer in the vehicle', 'STOP', ...safety]],
    ['in_progress', { passengerExitClaim: { status: 'reported' } }, atDropoff, ['Change', 'STOP', ...safety]],
    ['completed', {}, {}, ['View ride details']],
    ['cancelled', {}, {}, []],
  ];
  for (const [status, state, record, offered] of cases) {
    const rideRecord = { ...settled.rideRecord, ...record, status };
    await change({ ...settled, ...state, rideRecord, phase: statusToPhase(status) });
    expect([status, state, buttons().slice(1)]).toEqual([status, state, offered]);
  }

  const remainder = { required_amount: '3.26', currency: 'USD' };
  const payment_state = { is_split_ride: true, payment_method: 'cash', cash_card_remainder: remainder };
  for (const [status, isOwed] of [
    ['completed', true],
    ['cancelled', false],
  ] as const) {
    await change({ phase: statusToPhase(status), rideRecord: { ...settled.rideRecord, status, payment_state } });
    expect([status, screen.queryByText('3.26 USD') !== null]).toEqual([status, isOwed]);
  }

  await change({ ...settled, rideTruthFresh: false });
  expect(screen.getByText('Reconnecting...')).toBeTruthy();
  await act(async () => useRideChatUnreadStore.setState({ unreadByRideId: { [settled.screenRideId]: 150 } }));
  expect(within(screen.getByRole('button', { name: 'Message driver' })).getByText('99+')).toBeTruthy();
});

test('a sheet that folds shows the top of what was scrolled in it', async () => {
  const { ride } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <ActiveRideBottomSheet topPx={0} />
    </CurrentRide>,
  );
  const { scrollTo } = screen.UNSAFE_getByType(ScrollView).instance;
  act(() => screen.getByTestId('ride-sheet').props.onLayout({ nativeEvent: { layout: { height: 500 } } }));
  fireEvent.press(screen.getByRole('button', { name: 'Collapse bottom panel' }));
  expect(scrollTo).toHaveBeenCalledWith({ y: 0, animated: false });
});

test('who presses the car just as the driver arrives cancels nothing, and can write to the driver at once', async () => {
  const { ride, settled, change } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <ActiveRideBottomSheet topPx={0} />
    </CurrentRide>,
  );
  act(() => screen.getByTestId('ride-sheet').props.onLayout({ nativeEvent: { layout: { height: 500 } } }));
  fireEvent.press(screen.getByRole('button', { name: 'Collapse bottom panel' }));
  await act(() => sleep(800));
  await change({ phase: 'waiting', rideRecord: { ...settled.rideRecord, status: 'driver_arrived' } });
  expect([buttons()[0], await hearsCancel()]).toEqual(['Collapse bottom panel', false]);
  const navigate = jest.spyOn(ride.navigation, 'navigate');
  fireEvent.press(screen.getByRole('button', { name: 'Message driver' }));
  expect(navigate).toHaveBeenCalled();
  await act(() => sleep(800));
  expect(await hearsCancel()).toBe(true);
});

test('only what costs money or the ride, and asks nothing, takes no touch as it comes by itself', async () => {
  const { ride, settled, change } = await settledRide('matching');
  await drawInApp(
    <CurrentRide value={ride}>
      <RideView />
    </CurrentRide>,
  );
  const untouchable = () =>
    screen
      .queryAllByRole('button')
      .filter(({ props }) => StyleSheet.flatten(props.style).pointerEvents === 'none')
      .map((button) => within(button).getByText(/./).props.children.split(' · ')[0]);
  const live = (status: string, fields = {}): Partial<RideState> => ({
    phase: statusToPhase(status),
    rideRecord: { ...settled.rideRecord, ...fields, status },
  });
  const delay = { thread_key: 'ride:7:passenger:operational_driver_delay' } as RideState['emergencyThread'];
  const farePrompt = { receiptId: '1', addressLine: 'Main Street', fareLine: '9 USD' } as RideState['farePrompt'];
  const prices = ['Try again at the current price', '+10%', '+20%', '+30%'];
  const cases: [state: Partial<RideState>, names: string[]][] = [
    [live('accepted'), ['Cancel ride']],
    [{ ...live('accepted'), emergencyThread: delay }, ['Request cancellation', 'Request another Driver']],
    [live('in_progress', { early_complete_pending: true }), ['Yes, complete ride']],
    [
      live('in_progress', { dropoff_completion: { id: 'a1', arrived_at: '2026-03-01T10:00:00Z' } }),
      ['I am no longer in the vehicle'],
    ],
    [{ ...live('in_progress'), farePrompt }, ['Accept change']],
    // Not first: on a busy machine the moment is over before the first drawing has ended.
    [{}, [...prices, 'Apply', 'XL', 'Premium', 'Cancel ride']],
  ];
  for (const [state, names] of cases) {
    await change({ ...settled, ...state });
    expect(untouchable()).toEqual(names);
    await act(() => sleep(800));
    expect(untouchable()).toEqual([]);
  }
});

test('a finger that rests on “Cancel ride” as the driver arrives doesn’t agree to the fee; a screen reader is heard', async () => {
  const { ride, settled, change } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <ActiveRideBottomSheet topPx={0} />
    </CurrentRide>,
  );
  await act(() => sleep(800));
  const cancel = () => screen.getByRole('button', { name: 'Cancel ride' }).props;
  const answer = () => screen.queryByText('Ride is refreshing. Try again in a moment.');
  const touch = { persist() {}, currentTarget: { measure() {} }, nativeEvent: { touches: [], pageX: 9, pageY: 9 } };
  act(() => cancel().onResponderGrant(touch));
  await change({ phase: 'waiting', rideRecord: { ...settled.rideRecord, status: 'driver_arrived' } });
  await act(async () => cancel().onResponderRelease(touch));
  expect(answer()).toBeNull();
  await act(async () => cancel().onClick({ nativeEvent: {} }));
  expect(answer()).not.toBeNull();
});

test('a price of her own can be applied only within the range, and is forgotten with the range', async () => {
  const { ride, settled, change } = await settledRide('matching');
  await drawInApp(
    <CurrentRide value={ride}>
      <ActiveRideBottomSheet topPx={0} />
    </CurrentRide>,
  );
  const offer = continuationProjection(settled);
  if (!offer?.available || !settled.continuationReadModel) throw new Error('no choices');
  const type = (text: string) => {
    fireEvent.changeText(screen.getByLabelText('Your price'), text);
    return [buttons().includes('Apply'), screen.queryByText('Enter a price within the range shown.') !== null];
  };
  const most = offer.custom_max_total_exact ?? '';
  expect(type('')).toEqual([false, false]);
  expect(type(`${most}1`)).toEqual([false, true]);
  expect(type(most)).toEqual([true, false]);

  await change({ classChangeBusy: true });
  expect(buttons().filter((name) => !name.startsWith('('))).toEqual(['Collapse bottom panel', 'Cancel ride']);
  expect(screen.getByLabelText('Your price').props.value).toBe(most);
  const projection = { ...offer, custom_max_total_exact: '999.00' };
  await change({ continuationReadModel: { ...settled.continuationReadModel, projection } });
  expect(screen.getByLabelText('Your price').props.value).toBe('');
});

test('a search always says that it goes on and can be cancelled, and no toast lies on the early end', async () => {
  const { ride, settled, change } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <SearchFoot />
    </CurrentRide>,
  );
  const unread = { rideTruthFresh: false, rideRecord: null, serverVerifiedAtMs: 0 };
  const matching = { ...settled.rideRecord, status: 'matching' };
  const cases: [state: Partial<RideState>, text: string | undefined, offered: string[]][] = [
    [{ ...unread, phase: 'searching' }, 'Loading information...', []],
    [{ ...unread, phase: 'searching', truthReadFailed: true }, 'Reconnecting...', []],
    [{ phase: 'searching', rideRecord: matching, rideTruthFresh: false }, 'Reconnecting...', ['(Cancel ride)']],
    [{ phase: 'searching', rideRecord: matching }, 'Finding your driver', ['Cancel ride']],
    [{ rideTruthFresh: false }, undefined, []],
  ];
  const offeredNow = () => (screen.queryAllByRole('button').length > 0 ? buttons() : []);
  for (const [state, text, offered] of cases) {
    await change({ ...settled, ...state });
    expect([state, screen.queryByText(/\.\.\.$|driver$/)?.props.children, offeredNow()]).toEqual([
      state,
      text,
      offered,
    ]);
  }

  const rideRecord = { ...settled.rideRecord, status: 'in_progress', early_complete_pending: true };
  const early = {
    ...settled,
    phase: 'in_progress' as const,
    rideRecord,
    bottomSheetHeightPx: 212,
    foldedSheetHeightPx: 212,
  };
  expect(toastPlace({ ...early, toast: { id: '', kind: 'chat', body: '' } })).toEqual({ top: 34 });
  // Just above the sheet while it is asked, and above the controls of the map once it has run out.
  const hasExpired = { ...rideRecord, early_complete_timed_out_at: '2026-03-01T10:00:00Z' };
  expect([early, { ...early, rideRecord: hasExpired }].map(earlyCompleteBottomPx)).toEqual([230, 274]);
});

test.each<[string, number, string, Partial<RideState>, number]>([
  ['the upper edge of the screen', 283, 'sos', { toast: null }, 36],
  ['a notice of one line, which finds its room', 283, 'operational_driver_delay', {}, 120],
  ['a high notice, which must lie on the heading', 283, 'operational_driver_delay', { toastHeightPx: 130 }, 121],
  ['a notice over the question of an early end', 407, 'sos', {}, 49],
  ['a notice in large text, where no room is left', 407, 'sos', { fontScale: 1.3 }, 36],
])('where a ride check begins: below %s', async (_, bottomPx, channel, state, topPx) => {
  const { settled } = await settledRide('accepted');
  const s: RideState = {
    ...settled,
    topInset: 28,
    rootLayout: { width: 360, height: 640 },
    emergencyThread: { thread_key: `ride:7:passenger:${channel}` } as RideState['emergencyThread'],
    toast: { id: '', kind: 'chat', body: '' },
    toastHeightPx: 74,
    ...state,
  };
  expect(rideCheckTopPx(s, bottomPx)).toBe(topPx);
});

test.each<[string, string, Partial<RideState>, number]>([
  ['covers the map’s buttons where it has no room above them', 'operational_driver_delay', { fontScale: 1.3 }, 275],
  ['keeps clear of them in usual text', 'operational_driver_delay', {}, 335],
  ['keeps clear of them without its row of decisions', 'sos', { fontScale: 1.3 }, 335],
])('on a small screen a ride check %s', async (_, channel, state, bottomPx) => {
  const { settled } = await settledRide('accepted');
  const s: RideState = {
    ...settled,
    topInset: 0,
    windowHeight: 600,
    rootLayout: { width: 320, height: 600 },
    bottomSheetHeightPx: 267,
    emergencyThread: { thread_key: `ride:7:passenger:${channel}` } as RideState['emergencyThread'],
    ...state,
  };
  expect(rideCheckBottomPx(s, 0)).toBe(bottomPx);
});

test('a Russian passenger reads no English on an early end, an unnamed stop and a doubtful route', async () => {
  await secureStore.setItem(LANGUAGE_PREFERENCE_KEY, 'ru');
  const { ride, settled, change } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <EarlyCompleteCard onHeight={() => {}} />
    </CurrentRide>,
  );
  const early = { early_complete_pending: true, early_complete_distance_to_dropoff_m: 1742, distance_unit: 'km' };
  const rideRecord = { ...settled.rideRecord, ...early, status: 'in_progress', driver: null, driver_snapshot: null };
  const stop = { created_by_actor_type: 'passenger', lat: 38.5, lon: 68.7, label: 'Passenger stop' };
  await change({ language: 'ru', phase: 'in_progress', rideRecord, rideStops: [stop] });
  screen.getByText('Водитель уже высадил Вас?');
  screen.getByText(/не доехав до места высадки \(1\.7 km\)/);
  expect(selectPlaceTexts(ride.get()).destinationText).toBe('Остановка на карте');
  await change({ rideRecord: { ...rideRecord, early_complete_distance_to_dropoff_m: 0 }, rideStops: [] });
  screen.getByText('Водитель пытается завершить поездку, не доехав до места высадки.');
});

test.each([
  [237.6, '(238m from drop-off).'],
  [0, '(away from the drop-off).'],
])('an early end %d m short of the drop-off reads "%s"', async (meters, told) => {
  const { ride, settled, change } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <EarlyCompleteCard onHeight={() => {}} />
    </CurrentRide>,
  );
  const early = { early_complete_pending: true, early_complete_distance_to_dropoff_m: meters };
  await change({ phase: 'in_progress', rideRecord: { ...settled.rideRecord, ...early, status: 'in_progress' } });
  expect(screen.getByText(/^Driver is trying/).props.children).toContain(told);
});

test('a route edit: the panel tells how the search stands, the toast makes way, and back declines the fare', async () => {
  const { ride, change } = await settledRide('accepted');
  await drawInApp(
    <CurrentRide value={ride}>
      <RouteEditPanel mode="stop" />
      <RouteFarePrompt />
    </CurrentRide>,
  );
  expect(buttons()).toEqual(['Cancel route change', '(Confirm Stop)']);
  const status = () => screen.queryByText(/Searching|unavailable|No results/)?.props.children;
  await change({ placeSearchQuery: 'mi', routeEditPoint: { lat: 42, lon: -85 } });
  expect([status(), buttons()]).toEqual([undefined, ['Cancel route change', 'Confirm Stop']]);
  await change({ placeSearchResultSequence: 1 });
  expect(status()).toBe('No results found');
  await change({ placeSearchOffline: true, routeMutationBusy: true });
  expect([status(), buttons()]).toEqual(['Search unavailable offline', ['(Cancel route change)', '(Confirm Stop)']]);

  const editing = { ...ride.get(), routeEditMode: 'stop' as const };
  const places = (['system', 'chat', 'auth'] as const).map((kind) =>
    toastPlace({ ...editing, toast: { id: '', kind, body: '' } }),
  );
  expect(places).toEqual([{ top: 196 }, { bottom: 238 }, { top: 318 }]);
  const system = { ...editing, toast: { id: '', kind: 'system' as const, body: '' } };
  expect(toastPlace({ ...system, navigationBannerHeightPx: 91, routeEditPanelHeightPx: 185 })).toEqual({ top: 225 });
  // Any higher, the card would lie on the pin of a small screen.
  expect(walkCardBottomPx({ ...editing, phase: 'waiting' })).toBe(16);
  expect([rideCheckBottomPx(editing, 0), rideCheckBottomPx({ ...editing, routeEditMode: null }, 0)]).toEqual([8, 238]);
  const withWalk = { ...ride.get(), walkCardHeightPx: 120, toast: { id: '', kind: 'system' as const, body: '' } };
  expect(toastPlace(withWalk)).toEqual({ bottom: 358 });
  const withCheck = {
    ...ride.get(),
    emergencyThread: { thread_key: 'ride:7:passenger:sos' } as RideState['emergencyThread'],
    toast: withWalk.toast,
  };
  expect(toastPlace(withCheck)).toEqual({ bottom: 456 });
  expect(toastPlace({ ...withCheck, rideCheckPanelHeightPx: 276 })).toEqual({ bottom: 522 });
  const overOpenSheet = { ...ride.get(), bottomSheetHeightPx: 540, toastHeightPx: 120, toast: withWalk.toast };
  expect(toastPlace(overOpenSheet)).toEqual({ bottom: 586 });

  const resolve = jest.fn();
  const lines = { addressLine: 'Stop at "Mill"', fareLine: 'New fare: 9.00 USD' };
  await change({ farePrompt: { ...lines, receiptId: 'r1', mutationType: 'ADD_STOP', expiresAt: '', resolve } });
  fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose');
  expect(resolve.mock.calls).toEqual([['DECLINE']]);
  expect(screen.queryByText(lines.fareLine)).toBeNull();
});
