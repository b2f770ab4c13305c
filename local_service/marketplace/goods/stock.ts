/*
 * Makes up the goods on sale in the marketplace's venues and gives them their public form.
 * stockVenues fills the shared sources map with what stalls sell and what market shoppers have
 * seen, both built on sourceOf, which derives id, price and terms from the holder and the product.
 * Later changes go through changeSource, which puts a new object under the same id. publicSource
 * turns an entry into what apps receive, and findRequestsAt builds its answers from the same terms
 * without storing anything.
 */
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { type Source, sources } from '../baskets/sources';
import { changes } from '../ground/changes';
import { CATEGORIES, idOf, namesOf, onSigns, PRODUCTS, type Product } from './products';
import { isMarket, sellingPoint, shoppersOf, VENUES, type Venue } from './venues';

const DAY_MS = 86_400_000;
/**
 * Factors from somoni to the town's currency; sourceOf uses 1 for a country that isn't here.
 */
const PER_SOMONI: Record<string, number> = { TJ: 1, RU: 12 };

/**
 * Quantities and percentages are decimal strings. Any unit but 'kg' counts as pieces, 1 to 30 in
 * whole steps, and has no tolerance.
 */
export const saleRules = (unit: string) =>
  unit === 'kg'
    ? { unit, family: 'WEIGHT', quantity_rules: { minimum: '0.5', step: '0.5', maximum: '20' }, tolerancePercent: '10' }
    : { unit, family: 'PIECE', quantity_rules: { minimum: '1', step: '1', maximum: '30' }, tolerancePercent: null };

function sourceOf(venue: Venue, product: Product, holderId: string) {
  const id = idOf('source', holderId, product.id);
  // The first two hex digits of the id add 0 to 0.255, so holders of one product differ in price,
  // while the same id gives the same price.
  const spread = 0.88 + Number.parseInt(id.slice(0, 2), 16) / 1000;
  // Rounds to a tenth of a somoni and counts in hundredths: 15 somoni with the digits 40 gives 15
  // × 0.944 × 10 = 141.6, rounded to 142, so 1420, or 17040 with the factor 12.
  const price = Math.round(product.somoni * spread * 10) * 10 * (PER_SOMONI[venue.town.countryCode] ?? 1);
  // The tolerance stays out of the terms and sits beside them on the source.
  const { tolerancePercent, ...rules } = saleRules(product.unit);
  const terms = {
    name: onSigns(product.names, venue.town),
    names: product.names,
    category_id: product.categoryId,
    ...rules,
    unit_price: exactMoney(price),
    photo_evidence_id: idOf('photo', id),
  };
  return {
    id,
    revision: 1,
    productId: product.id,
    venue,
    orderable: true,
    tolerancePercent,
    terms,
  };
}

function offersAt(world: World, venue: Venue): Source[] {
  const arrival = { kind: 'NEW_ARRIVAL', at: world.clock.iso(-DAY_MS), expires_at: world.clock.iso(6 * DAY_MS) };
  return venue.stalls.flatMap((stall) => {
    const [, , shelves] = stall;
    const point = sellingPoint(venue, stall);
    return PRODUCTS.filter(({ shelf }) => shelves.includes(shelf)).map((product, at): Source => {
      const source = sourceOf(venue, product, point.id);
      // `at` counts the products of this stall, so its third, tenth, seventeenth and so on are new
      // arrivals.
      const terms = { ...source.terms, primary_photo_current: true, discovery_labels: at % 7 === 2 ? [arrival] : [] };
      return { ...source, type: 'REGISTERED_SELLER', point, terms };
    });
  });
}

function findsAt(world: World, venue: Venue): Source[] {
  // A shopper's place in the list is the number of the shelf they cover: four shoppers take
  // shelves 0 to 3, and nobody takes shelf 4. Outside markets the list is empty.
  return shoppersOf(venue).flatMap((shopper, shelf) =>
    PRODUCTS.filter((product) => product.shelf === shelf).map((product): Source => {
      const source = sourceOf(venue, product, shopper.id);
      const seen = {
        observer_id: shopper.id,
        observer_name: shopper.public_name,
        observed_at: world.clock.iso(-3_600_000),
        expires_at: world.clock.iso(DAY_MS),
        source_place_label: `D-${shelf + 1}`,
        quantity_observation: { kind: 'RANGE', minimum: '10', maximum: '30', unit: product.unit },
        packaging_observation: 'UNPACKED',
        condition_observation: 'NO_VISIBLE_DAMAGE',
      };
      // publicSource tells an observed source from a seller's offer by this null.
      return { ...source, type: 'ZEMRA_OBSERVED', point: null, terms: { ...source.terms, ...seen } };
    }),
  );
}

export function stockVenues(world: World): void {
  for (const venue of VENUES) {
    for (const source of [...offersAt(world, venue), ...findsAt(world, venue)]) sources(world).set(source.id, source);
  }
}

/** Every change is a new revision, which baskets notice, and a new generation of the lists. */
export function changeSource(world: World, source: Source, change: { unit_price?: string; orderable?: boolean }): void {
  // What the change leaves out keeps its value. The revision counts on from the `source` passed
  // in, so pass the entry that is in the map now, not an older copy.
  const { unit_price = source.terms.unit_price, orderable = source.orderable } = change;
  // `standing` is cleared because publicSource lets it override the status and availability that
  // it derives from `orderable`.
  sources(world).set(source.id, {
    ...source,
    revision: source.revision + 1,
    orderable,
    standing: undefined,
    terms: { ...source.terms, unit_price },
  });
  changes(world).mapChanged();
}

const ORIGINS: Record<string, string> = { TJ: 'Тоҷикистон', RU: 'Россия' };
const STORAGE = namesOf('Keep cool and dry|Хранить в сухом прохладном месте|Дар ҷойи хушку салқин нигоҳ доред');

const factsOf = ({ terms, venue: { town } }: Source) => ({
  category_names: CATEGORIES.find(({ id }) => id === terms.category_id)?.names,
  origin: ORIGINS[town.countryCode],
  storage_conditions: onSigns(STORAGE, town),
});

/**
 * A SourceVenue needn't carry its names in all languages, so they are looked up in VENUES by id; a
 * venue that isn't there falls back to its single name.
 */
const placeOf = ({ id, revision, name, town }: Source['venue']) => ({
  market_id: id,
  venue_id: id,
  venue_revision: revision,
  venue_name: onSigns(VENUES.find((venue) => venue.id === id)?.names ?? namesOf(name), town),
  country_code: town.countryCode,
  city_id: town.cityId,
  currency_code: town.currency.code,
  currency_minor_units: 2,
  price_statistics_inclusion: false,
});

export function publicSource(world: World, source: Source) {
  const { id, revision, type, productId, venue, point, orderable, terms } = source;
  // The order of the spread matters: `standing` may replace the status and availability above it,
  // but not `orderable` or the ids below it.
  const own = point
    ? {
        status: 'PUBLISHED',
        availability: orderable ? 'AVAILABLE' : 'SOLD_OUT',
        ...source.standing,
        orderable,
        business_id: point.businessId,
        trading_point_id: point.id,
        seller_name: point.sellerName,
        point_label: point.label,
        position: venue.position,
      }
    : { usable_source: orderable, observed_price: terms.unit_price, product_name: terms.name };
  return {
    ...factsOf(source),
    ...terms,
    ...placeOf(venue),
    ...own,
    id,
    revision,
    source_type: type,
    product_id: productId,
    tolerance_percent: source.tolerancePercent,
    blockers: orderable ? [] : ['OFFER_NOT_ELIGIBLE'],
    server_time: world.clock.iso(),
  };
}

/** What a market shopper can be asked to look for. */
export const findRequestsAt = (venue: Venue) =>
  (isMarket(venue) ? PRODUCTS : []).map((product) => {
    // The venue itself takes the holder's place here. The price and source id that come with it
    // are dropped, and the request gets an id of its own.
    const { name, names, category_id, unit, family, quantity_rules } = sourceOf(venue, product, venue.id).terms;
    const request = {
      id: idOf('find', venue.id, product.id),
      revision: 1,
      source_type: 'FIND_FOR_ME',
      product_id: product.id,
    };
    return {
      ...placeOf(venue),
      ...request,
      name,
      names,
      category_id,
      unit,
      family,
      quantity_rules,
      request_available: true,
      blockers: [],
    };
  });
