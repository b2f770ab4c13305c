/*
 * Builds the paged lists of offers, of a venue's sources and of places on the map. Each starts
 * from the full set, narrows it by the fields asked for, hands the rest to pageOf and adds facets
 * or summaries taken from the unpaged sets. pageOf ties its cursors to the current map generation,
 * so a client cannot go on paging through lists that have changed. The filters share isAsked,
 * where an empty field lets everything through, and isNamed for searched words.
 */
import { type Fields, fieldsOf, textOf } from '../../../src/toolkit/lenient_values';
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { type Source, sources } from '../baskets/sources';
import { changes } from '../ground/changes';
import { sumOf } from '../order_life/life';
import { conflict } from '../order_life/requests';
import { CATEGORIES, mentions, PRODUCTS, productOf } from './products';
import { findRequestsAt, publicSource } from './stock';
import { publicVenue, VENUES, type Venue } from './venues';

export const VALID_MS = 600_000;

/** A cursor belongs to one generation of the lists and is refused in any other. */
export function pageOf<Item>(world: World, all: readonly Item[], { cursor, limit }: Fields) {
  // Has to be a string without a colon: the cursor is split at colons and its first part is
  // compared strictly with this.
  const generation = changes(world).mapGeneration();
  const [cursorGeneration, offset] = cursor ? String(cursor).split(':') : [generation, 0];
  if (cursorGeneration !== generation) throw conflict('COMMERCE_MAP_GENERATION_CHANGED_REFRESH_REQUIRED');
  // A page has 20 items by default and 50 at most. For 120 items and a limit of 100, the pages end
  // at 50, 100 and 150; the last end lies beyond the list, so its next_cursor is null.
  const end = Number(offset) + Math.min(Number(limit) || 20, 50);
  return {
    items: all.slice(Number(offset), end),
    next_cursor: end < all.length ? `${generation}:${end}` : null,
    generation,
    state: 'COMPLETE',
    partial: false,
    server_time: world.clock.iso(),
    valid_until: world.clock.iso(VALID_MS),
  };
}

/**
 * An empty filter, be it undefined, null or an empty string, matches everything.
 */
const isAsked = (asked: unknown, own: unknown) => !asked || asked === own;
/**
 * Whole hundredths, so that sums and comparisons are exact. Rounding is needed because 4.35 * 100
 * comes to slightly less than 435 in floating point.
 */
const priceOf = (source: Source) => Math.round(Number(source.terms.unit_price) * 100);

/**
 * Searches the product's names in all languages and the listing's own title, so a source whose
 * product is not in the catalogue can still be found by title.
 */
export const isNamed = (source: { productId: string; terms?: Fields }, words: unknown): boolean =>
  mentions([...Object.values(productOf(source)?.names ?? {}), textOf(fieldsOf(source.terms?.listing).title)], words);

/**
 * A fixed order matters to paging: a cursor holds only an offset, which would point at other items
 * if the order varied between requests.
 */
export const sourcesById = (world: World): Source[] =>
  [...sources(world).values()].sort((one, other) => one.id.localeCompare(other.id));

const facetsOf = (categoryIds: unknown[]) => ({
  items: CATEGORIES.filter(({ id }) => categoryIds.includes(id)),
  next_after: null,
});

/**
 * Only products with at least two offers can be compared. The group's id is the product's id,
 * which is why offersPage matches comparison_group against productId. Units other than kg are all
 * given as PIECE.
 */
function comparisonGroups(offers: Source[]) {
  return PRODUCTS.flatMap(({ id, names, unit }) => {
    const [first, second] = offers.filter(({ productId }) => productId === id);
    if (!first || !second) return [];
    const group = {
      product_id: id,
      attributes: {},
      base_unit: unit === 'kg' ? 'KG' : 'PIECE',
      currency_code: first.venue.town.currency.code,
    };
    return [{ group_id: id, names, group }];
  });
}

function priceSummary(group_id: unknown, compared: Source[]) {
  const prices = compared.map(priceOf);
  // Guards the lines below against an empty list, where Math.min would give Infinity and the mean
  // would be NaN.
  if (!group_id || !compared[0]) return null;
  // The mean is rounded to a whole hundredth: 1200 and 1251 average 1225.5 and give 1226.
  // Businesses are counted once each, however many of their offers are compared.
  return {
    group_id,
    group: { currency_code: compared[0].venue.town.currency.code },
    minimum: exactMoney(Math.min(...prices)),
    mean: exactMoney(Math.round(sumOf(prices) / prices.length)),
    maximum: exactMoney(Math.max(...prices)),
    count: prices.length,
    seller_business_count: new Set(compared.map(({ point }) => point?.businessId)).size,
  };
}

export function offersPage(world: World, asked: Fields) {
  const { scope, country_code, city_id, market_id = null, business_id = null, trading_point_id = null } = asked;
  const { q = null, category_id = null, collection = 'OFFERS', sort = 'ID', comparison_group = null } = asked;
  // The city is compared strictly, so a request without city_id finds nothing, while the filters
  // passed through isAsked may be left out.
  const found = sourcesById(world).filter(
    (source) =>
      source.point &&
      source.venue.town.cityId === city_id &&
      isAsked(market_id, source.venue.id) &&
      isAsked(business_id, source.point.businessId) &&
      isAsked(trading_point_id, source.point.id) &&
      isNamed(source, q),
  );
  // Narrowed in steps because the answer needs each stage: facets come from found, so other
  // categories stay selectable; comparison groups come from inCategory, so other groups do too;
  // the page and the price summary come from offers.
  const inCategory = found.filter(({ terms }) => isAsked(category_id, terms.category_id));
  const offers = inCategory.filter(({ productId }) => isAsked(comparison_group, productId));
  // Sorts in place, which is harmless to inCategory because filter returned a new array. Equal
  // prices stay in id order since the sort is stable. A sort other than ID or PRICE_ASC means the
  // highest price first.
  if (sort !== 'ID') offers.sort((one, other) => (priceOf(one) - priceOf(other)) * (sort === 'PRICE_ASC' ? 1 : -1));
  // A Map keeps a repeated key at its first position but with its last value: offers of points A,
  // B, A give A's second offer, then B's.
  const onePerPoint = () => [...new Map(offers.map((offer) => [offer.point?.id, offer])).values()];
  const page = pageOf(world, collection === 'SELLERS' ? onePerPoint() : offers, asked);
  const venue = VENUES.find(({ id }) => id === market_id);
  return {
    ...page,
    items: page.items.map((source) => publicSource(world, source)),
    scope: { scope, country_code, city_id, market_id, business_id, trading_point_id },
    query_binding: { q, category_id, collection, sort, comparison_group },
    facets: facetsOf(found.map(({ terms }) => terms.category_id)),
    comparison_groups: { items: comparisonGroups(inCategory), next_after: null },
    price_summary: { value: priceSummary(comparison_group, offers) },
    venue: venue ? publicVenue(world, venue) : null,
  };
}

export function sourcesPage(world: World, venue: Venue, asked: Fields) {
  const { collection, query, category_id = null, observer_id = null } = asked;
  const onSale = sourcesById(world).filter((source) => source.venue.id === venue.id);
  // Converted before filtering, since sources and find requests share only their public fields,
  // and the filters below read those.
  const everything: Fields[] = [...onSale.map((source) => publicSource(world, source)), ...findRequestsAt(venue)];
  // The item itself is passed as terms, so that isNamed finds the title under its listing field.
  const found = everything.filter(
    (item) =>
      (collection === 'ALL' || collection === item.source_type) &&
      isAsked(observer_id, item.observer_id) &&
      isNamed({ productId: String(item.product_id), terms: item }, query),
  );
  // Facets are taken from found, before this step, and total_count from the result, across all
  // pages.
  const items = found.filter((item) => isAsked(category_id, item.category_id));
  return {
    ...pageOf(world, items, asked),
    scope: { scope: 'VENUE', country_code: venue.town.countryCode, city_id: venue.town.cityId, market_id: venue.id },
    source_type: collection,
    price_statistics_inclusion: false,
    query_binding: { q: query || null, category_id, collection, observer_id },
    facets: facetsOf(found.map((item) => item.category_id)),
    total_count: items.length,
    blockers: [],
    venue: publicVenue(world, venue),
  };
}

/**
 * Both bounds must be numbers; if either is missing or is text, this axis is not limited at all.
 * The bounds themselves are included.
 */
const isWithin = (value: number, least: unknown, most: unknown) =>
  typeof least !== 'number' || typeof most !== 'number' || (value >= least && value <= most);

export function placesPage(world: World, asked: Fields) {
  const { search_epoch, country_code, city_id, venue_id = null } = asked;
  const found = VENUES.filter(
    ({ id, town, kind, names, address, position }) =>
      town.cityId === city_id &&
      isAsked(venue_id, id) &&
      isAsked(asked.venue_kind, kind) &&
      mentions([...Object.values(names), address], asked.query) &&
      isWithin(position.lat, asked.min_lat, asked.max_lat) &&
      isWithin(position.lon, asked.min_lon, asked.max_lon),
  );
  // The items are taken out of the page because this answer lists them under results, as public
  // venues.
  const { items, ...page } = pageOf(world, found, asked);
  return {
    ...page,
    projection: 'BUYER_PUBLIC',
    search_epoch,
    scope: { country_code, city_id, venue_id },
    map_and_list_share_results: true,
    results: items.map((venue) => publicVenue(world, venue)),
  };
}
