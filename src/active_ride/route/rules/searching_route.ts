/*
 * Finds one route along streets that comes by all waypoints in their order, taking the first of
 * four candidates that does. Legs computed one by one can be joined into a single route, with the
 * maneuvers' indices moved to fit the joined line. Straight lines are turned away both in joining
 * and in choosing. The bounds are widened separately, so they can take in waypoints even when
 * there is no route.
 */
import type { MapPoint } from '../../../platform/map.types';
import { isMeasure } from '../../../route_guidance/geometry/line_ahead';
import { computePassengerRouteProgressMeters } from '../../../route_guidance/geometry/prepared_route';
import {
  isFallbackRouteResult,
  lineString,
  type RouteManeuver,
  type RouteResult,
  routeResultHasUsableGeometry,
} from '../../../route_guidance/route_result';
import { computeBounds, type RouteBounds } from '../../../route_guidance/stored_route';
import { fromMapPoint, type GeoPoint, isOnEarth, isSamePoint, toMapPoint } from '../../../toolkit/points';

const WAYPOINT_SNAP_M = 250;
const LEGS_MEET_DEGREES = 1e-7;

/**
 * A waypoint with an impossible position is left out instead of failing the whole check.
 */
const usable = (waypoints: readonly GeoPoint[]) => waypoints.filter(({ lat, lon }) => isOnEarth(lat, lon));

/** Along streets, never a straight line. */
export const isCanonicalPassengerSearchingRoute = (route: RouteResult | null | undefined): route is RouteResult =>
  routeResultHasUsableGeometry(route) && !isFallbackRouteResult(route);

/** Whether the route comes by every waypoint, in their order. */
export function passengerSearchingRouteCoversWaypoints({
  route,
  requiredWaypoints,
  maxWaypointSnapMeters,
}: {
  route: RouteResult | null | undefined;
  requiredWaypoints: readonly GeoPoint[];
  maxWaypointSnapMeters?: number;
}): boolean {
  if (!isCanonicalPassengerSearchingRoute(route)) return false;
  const waypoints = usable(requiredWaypoints);
  // With fewer than two usable waypoints there is no order to keep, so any route along streets
  // will do, however far it is from a single one.
  if (waypoints.length < 2) return true;
  const limit = isMeasure(maxWaypointSnapMeters) ? maxWaypointSnapMeters : WAYPOINT_SNAP_M;
  let reached = 0;
  for (const driverLocation of waypoints) {
    const found = computePassengerRouteProgressMeters({ coordinates: route.geometry.coordinates, driverLocation });
    // Progress may stay equal but must not fall. On a line of 2000 m, waypoints at its start and
    // end give 0 and 2000; in reverse the second gives 0 after 2000 and the route is refused.
    if (!found || found.snapDistanceMeters > limit || found.progressMeters < reached) return false;
    reached = found.progressMeters;
  }
  return true;
}

export function combinePassengerSearchingRouteLegs(legs: readonly (RouteResult | null)[]): RouteResult | null {
  // One missing or straight leg spoils the whole route. The empty list is tested by itself because
  // every() is true for it.
  if (legs.length === 0 || !legs.every(isCanonicalPassengerSearchingRoute)) return null;
  let line: MapPoint[] = [];
  const maneuvers: RouteManeuver[] = [];
  for (const leg of legs) {
    const [last, first] = [line.at(-1), leg.geometry.coordinates[0]];
    // Where a leg begins at the point that ends the line so far, that point is kept only once.
    const doubled = last && first && isSamePoint(fromMapPoint(last), fromMapPoint(first), LEGS_MEET_DEGREES) ? 1 : 0;
    // A second leg after one of 3 points that meets it there gets offset 2, so its index 1 becomes
    // 3. The first leg finds an empty line and gets 0. This must be worked out before the line
    // grows below.
    const offset = line.length - doubled;
    const shifted = (index: number | undefined) => (typeof index === 'number' ? index + offset : index);
    line = line.concat(leg.geometry.coordinates.slice(doubled));
    for (const maneuver of leg.maneuvers) {
      const { beginShapeIndex: begin, endShapeIndex: end } = maneuver;
      maneuvers.push({ ...maneuver, beginShapeIndex: shifted(begin), endShapeIndex: shifted(end) });
    }
  }
  // Distances and durations add up. A single leg that isn't 'offline' makes the whole route
  // 'online'.
  return {
    distanceMeters: legs.reduce((sum, leg) => sum + leg.distanceMeters, 0),
    durationSeconds: legs.reduce((sum, leg) => sum + leg.durationSeconds, 0),
    geometry: lineString(line),
    legs: legs.flatMap((leg) => leg.legs),
    maneuvers,
    isFallback: false,
    source: legs.every((leg) => leg.source === 'offline') ? 'offline' : 'online',
  };
}

export function selectPassengerSearchingRoute({
  requiredWaypoints,
  ...routes
}: Record<'backendRoute' | 'searchingRoute' | 'continuityRoute' | 'overviewRoute', RouteResult | null> & {
  requiredWaypoints: readonly GeoPoint[];
}): RouteResult | null {
  // The order is the priority: an earlier route wins even if a later one passes nearer to the
  // waypoints.
  const candidates = [routes.backendRoute, routes.searchingRoute, routes.continuityRoute, routes.overviewRoute];
  return candidates.find((route) => passengerSearchingRouteCoversWaypoints({ route, requiredWaypoints })) ?? null;
}

export function includePassengerSearchingWaypointsInBounds(
  bounds: RouteBounds | null,
  waypoints: readonly GeoPoint[],
): RouteBounds | null {
  // The corners of the old bounds go in as points, so the result still covers them. With neither
  // bounds nor a usable waypoint the result is null.
  const points = [...(bounds ? [bounds.southwest, bounds.northeast] : []), ...usable(waypoints).map(toMapPoint)];
  const [first] = points;
  // Giving the first point twice changes no bounds, and the list has at least one element by its
  // type.
  return first ? computeBounds([first, ...points]) : null;
}
