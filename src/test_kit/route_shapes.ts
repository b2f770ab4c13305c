import type { MapPoint } from '../platform/map.types';
import { normalizeTypedManeuverGuidance } from '../route_guidance/presentation/maneuver_guidance';
import { lineLengthMeters } from '../route_guidance/route_line';
import { type RouteManeuver, type RouteResult, singleLegRoute } from '../route_guidance/route_result';
import { type GeoPoint, toMapPoint } from '../toolkit/points';

const ORIGIN = { lat: 38.56, lon: 68.78 };
const METRES_PER_DEGREE = (6_371_000 * Math.PI) / 180;

/** The point so many metres east and north of a street corner. */
export const at = (east: number, north = 0): GeoPoint => ({
  lat: ORIGIN.lat + north / METRES_PER_DEGREE,
  lon: ORIGIN.lon + east / METRES_PER_DEGREE / Math.cos((ORIGIN.lat * Math.PI) / 180),
});

export const lineOf = (...points: (readonly [east: number, north: number])[]): MapPoint[] =>
  points.map(([east, north]) => toMapPoint(at(east, north)));

export const maneuverAt = (index: number, maneuverType: number, rest: Partial<RouteManeuver> = {}): RouteManeuver => ({
  ...normalizeTypedManeuverGuidance({ beginShapeIndex: index, maneuverType }, index + 1),
  instruction: `Maneuver ${index}`,
  location: ORIGIN,
  distanceMeters: 100,
  durationSeconds: 10,
  ...rest,
});

/** A route of the server's, driven at 10 m/s. */
export function routeAlong(line: MapPoint[], rest: Partial<RouteResult> = {}): RouteResult {
  const distanceMeters = lineLengthMeters(line);
  const summary = { distanceMeters, durationSeconds: distanceMeters / 10 };
  return singleLegRoute(summary, line, [], { isFallback: false, source: 'online' as const, ...rest });
}
