/*
 * Packs a running ride's route, waypoints and turn instructions into one object that a phone can
 * navigate by without the server. Any other ride gives null. The package id joins the ride's id to
 * its route event count, so it changes when that count does.
 */
import { encodePolyline6, tripOver } from '../../src/platform/offline_routing/trip';
import { sha256 } from '../sha256';
import { isRunning, type Ride } from './ride';

/** The whole ride's route, for a phone to fall back on. Its waypoints tell the app the pickup and the drop-off. */
export function continuityPackage(ride: Ride) {
  if (!isRunning(ride)) return null;
  const { route } = ride;
  const polyline = encodePolyline6(route.line);
  // Cancelled stops remain in the ride's list and must be filtered out, or they would become
  // waypoints.
  const places = [ride.pickup, ...ride.stops.filter(({ status }) => status !== 'cancelled'), ride.destination];
  const maneuvers = tripOver([route], { costing: 'auto', language: 'en-US' }).legs.flatMap((leg) => leg.maneuvers);
  return {
    schema_version: 'active_route_continuity.v1',
    source: 'server_canonical',
    package_id: `${ride.id}:${ride.routeEvents}`,
    package_checksum: sha256(polyline),
    ride_id: ride.id,
    ride_version: ride.version,
    route_event_version: ride.routeEvents,
    route_role: 'full_ride',
    generated_at: ride.updatedAt,
    waypoints: places.map(({ lat, lon }) => ({ lat, lon })),
    distance_km: Math.round(route.distanceM) / 1000,
    duration_min: Math.round(route.durationS / 6) / 10,
    polyline,
    maneuvers: maneuvers.map((maneuver) => ({
      instruction: maneuver.instruction,
      maneuverType: maneuver.type,
      beginShapeIndex: maneuver.begin_shape_index,
      endShapeIndex: maneuver.end_shape_index,
      streetName: 'street_names' in maneuver ? (maneuver.street_names?.[0] ?? null) : null,
      distanceMeters: Math.round(maneuver.length * 1000),
      durationSeconds: maneuver.time,
    })),
  };
}
