import { capabilitiesOf } from './capabilities';
import type { Person } from './people';

/** What a person has told about themselves to be verified, and what came of it. */
export function verificationRecord(person: Person) {
  return {
    passenger_verification_status: person.verification,
    verification_revision: person.verificationRevision,
    first_name: person.details?.firstName ?? null,
    last_name: person.details?.lastName ?? null,
    residence_address: person.details?.address ?? null,
    verification_phone: person.details?.phone ?? null,
    avatar_url: person.photoUrl,
    review_reason: person.reviewReason,
    effective_capabilities: capabilitiesOf(person),
  };
}
