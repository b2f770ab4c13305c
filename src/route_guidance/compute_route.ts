import { SUPPORTED_MOBILE_COUNTRIES } from '../app_context/mobile_app_context';
import { numberOrNull } from '../toolkit/lenient_values';
import { haversineMeters, isOnEarth } from '../toolkit/points';
import { normalizeEngineResult } from './engines/engine_route';
import {
  type EngineRouteRequest,
  getOfflineRoutingEngine,
  type OfflineRoutingEngine,
  type RouteCosting,
} from './engines/engine_slot';
import { requestOnlineRoute } from './engines/routing_service';
import { buildFallbackRoute } from './engines/straight_route';
import type { RouteResult, RouteWaypoint } from './route_result';

export type OnlineRoutingOptions = {
  coreApiBaseUrl?: string;
  countryCode?: string | null;
  narrationLanguage?: string;
  headers?: Record<string, string> | null;
};

export type ComputeRouteRequest = {
  waypoints: readonly { lat: number | string; lon: number | string }[];
  signal?: AbortSignal;
  /** "airplane" keeps the request on the phone. */
  mode?: string;
  /** Anything but "pedestrian" routes by car. */
  costing?: string;
  /** Takes the place of the registered engine; null means none. */
  offlineEngine?: OfflineRoutingEngine | null;
  online?: OnlineRoutingOptions;
};

const UNSET_DEGREES = 1e-7;
const TOO_FAR_TO_ROUTE_M = 4_900_000;

/** A place on earth that isn't the 0, 0 of a point that was never set. */
export function isUsableWaypoint({ lat, lon }: RouteWaypoint): boolean {
  return isOnEarth(lat, lon) && (Math.abs(lat) >= UNSET_DEGREES || Math.abs(lon) >= UNSET_DEGREES);
}

/**
 * A route from the engine on the phone, else from the server, else a straight line. Cancelling gives the straight line
 * too, so callers test their signal after the wait.
 */
export async function computeRoute(request: ComputeRouteRequest): Promise<RouteResult> {
  const { signal, online } = request;
  const waypoints = request.waypoints.map(({ lat, lon }) => ({
    lat: numberOrNull(lat) ?? Number.NaN,
    lon: numberOrNull(lon) ?? Number.NaN,
  }));
  const [first, last] = [waypoints[0], waypoints.at(-1)];
  if (waypoints.length < 2 || !first || !last) throw new Error('At least 2 waypoints required');
  if (!waypoints.every(isUsableWaypoint)) return joinUsableEnds(waypoints, last);

  const costing: RouteCosting = request.costing === 'pedestrian' ? 'pedestrian' : 'auto';
  const engine = request.offlineEngine === undefined ? getOfflineRoutingEngine() : request.offlineEngine;
  const narrationLanguage = online?.narrationLanguage || undefined;
  const computeOffline = () => tryEngine(engine, { waypoints, signal, costing, narrationLanguage });
  const straight = () => buildFallbackRoute(first, last, costing);

  if (request.mode === 'airplane') return (await computeOffline()) ?? straight();
  if (haversineMeters(first, last) >= TOO_FAR_TO_ROUTE_M) return straight();
  const offline = await computeOffline();
  if (offline) return offline;

  if (!online?.coreApiBaseUrl) throw new Error('missing_core_api_base_url');
  const countryCode = (online.countryCode ?? '').trim().toUpperCase();
  if (!SUPPORTED_MOBILE_COUNTRIES.some((code) => code === countryCode)) throw new Error('routing_country_required');
  try {
    const { coreApiBaseUrl, headers } = online;
    const question = { coreApiBaseUrl, countryCode, waypoints, costing, narrationLanguage, headers, signal };
    return { ...(await requestOnlineRoute(question)), isFallback: false, source: 'online' };
  } catch {
    return straight();
  }
}

function joinUsableEnds(waypoints: readonly RouteWaypoint[], last: RouteWaypoint): RouteResult {
  const start = waypoints.find(isUsableWaypoint);
  if (!start) throw new Error('Invalid waypoints');
  return buildFallbackRoute(start, isUsableWaypoint(last) ? last : start, 'auto');
}

async function tryEngine(
  engine: OfflineRoutingEngine | null,
  request: EngineRouteRequest & { costing: RouteCosting },
): Promise<RouteResult | null> {
  if (!engine || !(engine.supportedCostings ?? ['auto']).includes(request.costing)) return null;
  try {
    if (engine.isReady && !(await engine.isReady())) return null;
    const route = normalizeEngineResult(await engine.computeRoute(request));
    return route && { ...route, source: 'offline' };
  } catch {
    return null;
  }
}
