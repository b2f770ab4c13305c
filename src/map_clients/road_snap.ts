import { getActiveMobileAppContextCountryCode } from '../app_context/active_context';
import { bearerHeaders } from '../core_api/bearer_headers';
import { getApiBaseUrl } from '../core_api/core_client';
import { isUsableWaypoint } from '../route_guidance/compute_route';
import { getEffectiveConnectivityMode } from '../route_guidance/connectivity';
import { routingHttp, routingServiceUrl } from '../route_guidance/engines/routing_service';
import type { RouteWaypoint } from '../route_guidance/route_result';
import { fieldsOf, listOf } from '../toolkit/lenient_values';
import { haversineMeters, toLatLon } from '../toolkit/points';

/** The nearest point of the road network, and how far it lies from the one asked about. */
export type RoadSnapPoint = RouteWaypoint & { snapDistanceM: number };

/** Null when there is none or the server can't be asked. Never rejects. */
export async function snapToRoadViaCanonicalRouting({
  point,
  signal,
}: {
  point: RouteWaypoint;
  signal?: AbortSignal;
}): Promise<RoadSnapPoint | null> {
  if (!isUsableWaypoint(point) || (await getEffectiveConnectivityMode()) === 'airplane') return null;
  try {
    const question = {
      locations: [{ lat: point.lat, lon: point.lon }],
      country_code: getActiveMobileAppContextCountryCode(),
      costing: 'auto',
    };
    const headers = await bearerHeaders();
    const reply = await routingHttp.post<unknown>(`${routingServiceUrl(getApiBaseUrl())}/locate`, question, {
      headers,
      signal,
    });
    const snapped = parseLocateSnapPoint(reply.data);
    return snapped && { ...snapped, snapDistanceM: haversineMeters(point, snapped) };
  } catch {
    return null;
  }
}

/** Routing services wrap their locations in different ways and name the snapped point by different fields. */
export function parseLocateSnapPoint(reply: unknown): RouteWaypoint | null {
  const { locations, value } = fieldsOf(reply);
  const found = [locations, reply, value, fieldsOf(value).locations].find(Array.isArray);
  const location = fieldsOf(listOf(found)[0]);
  const edge = fieldsOf(listOf(location.edges)[0]);
  const crossing = fieldsOf(edge.ll);
  const pairs = [
    [edge.projected_lat, edge.projected_lon],
    [edge.correlated_lat, edge.correlated_lon],
    [crossing.lat, crossing.lon],
    [location.lat, location.lon],
  ];
  for (const pair of pairs) {
    const point = toLatLon(pair[0], pair[1]);
    if (point) return point;
  }
  return null;
}
