/*
 * Drives route edits through a ride screen on a test bench and checks both the screen's state and
 * the ride that the bench serves. The tests open a ride, start an edit, confirm it and mostly
 * answer the fare prompt that follows. Confirmations are often left unawaited, because they stay
 * open until the prompt is answered. The last table checks the wording of failures without a
 * screen.
 */
import { settlementOf } from '../../../local_service/payments/settlement';
import type { RideStop } from '../../../local_service/rides/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import type { MapRegion } from '../../platform/map.types';
import { pause, until } from '../../test_kit/home_screen';
import { english, isAtRest, lastToast, recordsOnPhone } from '../../test_kit/ride_changes';
import { rideScreenBench } from '../../test_kit/ride_screen';
import { resolveFarePrompt } from '../fare/fare_prompt';
import { onMapRegionDidChange, onMapRegionWillChange } from '../map/camera/gestures';
import { loadRideStops } from '../truth/stops';
import { confirmPassengerRouteEdit } from './change_route';
import { moveRouteEditPoint, openPassengerRouteEdit, requestPassengerStopAdd } from './edit_mode';
import { choosePassengerRouteEditPlace } from './place_search';
import { routeEditFailureText } from './route_edit_failure';
import { routeActionsOffered } from './route_edit_selectors';

const bench = rideScreenBench();

/**
 * Waits for the ride to be at rest before it asks for the stop, so the edit starts from a settled
 * state.
 */
async function editing() {
  const screen = await bench.open('driver_arrived');
  await screen.reaches(isAtRest);
  requestPassengerStopAdd(screen.ride);
  return screen;
}

/**
 * Leaves the confirmation running and hands it back through `answer`, so a test can await the
 * whole change after its decision. Awaiting it here would hang, as nobody has answered the prompt
 * yet.
 */
async function askedForConsent() {
  const screen = await editing();
  const confirmed = confirmPassengerRouteEdit(screen.ride);
  await screen.reaches((s) => s.farePrompt);
  const answer = (decision: 'ACCEPT' | 'DECLINE') => {
    resolveFarePrompt(screen.ride, screen.ride.get().farePrompt?.receiptId ?? '', decision);
    return confirmed;
  };
  return { screen, answer };
}

test('a press while the map still moves confirms the place where the point comes to rest', async () => {
  const screen = await editing();
  const rest = { lat: 30.3412, lon: -81.6521 };
  // The map's centre is longitude first, the reverse of the order in `rest`.
  const moved = { center: [rest.lon, rest.lat], zoom: 16, isUserInteraction: true } as MapRegion;
  onMapRegionWillChange(screen.ride, moved);
  // The press comes between the start and the end of the map's move, so it has to wait for the
  // point.
  void confirmPassengerRouteEdit(screen.ride);
  // Lets the press be taken in before the map comes to rest.
  await pause(0);
  onMapRegionDidChange(screen.ride, moved);
  await screen.reaches((s) => s.farePrompt);
  resolveFarePrompt(screen.ride, screen.ride.get().farePrompt?.receiptId ?? '', 'ACCEPT');
  await screen.reaches(isAtRest);
  // One stop, at the resting place: neither the point from before the move nor a second stop from
  // the delayed press.
  expect(bench.served().stops).toEqual([expect.objectContaining(rest)]);
});

test('a move of the map that another screen cuts short doesn’t hold the next press back', async () => {
  const screen = await editing();
  onMapRegionWillChange(screen.ride, { isUserInteraction: true } as MapRegion);
  // Losing focus sets off the reaction that drops a move in progress; no end of the move is ever
  // reported here.
  screen.ride.set({ screenFocused: false });
  await screen.reaches((s) => !s.routeEditPointMoves);
  // The prompt can appear only if this press goes ahead without waiting for the map.
  void confirmPassengerRouteEdit(screen.ride);
  await screen.reaches((s) => s.farePrompt);
});

test('a declined fare changes nothing and closes the edit', async () => {
  const { screen, answer } = await askedForConsent();
  await answer('DECLINE');
  expect(screen.ride.get()).toMatchObject({ routeEditMode: null, routeMutationBusy: false });
  // The served ride has no stop, the passenger saw no toast, and no record of the change stays on
  // the phone.
  expect([bench.served().stops, screen.toasts, await recordsOnPhone()]).toEqual([[], [], []]);
});

test('the card of a ride that a company pays for says who bears the new fare', async () => {
  const screen = await editing();
  // The bonus is in cents: 150 shows up below as 1.50.
  Object.assign(settlementOf(bench.world(), bench.served()), { isPilot: true, authorizedBonus: 150 });
  void confirmPassengerRouteEdit(screen.ride);
  await screen.reaches((s) => s.farePrompt);
  const [fare, ...payers] = screen.ride.get().farePrompt?.fareLine.split('\n') ?? [];
  // The total is read from the card itself, so the test doesn't depend on a certain fare. With a
  // total of 20.00 the company's line would be 18.50, and the passenger's stays 0.00.
  const total = Number(/^New fare: (.*) USD$/.exec(fare ?? '')?.[1]);
  expect(payers).toEqual([
    `${english('pilot.autoBonus')}: 1.50 Bonus (1.50 USD)`,
    `${english('pilot.company')}: ${(total - 1.5).toFixed(2)} USD`,
    `${english('pilot.payable')}: 0.00 USD`,
  ]);
});

test('a fare that ran out says so and changes nothing', async () => {
  const { screen, answer } = await askedForConsent();
  // Moves the bench's clock 121 seconds on, past the time for which the fare holds, before the
  // passenger accepts.
  bench.world().clock.advance(121_000);
  await answer('ACCEPT');
  await screen.reaches(isAtRest);
  expect(screen.toasts.map(({ body }) => body)).toContain(english('activeRide.fareReconsent.expired'));
  expect(bench.served().stops).toEqual([]);
});

test('a stop that the screen finds by itself is told with its own fare, not with the one of before', async () => {
  const screen = await editing();
  const ride = bench.served();
  const { lat, lon } = ride.destination;
  // The stop goes straight into the served ride, without a confirmation on this screen, so only a
  // read of the stops can bring it to light.
  ride.stops.push({ id: 'new', status: 'pending', lat, lon, label: 'School', addedByPassenger: true } as RideStop);
  // The new version comes together with the new total, 4321 cents, which the toast must show as
  // 43.21.
  Object.assign(ride, { version: ride.version + 1, total: 4321 });
  await loadRideStops(screen.ride, { isPolled: true });
  await screen.reaches((s) => s.toast);
  expect(screen.toasts.map(({ title, body }) => [title, body])).toEqual([['Stop added', 'New fare: 43.21 USD']]);
});

test('an old "PREPARED" does not bring the card back over an accept whose reply was lost', async () => {
  // The first screen closes with its prompt unanswered, and the reopened one has to bring the
  // prompt back by itself.
  (await askedForConsent()).screen.close();
  const screen = bench.reopen();
  await screen.reaches((s) => s.farePrompt);
  // The accept is held until released, and its reply is then dropped: the server adds the stop,
  // but the screen sees a failed request.
  const accepting = bench.world().switches.hold({ match: 'POST /api/rides/*/route-quote/accept', dropReply: true });
  const read = ridesAPI.getFareReconsentStatus;
  const hasFailed = () => screen.toasts.some(({ id }) => id.startsWith('fare-reconsent-review-error'));
  // The status is read while the accept is still held, so the reply describes the time before it.
  // It is handed over only after the accept has visibly failed, which makes it arrive late and out
  // of date.
  const lateRead = jest.spyOn(ridesAPI, 'getFareReconsentStatus').mockImplementationOnce(async (asked) => {
    const reply = await read(asked);
    accepting.release();
    await until(hasFailed);
    return reply;
  });
  resolveFarePrompt(screen.ride, screen.ride.get().farePrompt?.receiptId ?? '', 'ACCEPT');
  await until(hasFailed);
  // Waits until the outdated reply has been handed over, and the pause after it gives the screen a
  // turn to act on it.
  await lateRead.mock.results[0]?.value;
  await pause(0);
  // The accept took effect once, and the old status has not reopened the prompt.
  expect([bench.served().stops.length, screen.ride.get().farePrompt]).toEqual([1, null]);
  const told = screen.toasts.map(({ body }) => body);
  // A toast about the lost reply is fine, but it must not say that the change failed, since the
  // stop was added.
  expect(told).not.toContain(english('activeRide.fareReconsent.failed'));
});

test('a chosen address goes with the point, and a lock closes the edit', async () => {
  const screen = await editing();
  const place = { lat: 30.335, lon: -81.655, displayName: 'School, Town', shortAddress: 'School', distanceMeters: 1 };
  choosePassengerRouteEditPlace(screen.ride, place);
  // A millionth of a degree of latitude is about 0.1 m, which still counts as the chosen place;
  // the 0.0001 further down is about 11 m and drops its labels.
  moveRouteEditPoint(screen.ride, { lat: place.lat + 0.000001, lon: place.lon });
  // Runs the reactions now, so that a search wrongly started by the chosen text would show as
  // loading.
  screen.ride.react();
  expect(screen.ride.get()).toMatchObject({ chosenPlaceShortLabel: 'School', placeSearchLoading: false });
  moveRouteEditPoint(screen.ride, { lat: place.lat + 0.0001, lon: place.lon });
  expect(screen.ride.get().chosenPlaceShortLabel).toBeNull();

  // One of the two conditions on which the reactions close an edit; the next test covers the
  // other, a phase without a driver.
  screen.ride.set({ fareIntentUnreadable: true });
  await screen.reaches((s) => !s.routeEditMode);
});

test('an edit ends with the driver who leaves: the search card would lie over its buttons', async () => {
  const screen = await editing();
  bench.run('driver_cancels');
  // Both in one condition: the edit must be gone in the new search, not merely at some moment
  // before it.
  await screen.reaches((s) => s.phase === 'searching' && !s.routeEditMode);
});

test('near the drop-off an edit that was opened before is refused', async () => {
  const screen = await editing();
  // The ride moves on while the edit stays open, so the refusal has to come from the press and not
  // from a hidden button.
  bench.run('ride_next');
  bench.run('driver_step');
  await screen.reaches((s) => !routeActionsOffered(s).changeDestination);
  await confirmPassengerRouteEdit(screen.ride);
  // The refusal happens on the phone: no request to prepare a fare was sent.
  expect([lastToast(screen), bench.asked(/prepare/)]).toEqual([english('activeRide.routeChangeTooLate'), []]);
});

test('an unverified passenger is asked to verify', async () => {
  const screen = await bench.open('accepted', { account: '+12695550101' });
  openPassengerRouteEdit(screen.ride, 'dropoff');
  // The edit never opens; the passenger gets a toast of the kind `auth` instead.
  expect([screen.toasts.at(-1)?.kind, screen.ride.get().routeEditMode]).toEqual(['auth', null]);
});

// In order: a refusal without a reason, a failure that is no refusal, a known phrase in other
// capitals, an unknown text shown with a capital, and a code that is left to the fare's own
// messages.
test.each([
  [409, {}, english('activeRide.stopAddLimit')],
  [500, {}, english('activeRide.couldNotUpdateRide')],
  [400, { detail: 'Destination can be changed ONLY once.' }, english('activeRide.destinationChangeLimit')],
  [400, { detail: 'too far' }, 'Too far'],
  [409, { detail: { code: 'ride_version_changed' } }, english('activeRide.fareReconsent.rideChanged')],
])('a %d with %j is put into words', (status, data, text) => {
  const texts = { refused: 'activeRide.stopAddLimit', failed: 'activeRide.couldNotUpdateRide' } as const;
  expect(routeEditFailureText({ response: { status, data } }, texts, english)).toBe(text);
});
