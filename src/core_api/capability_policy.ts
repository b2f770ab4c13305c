import { trimmed } from '../toolkit/lenient_values';
import type { PassengerProfileSummary } from './passenger_summary';

/** In the order in which lists of keys are shown. */
export const passengerCapabilityKeys = [
  'economy',
  'sos',
  'active_ride_message',
  'route_changes',
  'xl_premium',
  'reservation',
  'trusted_driver',
  'personal_bonus',
  'long_pickup_rsf',
] as const;

export type PassengerCapabilityKey = (typeof passengerCapabilityKeys)[number];

export type PassengerCapabilityAccess = { mode: string; allowed: boolean; reason: string };

type Summary = Pick<PassengerProfileSummary, 'effective_capabilities'> | null | undefined;

/** The reason of a refusal for missing verification, the app's own and the server's; screens translate it. */
export const PASSENGER_ROUTE_MUTATION_AUTHORIZATION_REQUIRED = 'Verification required';

function entryOf(summary: Summary, key: PassengerCapabilityKey): Record<string, unknown> | null {
  const entry = summary?.effective_capabilities?.[key];
  return typeof entry === 'object' && entry !== null ? (entry as Record<string, unknown>) : null;
}

const textOr = (value: unknown, fallback: string) => trimmed(value) || fallback;

/** What the server has decided for this passenger; a feature is closed until the summary is there. */
export function getPassengerCapabilityAccess(summary: Summary, key: PassengerCapabilityKey): PassengerCapabilityAccess {
  if (key === 'economy' || key === 'sos') return { mode: 'EVERYONE', allowed: true, reason: 'AVAILABLE' };
  const entry = entryOf(summary, key);
  const allowed = entry?.allowed;
  if (typeof allowed !== 'boolean') return { mode: 'DISABLED', allowed: false, reason: 'POLICY_NOT_LOADED' };
  return {
    mode: textOr(entry?.mode, 'DISABLED').toUpperCase(),
    allowed,
    reason: textOr(entry?.reason, allowed ? 'AVAILABLE' : 'CAPABILITY_DISABLED'),
  };
}

export function isPassengerCapabilityAllowed(summary: Summary, key: PassengerCapabilityKey): boolean {
  return getPassengerCapabilityAccess(summary, key).allowed;
}

/** Whether the passenger may change the stops and the destination of a ride. @public */
export function isPassengerRouteMutationAuthorized(summary: Summary): boolean {
  return isPassengerCapabilityAllowed(summary, 'route_changes');
}

/** What opens once the passenger is verified. */
export function getPassengerVerificationLockedCapabilityKeys(summary: Summary): PassengerCapabilityKey[] {
  return passengerCapabilityKeys.filter((key) => {
    const entry = entryOf(summary, key);
    return entry?.allowed === false && textOr(entry.reason, '').toUpperCase() === 'VERIFICATION_REQUIRED';
  });
}

/** For a hint that verification opens more. @public */
export function hasPassengerVerificationLockedCapability(summary: Summary): boolean {
  return getPassengerVerificationLockedCapabilityKeys(summary).length > 0;
}
