/*
 * Fetches the server's route for a ride and keeps the last few, so that an unchanged route needn't
 * be sent again. A kept route's revision goes out with the request; the answer 304 returns the
 * kept route, and a full reply is decoded, checked and stored in its place. A failed request, a
 * reply marked as a fallback and an unreadable one all throw and leave the kept route as it was.
 */
import { bearerHeaders } from '../core_api/bearer_headers';
import { switchSetting } from '../core_api/build_settings';
import { getApiBaseUrl, getSignInGeneration } from '../core_api/core_client';
import { clock } from '../platform/clock';
import { routingHttp, routingServiceUrl } from '../route_guidance/engines/routing_service';
import { adaptValhallaRouteResponse } from '../route_guidance/engines/valhalla_adapter';
import { notePassengerRouteDecode } from '../route_guidance/navigation_timing';
import { isFallbackRouteResult, type RouteResult, type RouteWaypoint } from '../route_guidance/route_result';
import { fieldsOf, numberOrNull, textOf } from '../toolkit/lenient_values';
import { prefetchOfflineMapChunksForRoute } from './chunk_prefetch';
import { loadNarrationLanguage, requireRoutingCountry } from './routing_clients';

const ROUTES_KEPT = 8;
const DETAIL_LENGTH = 500;

/** The last route read for each sign-in, country, ride and language, oldest written first. */
const routes = new Map<string, RouteResult>();

export class PassengerActiveRouteHttpError extends Error {
  override readonly name = 'PassengerActiveRouteHttpError';

  constructor(
    readonly status: number,
    /** The beginning of the reply. */
    readonly detail: string,
  ) {
    super(`passenger_active_route_http_${status}`);
  }
}

type ActiveRouteRequest = {
  waypoints: readonly RouteWaypoint[];
  signal?: AbortSignal;
  /** Only the ride counts; the rest tells requests apart while debugging. */
  debugMeta: { rideId: string; requestId?: string | number; reason?: string };
};

/**
 * Writes only in a development build with the switch on.
 */
function trace(event: string, { debugMeta }: ActiveRouteRequest, details: object): void {
  if (!__DEV__ || !switchSetting('activeRouteDebug')) return;
  console.warn('[PASSENGER ACTIVE ROUTE HTTP]', event, { ...debugMeta, ...details });
}

/**
 * The server's own route for a ride, never a straight line. The server knows the ride, so the waypoints (where the
 * vehicle is, and where it goes) only say which map to fetch. Time limit and retries are the caller's.
 */
export async function computeActiveRideOnlineRouteStrict(request: ActiveRouteRequest): Promise<RouteResult> {
  try {
    return await requestActiveRoute(request);
  } catch (error) {
    // The failure itself holds the request's headers.
    trace('request:error', request, { message: fieldsOf(error).message });
    throw error;
  }
}

async function requestActiveRoute(request: ActiveRouteRequest): Promise<RouteResult> {
  const { waypoints, signal, debugMeta } = request;
  if (waypoints.length < 2) throw new Error('At least 2 waypoints required');
  const headers = await bearerHeaders();
  const countryCode = requireRoutingCountry();
  const rideId = debugMeta.rideId.trim();
  if (!rideId) throw new Error('active_navigation_ride_id_required');
  const generation = getSignInGeneration();
  const language = await loadNarrationLanguage();

  // The generation stands first because `keepRoute` reads it back as the leading number: "3:…"
  // gives 3. It also keeps one sign-in from getting a route kept for another.
  const key = [generation, countryCode, rideId, language].join(':');
  const known = routes.get(key);
  // Undefined when no route is kept or the kept one has no valid revision. The request then
  // carries no condition and asks for the full route; revision 7 would be sent as "7" in quotes.
  const revision = known?.activeNavigationRevision;
  const url = `${routingServiceUrl(getApiBaseUrl())}/rides/${encodeURIComponent(rideId)}/active`;
  trace('request:start', request, { waypoints, language, revision });
  // No status makes this call throw, since 304 and the failures are told apart below. The body
  // stays text, so that its decoding can be timed and an error page can be quoted.
  const reply = await routingHttp.get<string>(url, {
    params: { language },
    headers: {
      'Content-Type': 'application/json',
      ...headers,
      ...(revision !== undefined && { 'If-None-Match': `"${revision}"` }),
    },
    signal,
    validateStatus: null,
    responseType: 'text',
    transformResponse: (body: unknown) => textOf(body),
  });
  trace('request:response', request, { status: reply.status });
  // Has to come before the range check, which would treat 304 as a failure. The kept route is
  // returned as it is and doesn't move up in the order of removal.
  if (reply.status === 304) {
    if (!known) throw new Error('passenger_active_route_304_without_cache');
    return known;
  }
  if (reply.status < 200 || reply.status > 299) {
    const detail = reply.data.slice(0, DETAIL_LENGTH);
    trace('request:error_response', request, { status: reply.status, detail });
    throw new PassengerActiveRouteHttpError(reply.status, detail);
  }

  const route = readActiveRoute(reply.data);
  trace('request:json', request, {
    points: route.geometry.coordinates.length,
    revision: route.activeNavigationRevision,
  });
  // Map chunks are fetched for the first route under this key and when the revision changes, say
  // from 7 to 8. Two replies in a row without a revision count as unchanged.
  if (!known || revision !== route.activeNavigationRevision) prefetchOfflineMapChunksForRoute({ route, waypoints });
  keepRoute(key, route);
  return route;
}

function readActiveRoute(body: string): RouteResult {
  // The time noted covers both the parsing and the adapting.
  const start = clock.monotonic();
  const reply = fieldsOf(JSON.parse(body));
  const route = adaptValhallaRouteResponse(reply);
  notePassengerRouteDecode(clock.monotonic() - start, route.geometry.coordinates.length);
  // Looks at the reply itself, since the result below is marked as no fallback in any case.
  // Throwing here keeps such a route out of the map.
  if (isFallbackRouteResult(reply)) {
    const failure = new Error('passenger_active_route_fallback_forbidden');
    failure.name = 'PassengerActiveRouteFallbackForbidden';
    throw failure;
  }
  const meta = fieldsOf(reply._meta);
  // Only a whole number above zero counts: 0 or 2.5 becomes undefined, and the next request goes
  // out without a condition.
  const revision = numberOrNull(meta.active_route_revision);
  return {
    ...route,
    isFallback: false,
    source: 'online',
    activeNavigationRevision: revision !== null && Number.isInteger(revision) && revision > 0 ? revision : undefined,
    activeNavigationTargetKind: textOf(meta.active_route_target_kind) || undefined,
  };
}

function keepRoute(key: string, route: RouteResult): void {
  // Writing to an existing key would leave it at its old place in the map; deleted first, it moves
  // to the end as the newest.
  routes.delete(key);
  // Nothing asks for a route of an earlier sign-in again.
  for (const old of routes.keys()) if (Number.parseInt(old, 10) < getSignInGeneration()) routes.delete(old);
  routes.set(key, route);
  // The first key is the one written longest ago. Each call adds one route at most, so removing
  // one is enough: the ninth pushes out the first.
  const [oldest] = routes.keys();
  if (routes.size > ROUTES_KEPT && oldest !== undefined) routes.delete(oldest);
}
