/*
 * Gathers points from loosely shaped route data and compares areas, so that a route can be held
 * against a covered region. collectRoutePoints flattens nested values into points, boxAround folds
 * points into a box, and readCoverageBox takes a box from an untyped array. The overlap and
 * containment tests then work on boxes by index, so the order of the four sides must stay the same
 * throughout.
 */
import { isRecord, numberOrNull } from '../toolkit/lenient_values';
import type { GeoPoint } from '../toolkit/points';
import { isOnEarth } from '../toolkit/points';
import { readPositionInEitherOrder } from './route_line';

/** West, south, east, north. */
export type CoverageBox = readonly [west: number, south: number, east: number, north: number];

/**
 * Reaching this count ends the walk without an error: the caller gets the points met first.
 */
const MOST_POINTS = 12_000;
const DEEPEST = 12;
const PARTS_WITH_POINTS = ['geometry', 'coordinates', 'waypoints', 'features'];

/** Every point in values that look like routes: routes, GeoJSON, lists of pairs or of points. */
export function collectRoutePoints(...values: unknown[]): GeoPoint[] {
  const points: GeoPoint[] = [];
  const walk = (value: unknown, depth: number): void => {
    if (points.length >= MOST_POINTS || depth > DEEPEST) return;
    if (Array.isArray(value)) {
      if (numberOrNull(value[0]) === null || numberOrNull(value[1]) === null) {
        for (const entry of value) walk(entry, depth + 1);
        return;
      }
      const position = readPositionInEitherOrder(value);
      if (position) points.push({ lon: position[0], lat: position[1] });
    } else if (isRecord(value)) {
      const lat = numberOrNull(value.lat ?? value.latitude);
      const lon = numberOrNull(value.lon ?? value.lng ?? value.longitude);
      // A record with a usable position of its own counts as one point, and its parts are not
      // searched.
      if (lat !== null && lon !== null && isOnEarth(lat, lon)) points.push({ lat, lon });
      else for (const part of PARTS_WITH_POINTS) walk(value[part], depth + 1);
    }
  };
  for (const value of values) walk(value, 0);
  return points;
}

export function boxAround(points: readonly GeoPoint[]): CoverageBox {
  // Starts inside out, so that the first point sets all four sides. Without points the box stays
  // inverted, with west at 180 and east at -180.
  let [west, south, east, north] = [180, 90, -180, -90];
  for (const { lat, lon } of points) {
    west = Math.min(west, lon);
    south = Math.min(south, lat);
    east = Math.max(east, lon);
    north = Math.max(north, lat);
  }
  return [west, south, east, north];
}

export function readCoverageBox(value: unknown): CoverageBox | null {
  if (!Array.isArray(value) || value.length < 4) return null;
  const [west, south, east, north] = value.map(numberOrNull);
  return west == null || south == null || east == null || north == null ? null : [west, south, east, north];
}

/** Boxes that only touch overlap. */
export const boxesOverlap = (a: CoverageBox, b: CoverageBox): boolean =>
  a[0] <= b[2] && a[2] >= b[0] && a[1] <= b[3] && a[3] >= b[1];

/**
 * Treats the point as a box without extent, so a point on the edge is held.
 */
export const boxHolds = (box: CoverageBox, { lat, lon }: GeoPoint): boolean => boxesOverlap(box, [lon, lat, lon, lat]);
