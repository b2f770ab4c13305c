/*
 * Builds a straight two-point route, with a duration guessed from a fixed speed, for when no real
 * one can be shown. Such a route is marked as a fallback, has no maneuvers, and also replaces a
 * walking route too short to be seen on the map.
 */
import { haversineMeters, positionDistanceMeters } from '../../toolkit/points';
import { type RouteResult, type RouteWaypoint, singleLegRoute } from '../route_result';
import type { RouteCosting } from './engine_slot';

const SPEED_KMH: Record<RouteCosting, number> = { auto: 25, pedestrian: 5 };
const DEGENERATE_M = 1;

/** Whole seconds for a length that nothing better is known about. */
export function estimateDurationSeconds(distanceMeters: number, costing: RouteCosting = 'auto'): number {
  // For example, 1000 m takes 1 / 25 × 3600 = 144 s by car and 720 s on foot.
  return Math.round((distanceMeters / 1000 / SPEED_KMH[costing]) * 3600);
}

export function buildFallbackRoute(from: RouteWaypoint, to: RouteWaypoint, costing: RouteCosting): RouteResult {
  const distanceMeters = haversineMeters(from, to);
  return singleLegRoute(
    { distanceMeters, durationSeconds: estimateDurationSeconds(distanceMeters, costing) },
    [
      [from.lon, from.lat],
      [to.lon, to.lat],
    ],
    [],
    { isFallback: true, source: 'fallback' as const },
  );
}

/** A walk that the street graph shrinks to a point is drawn straight, unless both ends are all but the same. */
export function reconcileWalkingRouteForDisplay({
  route,
  from,
  to,
  minimumVisibleDistanceMeters = 2,
}: {
  route: RouteResult;
  from: RouteWaypoint;
  to: RouteWaypoint;
  minimumVisibleDistanceMeters?: number;
}): RouteResult {
  const gap = haversineMeters(from, to);
  // The negated comparison also keeps the route when the gap is NaN. The threshold never sinks
  // below half a metre, even if the caller passes 0.
  if (!(gap >= Math.max(0.5, minimumVisibleDistanceMeters))) return route;
  const line = route.geometry.coordinates;
  const [first, last] = [line[0], line.at(-1)];
  const span = first && last ? positionDistanceMeters(first, last) : 0;
  // Both the stated length and the distance between the line's ends must reach a metre, so a loop
  // that ends where it began counts as invisible.
  const isVisible = route.distanceMeters >= DEGENERATE_M && span >= DEGENERATE_M;
  return isVisible ? route : buildFallbackRoute(from, to, 'pedestrian');
}
