import { hearServerTime, serverNow } from '../../core_api/server_clock';
import { useLocationPipelineStore } from '../../location/location_store';
import { clock } from '../../platform/clock';
import { at, homeScreenBench, type OpenHome, pause, until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import type { GeoPoint } from '../../toolkit/points';
import { readPassengerRequestRideDraft } from '../create/request_ride_draft_file';
import { buildRequestLocationProof } from '../places/pickup_proof';
import { selectReservationMode, selectRideType } from './flows/order/options';
import { isPreview, quoteReady, requestBlocker } from './selectors';

const bench = homeScreenBench();
afterEach(() => useLocationPipelineStore.setState({ publishRawLocation: true }));

async function expectOneRide({ opened }: OpenHome): Promise<void> {
  await until(() => opened.length > 0);
  expect(opened.map(([name]) => name)).toEqual(['ActiveRide']);
  expect(bench.rides()).toHaveLength(1);
}

test('a place that another app made up proves nothing, also once the phone is back at its own', () => {
  const nowMs = clock.now();
  const proves = (mocked: boolean) =>
    buildRequestLocationProof(
      {
        rawLocation: { latitude: 30.3, longitude: -81.6, accuracy: 150 },
        rawUpdatedAtMs: nowMs,
        location: { latitude: 30.4, longitude: -81.6, accuracy: 8, mocked },
        updatedAtMs: nowMs - 60_000,
        source: 'watcher',
        isFallback: false,
        mocked: false,
        devLocationPreset: null,
      },
      'android',
      nowMs,
      nowMs,
    );
  expect(proves(false)).toMatchObject({ ok: true, proof: { lat: 30.4, captured_at_ms: nowMs - 60_000 } });
  expect(proves(true)).toEqual({ ok: false, reason: 'mocked_fix' });
});

describe('who comes back to a request', () => {
  /** The app is put away, and opened again elsewhere. */
  function comeBack(screen: OpenHome, place: GeoPoint): OpenHome {
    phone.background();
    screen.close();
    phone.position.moveTo(place);
    phone.foreground();
    return bench.reopen();
  }

  /** The pickup is confirmed while the network is too slow for the draft to come back. */
  async function confirmEarly(screen: OpenHome, place: GeoPoint) {
    const summary = bench.world().switches.hold({ match: 'GET /api/passengers/me/summary', times: 9 });
    const second = comeBack(screen, place);
    await second.reaches((s) => s.provedLocation?.lat === place.lat);
    second.press();
    await second.reaches((s) => s.stage === 'destination');
    return { second, summary };
  }

  test('from another part of the town is asked for the pickup again, and gets the car there', async () => {
    const first = await bench.open();
    await first.prepare();
    await until(() => selectRideType(first.home, 'XL'));
    const { destination } = first.home.get();
    const kept = { confirmedPickup: null, destination, rideType: 'XL', paymentMethod: 'cash' };

    const second = comeBack(first, at(-1500));
    await second.reaches((s) => s.draftRestoreFinished && s.paymentMethod);
    expect(second.home.get()).toMatchObject({ ...kept, pickup: at(-1500), mapCenter: at(-1500) });

    const third = comeBack(second, at(-1700));
    await third.reaches((s) => s.draftRestoreFinished && s.paymentMethod);
    expect(third.home.get()).toMatchObject({ ...kept, pickup: at(-1700) });
    phone.position.moveTo(at(-1720));
    await third.reaches((s) => s.pickup.lat === at(-1720).lat);
    third.press();
    await pause(0);
    third.press();
    await third.reaches((s) => isPreview(s) && requestBlocker(s) === null);
    third.press();
    await expectOneRide(third);
    expect(bench.rides()).toMatchObject([{ rideClass: 'XL', pickup: at(-1720) }]);
  });

  test('and confirms the pickup before the trip has been found again keeps the trip', async () => {
    const first = await bench.open();
    await first.prepare();
    await until(() => selectRideType(first.home, 'XL'));
    const { destination } = first.home.get();
    const { second, summary } = await confirmEarly(first, at(-1500));
    phone.position.moveTo(at(-2300));
    await second.reaches((s) => s.provedLocation?.lat === at(-2300).lat);
    summary.release();
    await second.reaches((s) => s.draftRestoreFinished && s.paymentMethod);
    const kept = { destination, destinationPinRevealed: true, rideType: 'XL', paymentMethod: 'cash' };
    expect(second.home.get()).toMatchObject({ ...kept, stage: 'destination', confirmedPickup: at(-1500) });
    const third = comeBack(second, at(-2300));
    await third.reaches((s) => s.draftRestoreFinished && s.paymentMethod);
    expect(third.home.get()).toMatchObject({ destination, confirmedPickup: null, pickup: at(-2300) });
  });

  test('and confirms a pickup before their reservation has been found again keeps that where it was', async () => {
    const first = await bench.open();
    await first.prepare();
    selectReservationMode(first.home, 'reservation');
    const { second, summary } = await confirmEarly(first, at(-1500));
    summary.release();
    await second.reaches((s) => isPreview(s) && requestBlocker(s) === null);
    expect(second.home.get()).toMatchObject({ reservationMode: 'reservation', confirmedPickup: at(0) });
  });

  test('on the way to a pickup set ahead keeps it', async () => {
    const first = await bench.open();
    await first.reaches((s) => s.initialPickupAdopted);
    await first.drag(at(1500));
    await first.preview();
    const second = comeBack(first, at(500));
    await second.reaches((s) => isPreview(s) && quoteReady(s));
    expect(second.home.get().confirmedPickup).toEqual(at(1500));
    const third = comeBack(second, at(-100));
    await third.reaches((s) => isPreview(s) && quoteReady(s));
  });

  test('before a drop-off was chosen begins at the phone', async () => {
    const first = await bench.open();
    await first.confirmPickup();
    await first.drag(at(12));
    await until(async () => (await readPassengerRequestRideDraft(bench.passengerId()))?.includes(`${at(12).lat}`));
    const second = comeBack(first, at(-1500));
    await second.reaches((s) => s.draftRestoreFinished);
    second.press();
    await second.reaches((s) => s.stage === 'destination');
    expect(second.home.get()).toMatchObject({ destination: at(-1500), mapCenter: at(-1500) });
  });

  test('for later keeps its pickup, until they want the car at once', async () => {
    const first = await bench.open();
    await first.prepare();
    selectReservationMode(first.home, 'reservation');
    // The filter stays with the old place for some seconds.
    useLocationPipelineStore.setState({ publishRawLocation: false });
    const second = comeBack(first, at(-1500));
    await second.reaches((s) => isPreview(s) && requestBlocker(s) === null);
    const { destination, confirmedPickup } = second.home.get();
    expect(confirmedPickup).toEqual(at(0));
    selectReservationMode(second.home, 'now');
    const asked = { stage: 'pickup', confirmedPickup: null, pickup: at(-1500), mapCenter: at(-1500), destination };
    expect(second.home.get()).toMatchObject(asked);
  });

  test('elsewhere after the time of their reservation is asked for the pickup again, and keeps the rest', async () => {
    const first = await bench.open();
    await first.prepare();
    selectReservationMode(first.home, 'reservation');
    const { destination } = first.home.get();
    bench.world().clock.advance(2 * 3_600_000);
    const second = comeBack(first, at(-3000));
    await second.reaches((s) => s.draftRestoreFinished && s.paymentMethod);
    const kept = { destination, reservationMode: 'reservation', paymentMethod: 'cash' };
    expect(second.home.get()).toMatchObject({ ...kept, confirmedPickup: null, pickup: at(-3000) });
  });

  test('after the time of a reservation is told the next one before it is booked', async () => {
    const first = await bench.open();
    await first.prepare();
    selectReservationMode(first.home, 'reservation');
    const { reservationScheduledAt: chosen } = first.home.get();
    bench.world().clock.advance(2 * 3_600_000);
    const second = comeBack(first, at(0));
    await second.reaches((s) => isPreview(s) && quoteReady(s));
    const third = comeBack(second, at(0));
    await third.reaches((s) => isPreview(s) && requestBlocker(s) === null);
    expect(Date.parse(third.home.get().reservationScheduledAt)).toBeGreaterThan(Date.parse(chosen));
    third.press();
    expect(third.notices).toEqual([expect.stringMatching(/^Reservation time: /)]);
    expect(third.home.get().creatingRide).toBe(false);
    third.press();
    await until(() => third.opened.length > 0);
    expect(third.opened).toMatchObject([['MyReservationsScreen', {}]]);
  });
});

test('who has moved on with an overdue reservation in view confirms time and pickup before it is booked', async () => {
  const screen = await bench.open();
  await screen.prepare();
  selectReservationMode(screen.home, 'reservation');
  phone.position.moveTo(at(-3000));
  await screen.reaches((s) => s.provedLocation?.lat === at(-3000).lat);
  hearServerTime(serverNow() + 2 * 3_600_000, clock.monotonic());
  screen.press();
  expect(screen.notices.at(-1)).toMatch(/^Reservation time: /);
  expect(screen.home.get()).toMatchObject({ stage: 'pickup', confirmedPickup: null, pickup: at(-3000) });
});

describe('one press orders the car', () => {
  test.each([8000, 3 * 3_600_000])('with a clock %d ms ahead, which dates the fixes too', async (aheadMs) => {
    const now = clock.now.bind(clock);
    jest.spyOn(clock, 'now').mockImplementation(() => now() + aheadMs);
    phone.position.set({ aheadMs });
    const screen = await bench.open();
    await screen.prepare();
    screen.press();
    await expectOneRide(screen);
  });

  test('after a look at another page', async () => {
    const screen = await bench.open();
    await screen.prepare();
    screen.cover();
    await screen.reaches((s) => s.quoteRefreshRequired);
    screen.uncover();
    await screen.reaches((s) => !s.quoteRefreshRequired && requestBlocker(s) === null);
    screen.press();
    await expectOneRide(screen);
  });

  test('only at the second press when the price could not be renewed at the return', async () => {
    const screen = await bench.open();
    await screen.prepare();
    screen.cover();
    await screen.reaches((s) => s.quoteRefreshRequired);
    bench.world().switches.add({ match: '/api/pre-ride/*', refuse: { status: 503 } });
    screen.uncover();
    await screen.reaches((s) => s.mapFareStatus === 'unavailable' && requestBlocker(s) === null);
    screen.press();
    await until(() => screen.notices.includes('Ride quote needs refresh'));
    await screen.reaches((s) => requestBlocker(s) === null);
    expect(bench.rides()).toEqual([]);
    screen.press();
    await expectOneRide(screen);
  });

  test('in a house that the phone knows only roughly, while a good fix is not old', async () => {
    const screen = await bench.open();
    await screen.prepare();
    useLocationPipelineStore.setState({ publishRawLocation: false });
    phone.position.set({ accuracy: 150 });
    await screen.reaches((s) => !s.provedLocation);
    screen.press();
    await expectOneRide(screen);
  });
});
