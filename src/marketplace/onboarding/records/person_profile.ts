import { z } from 'zod';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { buyerProfileFactsMatch, draftAfterSave } from '../../runtime/records/draft_forms';
import { holds } from '../../runtime/settlement/families';
import { completeBuyerAddress, namesBuilding, savedAddressSchema } from './saved_address';

const text = z.string().catch('');

export const personProfileSchema = z.object({
  full_name: text,
  phone: text,
  phone_country_code: text,
  person_country_code: text,
  birth_date: text,
  // Never read as empty when it is damaged: the next save would delete the addresses.
  saved_addresses: z
    .array(savedAddressSchema)
    .nullish()
    .transform((list) => list ?? []),
});

export type PersonProfile = z.output<typeof personProfileSchema>;
export type ProfileProblem = 'name' | 'phone' | 'country' | 'birth' | 'city' | 'address' | 'point';
export type ProfileDraft = { base_revision: number; profile: PersonProfile };

export const BLANK_PROFILE: PersonProfile = personProfileSchema.parse({});

const day = z.iso.date();

export function buyerProfileProblem(
  profile: PersonProfile,
  withAddresses: boolean,
  now: number,
): ProfileProblem | null {
  if (profile.full_name.trim().length < 2) return 'name';
  if (!profile.phone.trim()) return 'phone';
  if (!profile.person_country_code || !profile.phone_country_code) return 'country';
  const birth = profile.birth_date.trim();
  if (birth && !(day.safeParse(birth).success && Date.parse(birth) <= now)) return 'birth';
  const addresses = withAddresses ? profile.saved_addresses : [];
  if (addresses.some(({ city_id }) => !city_id)) return 'city';
  if (!addresses.every(namesBuilding)) return 'address';
  return addresses.every(completeBuyerAddress) ? null : 'point';
}

/** All that is checked on the phone outside the buyer's profile; the server judges the rest. */
export const namesPerson = (profile: PersonProfile): boolean =>
  [profile.full_name, profile.phone, profile.person_country_code, profile.phone_country_code].every(Boolean);

/** Apart from the addresses. */
export const personFactsMatch = (one: PersonProfile, other: PersonProfile | undefined): boolean =>
  buyerProfileFactsMatch({ ...one, saved_addresses: [] }, { ...other, saved_addresses: [] });

/** What is left of a draft once a save is proved: nothing, or the edits that the save didn't carry. */
export function settleBuyerProfileDraft(
  draft: ProfileDraft | null,
  body: unknown,
  receipt: unknown,
  actor: string,
): ProfileDraft | null {
  const expected = Number(fieldsOf(body).expected_revision);
  const answers = holds(fieldsOf(receipt), {
    user_id: actor,
    revision: expected + 1,
    result_kind: 'IMMUTABLE_PROFILE_DRAFT_RECEIPT',
    account_credentials_changed: false,
    historical_order_changed: false,
  });
  if (!answers) throw new Error('BUYER_PROFILE_RECEIPT_SCOPE_REQUIRED');
  return draft && draftAfterSave(draft, body);
}
