/*
 * Finds out who the passenger is and holds that profile for the ride screen. It begins once the
 * app is active and the country code is two capital letters, and repeats with growing pauses until
 * a profile is held. A change of scope, of the app's state or of the person ends the chain.
 */
import { whileSamePerson } from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { passengerIdOf } from '../../navigation/active_ride_lookup';
import { backOffMs } from '../../toolkit/back_off';
import { trimmed } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { countryCode, passengerId, passengerProfile, profileScopeKey } from '../selectors';

/** Without the summary the id alone: cancelling, the choices and the chat hang on it. */
async function readPassenger(isIdKnown: boolean) {
  const summary = await ridesAPI.getPassengerProfileSummary().catch(() => null);
  if (summary) return { passengerId: trimmed(summary.passenger_id), summary };
  // With the id known, a failed summary gives null and nothing held is replaced. Otherwise the
  // account read supplies the id, with a null summary.
  return isIdKnown ? null : { passengerId: passengerIdOf(await usersAPI.getMe()), summary };
}

/** Reads who is signed in, again and again, until the answer names the ride's passenger. */
function readPassengerRideProfile(ride: ActiveRide, isCurrent: () => boolean) {
  const s = ride.get();
  if (!s.appActive || !s.screenRideId || !/^[A-Z]{2}$/.test(countryCode(s)) || passengerProfile(s)) return;
  const expectedId = trimmed(s.rideRecord?.passenger_id);
  const isSamePerson = whileSamePerson();
  const isWanted = () => isCurrent() && isSamePerson();
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function refresh(attempt: number): Promise<void> {
    // An earlier run's read is waited out first, so two don't overlap. The stored promise turns
    // failures into null, so this can't throw.
    await ride.work.profileRead;
    if (!isWanted()) return;
    const read = readPassenger(passengerId(ride.get()) !== '').catch(() => null);
    ride.work.profileRead = read;
    const found = await read;
    if (!isWanted()) return;
    // If the record names passenger 5, an answer for 6 is not held and the reading goes on.
    if (found?.passengerId && (!expectedId || found.passengerId === expectedId)) {
      ride.set({ heldProfile: { scope: profileScopeKey(s), ...found } });
    }
    if (!passengerProfile(ride.get())) {
      timer = setTimeout(() => refresh(attempt + 1), backOffMs(attempt, 1000, 30_000));
    }
  }

  void refresh(0);
  return () => clearTimeout(timer);
}

export const profileReaction = whenever((s) => [profileScopeKey(s), s.appActive], readPassengerRideProfile);
