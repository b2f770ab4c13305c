/*
 * Reads the server's replies into records, field by field, so that one bad value seldom costs the
 * whole reply. Fields not named here are passed on as they came.
 */
import { z } from 'zod';
import { serverFigure, serverText } from '../../core_api/reply';
import type { PreRidePricingQuote, PreRideSession } from '../records';

const flag = z.boolean().nullish().catch(null);
/**
 * Text such as "41.3" becomes a number. Blank text is refused first, because Number('') is 0, a
 * real coordinate; "abc" becomes NaN, which the last step refuses.
 */
const coordinate = z.union([z.number(), z.string().trim().min(1).transform(Number)]).pipe(z.number());
const point = z.looseObject({ lat: coordinate, lon: coordinate }).nullish().catch(null);

/**
 * Options that can't be read become an empty list, which later yields no quote.
 */
const pricingQuote = z.looseObject({
  ok: flag,
  session_id: serverText,
  route_revision: serverFigure,
  route_hash: serverText,
  country_code: serverText,
  region: serverText,
  currency: serverText,
  options: z
    .array(
      z.looseObject({
        ride_type: serverText,
        passenger_total: serverFigure,
        currency: serverText,
        minimum_fare_applied: flag,
        minimum_fare_amount: serverFigure,
        minimum_fare_distance_km: serverFigure,
      }),
    )
    .catch([]),
});

/**
 * A damaged price reads as null and leaves the session usable.
 */
const session = z.looseObject({
  id: serverText,
  passenger_id: serverText,
  country_code: serverText,
  pickup: point,
  stop: point,
  destination: point,
  route_stable: flag,
  route_revision: serverFigure,
  route_hash: serverText,
  pricing: pricingQuote.nullish().catch(null),
});

/** A reply that is no record reads as one without an id, which no request can go on with. */
export const readPreRideSession = (reply: unknown): PreRideSession => session.safeParse(reply).data ?? {};

export const readPreRidePricing = (reply: unknown): PreRidePricingQuote | null =>
  pricingQuote.safeParse(reply).data ?? null;
