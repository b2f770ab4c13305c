/** During a ride the app stays in the ride's country, whatever a new position says. */
let locked: { rideId: string; countryCode: string } | null = null;

export function lockPassengerCountryForActiveRide(rideId: string, countryCode: string): void {
  const lock = { rideId: rideId.trim(), countryCode: countryCode.trim().toUpperCase() };
  if (lock.rideId && /^[A-Z]{2}$/.test(lock.countryCode)) locked = lock;
}

export function unlockPassengerCountryForActiveRide(rideId: string): void {
  if (rideId.trim() === locked?.rideId) locked = null;
}

export const canCommitPassengerCountryContext = (countryCode: string): boolean =>
  locked === null || locked.countryCode === countryCode.trim().toUpperCase();
