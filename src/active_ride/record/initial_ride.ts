import { readRideRecord } from '../../core_api/endpoints/ride';
import { passengerDispatchSearchPresentation } from '../../ride_request/cards/dispatch_search';
import { normalizeRideType } from '../../ride_request/sheets/price_table';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';
import type { PassengerRideRecord } from './ride_record';

/** The record that the home screen handed over, when it is this ride's and its search has time left. */
export function exactInitialSearchRide(rideId: string, candidate: unknown): PassengerRideRecord | null {
  const ride = readRideRecord(candidate);
  const rideVersion = numberOrNull(ride?.version);
  const rideType = normalizeRideType(ride?.ride_type);
  if (!ride || trimmed(ride.id) !== rideId || !Number.isInteger(rideVersion) || !rideType) return null;
  // The window is measured by the server's clock alone.
  const search = passengerDispatchSearchPresentation({
    projection: ride.dispatch_continuation,
    rideId,
    rideVersion,
    rideType,
    observedAtMs: 0,
    nowMs: 0,
  });
  return search && search.remainingSeconds > 0 ? ride : null;
}
