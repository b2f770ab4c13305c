/*
 * Turns route records with differing field names and units into one RouteResult, and a RouteResult
 * into the line and bounds that a map draws. GeoJSON and polylines both become a feature
 * collection first, so they share one check for a usable line. buildRouteResultFromCoordinates is
 * the common last step for stored records and for straight lines, and fills in sizes that were not
 * stated. The summary readers, in contrast, measure nothing and report null for what is missing.
 */
import type { FeatureCollection, LineString } from 'geojson';
import type { MapPoint } from '../platform/map.types';
import { type Fields, fieldsOf, firstPresent, isRecord, listOf, numberOrNull, textOf } from '../toolkit/lenient_values';
import { estimateDurationSeconds } from './engines/straight_route';
import { decodePolyline6, lineLengthMeters, readPositionInEitherOrder } from './route_line';
import { type RouteResult, type RouteSource, type RouteWaypoint, singleLegRoute } from './route_result';

/** One line of at least two positions. */
export type RouteLineFeatureCollection = FeatureCollection<LineString, { source: 'backend' }>;
export type RouteBounds = { southwest: MapPoint; northeast: MapPoint };
export type RouteDrawing = { geoJson: RouteLineFeatureCollection; bounds: RouteBounds };
export type StatedRouteSummary = { distanceMeters: number | null; durationSeconds: number | null };

/**
 * In these lists the order is the precedence: the first name with a usable value wins over those
 * after it.
 */
const GEOMETRY = ['geometry', 'route_geojson', 'routeGeoJson'];
const POLYLINE = ['polyline', 'route_polyline', 'routePolyline'];
const METRES = ['distance_meters', 'distanceMeters'];
const KILOMETRES = ['distance_km', 'distanceKm'];
const SECONDS = ['duration_seconds', 'durationSeconds', 'duration_sec', 'durationSec'];
const MINUTES = ['duration_min', 'durationMin', 'duration_minutes', 'durationMinutes'];

/** Reads a route out of a record that the server or the app kept, whichever of the known names it uses. */
export function normalizeStoredRouteResult(value: unknown): RouteResult | null {
  if (!isRecord(value)) return null;
  const geometry = firstPresent(value, ...GEOMETRY);
  const polyline = POLYLINE.map((name) => textOf(value[name]).trim()).find((text) => text !== '');
  // The polyline is decoded only when the geometry gives no line, for example because it is a
  // single point.
  const line = lineOf(geoJsonGeometryToRoute(geometry) ?? decodeValhallaPolyline6ToGeoJson(polyline));
  if (!line) return null;
  const source = readSource(value.source);
  // A stated flag beats the source, and a stated false counts: source "fallback" with is_fallback
  // false gives isFallback false and leaves the source as it is.
  const flag = [value.isFallback, value.is_fallback].find((candidate) => typeof candidate === 'boolean');
  // Metres under any of their names come before kilometres, and seconds before minutes. A
  // distance_km of 2.5 becomes 2500 m, and 3 minutes become 180 s.
  return buildRouteResultFromCoordinates(line, {
    distanceMeters: firstNumber(value, METRES) ?? scaled(firstNumber(value, KILOMETRES), 1000),
    durationSeconds: firstNumber(value, SECONDS) ?? scaled(firstNumber(value, MINUTES), 60),
    source,
    isFallback: flag ?? source === 'fallback',
  });
}

export function decodeValhallaPolyline6ToGeoJson(text: string | null | undefined): RouteLineFeatureCollection | null {
  // Blank text decodes to no positions and so ends as null.
  return toFeatureCollection(decodePolyline6(textOf(text).trim()));
}

/** The line of a GeoJSON geometry, a feature or the first feature of a collection. */
export function geoJsonGeometryToRoute(value: unknown): RouteLineFeatureCollection | null {
  const { type, features, geometry, coordinates } = fieldsOf(value);
  if (type === 'FeatureCollection') return geoJsonGeometryToRoute(fieldsOf(listOf(features)[0]).geometry);
  if (type === 'Feature') return geoJsonGeometryToRoute(geometry);
  if (type !== 'LineString') return null;
  // An unreadable position is left out and its neighbours are joined; the line is refused only if
  // fewer than two remain.
  return toFeatureCollection(
    listOf(coordinates)
      .map(readPositionInEitherOrder)
      .filter((position) => position !== null),
  );
}

/** What the map view needs to draw a route and to fit the camera to it. */
export function extractRouteFromRouteResult(route: RouteResult | null | undefined): RouteDrawing | null {
  // Wrapping the coordinates as a LineString sends them through the same reading as stored
  // geometry, so a route with fewer than two readable positions has no drawing.
  const geoJson = geoJsonGeometryToRoute({ type: 'LineString', coordinates: route?.geometry?.coordinates });
  const bounds = computeBounds(lineOf(geoJson));
  return geoJson && bounds && { geoJson, bounds };
}

export function extractRouteFromRide(ride: unknown): RouteDrawing | null {
  // A ride may hold its route under `route` or carry the route fields itself; a null `route` also
  // leads to the ride.
  return extractRouteFromRouteResult(normalizeStoredRouteResult(fieldsOf(ride).route ?? ride));
}

export function routeSummaryFromRouteResult(route: RouteResult | null | undefined): StatedRouteSummary {
  return readSummary(route);
}

export function routeNextInstruction(route: RouteResult | null | undefined): string | null {
  return textOf(route?.maneuvers?.[0]?.instruction).trim() || null;
}

/** How far and how long it is to the next turn. @public */
export function routeNextManeuverSummary(route: RouteResult | null | undefined): StatedRouteSummary {
  return readSummary(route?.maneuvers?.[0]);
}

export function buildFallbackRouteResult({
  pickup,
  stop,
  destination,
}: {
  pickup: RouteWaypoint;
  stop?: RouteWaypoint | null;
  destination: RouteWaypoint;
}): RouteResult {
  const points = stop ? [pickup, stop, destination] : [pickup, destination];
  // Number also takes coordinates that arrive as text at run time. No sizes are passed on below,
  // so the length is measured along these two or three points.
  const line = points.map(({ lat, lon }): MapPoint => [Number(lon), Number(lat)]);
  return buildRouteResultFromCoordinates(line, { source: 'fallback', isFallback: true });
}

/**
 * Both corners are longitude first. Positions without two numbers are skipped.
 */
export function computeBounds(positions: readonly MapPoint[] | null | undefined): RouteBounds | null {
  if (!positions || positions.length < 2) return null;
  // Infinities let the first readable position set both corners. If there is none they remain, and
  // the check at the end returns null instead of an endless box.
  const southwest: MapPoint = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  const northeast: MapPoint = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const position of positions) {
    const lon = numberOrNull(position?.[0]);
    const lat = numberOrNull(position?.[1]);
    if (lon === null || lat === null) continue;
    southwest[0] = Math.min(southwest[0], lon);
    southwest[1] = Math.min(southwest[1], lat);
    northeast[0] = Math.max(northeast[0], lon);
    northeast[1] = Math.max(northeast[1], lat);
  }
  return Number.isFinite(southwest[0]) ? { southwest, northeast } : null;
}

function buildRouteResultFromCoordinates(
  line: MapPoint[],
  stated: Pick<RouteResult, 'source' | 'isFallback'> & Partial<StatedRouteSummary>,
): RouteResult {
  // A stated 0 is kept; a missing or negative size gives way to the length of the line.
  const distanceMeters = usableSize(stated.distanceMeters) ?? lineLengthMeters(line);
  // `|| 0` puts 0 where the estimate is not a usable number, so the duration is always a number.
  const durationSeconds = usableSize(stated.durationSeconds) ?? (estimateDurationSeconds(distanceMeters) || 0);
  const { isFallback, source } = stated;
  return singleLegRoute({ distanceMeters, durationSeconds }, line, [], { isFallback, source });
}

function toFeatureCollection(positions: MapPoint[]): RouteLineFeatureCollection | null {
  // Every line read from a record passes here, which is why the callers need no length check of
  // their own.
  if (positions.length < 2) return null;
  const geometry: LineString = { type: 'LineString', coordinates: positions };
  return {
    type: 'FeatureCollection',
    features: [{ type: 'Feature', properties: { source: 'backend' }, geometry }],
  };
}

/**
 * The cast holds because toFeatureCollection, which builds these collections, takes its positions
 * as MapPoint; the GeoJSON type only knows lists of numbers.
 */
const lineOf = (route: RouteLineFeatureCollection | null) =>
  route?.features[0]?.geometry.coordinates as MapPoint[] | undefined;

/** Null and blank text are passed over for the next name: else they would read as a route of 0 m. */
function firstNumber(fields: Fields, names: readonly string[]): number | null {
  // Compared with null and not by truthiness, so a stated 0 is found and ends the search.
  return names.map((name) => numberOrNull(fields[name])).find((number) => number !== null) ?? null;
}

const scaled = (value: number | null, factor: number) => (value === null ? null : value * factor);

function usableSize(value: unknown): number | null {
  const number = numberOrNull(value);
  return number !== null && number >= 0 ? number : null;
}

function readSummary(stretch: Partial<StatedRouteSummary> | null | undefined): StatedRouteSummary {
  return {
    distanceMeters: usableSize(stretch?.distanceMeters),
    durationSeconds: usableSize(stretch?.durationSeconds),
  };
}

/**
 * Other words count as online, as does a missing source: "server" becomes "online".
 */
function readSource(value: unknown): RouteSource {
  return value === 'offline' || value === 'fallback' ? value : 'online';
}
