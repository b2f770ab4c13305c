/*
 * Drives the home screen through planning a trip, from pickup, drop-off and stop to price, Bonus,
 * payment, search, shortcuts and the stored draft. A test opens a screen on the shared bench, acts
 * through the flow functions, map drags, presses and a simulated phone, then waits with reaches or
 * until for the state to follow. Trouble is staged through the bench world's switches, which
 * refuse or hold requests by method and path, so a switch has to be added before the request it is
 * meant to catch. bench.asked gives the requests made, which lets a test count calls as well as
 * read state. A plain pause is used where nothing should happen and there is no state to wait for.
 */
import { passengerBonusAPI } from '../../core_api/endpoints/passenger_bonus_api';
import * as serverClock from '../../core_api/server_clock';
import { files } from '../../platform/files';
import type { MapRegion } from '../../platform/map.types';
import { at, HERE, homeScreenBench, pause, SCHOOL, until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import { passengerRequestRideDraftPath, readPassengerRequestRideDraft } from '../create/request_ride_draft_file';
import { getSavedPlaces } from '../places/saved_places';
import { chooseDestination, clearDestinationOrCancelStop } from './flows/destination';
import { holdQuote } from './flows/held_quote';
import { askForFix, recoverLocation } from './flows/location';
import { handleMapRegionChange, handleMapRegionWillChange } from './flows/map_gestures';
import { continueWithoutBonus, toggleBonusSplit } from './flows/order/bonus';
import { selectReservationMode, selectRideType } from './flows/order/options';
import { loadPaymentMethodCatalog, selectPaymentMethod } from './flows/order/payment';
import { loadPassengerSummary } from './flows/order/summary';
import { reopenPickup } from './flows/pickup';
import { chooseQuickPlace, openQuickPlaceRename, saveQuickPlaceRename } from './flows/quick_places';
import { resetHomeRequest } from './flows/reset';
import { backFromRoutePreview } from './flows/route_preview';
import { changeSearchText, recordSearchFocus } from './flows/search';
import { cancelStop, chooseStop, startAddStop } from './flows/stop';
import { raise } from './home';
import { routeContainsPoint } from './rules/route_geometry';
import {
  heldPin,
  isDestinationChosen,
  isPreview,
  offersToContinueWithoutBonus,
  quoteReady,
  requestBlocker,
  rideTypeState,
  summaryReady,
} from './selectors';
import { economyFareText, requestHint } from './texts';

const bench = homeScreenBench();
/**
 * Matches the path of every pre-ride request, the session one included, so an empty result means
 * that no price was asked for in any way.
 */
const quoteCalls = () => bench.asked(/pre-ride/);
/**
 * Drops the label and address of a place such as SCHOOL. The state holds bare coordinates, and
 * toEqual would fail on the extra fields.
 */
const place = ({ lat, lon }: { lat: number; lon: number }) => ({ lat, lon });

test('the pickup and the camera follow the phone until the passenger moves the map', async () => {
  const screen = await bench.open();
  await screen.reaches((s) => s.initialPickupAdopted);
  phone.position.moveTo(at(60));
  await screen.reaches((s) => s.pickup.lat === at(60).lat);
  // A camera centre is [lon, lat], so index 1 is the latitude.
  await until(() => screen.cameraStops.at(-1)?.center?.[1] === at(60).lat);

  await screen.drag(at(100, 20));
  // Emptied after the drag, so anything found here later was caused by the new fix.
  screen.cameraStops.length = 0;
  phone.position.moveTo(at(120));
  // The fix has to be in the state before the pause starts, otherwise the test could pass simply
  // because the phone's move had not arrived yet. The 400 ms then give an unwanted follow the time
  // to show.
  await screen.reaches((s) => s.provedLocation?.lat === at(120).lat);
  await pause(400);
  expect(screen.home.get().pickup).toEqual(at(100, 20));
  expect(screen.cameraStops).toEqual([]);

  await screen.confirmPickup();
  // Confirming the pickup starts the drop-off at the same point. That is only where the pin begins
  // and does not count as a choice.
  expect(screen.home.get()).toMatchObject({ confirmedPickup: at(100, 20), destination: at(100, 20) });

  reopenPickup(screen.home);
  // The new pickup at(300) is apart from the old at(100, 20). That difference alone must not make
  // the unchosen drop-off count as chosen.
  await screen.drag(at(300));
  screen.press();
  expect(isDestinationChosen(screen.home.get())).toBe(false);
});

test('a move of the map that another screen cuts short doesn’t leave the pin at a place that isn’t the pickup', async () => {
  const { home, reaches, cameraStops } = await bench.open();
  await reaches((s) => s.initialPickupAdopted);
  const { pickup } = home.get();
  // Only the longitude differs from HERE, as if the passenger had dragged the map to the east.
  const moved = { center: [at(0, 90).lon, HERE.lat], zoom: 17.5, isUserInteraction: true } as MapRegion;
  handleMapRegionWillChange(home, moved);
  expect(heldPin(home.get())).toBe('pickup');
  // The app goes to the background between the start and the end of the move, so the end arrives
  // while the screen is not in front. On return the pin must be let go and the camera sent back to
  // the stored pickup, so that the two agree.
  phone.app.background();
  handleMapRegionChange(home, moved);
  phone.app.foreground();
  expect(heldPin(home.get())).toBeNull();
  expect(cameraStops.at(-1)?.center).toEqual([pickup.lon, pickup.lat]);
});

test('a press while the map still moves confirms the place where the pin comes to rest', async () => {
  const { home, reaches, press } = await bench.open();
  await reaches((s) => s.initialPickupAdopted && s.summaryState.summary);
  // The same sequence runs twice: the first press confirms the pickup at 100 north, the second the
  // drop-off at 500 north.
  for (const [name, north] of [
    ['confirmedPickup', 100],
    ['destination', 500],
  ] as const) {
    const moved = { center: [HERE.lon, at(north).lat], zoom: 17.5, isUserInteraction: true } as MapRegion;
    // A deadline of zero has long passed, so the region events sent by hand below are not skipped
    // as part of a camera move.
    home.set({ ignoreRegionChangesUntilMs: 0 });
    handleMapRegionWillChange(home, moved);
    // Pressed between the start and the end of the move. The confirmed place must be the centre
    // reported at the end, not the point held when the button was pressed.
    press();
    handleMapRegionChange(home, moved);
    await pause(0);
    expect(home.get()[name]).toEqual({ lat: at(north).lat, lon: HERE.lon });
  }
  await reaches(isPreview);
});

test('a press is not lost when the end of the map’s move never comes', async () => {
  const { home, reaches, press } = await bench.open();
  await reaches((s) => s.initialPickupAdopted);
  const { pickup } = home.get();
  // No handleMapRegionChange follows this start, so the press cannot rely on an end event. It has
  // to go through without one and confirm the pickup as it stood before.
  handleMapRegionWillChange(home, { center: [HERE.lon, HERE.lat], zoom: 17.5, isUserInteraction: true } as MapRegion);
  press();
  await reaches((s) => s.confirmedPickup);
  expect(home.get().confirmedPickup).toEqual(pickup);
});

test('a chosen destination stays when the pickup pin rests near it for a moment', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  chooseDestination(screen.home, SCHOOL);
  reopenPickup(screen.home);
  // The drags are awaited one by one, which makes two separate rests of the pickup pin, one near
  // SCHOOL and one far from it. The chosen drop-off has to outlast both.
  for (const point of [at(690, -40), at(50)]) await screen.drag(point);
  expect(screen.home.get().destination).toEqual(place(SCHOOL));
});

test('a pickup whose address could not be found is looked up again when it is confirmed', async () => {
  bench.world().switches.add({ match: 'GET /api/geocode/reverse', refuse: { status: 503 } });
  const screen = await bench.open();
  // The refused lookup must have been made before the pickup is confirmed. Otherwise the lookup
  // made on confirming could be the one that meets the refusal.
  await until(() => bench.asked(/geocode\/reverse/).length > 0);
  await screen.confirmPickup();
  await screen.reaches((s) => s.pickupAddressLabel);
});

test('the address stays while the phone reports the same place a little differently each time', async () => {
  const { home, reaches } = await bench.open();
  for (let fix = 1; fix <= 8; fix += 1) {
    // Eight fixes drift from at(0.01) to at(0.08), 150 ms apart, so they spread over 1.2 seconds.
    // Looking the address up anew for each would show as several requests in the count below.
    phone.position.moveTo(at(fix / 100));
    await pause(150);
  }
  await reaches((s) => s.pickupAddressLabel);
  phone.position.moveTo(at(0.5));
  // The pickup itself does follow the small move to at(0.5); only the address is kept. The move to
  // at(200) is large enough to need a second lookup.
  await reaches((s) => s.pickup.lat === at(0.5).lat);
  expect(home.get().pickupAddressLabel).not.toBe('');
  expect(bench.asked(/geocode\/reverse/)).toHaveLength(1);
  phone.position.moveTo(at(200));
  await until(() => bench.asked(/geocode\/reverse/).length === 2);
});

test('without a fix the passenger is told of that, not of the price', async () => {
  const { home, confirmPickup, press, notices, reaches } = await bench.open();
  await confirmPickup();
  chooseDestination(home, SCHOOL);
  // A mocked position is not accepted as proof of where the phone is, so provedLocation becomes
  // empty although the pickup stays confirmed.
  phone.position.set({ mocked: true });
  await reaches((s) => !s.provedLocation);
  press();
  await reaches((s) => s.mapFareStatus === 'unavailable');
  await pause(0);
  // The whole list is compared, so a second notice about the price would fail the test too.
  expect(notices).toEqual(['Pickup location is unavailable. Try again.']);
});

test('where no car goes, the passenger is told that, and not to wait for a price', async () => {
  const { home, confirmPickup, press, notices, reaches } = await bench.open();
  await confirmPickup();
  // Far enough away to lie off the road graph. The price then fails because of the points, and
  // waiting or trying again would not help the passenger.
  chooseDestination(home, at(300_000));
  press();
  await reaches((s) => s.mapFareStatus === 'unavailable');
  await pause(0);
  expect(notices).toEqual(['The selected points are outside the available road graph.']);
});

test('nobody is asked to verify their account while the app doesn’t know it', async () => {
  // A count of 99 outlasts the repeated reads of the summary, so it stays unknown for the whole
  // test.
  bench.world().switches.add({ match: 'GET /api/passengers/me/summary', times: 99, refuse: { status: 503 } });
  const { home, reaches, press, notices } = await bench.open();
  await reaches((s) => s.provedLocation);
  press();
  // Without a summary the app cannot tell a verified passenger from an unverified one. Neither the
  // press nor the stop may open the prompt, and the two leave a single notice between them.
  startAddStop(home);
  expect(home.get()).toMatchObject({ verificationPromptVisible: false, stop: null });
  expect(notices).toEqual(['Loading information...']);
});

test('with leave for the approximate place only, the pickup leads to the app’s settings', async () => {
  const screen = await bench.open();
  await screen.reaches((s) => s.provedLocation);
  phone.position.set({ approximate: true });
  await askForFix(screen.home);
  // recoverLocation is called only once the state says that settings are needed, since that is the
  // case whose outcome is checked here.
  await screen.reaches((s) => s.locationRecoveryNeedsSettings);
  await recoverLocation(screen.home);
  expect(phone.app.cover()).toBe('app_settings');
});

test('the Bonus preview follows a refreshed summary, and one of another route is not taken', async () => {
  const screen = await bench.open();
  await screen.prepare();
  const preview = screen.home.get().bonusPreview;
  // The same preview with nothing but the route hash changed, so only the hash can be the reason
  // for turning it down.
  jest.spyOn(passengerBonusAPI, 'previewSplit').mockResolvedValue({ ...preview, pre_ride_route_hash: 'f'.repeat(64) });
  // A new summary makes the screen ask for the Bonus preview again, and this time the altered one
  // comes back. Both the old preview and the selection have to go, since neither is backed by the
  // current route.
  await loadPassengerSummary(screen.home);
  await screen.reaches((s) => s.bonusPreviewError);
  expect(screen.home.get()).toMatchObject({ bonusPreview: null, bonusSplitSelected: false });
});

test('a pickup is not confirmed on a mocked fix', async () => {
  const screen = await bench.open();
  await screen.reaches((s) => s.provedLocation);
  phone.position.set({ mocked: true });
  // The pickup was adopted from a good fix earlier. Waiting until that proof is gone shows that an
  // adopted pickup alone is not enough to confirm.
  await screen.reaches((s) => !s.provedLocation);
  screen.press();
  expect(screen.home.get()).toMatchObject({
    stage: 'pickup',
    noticeText: 'Pickup location is unavailable. Try again.',
  });
});

test('a price is asked for once the map rests, and never shown for another place', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  // Three drags with only 100 ms of rest after each. None of the places is rested on long enough
  // to be priced, and later a single session is created, not three.
  for (const north of [300, 400, 500]) {
    await screen.drag(at(north));
    await pause(100);
  }
  expect(quoteCalls()).toEqual([]);
  await screen.reaches((s) => economyFareText(s)?.startsWith('Economy · '));
  expect(bench.asked(/POST .*session$/)).toHaveLength(1);
  await screen.reaches((s) => s.dropoffAddressLabel);

  await screen.drag(at(800));
  // Read straight after the drag, without waiting: the old price and address must be gone before
  // new ones have had time to arrive.
  expect(economyFareText(screen.home.get())).toBe('Updating route and price');
  expect(screen.home.get().dropoffAddressLabel).toBe('');
  clearDestinationOrCancelStop(screen.home);
  await pause(0);
  // With no drop-off there is nothing to price, so the text is null and not the updating message.
  expect(economyFareText(screen.home.get())).toBeNull();
});

test('the price and the address of a point set without a network come with it', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  phone.network.off();
  await screen.drag(at(300));
  await screen.reaches((s) => s.mapFareStatus === 'unavailable');
  // The price has already failed at this point; the pause gives the address lookup time to fail as
  // well.
  await pause(600);
  expect(screen.home.get().dropoffAddressLabel).toBe('');
  phone.network.on();
  // Nothing is dragged or pressed once the network is back, so both requests have to be repeated
  // by the app itself.
  await screen.reaches((s) => s.mapFareStatus === 'ready' && s.dropoffAddressLabel);
});

test('a price that the server had no answer for comes by itself', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  // Refuses every API request, with a count high enough that repeated tries keep failing until the
  // switches are cleared.
  bench.world().switches.add({ match: '/api/*', times: 1000, refuse: { status: 503 } });
  await screen.drag(at(300));
  await screen.reaches((s) => s.mapFareStatus === 'unavailable');
  const seen = new Set<unknown>();
  // Collecting starts only after the first failure, because a fresh drag does show the updating
  // text. From then on the repeats must stay silent and not make the fare line flicker between
  // failure and updating.
  screen.home.store.subscribe(() => seen.add(economyFareText(screen.home.get())));
  await pause(1500);
  bench.world().switches.clear();
  await screen.reaches((s) => s.mapFareStatus === 'ready');
  expect(seen).not.toContain('Updating route and price');
});

test('a preview whose price comes after the pickup was reopened stays shut', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  // Holds the session request open. Waiting for arrived below makes sure the pickup is reopened
  // while the price is on its way, not before it was asked for.
  const session = bench.world().switches.hold({ match: 'POST /api/pre-ride/session' });
  chooseDestination(screen.home, SCHOOL);
  screen.press();
  await session.arrived;
  reopenPickup(screen.home);
  session.release();
  // Leaves time for the late answer to be handled. It must neither open the preview nor be stored,
  // and the passenger is told nothing, since the reopening was their own choice.
  await pause(200);
  expect(screen.home.get()).toMatchObject({ homeState: 'ADJUST_LOCATION', stage: 'pickup', pricingSnapshot: null });
  expect(screen.notices).toEqual([]);
});

test('a stop bends the line at once, is priced when confirmed, and goes again', async () => {
  const screen = await bench.open();
  const { home } = screen;
  await screen.preview();
  // The length of the route without a stop, kept to show that cancelling the stop brings the same
  // route back.
  const direct = home.get().previewRoute?.distanceMeters;
  const stop = at(450, -250);
  startAddStop(home);
  await screen.drag(stop);
  // Checked before the press: the drawn line already passes through the stop while the price for
  // it has yet to be asked for.
  await screen.reaches((s) => s.previewRoute && routeContainsPoint(s.previewRoute, stop));
  screen.press();
  await screen.reaches((s) => isPreview(s) && quoteReady(s));
  // The session carries the stop, so the price covers it, and the address of the drop-off is not
  // replaced by that of the stop.
  expect(home.get()).toMatchObject({ preRideSession: { stop }, dropoffAddressLabel: SCHOOL.address });

  cancelStop(home);
  await screen.reaches((s) => isPreview(s) && quoteReady(s));
  expect(home.get()).toMatchObject({ stop: null, previewRoute: { distanceMeters: direct } });
  expect(screen.notices).not.toContain('Ride quote unavailable');

  startAddStop(home);
  // The phone's back button has to end the choice of a stop in the same way as cancelStop does.
  phone.back();
  await screen.reaches((s) => isPreview(s) && quoteReady(s));
  expect(home.get()).toMatchObject({ stop: null, adjustMode: 'destination' });
});

test('a stop that was only looked for isn’t part of the trip', async () => {
  const { home, preview, drag, reaches, press } = await bench.open();
  await preview();
  const stop = at(450, -250);
  startAddStop(home);
  // Going back to the pickup without a press gives up the stop, which must not stay behind at the
  // place where the pin began.
  reopenPickup(home);
  await pause(0);
  expect(home.get().stop).toBeNull();

  // Confirms the pickup again. Then one stop is confirmed with a press, and a second one is only
  // dragged to, which leaves a confirmed and an unconfirmed stop to tell apart.
  press();
  await pause(0);
  startAddStop(home);
  await drag(stop);
  press();
  await pause(0);
  startAddStop(home);
  await drag(at(100, 400));
  // Behind the gate the choice of another stop goes on.
  phone.background();
  // Time for the draft to be written. It is read while the app is still in the background, so it
  // shows what was saved on leaving.
  await pause(50);
  const draft = await readPassengerRequestRideDraft(bench.passengerId());
  phone.foreground();
  // The confirmed stop is kept in stopBefore while another is looked for. This is what
  // reopenPickup falls back to below, so the dragged place at(100, 400) is lost and the first stop
  // remains.
  expect(JSON.parse(draft ?? '')).toMatchObject({ adjustMode: 'stop', stopBefore: { stop } });
  reopenPickup(home);
  await reaches((s) => s.stop?.lat === stop.lat);
});

test('a stop that is chosen first doesn’t become the drop-off as well', async () => {
  const { home, confirmPickup, press, notices, reaches } = await bench.open();
  await confirmPickup();
  startAddStop(home);
  chooseStop(home, SCHOOL);
  // This press confirms the stop and hands the pin over to the drop-off. The next press finds no
  // chosen drop-off and must ask for one, not take the place of the stop, remember it or price it.
  press();
  await pause(0);
  expect(home.get()).toMatchObject({ stop: place(SCHOOL), adjustMode: 'destination' });
  press();
  await pause(0);
  expect(notices).toEqual(['Choose drop-off destination']);
  expect(await getSavedPlaces()).toEqual([]);
  expect(quoteCalls()).toEqual([]);

  // Chosen by the passenger, the same place is a drop-off.
  chooseDestination(home, SCHOOL);
  expect(isDestinationChosen(home.get())).toBe(true);
  clearDestinationOrCancelStop(home);
  // A drop-off apart from the stop, so that the trip can be priced through all three points.
  chooseDestination(home, { ...at(-400, 300), label: 'Mill' });
  press();
  await reaches((s) => isPreview(s) && quoteReady(s));
});

test('Bonus that was switched off stays off over a new price and a lost list of payment methods', async () => {
  const { home, prepare, reaches, press } = await bench.open();
  await prepare();
  // prepare leaves Bonus switched on, so one toggle switches it off.
  toggleBonusSplit(home);
  await reaches((s) => !s.bonusSplitSelected);
  startAddStop(home);
  chooseStop(home, at(450, -250));
  press();
  // A new price brings a new Bonus preview. Waiting for it matters, because its arrival is the
  // moment at which the selection could be turned on again.
  await reaches((s) => isPreview(s) && requestBlocker(s) === null && s.bonusPreview);
  expect(home.get().bonusSplitSelected).toBe(false);

  bench.world().switches.add({ match: 'POST /api/passenger/payment-methods/catalog', refuse: { status: 503 } });
  // The first load meets the refusal and the second brings the list back. The passenger's choice
  // about Bonus must survive both the loss and the return.
  await loadPaymentMethodCatalog(home);
  await loadPaymentMethodCatalog(home);
  selectPaymentMethod(home, 'cash');
  await pause(0);
  await reaches((s) => s.bonusPreview && requestBlocker(s) === null);
  expect(home.get().bonusSplitSelected).toBe(false);

  // Switching Bonus off holds for one request only; after a reset the next one starts with it on
  // again.
  resetHomeRequest(home);
  await prepare();
  expect(home.get().bonusSplitSelected).toBe(true);
});

test('a price that comes without a route leaves only a line that joins its points', async () => {
  const { home, preview } = await bench.open();
  await preview();
  const { confirmedPickup, preRideSession, pricingSnapshot, quoteRouteIdentity, previewRoute } = home.get();
  // Fails early with a clear message, and also narrows the types, since these fields can be null
  // in the state.
  if (!confirmedPickup || !preRideSession || !pricingSnapshot || !quoteRouteIdentity) throw new Error('No price');
  const quote = { session: { ...preRideSession, route: null }, pricing: pricingSnapshot, identity: quoteRouteIdentity };
  const shownFor = (destination: typeof HERE) => {
    // Holds the same price without a route for a given drop-off, and returns the line that is left
    // on the map.
    holdQuote(home, quote, { pickup: confirmedPickup, stop: null, destination });
    return home.get().previewRoute;
  };
  expect(previewRoute).not.toBeNull();
  // toBe compares identity: for the same points the existing line is kept as it is. This check has
  // to come first, because the next call removes that line, which does not lead to at(-500, 300).
  expect(shownFor(SCHOOL)).toBe(previewRoute);
  expect(shownFor(at(-500, 300))).toBeNull();
});

test('a preview that cannot get its price back tries once more and returns to the map', async () => {
  const screen = await bench.open();
  await screen.preview();
  startAddStop(screen.home);
  bench.world().switches.add({ match: '/api/pre-ride/*', times: 99, refuse: { status: 503 } });
  // Emptied so that only the requests caused by cancelling the stop are counted: the first try and
  // one repeat make two.
  bench.world().requests.length = 0;
  cancelStop(screen.home);
  await screen.reaches((s) => s.homeState === 'ADJUST_LOCATION');
  expect(quoteCalls()).toHaveLength(2);
  expect(screen.notices).toContain('Ride quote unavailable');
});

test('an unverified passenger is asked to verify for what needs it, and can ride Economy', async () => {
  const screen = await bench.open({ account: '+12695550101' });
  const { home } = screen;
  await screen.prepare();
  // The four actions that need a verified account. They are wrapped in functions so that the loop
  // can reset the prompt before running each of them.
  const attempts = [
    () => startAddStop(home),
    () => selectRideType(home, 'XL'),
    () => selectReservationMode(home, 'reservation'),
    () => toggleBonusSplit(home),
  ];
  for (const attempt of attempts) {
    // Without this reset the prompt opened by one attempt would still be visible, and the
    // following attempts would pass without having opened it.
    home.set({ verificationPromptVisible: false });
    attempt();
    expect(home.get()).toMatchObject({
      verificationPromptVisible: true,
      stop: null,
      rideType: 'ECONOMY',
      reservationMode: 'now',
    });
  }
  // Nothing holds back an Economy ride for now, even though the last attempt has left the prompt
  // open.
  expect([requestBlocker(home.get()), requestHint(home.get())]).toEqual([null, '']);
});

test('a reservation is never offered for a time that has passed since the screen was opened', async () => {
  const { home, reaches, prepare } = await bench.open();
  await prepare();
  // True for a time more than 8 minutes ahead of the server's clock and on a five-minute mark. At
  // 12:01, for example, 12:05 is only 4 minutes ahead and fails, while 12:10 is 9 minutes ahead
  // and passes.
  const isAhead = () => {
    const time = new Date(home.get().reservationScheduledAt);
    return time.getTime() > serverClock.serverNow() + 8 * 60_000 && time.getMinutes() % 5 === 0;
  };
  const { reservationScheduledAt: first } = home.get();
  selectReservationMode(home, 'reservation');
  await pause(0);
  // A time that is still ahead is kept when reservations are switched on, not worked out again.
  expect(home.get().reservationScheduledAt).toBe(first);

  const later = jest.spyOn(serverClock, 'serverNow');
  // Only the server's clock jumps by two hours; the phone's own does not. The offered time must
  // therefore be measured against serverNow.
  later.mockImplementation(() => Date.now() + 2 * 3_600_000);
  // The first way to meet an outdated time: the passenger returns to a screen where a reservation
  // is already selected.
  raise(home, 'returnCount');
  await reaches(isAhead);
  selectReservationMode(home, 'now');
  await pause(0);
  // Four hours from now also outdates the time offered after the first jump. This is the second
  // way: nobody returns to the screen, and selecting the reservation has to renew the time.
  later.mockImplementation(() => Date.now() + 4 * 3_600_000);
  selectReservationMode(home, 'reservation');
  await reaches(isAhead);
});

test('the button says what it waits for, and a Bonus that fails does not hold the ride', async () => {
  const screen = await bench.open();
  const { home } = screen;
  await screen.preview();
  // Unlike prepare, preview does not choose a payment method, so that is what the button still
  // waits for.
  expect(requestHint(home.get())).toBe('Choose a payment method to continue');
  bench.world().switches.add({ match: '*/split-preview', refuse: { status: 500 } });
  selectPaymentMethod(home, 'cash');
  await screen.reaches((s) => s.bonusPreviewError);
  // A preview that failed is no reason to stop a ride, as it says nothing against the passenger's
  // choices.
  expect(requestBlocker(home.get())).toBeNull();

  // Here the preview does get an answer, but one with a reason against Bonus. Unlike a failure,
  // this blocks the ride until the passenger agrees to go on without it.
  bench.world().operations.run('bonus_reasons', { reasons: ['minimum_fare_bonus_forbidden'] });
  selectPaymentMethod(home, 'phone_transfer');
  await screen.reaches(offersToContinueWithoutBonus);
  expect(requestHint(home.get())).toBe('Tap “Continue without Bonus”');
  continueWithoutBonus(home);
  expect(requestBlocker(home.get())).toBeNull();
});

test('XL, the trusted drivers and the airport are asked for again after a failed read', async () => {
  bench.world().switches.add({ match: 'GET /api/passenger/airport/zones', refuse: { status: 503 } });
  bench.world().switches.add({ match: 'POST /api/marketplace/availability', refuse: { status: 503 } });
  bench.world().switches.add({ match: 'GET /api/passengers/me/trusted-drivers', refuse: { status: 503 } });
  const { home, preview, reaches } = await bench.open();
  await reaches((s) => s.airportDefaultDropoff && s.airportZones.length > 0);
  await preview();
  // The refusals are never cleared in this test; each is used up by a first read, so these states
  // can only come from a repeated one.
  await reaches((s) => rideTypeState(s, 'XL') === 'AVAILABLE');
  await reaches((s) => s.trustedDriverEligibility === 'empty' || s.trustedDriverEligibility === 'eligible');
  const asked = () => bench.asked(/marketplace\/availability/).length;
  const before = asked();
  // Returning to the screen asks for the availability again even though it is already known, since
  // it can change meanwhile.
  raise(home, 'returnCount');
  await until(() => asked() > before);
});

test('a summary that failed is asked for again until the controls work', async () => {
  bench.world().switches.add({ match: 'GET /api/passengers/me/summary', times: 2, refuse: { status: 503 } });
  const screen = await bench.open();
  await screen.reaches((s) => summaryReady(s) && s.intentState === 'NONE');
  // The exact list shows two refused reads and one good one, and also that the asking stops after
  // the first success.
  expect(bench.asked(/me\/summary/).map(({ status }) => status)).toEqual([503, 503, 200]);
});

test('typing searches once, for the last text', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  for (const text of ['s', 'sch', 'school']) {
    changeSearchText(screen.home, text);
    // The texts follow each other every 20 ms, too fast for a search to start in between. One
    // request is left for the three of them.
    await pause(20);
  }
  await screen.reaches((s) => s.searchAnswered);
  expect(screen.home.get().searchResults[0]?.displayName).toContain('School');
  expect(bench.asked(/geocode\/search/)).toHaveLength(1);
});

test('a search without a network is answered once there is one, unless the text has changed', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  phone.network.off();
  // Both texts are tried offline, and the wait for searchOffline shows that each try was really
  // given up. Once the network returns only the last text is asked for, so 'street' never reaches
  // the server.
  for (const text of ['street', 'school']) {
    changeSearchText(screen.home, text);
    await screen.reaches((s) => s.searchOffline);
  }
  phone.network.on();
  await screen.reaches((s) => s.searchResults.length > 0);
  expect(screen.home.get()).toMatchObject({ searchOffline: false, searchUnavailable: false });
  expect(screen.home.get().searchResults[0]?.displayName).toContain('School');
  expect(bench.asked(/geocode\/search/)).toHaveLength(1);
});

test('a search that the server had no answer for is answered by itself', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  bench.world().switches.add({ match: 'GET /api/geocode/search', refuse: { status: 503 } });
  changeSearchText(screen.home, 'school');
  // The failure has to be seen first. After that nothing is typed, so the results can only come
  // from a search repeated by the app.
  await screen.reaches((s) => s.searchUnavailable);
  await screen.reaches((s) => s.searchResults.length > 0 && !s.searchUnavailable);
});

test('an empty shortcut saves the drop-off, keeps it under a new name and leads to it', async () => {
  const screen = await bench.open();
  const { home } = screen;
  await screen.confirmPickup();
  // Focus and keyboard together put the screen in the state of an open search list, which would
  // cover the hint.
  recordSearchFocus(home, true);
  phone.keyboard.show();
  await chooseQuickPlace(home, 'work');
  expect(home.get().hintText).toBe('Choose a destination first to save Work');
  // Under the open list nobody would see it.
  expect(phone.keyboard.height()).toBe(0);

  phone.keyboard.show();
  phone.back();
  expect(phone.keyboard.height()).toBe(0);

  chooseDestination(home, SCHOOL);
  // With a drop-off chosen, the empty shortcut asks before it saves. The call returns while the
  // dialog is still open, which is why Save can be pressed after awaiting it.
  await chooseQuickPlace(home, 'work');
  phone.dialogs.press('Save');
  await screen.reaches((s) => s.hintText === 'Work address saved');
  await openQuickPlaceRename(home, 'work');
  home.set({ renameText: ' Office ' });
  await saveQuickPlaceRename(home);
  // The spaces around ' Office ' are trimmed, and renaming changes the label only: the id and the
  // address stay.
  expect(await getSavedPlaces()).toMatchObject([{ id: 'fixed:work', label: 'Office', address: SCHOOL.address }]);

  // Moves the drop-off away from SCHOOL, so that the next choice of the work shortcut has
  // something to change.
  await chooseQuickPlace(home, 'airport');
  expect(home.get().destination).toEqual(place(home.get().airportDefaultDropoff ?? HERE));
  await chooseQuickPlace(home, 'work');
  expect(home.get()).toMatchObject({ destination: place(SCHOOL), destinationQuery: 'Office', activeKey: 'work' });
});

// Each row gives the name for the title, the route parameters and the text typed after the drag.
test.each([
  ['a text that was only typed', {}, 'Airport'],
  ['the name of the place that another screen chose', { prefillDestination: SCHOOL, prefillNonce: 'search' }, ''],
])('%s isn’t saved for a point set on the map', async (_, params, typed) => {
  const screen = await bench.open({ params });
  await screen.confirmPickup();
  // From here on the drop-off is a point on the map. A name that came from typing or from another
  // screen belongs to some other place and must not be saved with it.
  await screen.drag(at(300));
  changeSearchText(screen.home, typed);
  screen.press();
  await until(async () => (await getSavedPlaces()).length > 0);
  // toMatchObject also compares the length of an array, so exactly one place may have been saved.
  expect(await getSavedPlaces()).toMatchObject([{ label: 'Recent destination', ...at(300) }]);
});

test('a drop-off that is confirmed again after a look at the price is remembered once, by its name', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  chooseDestination(screen.home, SCHOOL);
  for (const _ of ['chosen', 'back from the preview']) {
    screen.press();
    await screen.reaches(isPreview);
    // The preview clears the search text, so in the second round there is no text left to name the
    // place by. The wait makes sure that round starts without it, and still the place must keep
    // its own label and not be added twice.
    await screen.reaches((s) => s.destinationQuery === '');
    backFromRoutePreview(screen.home);
  }
  expect(await getSavedPlaces()).toMatchObject([{ label: SCHOOL.label, address: SCHOOL.address }]);
});

describe('the draft', () => {
  const draft = () => readPassengerRequestRideDraft(bench.passengerId());

  test('brings a half-made request back, with a new price, and a reset ends it', async () => {
    const first = await bench.open();
    await first.prepare();
    startAddStop(first.home);
    await first.drag(at(450, -250));
    first.press();
    await first.reaches(isPreview);
    // Called again until it returns something truthy, because XL cannot be chosen before its
    // availability is known.
    await until(() => selectRideType(first.home, 'XL'));
    selectReservationMode(first.home, 'reservation');
    await first.reaches((s) => requestBlocker(s) === null);
    toggleBonusSplit(first.home);
    const pilotChoice = { scope: 'US:1', id: null };
    first.home.set({ pilotChoice });
    // Going to the background saves the draft. The screen is closed before the app comes back, so
    // the next one has only the stored draft to start from.
    phone.background();
    const { confirmedPickup, destination, stop, reservationScheduledAt, sessionId } = first.home.get();
    first.close();
    phone.foreground();

    const screen = bench.reopen();
    await screen.reaches((s) => isPreview(s) && requestBlocker(s) === null);
    expect(screen.home.get()).toMatchObject({
      confirmedPickup,
      destination,
      stop,
      reservationScheduledAt,
      rideType: 'XL',
      paymentMethod: 'cash',
      reservationMode: 'reservation',
      bonusSplitSelected: false,
      pilotChoice,
    });
    // The passenger's choices are restored but the session is not: the request that was brought
    // back gets one of its own.
    expect(screen.home.get().sessionId).not.toBe(sessionId);

    resetHomeRequest(screen.home);
    await pause(150);
    expect(screen.home.get()).toMatchObject({ stage: 'pickup', destination: HERE, stop: null, pilotChoice: null });
    // The reset has to remove the stored draft as well, or the next opening would bring the ended
    // request back.
    expect(await draft()).toBeNull();
  });

  test('is left alone until there is a fix, and until it is known that no request is open', async () => {
    const first = await bench.open();
    await first.preview();
    // The draft is written some time after the state changes, so the test waits until the file
    // itself names the preview.
    await until(async () => (await draft())?.includes('ROUTE_PREVIEW'));
    phone.position.set({ mocked: true });
    await first.reaches((s) => !s.provedLocation);
    first.close();
    const kept = await draft();
    // Held for up to nine reads, so that repeated ones do not slip through. Until the summary
    // arrives the app cannot know whether a request is already open.
    const summary = bench.world().switches.hold({ match: 'GET /api/passengers/me/summary', times: 9 });
    const screen = bench.reopen();
    await pause(150);
    phone.background();
    // Going to the background normally saves the state. Here the restore has not finished, and
    // saving the fresh, empty request would overwrite the one that is waiting.
    expect(await draft()).toBe(kept);

    phone.foreground();
    phone.position.set({ mocked: false });
    await screen.reaches((s) => s.provedLocation);
    await pause(150);
    // The fix alone is not enough: with the summary still held, the draft is neither applied nor
    // given up. The release below meets the last condition.
    expect(screen.home.get()).toMatchObject({ stage: 'pickup', draftRestoreFinished: false });
    summary.release();
    await screen.reaches((s) => isPreview(s) && quoteReady(s));
  });

  test('gives way to a place that is handed in, which is still there after the pickup was reopened', async () => {
    const first = await bench.open();
    await first.preview();
    await until(() => files.info(passengerRequestRideDraftPath(bench.passengerId())).then(({ exists }) => exists));
    first.close();
    const mill = at(-400, 300);
    // The handed-in place comes with a nonce that this passenger's draft has not seen, so it wins
    // and the stored trip to SCHOOL is dropped.
    const handed = bench.reopen({ prefillNonce: 'one', prefillDestination: { ...mill, label: 'Mill' } });
    await handed.reaches((s) => s.draftRestoreFinished);
    expect(handed.home.get()).toMatchObject({ stage: 'pickup', confirmedPickup: null, destination: mill });
    await handed.confirmPickup();
    reopenPickup(handed.home);
    await pause(150);
    handed.close();

    // Opened with the parameters that the closed screen had in its state, as when the same route
    // is shown again.
    const screen = bench.reopen(handed.home.get().params);
    await screen.confirmPickup();
    expect(screen.home.get().destination).toEqual(mill);
    expect(screen.cameraStops.at(-1)?.center).toEqual([mill.lon, mill.lat]);
  });

  test('of a trip to a handed-in place comes back, though the route still names that place', async () => {
    const handedIn = { prefillNonce: 'one', prefillDestination: { ...at(-400, 300), label: 'Mill' } };
    const first = await bench.open({ params: handedIn });
    // The handed-in place has to be applied before the trip to SCHOOL is made, or it could land
    // later and replace that choice.
    await first.reaches((s) => s.appliedPrefillNonce && s.draftRestoreFinished);
    await first.preview();
    selectPaymentMethod(first.home, 'cash');
    phone.background();
    first.close();
    phone.foreground();

    // The nonce 'one' was already applied in the drafted trip, so the same parameters are not a
    // new request and the draft's SCHOOL wins.
    const back = bench.reopen(handedIn);
    await back.reaches((s) => isPreview(s) && quoteReady(s) && s.paymentMethod === 'cash');
    expect(back.home.get().destination).toEqual(place(SCHOOL));
    back.close();

    // The place is the same but the nonce is 'two', which makes it a new hand-in: now the place
    // wins and the draft gives way.
    const other = bench.reopen({ ...handedIn, prefillNonce: 'two' });
    await other.reaches((s) => s.draftRestoreFinished);
    expect(other.home.get()).toMatchObject({ stage: 'pickup', destination: at(-400, 300) });
  });
});
