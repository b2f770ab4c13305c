import type { FeatureCollection, LineString } from 'geojson';
import type { MapPoint } from '../../../platform/map.types';
import { isFallbackRouteResult, type RouteResult } from '../../../route_guidance/route_result';
import {
  computeBounds,
  normalizeStoredRouteResult,
  type RouteBounds,
  type StatedRouteSummary,
} from '../../../route_guidance/stored_route';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { fromMapPoint, type GeoPoint, haversineMeters, positionDistanceMeters } from '../../../toolkit/points';
import { formatPassengerDistanceMeters, type PassengerDistanceUnit } from '../../distance_units';
import { type RoutePoints, toUsableLatLon } from './points';

const END_REACH_M = 80;
const STOP_REACH_M = 120;
const STOP_BESIDE_M = 160;
const UNKNOWN: StatedRouteSummary = { distanceMeters: null, durationSeconds: null };

const isFinitePair = ([lon, lat]: MapPoint) => Number.isFinite(lon) && Number.isFinite(lat);

/** Equal for routes that would be drawn alike. */
export function buildRouteKey(prefix: string, route: RouteResult): string {
  const line = route.geometry.coordinates;
  const end = (name: string, at?: MapPoint) => (at ? `${at[0].toFixed(5)},${at[1].toFixed(5)}` : `${name}:none`);
  const totals = [route.distanceMeters, route.durationSeconds].map(Math.round);
  return [prefix, line.length, ...totals, end('start', line[0]), end('end', line.at(-1))].join(':');
}

/** The line exactly as it was priced, and the box that the camera frames. */
export function extractRouteFromRouteResult(
  route: RouteResult | null,
): { geoJson: FeatureCollection<LineString>; bounds: RouteBounds } | null {
  const bounds = route && computeBounds(route.geometry.coordinates.filter(isFinitePair));
  if (!bounds) return null;
  const geometry: LineString = { type: 'LineString', coordinates: route.geometry.coordinates };
  return {
    geoJson: { type: 'FeatureCollection', features: [{ type: 'Feature', properties: { source: 'route' }, geometry }] },
    bounds,
  };
}

export function routeSummaryFromRouteResult(route: RouteResult | null): StatedRouteSummary {
  const usable = (value?: number) => (value !== undefined && Number.isFinite(value) && value >= 0 ? value : null);
  return { distanceMeters: usable(route?.distanceMeters), durationSeconds: usable(route?.durationSeconds) };
}

/** The part of the route's distance and time that lies before its first pass by the point. */
export function routeSummaryUntilPoint(route: RouteResult | null, point: GeoPoint | null): StatedRouteSummary {
  if (!route || !point) return UNKNOWN;
  const eastScale = Math.cos((point.lat * Math.PI) / 180) * 111_320;
  const flat = ([lon, lat]: MapPoint) => ({ x: (lon - point.lon) * eastScale, y: (lat - point.lat) * 110_540 });
  const line = route.geometry.coordinates;
  let walked = 0;
  let along = 0;
  let nearest = Number.POSITIVE_INFINITY;
  line.forEach((to, index) => {
    const from = line[index - 1];
    if (!from || !isFinitePair(from) || !isFinitePair(to)) return;
    const length = positionDistanceMeters(from, to);
    const [a, b] = [flat(from), flat(to)];
    const [dx, dy] = [b.x - a.x, b.y - a.y];
    const part = Math.min(1, Math.max(0, -(a.x * dx + a.y * dy) / (dx * dx + dy * dy) || 0));
    const beside = Math.hypot(a.x + part * dx, a.y + part * dy);
    if (beside < nearest) [nearest, along] = [beside, walked + length * part];
    walked += length;
  });
  if (nearest > STOP_BESIDE_M || walked <= 0) return UNKNOWN;
  const { distanceMeters, durationSeconds } = routeSummaryFromRouteResult(route);
  const share = along / walked;
  return {
    distanceMeters: Math.round((distanceMeters ?? walked) * share),
    durationSeconds: durationSeconds === null ? null : Math.round(durationSeconds * share),
  };
}

export const routeContainsPoint = (route: RouteResult, point: GeoPoint): boolean =>
  route.geometry.coordinates.some((position) => haversineMeters(fromMapPoint(position), point) <= STOP_REACH_M);

export function routeMatchesRequestedPoints(route: RouteResult | null, points: RoutePoints): boolean {
  if (!route) return false;
  const reaches = (position: MapPoint | undefined, point: GeoPoint) => {
    const end = toUsableLatLon(position?.[1], position?.[0]);
    return end !== null && haversineMeters(end, point) <= END_REACH_M;
  };
  const line = route.geometry.coordinates;
  return (
    reaches(line[0], points.pickup) &&
    reaches(line.at(-1), points.destination) &&
    (!points.stop || routeContainsPoint(route, points.stop))
  );
}

/** The route that the server priced; a straight line is never shown as one. */
export function normalizePreRideSessionRoute(session: unknown): RouteResult | null {
  const { route, route_result, routeResult } = fieldsOf(session);
  for (const candidate of [route, route_result, routeResult, session]) {
    const read = normalizeStoredRouteResult(candidate);
    if (read && !isFallbackRouteResult(read)) return read;
  }
  return null;
}

export const formatDistanceMeters = (meters: number | null, unit: PassengerDistanceUnit): string =>
  formatPassengerDistanceMeters(meters, unit) ?? '—';

export const formatDurationSeconds = (seconds: number | null): string =>
  seconds === null || !Number.isFinite(seconds) ? '—' : `${Math.max(1, Math.round(seconds / 60))} min`;
