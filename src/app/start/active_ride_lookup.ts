import { initializeAuth } from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import type { ServerRecord } from '../../core_api/reply';
import {
  isPassengerActiveRideStatus,
  type PassengerNavigationState,
  type PassengerStackRoute,
} from '../../navigation/navigation_state';
import { trustedDriverAPI } from '../../ride_request/trusted_drivers/trusted_driver_api';
import { isTrustedDriverPendingState } from '../../ride_request/trusted_drivers/trusted_driver_states';
import { trimmed } from '../../toolkit/lenient_values';

/** Works for the passenger summary and for the current user. */
export const passengerIdOf = (person: { passenger_id?: unknown; id?: unknown }): string =>
  trimmed(person.passenger_id) || trimmed(person.id);

export const rideIdOf = (ride: ServerRecord): string => trimmed(ride.id);

/** The passenger's ride while it runs, else null. */
export async function findRunningRide(passengerId: string): Promise<ServerRecord | null> {
  const ride = await ridesAPI.getPassengerActiveRide(passengerId);
  return ride && isPassengerActiveRideStatus(ride.status) && rideIdOf(ride) ? ride : null;
}

/** The route that shows a ride: the trusted driver's offer while it is open, else the ride itself. */
export async function resolvePassengerActiveRideRoute(
  ride: ServerRecord,
  passengerId: string,
): Promise<PassengerStackRoute | null> {
  const rideId = rideIdOf(ride);
  if (!rideId) return null;
  const offer = await trustedDriverAPI.getOfferState(rideId).catch(() => null);
  if (!offer || !isTrustedDriverPendingState(offer.state)) return { name: 'ActiveRide', params: { rideId } };
  return {
    name: 'TrustedDriverFlowScreen',
    params: {
      preRideId: rideId,
      passengerId,
      vehicleClass: trimmed(ride.ride_type) || 'ECONOMY',
      initialBindings: offer,
    },
  };
}

/** A stack of one route that shows the passenger's running ride; null when there is none or nobody can tell. */
export async function resolvePassengerActiveRideInitialNavigationState(): Promise<PassengerNavigationState | null> {
  try {
    if (!(await initializeAuth())) return null;
    const passengerId = passengerIdOf(await ridesAPI.getPassengerProfileSummary());
    const ride = passengerId ? await findRunningRide(passengerId) : null;
    const route = ride && (await resolvePassengerActiveRideRoute(ride, passengerId));
    return route ? { index: 0, routes: [route] } : null;
  } catch {
    return null;
  }
}
