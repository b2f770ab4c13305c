import { createHttpClient } from '../../platform/http';
import { deriveCoreOriginFromCoreApiBaseUrl } from '../core_origin';
import type { RouteWaypoint, UnsourcedRoute } from '../route_result';
import type { RouteCosting } from './engine_slot';
import { adaptValhallaRouteResponse } from './valhalla_adapter';

const ALTERNATES_ASKED = 2;

/** Apart from the core API's client: no capability header, no session recovery, no limit but the caller's signal. */
export const routingHttp = createHttpClient();

export const routingServiceUrl = (coreApiBaseUrl: string): string =>
  `${deriveCoreOriginFromCoreApiBaseUrl(coreApiBaseUrl)}/api/routing`;

export type OnlineRouteRequest = {
  coreApiBaseUrl: string;
  countryCode: string;
  waypoints: RouteWaypoint[];
  costing: RouteCosting;
  narrationLanguage?: string;
  headers?: Record<string, string> | null;
  signal?: AbortSignal;
};

/** Asks by POST, then once more by GET, which also gets through where a proxy refuses bodies. */
export async function requestOnlineRoute({
  coreApiBaseUrl,
  countryCode,
  waypoints,
  costing,
  narrationLanguage,
  headers,
  signal,
}: OnlineRouteRequest): Promise<UnsourcedRoute> {
  const url = `${routingServiceUrl(coreApiBaseUrl)}/route`;
  const question = JSON.stringify({
    locations: waypoints,
    country_code: countryCode,
    costing,
    route_options: costing === 'auto' ? { minimum_distance: true, alternates: ALTERNATES_ASKED } : undefined,
    units: 'kilometers',
    language: narrationLanguage || undefined,
  });
  try {
    const reply = await routingHttp.post<unknown>(url, question, {
      headers: { 'Content-Type': 'application/json', ...headers },
      signal,
    });
    return adaptValhallaRouteResponse(reply.data);
  } catch {
    const reply = await routingHttp.get<unknown>(`${url}?json=${encodeURIComponent(question)}`, { signal });
    return adaptValhallaRouteResponse(reply.data);
  }
}
