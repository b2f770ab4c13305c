/*
 * Defines what a place and a page of search results look like on the wire, and decides whether an
 * answer belongs to the request that asked for it. acceptedSearch parses the answer, has
 * currentMapResponse compare it with the request, and throws unless both succeed. The remaining
 * functions take a venue's name, kind and hours of today from fields that may be missing or sit in
 * more than one spot.
 */
import { z } from 'zod';
import { readMoment, wallTime } from '../../../localisation/dates';
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import {
  blockerCodes,
  localNames,
  manyOf,
  maybeFlag,
  maybeText,
  pageOf,
  readableOf,
} from '../../ui_kit/format/wire_values';
import { sameOrNone } from '../../ui_kit/reading/validity';
import type { VisibleArea } from '../map/commerce_map_props';

const photoSchema = z.object({
  image_url: maybeText,
  source_url: maybeText,
  attribution: maybeText,
  license: maybeText,
});

/** A day without hours has none to show. */
export const hoursSchema = readableOf(z.object({ day: z.number(), opens: z.string(), closes: z.string() }));

/**
 * Spread into the record itself and into its venue_facts, so both spots are parsed by the same
 * rules.
 */
const facts = {
  operating_hours: hoursSchema,
  operating_timezone: maybeText,
  presentation_photo: photoSchema.nullish(),
};

/** A place as the catalogues and the search describe it. Further fields pass on unchanged. */
export const venueRecordSchema = z.looseObject({
  ...facts,
  id: maybeText,
  name: maybeText,
  display_names: localNames,
  venue_kind: maybeText,
  kind: maybeText,
  city_name: maybeText,
  address: maybeText,
  description: maybeText,
  distance_km: z.number().nullish(),
  server_time: maybeText,
  preparation_mode: maybeText,
  availability: z
    .looseObject({ state: maybeText, server_time: maybeText, closing_soon: maybeFlag, blockers: blockerCodes })
    .nullish(),
  venue_facts: z.looseObject({ ...facts, source_types: manyOf(z.string()) }).nullish(),
});
export type VenueRecord = z.infer<typeof venueRecordSchema>;

/**
 * A search result must have an id, since lists and selection rely on it; the base record, also
 * used for catalogues, can do without one.
 */
export const commerceVenueSchema = venueRecordSchema.extend({
  venue_id: z.string(),
  venue_revision: z.unknown().optional(),
  country_code: maybeText,
  city_id: maybeText,
  city_code: maybeText,
});
export type CommerceVenue = z.infer<typeof commerceVenueSchema>;

export type CommerceSearchQuery = Partial<VisibleArea> & {
  country_code: string;
  city_id: string;
  search_mode?: 'PLACES';
  venue_id?: string;
  search_epoch: string;
  query: string;
  venue_kind?: string;
  payment_method?: string;
  open_now?: boolean;
  approved_partner?: boolean;
  delivery_available?: boolean;
  current_sources_only?: boolean;
  recipient_destination?: object;
  limit: number;
  cursor?: string;
};

const searchPageSchema = z.object({
  generation: z.string(),
  results: pageOf(commerceVenueSchema),
  next_cursor: maybeText,
  last_known: maybeFlag,
  partial: maybeFlag,
  filters: manyOf(z.string()),
});
export type CommerceSearchPage = z.infer<typeof searchPageSchema>;

/**
 * Works on the raw answer because searchPageSchema strips the scope and epoch fields from the
 * parsed page. A last-known copy is matched by cache_request_epoch, any other answer by
 * search_epoch.
 */
export function currentMapResponse(answer: unknown, request: CommerceSearchQuery): boolean {
  const page = fieldsOf(answer);
  const scope = fieldsOf(page.scope);
  return (
    (page.last_known === true ? page.cache_request_epoch : page.search_epoch) === request.search_epoch &&
    scope.country_code === request.country_code &&
    scope.city_id === request.city_id &&
    sameOrNone(scope.venue_id, request.venue_id) &&
    Boolean(page.generation) &&
    page.map_and_list_share_results === true
  );
}

/** The phone's last-known copy knows no cursors, so it never stands in for a later page. */
export function acceptedSearch(answer: unknown, request: CommerceSearchQuery): CommerceSearchPage {
  const page = searchPageSchema.safeParse(answer).data;
  if (!page || !currentMapResponse(answer, request) || (page.last_known && request.cursor)) {
    // An unreadable page, an answer to another request and a cached copy given for a later page
    // all end in this one error.
    throw new Error('KELVO_MAP_GENERATION_CHANGED');
  }
  return page;
}

/** Wherever a venue is named: its plain `name` is in one language only. */
export function venueName(venue: unknown, language?: AppLanguage): string {
  // The wanted language is tried in display_names and then in names; after that come the plain
  // name and the name of a nested venue. An empty text counts as missing and passes the turn on.
  const { display_names, names, name, venue: inner } = fieldsOf(venue);
  const own = language && (fieldsOf(display_names)[language] || fieldsOf(names)[language]);
  return textOf(own || name || fieldsOf(inner).name);
}

export const venueKind = (venue: VenueRecord | null | undefined) => venue?.venue_kind || venue?.kind;

/** By the server's time in the venue's zone; the phone's clock and zone have no say. */
export function todaysHours(venue: VenueRecord): string {
  // When venue_facts exists, hours and zone are both taken from it, never one from each source.
  const { operating_hours, operating_timezone: timeZone } = venue.venue_facts ?? venue;
  const time = readMoment(venue.availability?.server_time || venue.server_time);
  if (!time || !timeZone) return '';
  try {
    // A Sunday comes as 0 from wallTime but is day 7 in the hours, so 0 is turned into 7.
    const today = wallTime(time, timeZone).weekday || 7;
    // A day may have several spans: 08:00–12:00 and 13:00–18:00 become "08:00–12:00 ·
    // 13:00–18:00".
    return operating_hours
      .filter(({ day }) => day === today)
      .map(({ opens, closes }) => `${opens}–${closes}`)
      .join(' · ');
  } catch {
    return '';
  }
}

export type PlaceKind = 'MARKET' | 'STORE' | 'SUPERMARKET' | 'SHOPPING_CENTER';
