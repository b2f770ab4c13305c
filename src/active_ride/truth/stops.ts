import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { type ActiveRide, whenever } from '../active_ride';
import { readRideStops } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { getPassengerRideStopsPollIntervalMs } from './truth_rules';
import { NO_STOPS } from './truth_state';

const isRunning = (s: RideState) => s.screenRideId !== '' && s.phase !== 'completed';

/** The screen keeps its stops when the read failed or a later one was sent. Never fails. */
export async function loadRideStops(ride: ActiveRide): Promise<void> {
  if (!isRunning(ride.get())) return;
  const sequence = ++ride.work.rideStopsRequestSequence;
  const reply = await ridesAPI.getRideStops(ride.get().screenRideId).catch(() => null);
  if (!reply || sequence !== ride.work.rideStopsRequestSequence || !isRunning(ride.get())) return;
  const rideStops = reply.stops.length > 0 ? readRideStops(reply.stops) : NO_STOPS;
  ride.set({ rideStops, rideStopsLoaded: true });
}

function refreshStops(ride: ActiveRide) {
  if (!isRunning(ride.get())) return ride.set({ rideStops: NO_STOPS, rideStopsLoaded: false });
  async function refresh(): Promise<void> {
    if (ride.work.rideStopsRefreshInFlight) return;
    ride.work.rideStopsRefreshInFlight = true;
    await loadRideStops(ride);
    ride.work.rideStopsRefreshInFlight = false;
  }
  const { rideRoomHealthy } = ride.get();
  const timer = setInterval(refresh, getPassengerRideStopsPollIntervalMs({ rideRoomHealthy }));
  void refresh();
  return () => clearInterval(timer);
}

export const stopsReaction = whenever((s) => [s.phase, s.rideRoomHealthy], refreshStops);
