/*
 * Keeps the ride's stops in step with the server while the ride is running, and empties them
 * otherwise. A reaction on phase and room health sets a timer whose ticks load the stops, and each
 * load takes a number from the ride's shared work object so that a late reply can be told from the
 * latest.
 */
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { type ActiveRide, whenever } from '../active_ride';
import { readRideStops } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { readRideAgain } from './snapshot';
import { getPassengerRideStopsPollIntervalMs } from './truth_rules';
import { NO_STOPS } from './truth_state';

const isRunning = (s: RideState) => s.screenRideId !== '' && s.phase !== 'completed';

const isSameRoute = (a: RideState['rideStops'], b: RideState['rideStops']) =>
  a.length === b.length && a.every(({ id, status }, index) => id === b[index]?.id && status === b[index]?.status);

/** The screen keeps its stops when the read failed or a later one was sent. Never fails. */
export async function loadRideStops(ride: ActiveRide, { isPolled = false } = {}): Promise<void> {
  if (!isRunning(ride.get())) return;
  const sequence = ++ride.work.rideStopsRequestSequence;
  const reply = await ridesAPI.getRideStops(ride.get().screenRideId).catch(() => null);
  if (!reply) return;
  const rideStops = reply.stops.length > 0 ? readRideStops(reply.stops) : NO_STOPS;
  // When the re-read of the ride returns null, these older stops stay in place, so the next poll
  // meets the same difference and tries again.
  const { rideStopsLoaded, rideStops: before } = ride.get();
  // With the record of before, a new stop would be announced at the old fare.
  if (isPolled && rideStopsLoaded && !isSameRoute(rideStops, before) && (await readRideAgain(ride)) === null) return;
  // The awaits leave time for a later load, for dropReadsInFlight, which also raises this number,
  // or for the end of the ride; without this check old stops could come back.
  if (sequence !== ride.work.rideStopsRequestSequence || !isRunning(ride.get())) return;
  ride.set({ rideStops, rideStopsLoaded: true });
}

function refreshStops(ride: ActiveRide) {
  if (!isRunning(ride.get())) return ride.set({ rideStops: NO_STOPS, rideStopsLoaded: false });
  async function refresh(): Promise<void> {
    // The flag lives on the ride, not in this closure, so a new timer can't overlap a load that
    // the previous one began.
    if (ride.work.rideStopsRefreshInFlight) return;
    ride.work.rideStopsRefreshInFlight = true;
    await loadRideStops(ride, { isPolled: true });
    ride.work.rideStopsRefreshInFlight = false;
  }
  const { rideRoomHealthy } = ride.get();
  const timer = setInterval(refresh, getPassengerRideStopsPollIntervalMs({ rideRoomHealthy }));
  void refresh();
  return () => clearInterval(timer);
}

export const stopsReaction = whenever((s) => [s.phase, s.rideRoomHealthy], refreshStops);
