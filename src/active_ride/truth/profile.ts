import { getAuthGeneration } from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { backOffMs } from '../../toolkit/back_off';
import { trimmed } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { countryCode, passengerProfile, profileScopeKey } from '../selectors';

/** Reads who is signed in, again and again, until the answer names the ride's passenger. */
function readPassengerRideProfile(ride: ActiveRide, isCurrent: () => boolean) {
  const s = ride.get();
  if (!s.appActive || !s.screenRideId || !/^[A-Z]{2}$/.test(countryCode(s)) || passengerProfile(s)) return;
  const expectedId = trimmed(s.rideRecord?.passenger_id);
  const isWanted = () => isCurrent() && getAuthGeneration() === s.authGeneration;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function refresh(attempt: number): Promise<void> {
    await ride.work.profileRead;
    if (!isWanted()) return;
    const read = ridesAPI.getPassengerProfileSummary().catch(() => null);
    ride.work.profileRead = read;
    const summary = await read;
    if (!isWanted()) return;
    const id = trimmed(summary?.passenger_id);
    if (summary && id && (!expectedId || id === expectedId)) {
      ride.set({ heldProfile: { scope: profileScopeKey(s), summary } });
    } else timer = setTimeout(() => refresh(attempt + 1), backOffMs(attempt, 1000, 30_000));
  }

  void refresh(0);
  return () => clearTimeout(timer);
}

export const profileReaction = whenever((s) => [profileScopeKey(s), s.appActive], readPassengerRideProfile);
