/*
 * Builds the request for a page of catalogue offers and decides whether the answer may be used. A
 * scope and its filters go into catalogueQuery, and the object it returns must be kept until the
 * answer comes, as acceptedOffers and acceptedMetadata compare the server's echo with it. Entries
 * of an accepted page can then be narrowed to the scope, or one of them turned into a narrower
 * scope for its storefront. Nothing here keeps state.
 */
import { z } from 'zod';
import type { Fields } from '../../../toolkit/lenient_values';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { manyOf, maybeFigure, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { echoed, sameOrNone, timeText } from '../../ui_kit/reading/validity';
import type { VenueRecord } from '../places/commerce_search';
import { venueRecordSchema } from '../places/commerce_search';
import { groupedBy } from '../shopping/grouped';
import type { PublicOffer } from '../sources/public_offer';
import { publicOfferSchema, titledSchema } from '../sources/public_offer';

/**
 * The type lets the ids be combined freely, but the kind fixes which must be filled: CITY takes
 * none of venue, business and point, VENUE takes the venue alone, STOREFRONT takes all three.
 * catalogueQuery checks this at run time.
 */
export type ShoppingScope = {
  kind: 'CITY' | 'VENUE' | 'STOREFRONT';
  country: string;
  city: string;
  venue?: string | null;
  business?: string | null;
  point?: string | null;
  /** These four are only shown; they never reach the server. */
  cityName?: string | null;
  venueName?: string | null;
  sellerName?: string | null;
  pointName?: string | null;
};

/**
 * The shown names are left out, so a new cityName alone keeps the key, while another actor or
 * generation changes it. JSON.stringify writes undefined in an array as null, so an omitted venue
 * and a null one give the same key.
 */
export const catalogueViewKey = (scope: ShoppingScope, actor: string | null, generation: number | null): string =>
  JSON.stringify([scope.kind, scope.country, scope.city, scope.venue, scope.business, scope.point, actor, generation]);

export type OffersOptions = {
  collection: 'OFFERS' | 'SELLERS';
  sort: 'ID' | 'PRICE_ASC' | 'PRICE_DESC';
  comparison: string | null;
  comparisonSpec: Fields | null;
  facetAfter: string | null;
  comparisonAfter: string | null;
};

/**
 * Serves both as the limit sent and as the longest item list offersPageSchema lets through.
 */
export const PAGE_SIZE = 20;

/**
 * Checks for ids that are missing and also for ids too many: a CITY scope with a venue compares
 * true with false and fails. An empty string counts as no id.
 */
function hasExactShape({ kind, country, city, venue, business, point }: ShoppingScope): boolean {
  const isStorefront = kind === 'STOREFRONT';
  return (
    Boolean(country && city) &&
    Boolean(venue) === (kind !== 'CITY') &&
    Boolean(business) === isStorefront &&
    Boolean(point) === isStorefront
  );
}

export function catalogueQuery(
  scope: ShoppingScope,
  category: string | null,
  query: string,
  cursor: string | null,
  options: Partial<OffersOptions> = {},
) {
  // These defaults fill in for undefined, so the other options can be left out one by one.
  const { collection = 'OFFERS', sort = 'ID', comparison, comparisonSpec } = options;
  if (!hasExactShape(scope)) throw new Error('EXACT_STOREFRONT_SCOPE_REQUIRED');
  // A price order is accepted only together with a comparison group; ID order needs none.
  if (sort !== 'ID' && !comparison) throw new Error('PRICE_SORT_REQUIRES_COMPARABLE_GROUP');
  // Null and the empty string both become undefined here, and echoesSearch later reads undefined
  // as null.
  return {
    scope: scope.kind,
    country_code: scope.country,
    city_id: scope.city,
    market_id: scope.venue || undefined,
    business_id: scope.business || undefined,
    trading_point_id: scope.point || undefined,
    category_id: category || undefined,
    q: query || undefined,
    include_facets: true,
    collection,
    sort,
    comparison_group: comparison || undefined,
    comparison_spec: comparisonSpec ? JSON.stringify(comparisonSpec) : undefined,
    facet_after: options.facetAfter || undefined,
    comparison_after: options.comparisonAfter || undefined,
    limit: PAGE_SIZE,
    cursor: cursor || undefined,
  };
}
export type OffersQuery = ReturnType<typeof catalogueQuery>;

/**
 * Takes an unknown page because it reads the echo field by field and doesn't rely on a schema. The
 * kind is compared as well as the ids.
 */
export function matchesScope(page: unknown, scope: ShoppingScope): boolean {
  const echo = fieldsOf(fieldsOf(page).scope);
  return (
    echo.scope === scope.kind &&
    echo.country_code === scope.country &&
    echo.city_id === scope.city &&
    sameOrNone(echo.market_id, scope.venue) &&
    sameOrNone(echo.business_id, scope.business) &&
    sameOrNone(echo.trading_point_id, scope.point)
  );
}

const facetsSchema = z.object({ items: z.array(titledSchema.extend({ id: z.string() })), next_after: maybeText });
export type Facets = z.infer<typeof facetsSchema>;

/** What a page of offers and a page of a market's sources have in common. */
export const listPageSchema = z.object({
  scope: z.unknown(),
  query_binding: z.record(z.string(), z.unknown()),
  generation: z.string(),
  server_time: timeText,
  valid_until: timeText,
  state: maybeText,
  partial: maybeFlag,
  next_cursor: maybeText,
  facets: facetsSchema.nullish(),
  venue: venueRecordSchema.nullish(),
});

const priceSummarySchema = z.object({
  group_id: z.string(),
  minimum: maybeFigure,
  mean: maybeFigure,
  maximum: maybeFigure,
  count: z.number(),
  seller_business_count: z.number(),
  group: z.looseObject({ currency_code: maybeText }),
});
export type PriceSummary = z.infer<typeof priceSummarySchema>;

/**
 * A page with more than PAGE_SIZE items fails the schema as a whole; it is not cut down to size.
 */
const offersPageSchema = listPageSchema.extend({
  items: z.array(publicOfferSchema).max(PAGE_SIZE),
  comparison_groups: z
    .object({
      // A group goes back to the server with its members in the order received, so no shape is put on it.
      items: manyOf(titledSchema.extend({ group_id: z.string(), group: z.record(z.string(), z.unknown()) })),
      next_after: maybeText,
    })
    .nullish(),
  price_summary: z.object({ value: priceSummarySchema.nullish() }).nullish(),
});
export type OffersPage = z.infer<typeof offersPageSchema>;

/**
 * The echo must say null for a filter that was not sent. An empty search text is asked as
 * undefined and compared as null, so an echo of null passes, while an echo without q is undefined
 * and fails.
 */
const echoesSearch = ({ query_binding: echo }: OffersPage, asked: OffersQuery) =>
  echo.q === (asked.q ?? null) &&
  echo.category_id === (asked.category_id ?? null) &&
  echo.sort === asked.sort &&
  echo.collection === asked.collection;

/**
 * An answer to an earlier filter or another comparison group fails here even when its shape is
 * right, so it can't be shown under the present choice.
 */
export const acceptedOffers = (answer: unknown, scope: ShoppingScope, asked: OffersQuery): OffersPage =>
  echoed(
    offersPageSchema,
    answer,
    (page) =>
      matchesScope(page, scope) &&
      echoesSearch(page, asked) &&
      page.query_binding.comparison_group === (asked.comparison_group ?? null),
  );

const MOST_FACETS = 100;

/**
 * Unlike acceptedOffers, this requires a facets list: a missing one counts as infinitely long and
 * fails, an empty one has length 0 and passes. The echoed comparison group may be null or absent,
 * but must not name a group.
 */
export const acceptedMetadata = (answer: unknown, scope: ShoppingScope, asked: OffersQuery): OffersPage =>
  echoed(
    offersPageSchema,
    answer,
    (page) =>
      matchesScope(page, scope) &&
      echoesSearch(page, asked) &&
      (page.query_binding.comparison_group ?? null) === null &&
      (page.facets?.items.length ?? Number.POSITIVE_INFINITY) <= MOST_FACETS,
  );

/** The items that lie in the scope; one seller's entries stand together. */
export function itemsInScope(
  items: readonly PublicOffer[],
  scope: ShoppingScope,
  collection: OffersOptions['collection'],
) {
  // An id the scope doesn't set puts no condition on the items. A point may match either of an
  // item's two point ids.
  const inScope = items.filter(
    (item) =>
      item.country_code === scope.country &&
      item.city_id === scope.city &&
      (!scope.venue || item.market_id === scope.venue) &&
      (!scope.business || item.business_id === scope.business) &&
      (!scope.point || item.trading_point_id === scope.point || item.physical_trading_point_id === scope.point),
  );
  // For OFFERS the key is the item's own id; otherwise market, business and trading point together
  // make it, so two points of one business stay separate groups.
  return groupedBy(inScope, (item) =>
    collection === 'OFFERS' ? item.id : `${item.market_id}:${item.business_id}:${item.trading_point_id}`,
  ).flat();
}

/**
 * Country and city come from the scope, the three narrower ids from the item, which fills the
 * shape hasExactShape asks of a STOREFRONT.
 */
export const storefrontOf = (item: PublicOffer, { country, city, cityName }: ShoppingScope): ShoppingScope => ({
  kind: 'STOREFRONT',
  country,
  city,
  cityName,
  venue: item.market_id,
  business: item.business_id,
  point: item.trading_point_id,
  venueName: item.venue_name,
  sellerName: item.seller_name,
  pointName: item.point_label,
});

/**
 * A record with another id than the scope's venue is dropped, so a scope without a venue gives
 * null.
 */
export const venueOfPage = (page: { venue?: VenueRecord | null } | null, scope: ShoppingScope): VenueRecord | null =>
  page?.venue && page.venue.id === scope.venue ? page.venue : null;
