/*
 * Works out which ride classes can be chosen, from an answer that holds for one trip only. The
 * scope key names that trip, the stored answer is used only under an equal key, and each class
 * then gets its state from it. When the trip changes the keys differ, the answer drops out, and
 * classes other than Economy go back to being checked.
 */
import type { RideClass } from '../../core_api/ride_create_result';
import type { RideTypeAvailability } from '../records';

/** Names the trip for which the classes were asked; null while the quote isn't the one on screen. */
export function buildPassengerRideTypeAvailabilityScopeKey(scope: {
  passengerScopeKey: string | null | undefined;
  countryCode: string | null | undefined;
  cityId: string | null | undefined;
  pricingSnapshotKey: string | null | undefined;
  currentPricingSnapshotKey: string | null | undefined;
}): string | null {
  const passenger = scope.passengerScopeKey?.trim();
  const country = scope.countryCode?.trim().toUpperCase() ?? '';
  const city = scope.cityId?.trim();
  const snapshot = scope.pricingSnapshotKey?.trim();
  // All four parts must be there; " us " passes, as it has become US by now.
  const isWhole = passenger && city && snapshot && /^[A-Z]{2}$/.test(country);
  return isWhole && snapshot === scope.currentPricingSnapshotKey?.trim()
    ? [passenger, country, city, snapshot].join('|')
    : null;
}

export function selectPassengerRideTypeAvailability(
  stored: { scopeKey: string; options: RideTypeAvailability } | null,
  scopeKey: string | null,
): RideTypeAvailability | null {
  // Without a key nothing matches, so an old answer can't show up while the quote is changing.
  return scopeKey !== null && stored?.scopeKey === scopeKey ? stored.options : null;
}

export type ProtectedRideTypeState = 'AVAILABLE' | 'UNAVAILABLE' | 'CHECKING';

/** Economy is always offered; the other classes only when the server says that somebody drives them. */
export function passengerProtectedRideTypeAvailabilityState(
  rideType: RideClass,
  options: Partial<RideTypeAvailability> | null | undefined,
): ProtectedRideTypeState {
  if (rideType === 'ECONOMY') return 'AVAILABLE';
  const option = options?.[rideType];
  // No entry means that no answer is known yet, which differs from a refusal.
  if (!option) return 'CHECKING';
  return option.available === true ? 'AVAILABLE' : 'UNAVAILABLE';
}

/**
 * A class still being checked is disabled too, not just one that is unavailable.
 */
export const passengerProtectedRideTypeDisabled = (
  rideType: RideClass,
  options: Partial<RideTypeAvailability> | null | undefined,
): boolean => passengerProtectedRideTypeAvailabilityState(rideType, options) !== 'AVAILABLE';
