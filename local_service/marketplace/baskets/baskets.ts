/*
 * Holds the buyers' baskets in one list kept by the world and works out what a basket costs, what
 * blocks it and how it is shown. A basket stores its lines, already priced; totals, the search
 * reward, the blockers and the procurement preview are computed from them afresh on each call, so
 * nothing has to be refreshed after an edit. basketRecord puts these results together, and the
 * confirmation calls the same functions to rebuild what the buyer must agree to.
 */
import { quantityValue } from '../../../src/marketplace/buyer/basket/quantities';
import { canonicalJson } from '../../../src/toolkit/canonical_json';
import type { Fields } from '../../../src/toolkit/lenient_values';
import { exactMoney } from '../../rides/fares';
import { sha256 } from '../../sha256';
import type { TownCountry } from '../../town/countries';
import type { World } from '../../world';
import { type Line, lineBlockers, lineRecord, totalsOf, venueRecord, venuesOf } from './lines';

const VENUE_LIMIT = 3;

export type Basket = {
  id: string;
  buyerId: string;
  town: TownCountry;
  revision: number;
  /** Counts the baskets of one buyer. */
  contextGeneration: number;
  browse: { venueId: string | null; generation: number };
  lines: Line[];
  /** On a basket that was made from a purchase list. */
  procurement: { budget: string; preferences: Fields } | null;
  orderId: string | null;
};

const create = (): Basket[] => [];
/** The oldest first. */
export const baskets = (world: World): Basket[] => world.part(create);

/**
 * The list is in order of opening, so the buyer's last entry is the current one. Undefined until
 * the buyer has opened a first basket.
 */
export const currentBasket = (world: World, buyerId: string): Basket | undefined =>
  baskets(world)
    .filter((basket) => basket.buyerId === buyerId)
    .at(-1);

/**
 * Earlier baskets stay in the list. The generation is read before the push, so a buyer's first
 * basket gets 1 and the next 2.
 */
export function openBasket(world: World, buyerId: string, town: TownCountry): Basket {
  const basket: Basket = {
    id: world.random.uuid(),
    buyerId,
    town,
    revision: 1,
    contextGeneration: (currentBasket(world, buyerId)?.contextGeneration ?? 0) + 1,
    browse: { venueId: null, generation: 0 },
    lines: [],
    procurement: null,
    orderId: null,
  };
  baskets(world).push(basket);
  return basket;
}

export const digestOf = (value: unknown): string => sha256(canonicalJson(value));

export const basketTotals = ({ lines, town }: Basket) => totalsOf(lines, town.currency.code);

/**
 * Compares as bigints, not as floating numbers. An amount that can't be read counts as zero, and
 * meeting the budget exactly is not exceeding it.
 */
export const exceeds = (amount: string, budget: string): boolean =>
  (quantityValue(amount, false) ?? 0n) > (quantityValue(budget, false) ?? 0n);

export function procurementPreview(basket: Basket, receipt_method: string) {
  if (!basket.procurement) return null;
  const { budget, preferences } = basket.procurement;
  // The receipt method is part of the hashed terms, so agreeing to the courier terms doesn't cover
  // pickup of the same basket.
  const terms = { goods_budget: budget, currency: basket.town.currency.code, receipt_method, preferences };
  const isOver = exceeds(basketTotals(basket).maximum_goods_exposure, budget);
  return { terms, terms_hash: digestOf(terms), blockers: isOver ? ['PROCUREMENT_BUDGET_EXCEEDED'] : [] };
}

/** Each search can earn its shopper the town's base fare. */
export function findReward({ lines, town }: Basket) {
  const searches = lines.filter((line) => line.find).length;
  // The base fare is in whole currency units and exactMoney takes hundredths: two searches at a
  // base of 12 make 2400. Null, not zero, when nothing is to be searched for.
  return searches > 0 ? { maximum_exposure: exactMoney(searches * town.fare.base * 100) } : null;
}

export function validationOf(world: World, basket: Basket) {
  const venues = venuesOf(basket.lines);
  // Once there is an order the lines are no longer checked against their sources, so a later
  // change of an offer doesn't mark a confirmed basket.
  const lines = basket.lines.map((line) => ({
    line_id: line.id,
    blockers: basket.orderId ? [] : lineBlockers(world, line),
  }));
  // Counts distinct venues, not lines: three venues pass, a fourth blocks the whole basket.
  const blockers = venues.length > VENUE_LIMIT ? ['BUYER_VENUE_LIMIT_EXCEEDED'] : [];
  const isSound = blockers.length === 0 && lines.every((line) => line.blockers.length === 0);
  return {
    lines,
    blockers,
    can_confirm_goods: isSound && lines.length > 0 && !basket.orderId,
    find_reward: findReward(basket),
    venue_limit: { used_venues: venues.length, effective_limit: VENUE_LIMIT, review_required: blockers.length > 0 },
    venue_groups: venues.map((venue) => ({
      venue_id: venue.id,
      venue: venueRecord(venue),
      line_ids: basket.lines.filter(({ source }) => source.venue.id === venue.id).map(({ id }) => id),
    })),
  };
}

export const basketRecord = (world: World, basket: Basket) => ({
  id: basket.id,
  buyer_id: basket.buyerId,
  status: basket.orderId ? 'CONFIRMED' : 'EDITABLE',
  current_order_id: basket.orderId,
  current_revision: basket.revision,
  context_generation: basket.contextGeneration,
  country_code: basket.town.countryCode,
  data: {
    composition: 'MULTI_VENUE_V2',
    browse_venue_id: basket.browse.venueId,
    browse_generation: basket.browse.generation,
    lines: basket.lines.map(lineRecord),
    procurement_preferences: basket.procurement?.preferences ?? null,
  },
  totals: basketTotals(basket),
  validation: validationOf(world, basket),
  procurement_preview: procurementPreview(basket, 'COURIER_DELIVERY'),
  procurement_pickup_preview: procurementPreview(basket, 'BUYER_PICKUP'),
});
