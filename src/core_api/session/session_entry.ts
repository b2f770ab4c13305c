/*
 * Restores the session, then reads the profile, the running ride and, for passengers, the context,
 * and turns the result into one destination. After each read it checks that the screen is still
 * there and the same person is signed in, because an answer may arrive after either has changed.
 */
import { within } from '../../toolkit/time_limit';
import { getAccessToken, whileSamePerson } from '../core_client';
import type { CurrentUser } from '../endpoints/users_api';
import type { ServerRecord } from '../reply';
import { type PassengerSessionFailureKind, passengerSessionFailureKind } from './mobile_session';

/** Where a returning passenger belongs when the login screen opens. */
export type PassengerSessionEntry =
  | { kind: 'cancelled' | 'registration' | 'profile' | 'unavailable' | 'retryable' }
  | { kind: 'ride'; rideId: string; rideType: unknown; passengerId: string }
  | { kind: 'home'; passengerId: string };

export type PassengerSessionEntryOptions = {
  productContext: 'BUYER' | 'PASSENGER';
  restoreSession(): Promise<string | null>;
  getProfile(): Promise<CurrentUser>;
  getActiveRide(passengerId: string): Promise<ServerRecord | null>;
  refreshContext(): Promise<unknown>;
  isCancelled(): boolean;
  onProfile(profile: CurrentUser): void;
};

/** Of an entry that another session has overtaken. Without a token nobody else has come: the server has ended it. */
export const overtakenEntry = (): { kind: PassengerSessionFailureKind } => ({
  kind: getAccessToken() ? 'retryable' : 'unavailable',
});

/** Never fails: every failure becomes a kind. */
export async function resolvePassengerSessionEntry(
  options: PassengerSessionEntryOptions,
): Promise<PassengerSessionEntry> {
  const { productContext, isCancelled } = options;
  // Holds until the restore is done, since there is no settled person to compare with before that.
  let isSamePerson = () => true;

  const overtaken = (): PassengerSessionEntry | null => {
    if (isCancelled()) return { kind: 'cancelled' };
    return isSamePerson() ? null : overtakenEntry();
  };

  const activeRide = async (passengerId: string): Promise<ServerRecord | null> => {
    try {
      return await within(3500, options.getActiveRide(passengerId));
    } catch (error) {
      // A 401 or 403 concerns the session itself and ends the entry; a timeout or network error
      // only means going on without a ride.
      if (passengerSessionFailureKind(error) === 'unavailable') throw error;
      return null;
    }
  };

  try {
    const token = await options.restoreSession();
    if (isCancelled()) return { kind: 'cancelled' };
    // Taken after the restore, so that a token change made by the restore doesn't count as another
    // person.
    isSamePerson = whileSamePerson();
    if (!token) return { kind: 'registration' };

    const profile = await within(4000, options.getProfile());
    const afterProfile = overtaken();
    if (afterProfile) return afterProfile;
    // Must stay below the check, or a former person's profile would be handed out.
    options.onProfile(profile);
    if (!profile.id) return { kind: productContext === 'PASSENGER' ? 'profile' : 'unavailable' };
    // Buyers skip this: one without a name still reaches home.
    if (productContext === 'PASSENGER' && !(profile.full_name && profile.phone)) return { kind: 'profile' };

    const ride = await activeRide(profile.id);
    const afterRide = overtaken();
    if (afterRide) return afterRide;
    if (ride?.id) return { kind: 'ride', rideId: String(ride.id), rideType: ride.ride_type, passengerId: profile.id };

    if (productContext === 'PASSENGER') {
      // With this limit, a passenger waits at most 4 + 3.5 + 10 = 17.5 seconds on reads after the
      // restore.
      await within(10_000, options.refreshContext());
      const afterContext = overtaken();
      if (afterContext) return afterContext;
    }
    return { kind: 'home', passengerId: profile.id };
  } catch (error) {
    // Being overtaken outranks the error: a 403 for the former person must not make the new one's
    // session unavailable.
    return overtaken() ?? { kind: passengerSessionFailureKind(error) };
  }
}
