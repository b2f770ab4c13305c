import { getActiveMobileAppContextCountryCode } from '../app_context/active_context';
import { bearerHeaders } from '../core_api/bearer_headers';
import { getApiBaseUrl } from '../core_api/core_client';
import { loadLanguagePreference } from '../localisation/language_preference';
import { computeRoute } from '../route_guidance/compute_route';
import { getEffectiveConnectivityMode } from '../route_guidance/connectivity';
import { resolveValhallaNarrationLanguage } from '../route_guidance/presentation/narration_language';
import type { RouteResult, RouteWaypoint } from '../route_guidance/route_result';
import { prefetchOfflineMapChunksForRoute } from './chunk_prefetch';

/** The active country, without which no server route can be asked for. */
export function requireRoutingCountry(): string {
  const countryCode = getActiveMobileAppContextCountryCode();
  if (!countryCode) throw new Error('routing_country_required');
  return countryCode;
}

export const loadNarrationLanguage = async (): Promise<string> =>
  resolveValhallaNarrationLanguage(await loadLanguagePreference()).language;

/**
 * The app's way to a route: from the phone, the server or a straight line. A cancelled call gives a straight line, so
 * test the signal after the wait.
 */
export async function computeCanonicalRoute({
  waypoints,
  signal,
  costing,
  prefetchOffline = true,
}: {
  waypoints: readonly RouteWaypoint[];
  signal?: AbortSignal;
  /** Anything but "pedestrian" routes by car. */
  costing?: string;
  /** Whether the map along the route is fetched for the time without a network. */
  prefetchOffline?: boolean;
}): Promise<RouteResult> {
  const [mode, headers, narrationLanguage] = await Promise.all([
    getEffectiveConnectivityMode(),
    bearerHeaders(),
    loadNarrationLanguage(),
  ]);
  const countryCode = requireRoutingCountry();
  const online = { coreApiBaseUrl: getApiBaseUrl(), countryCode, narrationLanguage, headers };
  const route = await computeRoute({ waypoints, signal, mode, costing, online });
  if (prefetchOffline) prefetchOfflineMapChunksForRoute({ route, waypoints });
  return route;
}
