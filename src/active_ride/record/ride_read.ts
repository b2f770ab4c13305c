import { ridesAPI } from '../../core_api/endpoints/rides_api';
import {
  getPassengerIdForActiveRide,
  getRideIdForComparison,
  mergePassengerActiveRidePayload,
  type PassengerRideRecord,
} from './ride_record';

/** The ride, enriched by the passenger's own view of it. Only the first of the two reads can make it fail. */
export async function getPassengerActiveRideForPassengerScreen(
  rideId: string,
  expectedPassengerId: string,
): Promise<PassengerRideRecord> {
  const ride = await ridesAPI.getRide(rideId);
  const passengerId = getPassengerIdForActiveRide(ride, expectedPassengerId);
  if (!passengerId) return ride;
  const active = await ridesAPI.getPassengerActiveRide(passengerId).catch(() => null);
  return active && getRideIdForComparison(active) === rideId ? mergePassengerActiveRidePayload(ride, active) : ride;
}
