/*
 * Turns a person's verification status into a table that says, for each capability key, whether it
 * is allowed, under which mode and why. The keys come from two constant lists that also define the
 * Capability type, so a key added to a list reaches both.
 */
import type { Person } from './people';

const OPEN_TO_EVERYONE = ['economy', 'sos'] as const;
const FOR_THE_VERIFIED = [
  'active_ride_message',
  'route_changes',
  'xl_premium',
  'reservation',
  'trusted_driver',
  'personal_bonus',
  'long_pickup_rsf',
] as const;

export type Capability = (typeof OPEN_TO_EVERYONE)[number] | (typeof FOR_THE_VERIFIED)[number];
type Entry = { allowed: boolean; mode: string; reason: string };

export const isVerified = (person: Person) => person.verification === 'APPROVED';

/** What a person may do, as every record of theirs carries it. */
export function capabilitiesOf(person: Person): Record<Capability, Entry> {
  const verified = isVerified(person);
  const open: Entry = { allowed: true, mode: 'EVERYONE', reason: 'AVAILABLE' };
  const forVerified: Entry = {
    allowed: verified,
    mode: 'VERIFIED',
    reason: verified ? 'AVAILABLE' : 'VERIFICATION_REQUIRED',
  };
  // The keys of one list share a single entry object, so changing it through one key would change
  // its neighbours.
  return Object.fromEntries([
    ...OPEN_TO_EVERYONE.map((key) => [key, open]),
    ...FOR_THE_VERIFIED.map((key) => [key, forVerified]),
  ]);
}
