/*
 * Answers questions about the ride's stops from its state: what identifies a stop, and whether one
 * is open, waiting or done.
 */
import { trimmed } from '../../../toolkit/lenient_values';
import { passengerStops, stopStatusOf } from '../../places';
import type { PassengerRideStop } from '../../record/ride_record';
import { derived, type RideState } from '../../ride_state';
import { runningWaitStartMs } from './stop_waits';

/**
 * The next field is tried only when one is null or undefined; an empty id ends the search.
 */
export const stopIdentity = (stop: PassengerRideStop): string =>
  trimmed(stop.id ?? stop.stop_id ?? stop.ride_stop_id ?? stop.stop_index);

export const hasOpenStop = (s: RideState): boolean =>
  passengerStops(s).some((stop) => stopStatusOf(stop) !== 'completed');

export const stopWaitRunning = (s: RideState): boolean =>
  passengerStops(s).some((stop) => runningWaitStartMs(stop) !== null);

/**
 * One such stop is enough, and a departure or end time counts even before the status says
 * completed.
 */
export const stopDone = (s: RideState): boolean =>
  passengerStops(s).some((stop) => stopStatusOf(stop) === 'completed' || stop.departed_at || stop.ended_at);

/** Names the state of the trip: the sheet moves by itself once for each. */
export const stopKey = derived(
  (s) => [s.phase, passengerStops(s)],
  (phase, stops) => `${phase}:${stops.map((stop) => `${stopIdentity(stop)}:${stopStatusOf(stop)}`).join('|')}`,
);
