import { createActiveRide, type RideReaction } from '../active_ride/active_ride';
import type { RideState } from '../active_ride/ride_state';
import { adoptDriverFrame } from '../active_ride/room/driver_position';
import { profileScopeKey } from '../active_ride/selectors';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import type { PassengerProfileSummary } from '../core_api/passenger_summary';
import { files } from '../platform/files';
import type { GeoPoint } from '../toolkit/points';
import { startReactions } from '../toolkit/screen/reactions';
import { resetPhone } from './phone';
import { at } from './route_shapes';

export const PICKUP = at(0, 0);
export const DROPOFF = at(1000, 1000);

/** The simulated disk needs the real clock. */
function keepFilesInMemory(): void {
  const texts = new Map<string, string>();
  jest.spyOn(files, 'makeDirectory').mockResolvedValue();
  jest.spyOn(files, 'writeText').mockImplementation(async (path, text) => void texts.set(path, text));
  jest.spyOn(files, 'readText').mockImplementation(async (path) => texts.get(path) ?? Promise.reject(new Error(path)));
  jest.spyOn(files, 'move').mockImplementation(async (from, to) => {
    texts.set(to, texts.get(from) ?? '');
    texts.delete(from);
  });
  jest.spyOn(files, 'remove').mockImplementation(async (path) => void texts.delete(path));
}

/**
 * Gives each test of the file a clock of its own and a way to a ride screen's store without a server, on which only
 * the named reactions run. The test plays the ride's truth.
 */
export function bareRideBench(reactions: readonly RideReaction[]) {
  let end = () => {};
  beforeEach(async () => {
    await resetPhone();
    keepFilesInMemory();
    jest.useFakeTimers();
  });
  afterEach(() => {
    end();
    jest.useRealTimers();
    jest.restoreAllMocks();
  });
  const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

  return function open(state: Partial<RideState>, record: object = {}) {
    end();
    const surroundings = { topInset: 24, bottomInset: 0, windowHeight: 740, fontScale: 1, language: 'en' } as const;
    const ride = createActiveRide(
      { ...surroundings, screenRideId: 'r1', initialRide: null, context: { country_code: 'TJ' } as MobileAppContext },
      { navigate() {}, replace() {}, reset() {}, onActiveMapHandoffResolved() {} },
    );
    const places = { from_lat: PICKUP.lat, from_lon: PICKUP.lon, to_lat: DROPOFF.lat, to_lon: DROPOFF.lon };
    const people = { passenger_id: 'p1', driver_id: 'd1', accepted_at: 'then', country_code: 'TJ' };
    const rideRecord = { id: 'r1', status: 'accepted', route_event_version: 1, ...people, ...places, ...record };
    ride.set({ rideRecord, locationLive: true, mapStyleEpoch: 1, ...state });
    const summary = { passenger_id: 'p1' } as PassengerProfileSummary;
    ride.set({ heldProfile: { scope: profileScopeKey(ride.get()), passengerId: 'p1', summary } });
    ride.work.screenMounted = true;
    const stop = startReactions(ride, reactions);
    end = () => {
      stop();
      ride.timers.cancelAll();
    };
    return {
      ride,
      pass,
      change(change: Partial<RideState>) {
        ride.set(change);
        return pass();
      },
      /** A frame of the driver's at 10 m/s, taken now. */
      driveTo(point: GeoPoint, clockAheadS = 0) {
        adoptDriverFrame(ride, 'd1', { ...point, ts: Date.now() / 1000 + clockAheadS, speed_mps: 10 });
        return pass();
      },
    };
  };
}

export const stopAt = (point: GeoPoint, status = 'pending'): RideState['rideStops'] => [
  { id: 's1', status, ...point, created_by_actor_type: 'passenger' },
];
