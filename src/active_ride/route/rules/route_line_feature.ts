/*
 * Turns a route's coordinates into the line drawn on the map. The line is first cut to what lies
 * ahead of a location, then thinned if it is long, and wrapped as a GeoJSON feature. The end
 * points for markers are read back from such a feature, so they fit what is drawn.
 */
import type { MapPoint } from '../../../platform/map.types';
import { buildPassengerRemainingRouteCoordinates } from '../../../route_guidance/geometry/line_ahead';
import { preparePassengerRouteGeometry, type RouteCoordinates } from '../../../route_guidance/geometry/prepared_route';
import { lineString, type RouteGeometry, type RouteResult } from '../../../route_guidance/route_result';
import type { GeoPoint } from '../../../toolkit/points';
import { ROUTE_ARRIVAL_M } from './dropoff_arrival';

const MOST_POINTS_DRAWN = 2000;

export type RouteLineFeature = { type: 'Feature'; properties: Record<string, never>; geometry: RouteGeometry };

/** The line from a location onward, or all of it when nothing of it lies ahead. A long one is thinned. */
export function routeLineFeatureFromCoordinates(
  coordinates: RouteCoordinates,
  location: GeoPoint | null = null,
  options: { hideWhenRemainingBelowMeters?: number } = {},
): RouteLineFeature | null {
  // Only null or undefined falls back to the whole line. An empty array passes through as a
  // feature without points.
  const line =
    buildPassengerRemainingRouteCoordinates({ coordinates, driverLocation: location, ...options }) ??
    preparePassengerRouteGeometry(coordinates)?.coordinates;
  if (!line) return null;
  // Rounding up keeps the result within 2000 points: 2000 give step 1 and stay whole, while 4001
  // give step 3, which leaves 1334.
  const step = Math.ceil(line.length / MOST_POINTS_DRAWN);
  const drawn = step > 1 ? line.filter((_, index) => index % step === 0) : line;
  return { type: 'Feature', properties: {}, geometry: lineString(drawn) };
}

export const routeLineFeatureFromRouteResult = (
  route: RouteResult | null,
  from: GeoPoint | null = null,
): RouteLineFeature | null =>
  routeLineFeatureFromCoordinates(route?.geometry.coordinates, from, { hideWhenRemainingBelowMeters: ROUTE_ARRIVAL_M });

export function routeLineEndpointsFromFeature(
  feature: RouteLineFeature | null,
): { start: MapPoint; end: MapPoint } | null {
  // A single point would be start and end at once, so two are required.
  const line = feature?.geometry.coordinates ?? [];
  const [start, end] = [line[0], line.at(-1)];
  return start && end && line.length >= 2 ? { start, end } : null;
}
