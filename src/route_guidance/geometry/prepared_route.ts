/*
 * Measures a route line once, then answers where a location lies on it and which point lies a
 * given distance along it. Both answers rest on the same prepared geometry, which holds the
 * readable positions and their running distances. Two module-wide WeakMaps share the work between
 * callers: one leads from an array to its geometry, the other from a geometry to its search boxes
 * and recent answers. Arrays are recognised by identity, so a line changed in place would keep its
 * old measurements.
 */
import type { MapPoint } from '../../platform/map.types';
import { equirectangularXY, fromMapPoint, type GeoPoint, haversineMeters, isOnEarth } from '../../toolkit/points';
import { cumulativeDistancesMeters, firstBeyond, positionBetween, readPositions } from '../route_line';
import { buildSegmentBoxes, type SegmentBoxes, visitNearSegments } from './segment_boxes';

/**
 * Counted for each geometry separately.
 */
const PROJECTIONS_KEPT = 16;

/** A route's own line or the `coordinates` of its prepared geometry. It must not change once it was handed over. */
export type RouteCoordinates = readonly MapPoint[] | null | undefined;

/** A line of at least two positions, measured. Segment i runs from position i to the next. */
export type PreparedPassengerRouteGeometry = {
  /**
   * Segment indices count in this array, which is shorter than the one handed over when positions
   * were dropped.
   */
  coordinates: MapPoint[];
  /**
   * One entry for each position, so one more than there are segments: 0, 100, 500, 1000 goes with
   * segments of 100, 400 and 500.
   */
  cumulativeDistancesMeters: readonly number[];
  segmentDistancesMeters: readonly number[];
  totalRouteMeters: number;
};

/** The point of a line that is nearest to a location. */
export type PassengerRouteProgress = {
  progressMeters: number;
  snappedCoordinate: MapPoint;
  segmentIndex: number;
  /**
   * Measured straight from the location to the snapped point, not along the line.
   */
  snapDistanceMeters: number;
};

export type LocationOnRoute = { coordinates: RouteCoordinates; driverLocation: GeoPoint | null | undefined };

/**
 * Weak keys let an entry go once its line is no longer used, even though the geometry itself holds
 * one of the keys.
 */
const prepared = new WeakMap<readonly MapPoint[], PreparedPassengerRouteGeometry>();
const searches = new WeakMap<
  PreparedPassengerRouteGeometry,
  { boxes: SegmentBoxes; recent: Map<string, PassengerRouteProgress> }
>();

/** Positions that can't be read are dropped one by one. Preparing a line again costs nothing. */
export function preparePassengerRouteGeometry(line: RouteCoordinates): PreparedPassengerRouteGeometry | null {
  if (!Array.isArray(line)) return null;
  const known = prepared.get(line);
  if (known) return known;
  const coordinates = readPositions(line);
  // Nothing is stored for a line that is too short, so it is read again on each call.
  if (coordinates.length < 2) return null;
  const distances = cumulativeDistancesMeters(coordinates);
  const geometry = {
    coordinates,
    cumulativeDistancesMeters: distances,
    segmentDistancesMeters: distances.slice(1).map((distance, index) => distance - (distances[index] ?? 0)),
    totalRouteMeters: distances.at(-1) ?? 0,
  };
  // Stored under both arrays, so handing back the prepared coordinates finds this geometry and its
  // searches instead of starting anew.
  prepared.set(line, geometry).set(coordinates, geometry);
  return geometry;
}

export function computePassengerRouteProgressMeters({
  coordinates,
  driverLocation,
}: LocationOnRoute): PassengerRouteProgress | null {
  return computePreparedPassengerRouteProgressMeters(preparePassengerRouteGeometry(coordinates), driverLocation);
}

/** The nearest point of the whole line; of two passes that are equally near, the first. */
export function computePreparedPassengerRouteProgressMeters(
  geometry: PreparedPassengerRouteGeometry | null,
  location: GeoPoint | null | undefined,
): PassengerRouteProgress | null {
  if (!geometry || !location || !isOnEarth(location.lat, location.lon)) return null;
  // The boxes are built for the first location asked about and kept for later ones.
  const search = searches.get(geometry) ?? { boxes: buildSegmentBoxes(geometry.coordinates), recent: new Map() };
  searches.set(geometry, search);
  const key = `${location.lat}:${location.lon}`;
  const known = search.recent.get(key);
  if (known) return known;

  // Segment 0 gives the comparison a starting value; meeting it again in the visit changes
  // nothing.
  let best = nearestPointOnSegment(geometry, 0, location);
  visitNearSegments(search.boxes, location, (segment) => {
    const found = nearestPointOnSegment(geometry, segment, location);
    const gain = best.snapDistanceMeters - found.snapDistanceMeters;
    // Boxes are visited by nearness, not in line order, so a tie must be settled by index to keep
    // the first pass.
    if (gain > 0 || (gain === 0 && segment < best.segmentIndex)) best = found;
    return best.snapDistanceMeters;
  });
  // A Map lists its keys in the order they were added, so the first is the oldest. A repeated
  // lookup does not renew its place.
  const [oldest] = search.recent.keys();
  if (search.recent.size >= PROJECTIONS_KEPT) search.recent.delete(oldest);
  search.recent.set(key, best);
  return best;
}

function nearestPointOnSegment(
  geometry: PreparedPassengerRouteGeometry,
  segmentIndex: number,
  location: GeoPoint,
): PassengerRouteProgress {
  const from = geometry.coordinates[segmentIndex] as MapPoint;
  const to = geometry.coordinates[segmentIndex + 1] as MapPoint;
  const origin = fromMapPoint(from);
  const [px, py] = equirectangularXY(location, origin);
  const [bx, by] = equirectangularXY(fromMapPoint(to), origin);
  const squared = bx * bx + by * by;
  // The location's share of the way along the segment, held to its ends; a segment of no length
  // gives 0. On a segment from 100 m to 500 m, a car 100 m in and 5 m aside gives 40000 / 160000 =
  // 0.25, so its progress is 100 + 400 * 0.25 = 200 m.
  const share = squared > 0 ? Math.min(1, Math.max(0, (px * bx + py * by) / squared)) : 0;
  const snappedCoordinate = positionBetween(from, to, share);
  const walked = geometry.cumulativeDistancesMeters[segmentIndex] ?? 0;
  return {
    progressMeters: walked + (geometry.segmentDistancesMeters[segmentIndex] ?? 0) * share,
    snappedCoordinate,
    segmentIndex,
    snapDistanceMeters: haversineMeters(location, fromMapPoint(snappedCoordinate)),
  };
}

/** The point so many metres along the line; its ends for what lies before or beyond. */
export function interpolatePreparedPassengerRouteCoordinateAtProgress({
  coordinates,
  targetProgressMeters: target,
}: {
  coordinates: RouteCoordinates;
  targetProgressMeters: number;
}): MapPoint | null {
  const geometry = preparePassengerRouteGeometry(coordinates);
  if (!geometry || !Number.isFinite(target)) return null;
  const { coordinates: line, cumulativeDistancesMeters: distances, segmentDistancesMeters } = geometry;
  if (target <= 0) return line[0] ?? null;
  // The position that ends the stretch holding the target. With distances 0, 100, 500, 1000 and a
  // target of 700 this is 3, and the share is 200 / 500 = 0.4.
  const next = firstBeyond(distances, target);
  const [from, to] = [line[next - 1], line[next]];
  // Past the whole length there is no next position, so the line's last one stands.
  if (!from || !to) return line.at(-1) ?? null;
  return positionBetween(from, to, (target - (distances[next - 1] ?? 0)) / (segmentDistancesMeters[next - 1] ?? 1));
}
