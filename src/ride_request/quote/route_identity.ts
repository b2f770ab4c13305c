/*
 * Decides whether records speak of the same route. An identity is drawn from session and price
 * only if they agree with each other and with the points the passenger chose. It comes out trimmed
 * and in one letter case, so later replies are put into that form before they are compared with
 * it.
 */
import { trimmed } from '../../toolkit/lenient_values';
import type { GeoPoint } from '../../toolkit/points';
import { isSamePoint } from '../../toolkit/points';
import type { CorePreRideRouteIdentity, PreRidePricingQuote, PreRideSession } from '../records';

export type ExpectedPreRideRoute = {
  sessionId: string;
  pickup: GeoPoint;
  destination: GeoPoint;
  stop: GeoPoint | null;
};

/**
 * Gives null for blank text, 0 and 1.5, as only whole numbers from 1 up count as revisions.
 */
const wholeRevision = (value: unknown): number | null => {
  const revision = Number(trimmed(value) || Number.NaN);
  return Number.isInteger(revision) && revision >= 1 ? revision : null;
};

/** Whether the server holds the points that the passenger chose. */
export function corePreRideSessionMatchesExpectedRoute(
  session: PreRideSession | null | undefined,
  expected: ExpectedPreRideRoute,
): boolean {
  // The stop is compared like the other points, so adding or removing one makes another route.
  return (
    !!session &&
    trimmed(session.id) === expected.sessionId.trim() &&
    isSamePoint(session.pickup, expected.pickup) &&
    isSamePoint(session.stop, expected.stop) &&
    isSamePoint(session.destination, expected.destination)
  );
}

/** What session, price and passenger agree on; null as soon as one of them speaks of another route. */
export function resolveCorePreRideRouteIdentity(
  session: PreRideSession | null | undefined,
  pricing: PreRidePricingQuote | null | undefined,
  expected: ExpectedPreRideRoute,
): CorePreRideRouteIdentity | null {
  if (!session || !pricing) return null;
  const sessionId = trimmed(session.id);
  const routeRevision = wholeRevision(session.route_revision);
  const routeHash = trimmed(session.route_hash).toLowerCase();
  const countryCode = trimmed(session.country_code).toUpperCase();
  // Each value is checked for form as well as for equality: two missing ids or two unreadable
  // revisions would equal each other and pass as agreement. The price's region stands in only
  // where its country_code is null or missing.
  const agreed =
    sessionId !== '' &&
    sessionId === trimmed(pricing.session_id) &&
    routeRevision !== null &&
    routeRevision === wholeRevision(pricing.route_revision) &&
    /^[0-9a-f]{64}$/.test(routeHash) &&
    routeHash === trimmed(pricing.route_hash).toLowerCase() &&
    /^[A-Z]{2}$/.test(countryCode) &&
    countryCode === trimmed(pricing.country_code ?? pricing.region).toUpperCase() &&
    corePreRideSessionMatchesExpectedRoute(session, expected);
  // Hands out the cleaned values, not those of the session: a hash in capitals comes out in small
  // letters.
  return agreed ? { sessionId, routeRevision, routeHash, countryCode } : null;
}

export function corePreRideRouteIdentityKey(identity: CorePreRideRouteIdentity | null | undefined): string | null {
  // Session made1 at revision 1 gives "made1:1:" and then the hash. Another revision of the same
  // session thus has another key.
  return identity ? [identity.sessionId, identity.routeRevision, identity.routeHash].join(':') : null;
}

/** Whether a reply was made for this very route. */
export function corePreRideResponseMatchesRouteIdentity(
  response:
    | { pre_ride_session_id?: unknown; pre_ride_route_revision?: unknown; pre_ride_route_hash?: unknown }
    | null
    | undefined,
  identity: CorePreRideRouteIdentity,
): boolean {
  // Only the reply's side needs cleaning here, as the identity already has its final form. A
  // missing reply matches nothing.
  return (
    !!response &&
    trimmed(response.pre_ride_session_id) === identity.sessionId &&
    wholeRevision(response.pre_ride_route_revision) === identity.routeRevision &&
    trimmed(response.pre_ride_route_hash).toLowerCase() === identity.routeHash
  );
}
