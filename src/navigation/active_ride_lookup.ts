import { isRefusal } from '../core_api/api_failure';
import { initializeAuth, whileSamePerson } from '../core_api/core_client';
import { isKelvoBuyer } from '../core_api/edition_profile';
import { ridesAPI } from '../core_api/endpoints/rides_api';
import { trustedDriverAPI } from '../core_api/endpoints/trusted_driver_api';
import { usersAPI } from '../core_api/endpoints/users_api';
import { readUntilAnswered } from '../core_api/read_until_answered';
import type { ServerRecord } from '../core_api/reply';
import { isTrustedDriverPendingState } from '../core_api/trusted_driver_states';
import { clock } from '../platform/clock';
import { trimmed } from '../toolkit/lenient_values';
import { isPassengerActiveRideStatus, isTakenInUnknownStatus, type PassengerNavigationState } from './navigation_state';
import type { PassengerRoutes } from './routes';

/** Works for the passenger summary and for the current user. */
export const passengerIdOf = (person: { passenger_id?: unknown; id?: unknown }): string =>
  trimmed(person.passenger_id) || trimmed(person.id);

/** Also without the summary, or a driver would be on the way while the app offers to order a ride. */
export const readPassengerId = async (): Promise<string> =>
  passengerIdOf(await ridesAPI.getPassengerProfileSummary().catch(() => usersAPI.getMe()));

export const rideIdOf = (ride: ServerRecord): string => trimmed(ride.id);

/** The latest answer that there is no ride. */
let rideless = { passengerId: '', isSamePerson: () => false, readAt: 0 };

/** Whether the server has said so a moment ago. The first screen needn't ask again what the start has just asked. */
export const hasJustHadNoRide = (passengerId: string): boolean =>
  rideless.passengerId === passengerId && rideless.isSamePerson() && clock.monotonic() - rideless.readAt < 3000;

/** The passenger's ride while it runs, else null. */
export async function findRunningRide(passengerId: string): Promise<ServerRecord | null> {
  const isSamePerson = whileSamePerson();
  const ride = await ridesAPI.getPassengerActiveRide(passengerId);
  if (!ride) rideless = { passengerId, isSamePerson, readAt: clock.monotonic() };
  const isRunning = ride && (isPassengerActiveRideStatus(ride.status) || isTakenInUnknownStatus(ride));
  return isRunning && rideIdOf(ride) ? ride : null;
}

type OfferParams = PassengerRoutes['TrustedDriverFlowScreen'];

export type PassengerRideRoute = {
  [Name in 'ActiveRide' | 'TrustedDriverFlowScreen']: { name: Name; params: PassengerRoutes[Name] };
}['ActiveRide' | 'TrustedDriverFlowScreen'];

/** The offer's route while the offer is open, else null. Fails when the server hasn't answered. */
async function findOffer(route: OfferParams): Promise<OfferParams | null> {
  try {
    const offer = await trustedDriverAPI.getOfferState(route.preRideId);
    return isTrustedDriverPendingState(offer.state) ? { ...route, initialBindings: offer } : null;
  } catch (failure) {
    if (isRefusal(failure)) return null;
    throw failure;
  }
}

/** For the ride's own screen, when it opened without an answer. */
export const watchUnreadOffer = (route: OfferParams, hear: (offer: OfferParams | null) => void): (() => void) =>
  readUntilAnswered(async () => {
    hear(await findOffer(route));
    return true;
  });

/**
 * The route that shows a ride: the trusted driver's offer while it is open, else the ride itself. Whoever opens a ride
 * that they didn't just order asks here: while an offer is open, the ride's own screen tells of a search that nobody has
 * begun.
 */
export async function resolvePassengerActiveRideRoute(
  ride: ServerRecord,
  passengerId: string,
): Promise<PassengerRideRoute | null> {
  const rideId = rideIdOf(ride);
  if (!rideId) return null;
  const ownScreen: PassengerRideRoute = { name: 'ActiveRide', params: { rideId } };
  // The marketplace's edition has no screen for offers.
  if (isKelvoBuyer()) return ownScreen;
  const unreadOffer = { preRideId: rideId, passengerId, vehicleClass: trimmed(ride.ride_type) || 'ECONOMY' };
  try {
    const offer = await findOffer(unreadOffer);
    return offer ? { name: 'TrustedDriverFlowScreen', params: offer } : ownScreen;
  } catch {
    // A driver may be on the way, so the ride's own screen opens in any case.
    return { name: 'ActiveRide', params: { rideId, unreadOffer } };
  }
}

/** A stack of one route that shows the passenger's running ride; null when there is none or nobody can tell. */
export async function resolvePassengerActiveRideInitialNavigationState(): Promise<PassengerNavigationState | null> {
  try {
    if (!(await initializeAuth())) return null;
    const passengerId = await readPassengerId();
    const ride = passengerId ? await findRunningRide(passengerId) : null;
    const route = ride && (await resolvePassengerActiveRideRoute(ride, passengerId));
    return route ? { index: 0, routes: [route] } : null;
  } catch {
    return null;
  }
}
