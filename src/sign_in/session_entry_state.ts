import { useEffect, useEffectEvent, useState } from 'react';
import { whileSamePerson } from '../core_api/core_client';
import { isKelvoBuyer } from '../core_api/edition_profile';
import { ridesAPI } from '../core_api/endpoints/rides_api';
import { usersAPI } from '../core_api/endpoints/users_api';
import { clearLegacyPassengerRegistrationIdentity } from '../core_api/session/credential_store';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { restoreOrResumeMobileSession } from '../core_api/session/mobile_session';
import {
  overtakenEntry,
  type PassengerSessionEntry,
  resolvePassengerSessionEntry,
} from '../core_api/session/session_entry';
import { wasSignedOutAtStart } from '../core_api/session/start_session';
import { useCommerceRegion } from '../localisation/commerce_region';
import type { AppLanguage } from '../localisation/languages';
import {
  hasJustHadNoRide,
  type PassengerRideRoute,
  resolvePassengerActiveRideRoute,
} from '../navigation/active_ride_lookup';
import { syncProfileLanguage } from './registration';

/** An entry that leads to another screen. */
export type SessionExit =
  Extract<PassengerSessionEntry, { kind: 'home' }> | { kind: 'ride'; route: PassengerRideRoute } | { kind: 'profile' };
type SettledEntry = Exclude<PassengerSessionEntry, { kind: 'ride' }> | Extract<SessionExit, { kind: 'ride' }>;

export type SessionEntryState = 'checking' | 'retryable' | 'unavailable' | 'registration' | 'left';

/** The start has asked for the profile and then for the ride, perhaps over a slow network. */
const PROFILE_OF_START_MS = 10_000;

async function findRideRoute(entry: PassengerSessionEntry): Promise<SettledEntry> {
  if (entry.kind !== 'ride') return entry;
  const isSamePerson = whileSamePerson();
  const ride = { id: entry.rideId, ride_type: entry.rideType };
  const route = await resolvePassengerActiveRideRoute(ride, entry.passengerId);
  return route && isSamePerson() ? { kind: 'ride', route } : overtakenEntry();
}

/** Settles once, and again at every retry, where the person of this phone belongs. */
export function useSessionEntry(
  language: AppLanguage,
  refreshContext: () => Promise<unknown>,
  onExit: (exit: SessionExit) => void,
): { state: SessionEntryState; retry: () => void; register: () => void } {
  const { enabled, country } = useCommerceRegion();
  const [state, setState] = useState<SessionEntryState>(() => (wasSignedOutAtStart() ? 'registration' : 'checking'));
  const [attempt, setAttempt] = useState(0);

  // A shop speaks its country's language: while the country isn't known, neither is what it speaks.
  const isLanguageKnown = !enabled || country !== null;
  const syncLanguage = useEffectEvent((profileLanguage: unknown) => {
    if (isLanguageKnown && profileLanguage !== language) syncProfileLanguage(language);
  });
  const refresh = useEffectEvent(() => refreshContext());
  const leave = useEffectEvent((exit: SessionExit) => onExit(exit));

  /** Also for a refused session: the phone may have come to somebody else. */
  function register(): void {
    void clearLegacyPassengerRegistrationIdentity();
    setState('registration');
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt runs the entry again.
  useEffect(() => {
    let cancelled = false;

    const settle = (entry: SettledEntry) => {
      if (cancelled || entry.kind === 'cancelled') return;
      if (entry.kind === 'home' || entry.kind === 'ride') {
        setState('left');
        leave(entry);
      } else if (entry.kind === 'profile') {
        setState('left');
        leave({ kind: 'profile' });
      } else {
        if (entry.kind === 'registration') register();
        else setState(entry.kind);
      }
    };

    if (wasSignedOutAtStart()) {
      settle({ kind: 'registration' });
      return;
    }
    resolvePassengerSessionEntry({
      productContext: isKelvoBuyer() ? 'BUYER' : 'PASSENGER',
      restoreSession: async () => restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding()),
      getProfile: () => usersAPI.getMe(PROFILE_OF_START_MS),
      getActiveRide: async (passengerId) =>
        hasJustHadNoRide(passengerId) ? null : ridesAPI.getPassengerActiveRide(passengerId),
      refreshContext: refresh,
      isCancelled: () => cancelled,
      onProfile: (profile) => syncLanguage(profile.language),
    })
      .then(findRideRoute)
      .then(settle, () => settle({ kind: 'retryable' }));

    return () => {
      cancelled = true;
    };
  }, [attempt]);

  function retry(): void {
    setState('checking');
    setAttempt((count) => count + 1);
  }
  return { state, retry, register };
}
