import { isPassengerCapabilityAllowed, type PassengerCapabilityKey } from '../core_api/capability_policy';
import { getPassengerFareRideVersion } from '../core_api/fare/fare_forms';
import type { PassengerProfileSummary } from '../core_api/passenger_summary';
import type { RideClass } from '../core_api/ride_create_result';
import { normalizeRideType } from '../ride_request/sheets/price_table';
import { trimmed } from '../toolkit/lenient_values';
import { acceptedDriverIdFromRide, isCancelledStatus, rideStatusOf } from './record/ride_record';
import { derived, type RideState } from './ride_state';
import { ACTIVE_RIDE_TRUTH_FRESH_MS } from './truth/truth_rules';

/** The ride's own while the app doesn't know where it is. */
export const countryCode = (s: RideState): string =>
  trimmed(s.context?.country_code || s.rideRecord?.country_code).toUpperCase();

export const profileScopeKey = derived(
  (s) => [s.screenRideId, countryCode(s), s.signInGeneration, trimmed(s.rideRecord?.passenger_id)],
  (...scope) => JSON.stringify(scope),
);

const heldProfile = (s: RideState) => (s.heldProfile?.scope === profileScopeKey(s) ? s.heldProfile : null);

/** Absent until it was read for this ride, country and sign-in. */
export const passengerProfile = (s: RideState): PassengerProfileSummary | null => heldProfile(s)?.summary ?? null;

/** Known before the profile when that can't be read; else empty without it. */
export const passengerId = (s: RideState): string => heldProfile(s)?.passengerId ?? '';

/** The inputs of a reaction that belongs to one ride, passenger, country and sign-in. */
export const rideScope = (s: RideState) => [s.screenRideId, passengerId(s), countryCode(s), s.authGeneration] as const;

/** The record stands in for a profile that isn't there yet. */
export const capabilityAllowed = (s: RideState, key: PassengerCapabilityKey): boolean =>
  isPassengerCapabilityAllowed(passengerProfile(s) ?? s.rideRecord, key);

export const acceptedDriverId = derived((s) => [s.rideRecord], acceptedDriverIdFromRide);

export const rideType = (s: RideState): RideClass => normalizeRideType(s.rideRecord?.ride_type) ?? 'ECONOMY';

export const rideStatusText = (s: RideState): string => rideStatusOf(s.rideRecord);

export const rideCancelled = (s: RideState): boolean => isCancelledStatus(s.rideRecord?.status);

/** Nothing covers the screen, and the app is in front. */
export const isMapSeen = (s: RideState): boolean => s.screenFocused && s.appActive;

export const fareRideVersion = (s: RideState): number | null => getPassengerFareRideVersion(s.rideRecord?.version);

export const rideServerFresh = (s: RideState, nowMs: number): boolean =>
  s.rideTruthFresh && nowMs - s.serverVerifiedAtMs <= ACTIVE_RIDE_TRUTH_FRESH_MS;

/** What to say while the ride on screen isn't the server's; null when it is. */
export function connectionTextKey(s: RideState): 'activeRide.reconnecting' | 'map.loadingHome' | null {
  if (s.rideTruthFresh) return null;
  return s.serverVerifiedAtMs > 0 || s.truthReadFailed ? 'activeRide.reconnecting' : 'map.loadingHome';
}

export const driverCancelled = (s: RideState): boolean =>
  s.rideRecord?.last_cancellation?.cancelled_by_actor_type === 'driver';

export type CameraPhaseGroup = 'searching' | 'to_pickup' | 'in_progress' | 'other';

export function cameraPhaseGroup({ phase }: RideState): CameraPhaseGroup {
  if (phase === 'driver_arriving' || phase === 'waiting') return 'to_pickup';
  return phase === 'searching' || phase === 'in_progress' ? phase : 'other';
}

export const navigationPhaseActive = (s: RideState): boolean =>
  cameraPhaseGroup(s) === 'to_pickup' || cameraPhaseGroup(s) === 'in_progress';

/** Buttons that stand side by side don't fit then. */
export const usesLargeText = ({ fontScale }: RideState): boolean => fontScale > 1.3;
