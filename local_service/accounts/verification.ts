import { capabilitiesOf } from './capabilities';
import type { Person } from './people';

/** What a person has told about themselves to be verified, and what came of it. */
export function verificationRecord(person: Person) {
  const [firstName = '', ...rest] = person.fullName.split(' ');
  return {
    passenger_verification_status: person.verification,
    verification_revision: person.verificationRevision,
    first_name: firstName,
    last_name: rest.join(' '),
    residence_address: '',
    verification_phone: person.phone,
    avatar_url: person.photoUrl,
    review_reason: null,
    effective_capabilities: capabilitiesOf(person),
  };
}
