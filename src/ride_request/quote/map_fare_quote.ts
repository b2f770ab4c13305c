/*
 * Judges records that have already been read: whether session and price make a quote, whether a
 * new price equals the one seen, and whether a failure means that the session is gone. Nothing
 * here calls the server or keeps state. The identity found while making a quote is what later ties
 * two prices to the same route before they are compared.
 */
import { failureStatus } from '../../core_api/api_failure';
import { serverRecord } from '../../core_api/reply';
import { canonicalJson } from '../../toolkit/canonical_json';
import type { GeoPoint } from '../../toolkit/points';
import type {
  CorePreRideRouteIdentity,
  PassengerMapFareQuote,
  PassengerMapFareRequest,
  PreRidePricingQuote,
  PreRideSession,
} from '../records';
import { resolveCorePreRideRouteIdentity } from './route_identity';

/** The quote that session and price make together for this request, or null when they don't belong together. */
export function resolvePassengerMapFareQuote(
  session: PreRideSession | null | undefined,
  pricing: PreRidePricingQuote | null | undefined,
  request: PassengerMapFareRequest,
): PassengerMapFareQuote | null {
  // Both flags must be true itself; one that is missing or null refuses the quote.
  if (!session || !pricing || pricing.ok !== true || session.route_stable !== true) return null;
  if (String(session.passenger_id ?? '') !== request.passengerId) return null;
  const { pickup, stop, destination } = request;
  const expected = { sessionId: String(session.id ?? ''), pickup, stop, destination };
  const identity = resolveCorePreRideRouteIdentity(session, pricing, expected);
  // Also covers a missing identity, since undefined equals no country code.
  if (identity?.countryCode !== request.countryCode) return null;

  const economy = pricing.options.find((option) => option.ride_type === 'ECONOMY');
  const total = economy?.passenger_total;
  // Refuses zero, negative amounts, NaN and infinity as well as a missing total.
  const priced = typeof total === 'number' && Number.isFinite(total) && total > 0;
  const currency = economy?.currency ?? '';
  // The option's currency must be three capitals and the same as the whole quote's: USD within a
  // USD quote passes, TJS within it doesn't, nor does "usd" in both.
  if (!priced || !/^[A-Z]{3}$/.test(currency) || currency !== pricing.currency) return null;
  return { session, pricing, identity };
}

/** Everything about a price that a passenger agreed to; null when it isn't the price of this route. */
function priceSignature(
  pricing: PreRidePricingQuote | null | undefined,
  identity: CorePreRideRouteIdentity,
): string | null {
  const isOfRoute =
    pricing?.ok === true &&
    pricing.session_id === identity.sessionId &&
    pricing.route_revision === identity.routeRevision &&
    pricing.route_hash === identity.routeHash &&
    pricing.country_code === identity.countryCode;
  if (!isOfRoute || pricing.options.length === 0) return null;
  const { currency, pricing_policy_id, pricing_policy_version } = pricing;
  // Sorting by class makes the order in which the server lists the options irrelevant. It works on
  // a copy, so the caller's quote keeps its order.
  const byClass = (a: { ride_type?: string | null }, b: { ride_type?: string | null }) =>
    String(a.ride_type) < String(b.ride_type) ? -1 : 1;
  const options = [...pricing.options].sort(byClass);
  // Options count with all their fields, so a new policy version or a changed minimum fare makes
  // another price even where the totals are equal.
  return canonicalJson({ currency, pricing_policy_id, pricing_policy_version, options });
}

/** Whether a new price is to the last field the one that the passenger saw. */
export function passengerMapFareQuoteUnchanged(
  seen: PreRidePricingQuote | null | undefined,
  next: PreRidePricingQuote | null | undefined,
  identity: CorePreRideRouteIdentity | null | undefined,
): boolean {
  if (!identity) return false;
  const signature = priceSignature(seen, identity);
  // Without the null check, two prices that both fail to fit the route would count as unchanged.
  return signature !== null && signature === priceSignature(next, identity);
}

export function passengerMapFareRequestKey(request: Omit<PassengerMapFareRequest, 'locationProof'>): string {
  const place = (point: GeoPoint) => `${point.lat},${point.lon}`;
  const { scopeKey, passengerId, countryCode, pickup, stop, destination } = request;
  // The request from maya in scope "first", from 1,2 to 3,4 without a stop, gives
  // "first|maya|US|1,2|nostop|3,4". The word for no stop keeps the later parts in their places.
  return [scopeKey, passengerId, countryCode, place(pickup), stop ? place(stop) : 'nostop', place(destination)].join(
    '|',
  );
}

/** The server has said that it no longer knows the session; any other failure leaves it standing. */
export function isAuthoritativePreRideSessionAbsence(failure: unknown): boolean {
  if (failureStatus(failure) !== 404) return false;
  const response = serverRecord.safeParse((failure as { response?: unknown }).response).data;
  const reply = serverRecord.safeParse(response?.data).data;
  // The code may be in error_code, in detail as text, or in detail as an object with a code. For {
  // detail: { code: 'session_not_found' } } the object is found first and its code is then
  // compared, regardless of case.
  const code = reply?.error_code || reply?.detail;
  const named = serverRecord.safeParse(code).data;
  return (
    String((named && 'code' in named ? named.code : code) ?? '')
      .trim()
      .toLowerCase() === 'session_not_found'
  );
}
