/*
 * Decides what a stored draft or browsing preference may contain, and what is left of a profile
 * draft once a save has arrived. Unknown input passes through a zod form, which reduces it to
 * known fields, and then through a length limit; it comes out normalised or as null. One
 * reduction, `buyerDraftProfile`, serves both storing and comparing, so a draft and the body of a
 * save are measured by the same facts.
 */
import { z } from 'zod';
import { type Fields, fieldsOf, listOf, textOf } from '../../../toolkit/lenient_values';
import { canonicalId } from '../core/path_forms';

const MOST_ADDRESSES = 10;
/**
 * Works as an allowlist: an address field that isn't named here is dropped from drafts and ignored
 * in comparisons. Its order is also the key order of a reduced address, which `factsText` relies
 * on.
 */
const ADDRESS_FIELDS = [
  'id',
  'label',
  'country_code',
  'city_id',
  'street_or_area',
  'house_or_building',
  'landmark',
  'apartment',
  'entrance',
  'floor',
  'intercom',
  'instructions',
  'lat',
  'lon',
  'map_confirmed',
  'point_source',
];
/** The Base64 of 2 MiB. */
export const LONGEST_PHOTO_TEXT = 2_796_204;

/** The facts of a profile that a draft keeps, and nothing else. */
export function buyerDraftProfile(profile: unknown) {
  const fields = fieldsOf(profile);
  // A field that the address lacks stays absent instead of turning into undefined, and the values
  // themselves are copied unchecked.
  const reduced = (address: Fields): Fields =>
    Object.fromEntries(ADDRESS_FIELDS.filter((name) => name in address).map((name) => [name, address[name]]));
  return {
    full_name: textOf(fields.full_name),
    phone: textOf(fields.phone),
    phone_country_code: textOf(fields.phone_country_code),
    person_country_code: textOf(fields.person_country_code),
    birth_date: textOf(fields.birth_date),
    saved_addresses: listOf(fields.saved_addresses).slice(0, MOST_ADDRESSES).map(fieldsOf).map(reduced),
  };
}

/**
 * Comparing as text works because the reduction fixes the order of the keys. A `lat` of 41.5 and
 * one of '41.5' both become '41.5', and null equals a missing value. `map_confirmed` is left out,
 * so a difference in that alone doesn't count as an edit.
 */
function factsText(profile: unknown): string {
  const facts = buyerDraftProfile(profile);
  return JSON.stringify({
    ...facts,
    birth_date: facts.birth_date.trim(),
    saved_addresses: facts.saved_addresses.map(({ lat, lon, map_confirmed: _, ...address }) => ({
      ...address,
      lat: String(lat ?? ''),
      lon: String(lon ?? ''),
    })),
  });
}

export const buyerProfileFactsMatch = (one: unknown, other: unknown): boolean => factsText(one) === factsText(other);

/** What a save leaves of a draft: nothing, or on the save's own revision the edits that it didn't carry. */
export function draftAfterSave<Draft extends { base_revision: number; profile: unknown }>(
  draft: Draft,
  body: unknown,
): Draft | null {
  // Without an expected revision this is NaN, which equals nothing, so the draft is kept.
  const expected = Number(fieldsOf(body).expected_revision);
  // The same object must come back here: `keepDraftBesideSave` compares by identity to see that
  // there is nothing to write.
  if (draft.base_revision !== expected) return draft;
  // For a draft on revision 4 and a body that expects 4, equal facts give null; other facts give
  // the draft on revision 5, ready for the next save.
  return buyerProfileFactsMatch(draft.profile, body) ? null : { ...draft, base_revision: expected + 1 };
}

/** The normalised value; null for one that breaks a rule or is longer as JSON than the record may be. */
const normaliser =
  <T>(form: z.ZodType<T>, longest: number) =>
  (value: unknown): T | null => {
    // The length is taken after the form has dropped unknown fields, so these don't count towards
    // the limit.
    const { data } = form.safeParse(value);
    return data !== undefined && JSON.stringify(data).length <= longest ? data : null;
  };

const browsing = z
  .object({
    country: z
      .string()
      .regex(/^[A-Z]{2}$/)
      .nullable(),
    city: z.string().regex(canonicalId).nullable(),
    infoSeen: z.boolean(),
  })
  .refine(({ country, city }) => city === null || country !== null);

/**
 * A wrong `section`, `edit_address` or `address_page` falls back to a default, since losing the
 * place in the form is better than losing the text. A wrong revision or a missing address list
 * refuses the whole draft, and so do eleven addresses: the limit is checked before the transform
 * could cut them.
 */
const profileDraft = z.object({
  base_revision: z.int().min(0),
  profile: z.looseObject({ saved_addresses: z.array(z.unknown()).max(MOST_ADDRESSES) }).transform(buyerDraftProfile),
  section: z.enum(['personal', 'contact', 'addresses', 'photo']).nullable().catch(null),
  edit_address: z.string().nullable().catch(null),
  address_page: z.enum(['form', 'map', 'instructions']).catch('form'),
});

/** Without a pattern over the whole text: a regular expression of Hermes runs out of stack on megabytes. */
const isBase64 = (text: string) =>
  text.length % 4 === 0 &&
  !/[^A-Za-z0-9+/]/.test(text.slice(0, -2)) &&
  /^([A-Za-z0-9+/]{2}|[A-Za-z0-9+/=]=)$/.test(text.slice(-2));

const photo = z.object({
  content_base64: z.string().max(LONGEST_PHOTO_TEXT).refine(isBase64),
  sha256: z.string().regex(/^[0-9a-f]{64}$/),
  capture_provenance: z.enum(['DEVICE_APP_CAMERA', 'DEVICE_APP_CAMERA_DEV']),
  app_capture: z.object({
    source: z.literal('CURRENT_APP_CAMERA'),
    captured_at: z.string().refine((text) => Number.isFinite(Date.parse(text))),
  }),
});

/**
 * Either photo may be missing, but one that breaks its form refuses the whole application. Unlike
 * in `profileDraft`, the profile may be empty.
 */
const applicationDraft = z.object({
  profile: z.looseObject({}).transform(buyerDraftProfile),
  market_id: z.string().max(80),
  photos: z.preprocess(fieldsOf, z.object({ WORKING_PORTRAIT: photo.optional(), PERSON_DOCUMENT: photo.optional() })),
});

export type BuyerBrowsingPreference = z.output<typeof browsing>;
export type BuyerProfileDraft = z.output<typeof profileDraft>;
/** What `workApplicationDraft` keeps of an unfinished application. @public */
export type WorkApplicationDraft = z.output<typeof applicationDraft>;

export const LONGEST_BROWSING_RECORD = 2048;
export const buyerBrowsingPreference = normaliser(browsing, LONGEST_BROWSING_RECORD);
export const buyerProfileDraft = normaliser(profileDraft, 32_768);
/**
 * One photo of the greatest length fits into this limit; two of them, at 5,592,408 characters,
 * don't.
 */
export const workApplicationDraft = normaliser(applicationDraft, 3_500_000);
