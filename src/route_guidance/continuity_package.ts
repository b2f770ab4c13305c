/*
 * Validates a server-made route package that arrives as unknown data and turns it into the route
 * shape used for display. The schema alone decides what counts as a package, and the conversion
 * and the downgrade check both go through the same guard, so a saved package is validated again at
 * each use. The line comes from the stated geometry if that gives two readable positions, and
 * otherwise from the encoded polyline.
 */
import { z } from 'zod';
import type { MapPoint } from '../platform/map.types';
import { isRecord, listOf, numberOrNull, textOf } from '../toolkit/lenient_values';
import { isOnEarth } from '../toolkit/points';
import { decodePolyline6, readPositions } from './route_line';
import { isFallbackRouteResult, type RouteManeuver, type RouteResult, singleLegRoute } from './route_result';

/**
 * Blank text is refused, but accepted text keeps its surrounding spaces, since the check doesn't
 * change the value.
 */
const filledText = z.string().refine((text) => text.trim() !== '');
const version = z.int().nonnegative();
/**
 * An unreadable coordinate becomes NaN and not 0, because 0 would pass as a real place.
 */
const waypoint = z
  .looseObject({ lat: z.unknown(), lon: z.unknown() })
  .refine(({ lat, lon }) => isOnEarth(numberOrNull(lat) ?? Number.NaN, numberOrNull(lon) ?? Number.NaN));

/** The server's own route for the current stretch of a ride, as the ride record carries it and the phone keeps it. */
const activeRouteContinuityPackage = z
  .looseObject({
    schema_version: z.literal('active_route_continuity.v1'),
    source: z.literal('server_canonical'),
    package_id: filledText,
    package_checksum: filledText,
    ride_id: filledText,
    ride_version: version,
    route_event_version: version,
    route_role: z.enum(['pickup', 'stop', 'dropoff', 'full_ride']),
    generated_at: filledText,
    waypoints: z.array(waypoint).min(2),
    distance_km: z.number().nonnegative(),
    duration_min: z.number().nonnegative(),
    geometry: z.unknown().optional(),
    polyline: z.unknown().optional(),
    maneuvers: z.unknown().optional(),
  })
  .refine(({ geometry, polyline }) => statedPositions(geometry).length >= 2 || textOf(polyline).trim() !== '');

export type ActiveRouteContinuityPackage = z.infer<typeof activeRouteContinuityPackage>;

export function isActiveRouteContinuityPackage(value: unknown): value is ActiveRouteContinuityPackage {
  return activeRouteContinuityPackage.safeParse(value).success;
}

export function activeRouteContinuityPackageToRouteResult(value: unknown): RouteResult | null {
  if (!isActiveRouteContinuityPackage(value)) return null;
  // A valid package can still lack a line: the schema counts the stated positions without reading
  // them, and asks of the polyline only that it isn't blank.
  const line = readLine(value);
  if (!line) return null;
  // For example, 1.2 km and 3 min become 1200 m and 180 s.
  const summary = { distanceMeters: value.distance_km * 1000, durationSeconds: value.duration_min * 60 };
  const maneuvers = listOf(value.maneuvers).filter(isRecord) as unknown as RouteManeuver[];
  return singleLegRoute(summary, line, maneuvers, { isFallback: false, source: 'online' as const });
}

/** Whoever holds a saved package keeps its route rather than draw a straight line. */
export function shouldRejectActiveRouteDowngrade({
  savedPackage,
  candidateRoute,
}: {
  savedPackage: unknown;
  candidateRoute: Pick<RouteResult, 'isFallback' | 'source'> | null | undefined;
}): boolean {
  return isFallbackRouteResult(candidateRoute) && isActiveRouteContinuityPackage(savedPackage);
}

/**
 * The schema above calls this only while validating, when the module has already loaded, so its
 * later definition does no harm.
 */
const statedPositions = (geometry: unknown) => (isRecord(geometry) ? listOf(geometry.coordinates) : []);

function readLine({ geometry, polyline }: ActiveRouteContinuityPackage): MapPoint[] | null {
  const stated = readPositions(statedPositions(geometry));
  if (stated.length >= 2) return stated;
  const decoded = readPositions(decodePolyline6(textOf(polyline).trim()));
  return decoded.length >= 2 ? decoded : null;
}
