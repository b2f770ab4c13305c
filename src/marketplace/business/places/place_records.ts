/*
 * Describes markets, places and place requests as they are parsed from replies, and converts
 * between a stored request and the editor's form. The form holds plain strings, with '' for what
 * is absent, while the wire uses null. addressOf goes from the request to the form, and placeDraft
 * goes back.
 */
import { z } from 'zod';
import { localNames, maybeText } from '../../ui_kit/format/wire_values';
import { draftRecord, evidenceList, evidenceOf, readPage } from '../drafts/draft_families';

export const ADDRESS_KEYS = ['sector', 'row', 'stall', 'pavilion', 'landmark'] as const;
export type AddressKey = (typeof ADDRESS_KEYS)[number];
/**
 * accuracy is part of the address but not of ADDRESS_KEYS, so the editor shows no field for it and
 * placeDraft adds it separately.
 */
export type Address = Record<AddressKey | 'accuracy', string>;

/**
 * Makes a new object on each call, because addressOf writes into the result.
 */
export const emptyAddress = (): Address => ({
  sector: '',
  row: '',
  stall: '',
  pavilion: '',
  landmark: '',
  accuracy: 'LANDMARK',
});

const placeFacts = z.object({ label: z.string(), location_description: maybeText });
export type PlaceFacts = z.infer<typeof placeFacts>;
const placeRecord = placeFacts.extend({ id: z.string() });

/** One page of a market's places. */
export type Places = { items: z.infer<typeof placeRecord>[]; cursor: string | null; nextCursor: string | null };

export const NO_PLACES: Places = { items: [], cursor: null, nextCursor: null };

/** Nothing changes by a reply for another market. */
export function readPlaces(reply: unknown, market: unknown, cursor: string | null): { places?: Places } {
  const { market_id, items, next } = readPage(placeRecord, reply);
  return market_id === market ? { places: { items, cursor, nextCursor: next } } : {};
}

export const marketRecord = z.object({
  id: z.string(),
  name: maybeText,
  display_names: localNames,
  country_code: maybeText,
  city_code: maybeText,
  city_name: maybeText,
  address: maybeText,
  venue_facts: z.object({ kind: maybeText, operating_timezone: maybeText }).nullish(),
});
export type Market = z.infer<typeof marketRecord>;

/**
 * A venue without facts or without a kind counts as a market; only a different kind rules it out.
 */
export const isMarket = ({ venue_facts }: Market): boolean => (venue_facts?.kind ?? 'MARKET') === 'MARKET';

/**
 * The addressing values are left unknown, so an unexpected one does not fail the whole request;
 * addressOf sorts them out.
 */
export const placeRequestRecord = draftRecord.extend({
  market_id: z.string(),
  data: z.object({
    addressing: z.record(z.string(), z.unknown()).nullish(),
    evidence: evidenceList,
    existing_point_id: maybeText,
    point_snapshot: placeFacts.nullish(),
  }),
});
export type PlaceRequest = z.infer<typeof placeRequestRecord>;

export function addressOf({ data: { addressing } }: PlaceRequest): Address {
  const address = emptyAddress();
  for (const key of [...ADDRESS_KEYS, 'accuracy'] as const) {
    const stored = addressing?.[key];
    // Anything but a string keeps the default: { row: 'B', stall: null } gives row 'B', stall ''
    // and accuracy 'LANDMARK'.
    if (typeof stored === 'string') address[key] = stored;
  }
  return address;
}

/**
 * Address fields are trimmed and blank ones become null, so clearing a field sends null explicitly
 * instead of leaving the key out.
 */
export const placeDraft = (
  market_id: string,
  address: Address,
  existingPointId: string,
  statement: string,
  expected_revision: number,
) => ({
  market_id,
  existing_point_id: existingPointId || null,
  expected_revision,
  addressing: {
    ...Object.fromEntries(ADDRESS_KEYS.map((key) => [key, address[key].trim() || null])),
    accuracy: address.accuracy,
  },
  evidence: evidenceOf(statement),
  reason: 'SELLER_MARKET_PLACE_DRAFT',
});
