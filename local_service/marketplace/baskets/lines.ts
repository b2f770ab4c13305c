/*
 * Prices basket lines, tells whether they still hold, and writes them, their totals and their
 * venues as records. pricedLine takes a source and a quantity and keeps a private copy of the
 * source together with the computed amounts. lineBlockers later sets that copy's revision against
 * the live source, while the records are written from the copy. Amounts are whole hundredths
 * inside and become money text through exactMoney on the way out.
 */
import { estimateCartMoney, quantityString, quantityValue } from '../../../src/marketplace/buyer/basket/quantities';
import type { Fields } from '../../../src/toolkit/lenient_values';
import { CITIES } from '../../map_packs/local_names';
import { Refusal } from '../../refusal';
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { sumOf } from '../order_life/life';
import { type Source, sources } from './sources';

/** What a market shopper is asked to find; the line's source then only names the product. */
export type FindRequest = { maximumUnitPrice: string; requirements: unknown };

/** The source is the one of the moment at which the line was priced. Amounts are hundredths. */
export type Line = {
  id: string;
  source: Source;
  find: FindRequest | null;
  quantity: string;
  amount: number;
  /**
   * The amount with the source's tolerance allowed for, as weighed goods may come out heavier than
   * asked.
   */
  maximum: number;
};

const MINOR_UNITS = 2;

/**
 * Drops the point, so it needs exactly two decimals: "12.50" gives 1250, but "12.5" would give
 * 125. The two minor units set in pricedLine's terms are what this relies on.
 */
const hundredths = (money: string) => Number(money.replace('.', ''));

export const sourceTypeOf = ({ source, find }: Line) => (find ? 'FIND_FOR_ME' : source.type);

/**
 * The source is cloned, so later changes to the shared one don't reach the line; the revision
 * check in lineBlockers depends on that. For a search, the buyer's maximum unit price takes the
 * place of the source's price.
 */
export function pricedLine(id: string, source: Source, asked: unknown, find: FindRequest | null = null): Line {
  const unit_price = find?.maximumUnitPrice ?? source.terms.unit_price;
  if (!quantityValue(unit_price)) throw new Refusal(422, { code: 'KELVO_FIND_REQUIREMENTS_REQUIRED' });
  const terms = { ...source.terms, unit_price, currency_minor_units: MINOR_UNITS };
  const quantity = quantityString(quantityValue(asked) ?? 0n);
  const amount = estimateCartMoney(terms, quantity);
  const maximum = estimateCartMoney(terms, quantity, source.tolerancePercent);
  // The maximum is also held to the safe integer range, as beyond it the sums in hundredths would
  // stop being exact.
  if (!amount || !maximum || !Number.isSafeInteger(hundredths(maximum))) {
    throw new Refusal(422, { code: 'QUANTITY_INVALID' });
  }
  return {
    id,
    source: structuredClone(source),
    find,
    quantity,
    amount: hundredths(amount),
    maximum: hundredths(maximum),
  };
}

export function lineBlockers(world: World, { source, find }: Line): string[] {
  // A search isn't tied to the source's offer, so a changed or withdrawn source doesn't block it.
  if (find) return [];
  const now = sources(world).get(source.id);
  if (!now?.orderable) return ['OFFER_NOT_ELIGIBLE'];
  // A line priced at revision 4 is stale as soon as the source stands at 5, even if its price is
  // the same.
  return now.revision === source.revision ? [] : ['OFFER_REVISION_STALE'];
}

/**
 * Gives one of three shapes: a search, an observation (no selling point), or a registered seller's
 * offer. The search is tested first because its source may be of either other kind.
 */
function originOf({ source, find }: Line): Fields {
  const { id, revision, point, terms } = source;
  if (find) {
    // The terms are picked one by one here, so the source's own price and any extra facts in its
    // terms stay out of a search's snapshot.
    const { name, names, unit, family, quantity_rules } = terms;
    const { maximumUnitPrice: unit_price, requirements } = find;
    return { name, names, unit, family, quantity_rules, unit_price, requirements };
  }
  if (!point) return { ...terms, observation_id: id, observation_revision: revision, usable_source: source.orderable };
  return {
    ...terms,
    source_kind: 'REGISTERED_PREPARED_ITEM',
    offer_id: id,
    offer_revision: revision,
    business_id: point.businessId,
    trading_point_id: point.id,
    seller_name: point.sellerName,
    point_label: point.label,
  };
}

export function lineRecord(line: Line) {
  const { venue, productId, tolerancePercent } = line.source;
  return {
    id: line.id,
    quantity: {
      requested_quantity: line.quantity,
      tolerance_percent: tolerancePercent,
      goods_subtotal: exactMoney(line.amount),
      maximum_goods_exposure: exactMoney(line.maximum),
    },
    snapshot: {
      ...originOf(line),
      source_type: sourceTypeOf(line),
      product_id: productId,
      market_id: venue.id,
      market_name: venue.name,
      country_code: venue.town.countryCode,
      city_id: venue.town.cityId,
      currency_code: venue.town.currency.code,
      currency_minor_units: MINOR_UNITS,
    },
  };
}

/**
 * Sums whole hundredths, so no rounding creeps in: 1250 and 399 give 1649. Line amounts go in
 * already rounded; the total isn't priced again from quantities.
 */
export const totalsOf = (lines: ReadonlyArray<Pick<Line, 'amount' | 'maximum'>>, currency_code: string) => ({
  goods_subtotal: exactMoney(sumOf(lines.map((line) => line.amount))),
  maximum_goods_exposure: exactMoney(sumOf(lines.map((line) => line.maximum))),
  delivery_fee: null,
  currency_code,
});

/** In the order of their first lines. */
export const venuesOf = (lines: readonly Line[]) => [
  ...new Map(lines.map(({ source }) => [source.venue.id, source.venue])).values(),
];

export const venueRecord = ({ id, name, names, kind, address, position, town }: Source['venue']) => ({
  venue_id: id,
  name,
  names,
  display_names: names,
  address,
  latitude: position.lat,
  longitude: position.lon,
  city_name: town.cityName,
  city_names: { ...CITIES[town.countryCode], 'es-419': CITIES[town.countryCode].es },
  venue_facts: { kind, operating_timezone: town.timezone },
});
