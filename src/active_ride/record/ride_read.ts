import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { isUnknownRideStatus } from '../../navigation/navigation_state';
import {
  getPassengerIdForActiveRide,
  getRideIdForComparison,
  mergePassengerActiveRidePayload,
  type PassengerRideRecord,
} from './ride_record';

/**
 * The ride, enriched by the passenger's own view of it; null when it is over in a way that this version has no word for.
 * Only the first read can make it fail.
 */
export async function getPassengerActiveRideForPassengerScreen(
  rideId: string,
  expectedPassengerId: string,
): Promise<PassengerRideRecord | null> {
  const ride = await ridesAPI.getRide(rideId);
  const passengerId = getPassengerIdForActiveRide(ride, expectedPassengerId);
  if (!passengerId) return ride;
  const active = await ridesAPI.getPassengerActiveRide(passengerId).catch(() => undefined);
  if (active === null && isUnknownRideStatus(ride.status)) {
    // It may have ended between the two reads.
    const now = await ridesAPI.getRide(rideId).catch(() => null);
    return now && isUnknownRideStatus(now.status) ? null : (now ?? ride);
  }
  return active && getRideIdForComparison(active) === rideId ? mergePassengerActiveRidePayload(ride, active) : ride;
}
