import type { RouteResult } from '../../route_guidance/route_result';
import { extractRouteFromRouteResult, type RouteBounds } from '../../route_guidance/stored_route';
import { type GeoPoint, isSamePoint } from '../../toolkit/points';
import {
  activeRouteContinuity,
  activeStopPoint,
  dropoffPoint,
  pickupPoint,
  runtimeRouteTarget,
  stopRendezvousActive,
  storedRideRoute,
} from '../places';
import { derived, type RideState } from '../ride_state';
import { navigationPhaseActive } from '../selectors';
import { activeMapRouteRevisionFromRide } from '../truth/handoff_keys';
import { buildPassengerActiveRouteSourceIdentity } from './rules/route_identity';
import { routeLineEndpointsFromFeature, routeLineFeatureFromRouteResult } from './rules/route_line_feature';
import { includePassengerSearchingWaypointsInBounds, selectPassengerSearchingRoute } from './rules/searching_route';

const SAME_TARGET_DEGREES = 0.00001;

export const isBeforeApproach = ({ phase }: RideState): boolean => phase === 'searching' || phase === 'driver_assigned';

export const selectRequiredWaypoints = derived(
  (s) => [pickupPoint(s), activeStopPoint(s), dropoffPoint(s)],
  (pickup, stop, dropoff): GeoPoint[] => (pickup && dropoff ? [pickup, ...(stop ? [stop] : []), dropoff] : []),
);

const searchingSelection = derived(
  (s) => [storedRideRoute(s), s.searchingRoute, s.continuityRoute, s.overviewRoute, selectRequiredWaypoints(s)],
  (backendRoute, searchingRoute, continuityRoute, overviewRoute, requiredWaypoints) =>
    selectPassengerSearchingRoute({ backendRoute, searchingRoute, continuityRoute, overviewRoute, requiredWaypoints }),
);

/** The routes of the whole ride that are at hand, the most trusted first. */
const wholeRideRoutes = (s: RideState) =>
  [s.continuityRoute, storedRideRoute(s), s.overviewRoute, s.searchingRoute].filter((route) => route !== null);

/** Any of them with a bend is better than a straight line. */
function continuityFallback(s: RideState): RouteResult | null {
  const routes = wholeRideRoutes(s);
  return routes.find((route) => route.geometry.coordinates.length > 2) ?? routes[0] ?? null;
}

/** The one route that the screen shows. */
export function selectShownRoute(s: RideState): RouteResult | null {
  if (isBeforeApproach(s)) return searchingSelection(s);
  if (s.phase === 'in_progress') return s.onwardRuntimeRoute ?? continuityFallback(s);
  return (s.phase === 'completed' ? storedRideRoute(s) : s.pickupRuntimeRoute) ?? wholeRideRoutes(s)[0] ?? null;
}

/**
 * The shown route when it ends where the car goes now. The trip's own is drawn until the one to the pickup has come, and
 * that to a stop until the next has: neither places the car nor measures its way.
 */
export function selectRouteToTarget(s: RideState): RouteResult | null {
  const route = selectShownRoute(s);
  if (s.phase === 'driver_arriving') return route === s.pickupRuntimeRoute ? route : null;
  if (s.phase !== 'in_progress' || !route || route !== s.onwardRuntimeRoute) return route;
  const target = runtimeRouteTarget(s);
  const { targetKind, target: point } = s.runtimeRouteMeta ?? {};
  const kind = route.activeNavigationTargetKind ?? targetKind ?? target?.kind;
  const isElsewhere = point && target && !isSamePoint(point, target.point, SAME_TARGET_DEGREES);
  return kind === target?.kind && !isElsewhere ? route : null;
}

export function selectActiveRouteSource(s: RideState): string {
  const route = selectShownRoute(s);
  if (!route) return 'none';
  if (route === s.pickupRuntimeRoute || route === s.onwardRuntimeRoute) return 'live_online';
  return route === continuityFallback(s) ? 'continuity_fallback' : route.source || 'route_result';
}

/** The route that the camera may frame: never the whole ride's while the driver is still on the way. */
function phaseRoute(s: RideState): RouteResult | null {
  if (s.phase === 'driver_arriving') return s.pickupRuntimeRoute;
  if (s.phase === 'waiting') return s.pickupRuntimeRoute ?? continuityFallback(s);
  return s.phase === 'completed' ? (storedRideRoute(s) ?? s.overviewRoute) : selectShownRoute(s);
}

export const selectPhaseRouteDrawing = derived((s) => [phaseRoute(s)], extractRouteFromRouteResult);

/** During the search they take in the waypoints, which are all there is to frame without a route. */
export const selectPhaseFitBounds = derived(
  (s) => [selectPhaseRouteDrawing(s)?.bounds ?? null, isBeforeApproach(s) ? selectRequiredWaypoints(s) : null],
  (bounds, waypoints): RouteBounds | null =>
    waypoints ? includePassengerSearchingWaypointsInBounds(bounds, waypoints) : bounds,
);

/** No line is drawn while the car waits at the pickup or at the stop. */
export const selectShownRouteLineFeature = derived(
  (s) => [s.phase === 'waiting' || stopRendezvousActive(s) ? null : selectShownRoute(s)],
  (route) => routeLineFeatureFromRouteResult(route),
);

export const selectRouteLineEnds = derived((s) => [selectShownRouteLineFeature(s)], routeLineEndpointsFromFeature);

export const selectRouteControlsShown = (s: RideState): boolean =>
  navigationPhaseActive(s) && selectShownRouteLineFeature(s) !== null;

export const selectRideRouteRevision = (s: RideState): string | null => activeMapRouteRevisionFromRide(s.rideRecord);

/** The revision that the shown route belongs to; the server's package may lag behind the ride. */
export function selectRouteSourceRevision(s: RideState): string | null {
  if (!s.continuityRoute || selectShownRoute(s) !== s.continuityRoute) return selectRideRouteRevision(s);
  const continuity = activeRouteContinuity(s);
  return continuity && `ride-route:${continuity.route_event_version}`;
}

const identityOf = (s: RideState, line: Pick<RouteResult, 'geometry'> | null) =>
  buildPassengerActiveRouteSourceIdentity({
    source: selectActiveRouteSource(s),
    routeRevision: selectRouteSourceRevision(s),
    coordinates: line?.geometry.coordinates,
  });

export const selectLineIdentity = (s: RideState): string | null => identityOf(s, selectShownRouteLineFeature(s));

export const selectRouteIdentity = (s: RideState): string | null => identityOf(s, selectShownRoute(s));
