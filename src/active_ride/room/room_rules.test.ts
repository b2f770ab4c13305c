import { at, HERE } from '../../test_kit/home_screen';
import { initialRideState, type RideState } from '../ride_state';
import { PassengerDriverLocationLiveness } from './driver_liveness';
import { advancePassengerRemoteDriverPresentation, driverLocationFromRide } from './frame_rules';
import { airportPickupWalkVisible, vehicleRendezvousNearby, vehicleRendezvousVisible } from './presence';
import { selectPassengerPublishLocation, shouldPublishPassengerLocationNow } from './publish_rules';

test.each([
  [{ driver_location: { latitude: '1', lng: 2, timestamp: 9, speed_mps: 4, accuracy_m: '8' } }, { speed_mps: 4 }],
  [{ driver_snapshot: { location: { lat: 1, lon: 2 } }, driverLocationTs: 9 }, {}],
  [{ driver_current_lat: 1, driverCurrentLng: 2, driver_location_ts: 9 }, {}],
  [{ driver_location: { lat: 1, lon: 2 } }, null],
  [{ driver_location: { lat: 0, lon: 0, ts: 9 }, driver_current_lat: 1, driver_current_lon: 2 }, null],
])('the position in %j', (ride, rest) => {
  expect(driverLocationFromRide(ride)).toEqual(rest && { lat: 1, lon: 2, ts: 9, ...rest });
});

test('the car turns part of the shorter way towards its move', () => {
  const current = { location: { ...HERE, ts: 1 }, bearing: 350 };
  const { bearing } = advancePassengerRemoteDriverPresentation(current, { ...at(0, 20), ts: 2 });
  expect(bearing).toBeCloseTo(12, 1);
});

test('a position is live until 15 s after its time, and an older one never shortens that', () => {
  jest.useFakeTimers({ now: 1_000_000 });
  let isLive = false;
  const liveness = new PassengerDriverLocationLiveness(15_000, (live) => (isLive = live));
  expect([980, 1031, 1_000_000].map((ts) => liveness.refresh(ts))).toEqual([false, false, false]);
  expect([isLive, liveness.refresh(990), liveness.refresh(986)]).toEqual([false, true, true]);
  jest.advanceTimersByTime(5000);
  expect(isLive).toBe(true);
  jest.advanceTimersByTime(1);
  expect(isLive).toBe(false);
  jest.useRealTimers();
});

test.each([
  [6, 999, false],
  [6, 1000, true],
  [4, 9999, false],
  [0, 10_000, true],
  [Number.POSITIVE_INFINITY, 1000, true],
])('%d m and %d ms after the last send, the next is due: %s', (movedM, elapsedMs, isDue) => {
  const pace = { minIntervalMs: 1000, minMoveM: 5, stationaryHeartbeatMs: 10_000 };
  expect(shouldPublishPassengerLocationNow({ movedM, elapsedMs, ...pace })).toBe(isDue);
});

test.each([
  [{}, 'stable'],
  [{ stableUpdatedAtMs: 39_999 }, 'skipped_stale_stable_location'],
  [{ stableUpdatedAtMs: null }, 'skipped_stale_stable_location'],
  [{ stableUpdatedAtMs: 0, stableSource: 'devPreset' }, 'stable_dev_preset'],
  [{ stableLocation: { latitude: 1, longitude: Number.NaN } }, 'skipped_no_stable_location'],
])('of the own position, %j is %s', (change, reason) => {
  const fix = { stableLocation: { latitude: 1, longitude: 2 }, stableUpdatedAtMs: 40_000, stableSource: 'watcher' };
  const chosen = selectPassengerPublishLocation({ ...fix, ...change, nowMs: 100_000, staleAfterMs: 60_000 });
  expect(chosen).toEqual({ ok: reason.startsWith('stable'), point: chosen.ok ? { lat: 1, lon: 2 } : null, reason });
});

describe('the walk that a passenger is shown', () => {
  const origin = at(200);
  const airportRide: RideState = {
    ...initialRideState({
      screenRideId: 'r1',
      initialRide: {
        status: 'accepted',
        driver_id: 'd1',
        from_lat: HERE.lat,
        from_lon: HERE.lon,
        dispatch_type: 'airport_matching',
        airport_context: { airport_code: 'TRV', passenger_origin: origin },
      },
      context: null,
      language: 'en',
      topInset: 0,
      bottomInset: 0,
      windowHeight: 740,
      fontScale: 1,
      signInGeneration: 1,
      authGeneration: 0,
      mapViewEpoch: 1,
    }),
    driverLocationActorId: 'd1',
    remoteDriverPresentation: { location: { ...at(100), ts: 1 }, bearing: 0 },
    locationLive: true,
  };
  const walks = { airport: airportPickupWalkVisible, car: vehicleRendezvousVisible, near: vehicleRendezvousNearby };

  test.each<[string, Partial<RideState>, string[]]>([
    ['from the terminal, without a fix', {}, ['airport']],
    ['close to the pickup', { passengerStableLocation: at(50) }, []],
    ['beside the coming car', { passengerStableLocation: at(110) }, []],
    ['to the waiting car', { phase: 'waiting', passengerStableLocation: origin }, ['car']],
    ['at the waiting car', { phase: 'waiting', passengerStableLocation: at(110) }, ['car', 'near']],
    [
      'when the car has gone silent',
      { phase: 'waiting', passengerStableLocation: origin, locationLive: false },
      ['airport'],
    ],
    ['aboard', { phase: 'in_progress', passengerStableLocation: origin }, []],
  ])('%s', (_, change, shown) => {
    const s = { ...airportRide, ...change };
    expect(Object.entries(walks).flatMap(([name, isShown]) => (isShown(s) ? [name] : []))).toEqual(shown);
  });
});
