import type { RouteResult } from '../../../route_guidance/route_result';
import type { PassengerMapFareQuote } from '../../records';
import { type Home, raise } from '../home';
import { noBonusPreview, undecidedBonus } from '../home_state';
import { buildPricingSnapshotKey, type RoutePoints } from '../rules/points';
import { buildRouteKey, normalizePreRideSessionRoute, routeMatchesRequestedPoints } from '../rules/route_geometry';

export function cancelSettledFare(home: Home): void {
  home.mapFareController.cancel();
  home.set({ mapFareStatus: 'idle', routeLoading: false, pricingLoading: false });
}

/** The price goes, and Bonus is decided for the next one. The server's session stays. */
export function clearPreRideQuote(home: Home): void {
  home.mapFareClient.reset();
  home.set({
    lastLoadedFareScopeKey: null,
    pricingSnapshot: null,
    pricingSnapshotKey: null,
    quoteRouteIdentity: null,
    ...noBonusPreview,
    ...undecidedBonus(home.get()),
  });
}

export function discardPreRideSession(home: Home): void {
  cancelSettledFare(home);
  home.mapFareClient.reset();
  raise(home, 'fareGeneration');
  home.set({
    sessionId: null,
    preRideSession: null,
    pricingSnapshot: null,
    pricingSnapshotKey: null,
    quoteRefreshRequired: false,
  });
}

/** A session belongs to its pickup. */
export function dropQuoteOfPickup(home: Home): void {
  raise(home, 'routeEditGeneration');
  clearPreRideQuote(home);
  discardPreRideSession(home);
}

/** The same route again doesn't redraw the map. */
export function takePreviewRoute(home: Home, route: RouteResult): void {
  const held = home.get().previewRoute;
  if (!held || buildRouteKey('route', held) !== buildRouteKey('route', route)) home.set({ previewRoute: route });
}

function applySessionRoute(home: Home, session: unknown, points: RoutePoints): void {
  const route = normalizePreRideSessionRoute(session);
  if (route) takePreviewRoute(home, route);
  else if (!routeMatchesRequestedPoints(home.get().previewRoute, points)) home.set({ previewRoute: null });
}

export function holdQuote(home: Home, { session, pricing, identity }: PassengerMapFareQuote, points: RoutePoints) {
  const { sessionId } = identity;
  home.set({
    sessionId,
    preRideSession: { ...session, pricing },
    pricingSnapshot: pricing,
    pricingSnapshotKey: buildPricingSnapshotKey({ sessionId, ...points }),
    quoteRouteIdentity: identity,
    quoteRefreshRequired: false,
  });
  applySessionRoute(home, session, points);
}
