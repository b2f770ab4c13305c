/*
 * Turns a business, its trading point or draft market, and an optional grant into one object that
 * says how requests name the place, which records belong to it and what may be edited there.
 */
import type { Business, GrantScope, TradingPoint } from '../../business_records';
import type { Market, Placed } from '../offer_records';

/** A trading point, or before there is one the market that the drafts are meant for. */
export type PlaceInputs = {
  business: Business;
  point: TradingPoint | null;
  draftMarket?: Market | null;
  grantScope?: GrantScope | null;
};

/**
 * An empty `source_point_id` falls back to `id` as well, since || passes over any falsy value.
 */
export const tradingPointId = (point: TradingPoint): string => point.source_point_id || point.id;

export function placeOf({ business, point, draftMarket, grantScope }: PlaceInputs) {
  const record = point ?? draftMarket;
  const pointId = point && tradingPointId(point);
  const assisted = grantScope?.mode === 'ASSISTED_ONBOARDING';
  // Without an assisted grant each action is allowed; with one, only those it lists.
  const may = (action: string) => !assisted || grantScope.actions.includes(action);
  return {
    businessId: business.id,
    pointId,
    marketId: draftMarket?.id ?? point?.market_id,
    /** How a request names the place. */
    named: pointId ? { trading_point_id: pointId } : { draft_market_id: draftMarket?.id },
    geography: { country_code: record?.country_code, city_id: record?.city_id },
    isInOwnCountry: Boolean(record?.country_code && record.city_id) && record?.country_code === business.country_code,
    assisted,
    canEditListing: may('CATALOG_DRAFT'),
    canPhoto: may('PHOTO_DRAFT'),
    // Without a point, a row matches only if it has none either and names the same draft market.
    own: (placed: Placed): boolean =>
      placed.business_id === business.id &&
      (placed.trading_point_id ?? null) === pointId &&
      (pointId !== null || placed.draft_market_id === draftMarket?.id),
  };
}
export type Place = ReturnType<typeof placeOf>;
