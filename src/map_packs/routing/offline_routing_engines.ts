import { getActiveMobileAppContextCountryCode } from '../../app_context/active_context';
import { appIdentity } from '../../platform/app_identity';
import { offlineRouting } from '../../platform/offline_routing';
import type { OfflineRouting } from '../../platform/offline_routing.types';
import { normalizeEngineResult } from '../../route_guidance/engines/engine_route';
import type { EngineRouteRequest, OfflineRoutingEngine, RouteCosting } from '../../route_guidance/engines/engine_slot';
import { computeNativeRouteWaypoints } from '../../route_guidance/engines/native_route_merge';
import { routingHttp } from '../../route_guidance/engines/routing_service';
import { adaptValhallaRouteResponse } from '../../route_guidance/engines/valhalla_adapter';
import { resolveValhallaNarrationLanguage } from '../../route_guidance/presentation/narration_language';
import type { RouteWaypoint, UnsourcedRoute } from '../../route_guidance/route_result';
import { fieldsOf } from '../../toolkit/lenient_values';
import { createQueue } from '../../toolkit/turns';
import { isRoutingGraphInstalled } from '../installed_packs';

/** Earlier editions of the module lack some calls, and knew only a route from one point to another. */
type RoutingModule = Partial<OfflineRouting> & {
  computeRoute?(fromLat: number, fromLon: number, toLat: number, toLon: number): Promise<unknown>;
};

const supportedCostings: readonly RouteCosting[] = ['auto', 'pedestrian'];

/** The phone's own engine, unless the build names a routing service beside the app. */
export function createOfflineRoutingEngine(): OfflineRoutingEngine {
  const { offlineRoutingEngine, offlineRoutingUrl } = appIdentity.extra();
  const baseUrl = typeof offlineRoutingUrl === 'string' ? offlineRoutingUrl.trim() : '';
  return String(offlineRoutingEngine) === '1' && baseUrl
    ? createLocalValhallaHttpOfflineRoutingEngine({ baseUrl, requireRoutingGraphInstalled: true })
    : createAndroidNativeOfflineRoutingEngine();
}

export function createAndroidNativeOfflineRoutingEngine(
  findModule: () => RoutingModule | null = () => offlineRouting,
): OfflineRoutingEngine {
  // An install and a look at the files may hand over the same graph, and would move each other's record away.
  const inTurn = createQueue();
  return {
    supportedCostings,
    async isReady(countryCode) {
      try {
        const module = findModule();
        if (!module?.isReadyForCountry) return Boolean(await module?.isReady?.());
        const country = countryCode ?? getActiveMobileAppContextCountryCode();
        return country !== null && Boolean(await module.isReadyForCountry(country));
      } catch {
        return false;
      }
    },
    installGraph: (path, { version, signal }) =>
      inTurn(async () => {
        const module = findModule();
        if (!module?.installGraphFromTar) throw new Error('native_offline_routing_unavailable');
        if (signal?.aborted) throw new Error('aborted');
        await module.installGraphFromTar(path, version || 'latest');
      }),
    async computeRoute(request) {
      const module = findModule();
      return module?.computeRouteWithOptions
        ? computeWhole(module.computeRouteWithOptions, request)
        : computeByLegs(module, request);
    },
  };
}

async function computeWhole(
  compute: OfflineRouting['computeRouteWithOptions'],
  { waypoints, signal, costing = 'auto', narrationLanguage }: EngineRouteRequest,
): Promise<UnsourcedRoute> {
  const country = getActiveMobileAppContextCountryCode();
  if (!country || signal?.aborted) throw new Error('offline_route_context_unavailable');
  const { language } = resolveValhallaNarrationLanguage(narrationLanguage);
  const answer = await compute(country, waypoints, costing, language, signal);
  // A route of the country that the passenger has left must not reach a screen.
  if (signal?.aborted || getActiveMobileAppContextCountryCode() !== country) throw new Error('aborted');
  const route = adaptValhallaRouteResponse(JSON.parse(answer));
  if (route.legs.length !== waypoints.length - 1) throw new Error('offline_route_incomplete');
  return route;
}

function computeByLegs(module: RoutingModule | null, { waypoints, signal, costing = 'auto' }: EngineRouteRequest) {
  if (costing !== 'auto') throw new Error('native_offline_costing_unavailable');
  if (!module?.computeRoute) throw new Error('native_offline_routing_unavailable');
  const compute = module.computeRoute;
  const computeLeg = async (from: RouteWaypoint, to: RouteWaypoint): Promise<UnsourcedRoute> => {
    const answer = await compute(from.lat, from.lon, to.lat, to.lon);
    const { valhallaJson } = fieldsOf(answer);
    if (typeof valhallaJson === 'string' && valhallaJson) return adaptValhallaRouteResponse(JSON.parse(valhallaJson));
    const leg = normalizeEngineResult(answer);
    if (!leg) throw new Error('invalid_native_route_leg');
    return leg;
  };
  return computeNativeRouteWaypoints({ waypoints, signal, computeLeg });
}

export function createLocalValhallaHttpOfflineRoutingEngine(options: {
  baseUrl: string;
  requireRoutingGraphInstalled?: boolean;
}): OfflineRoutingEngine {
  const baseUrl = options.baseUrl.trim().replace(/\/+$/, '');
  return {
    supportedCostings,
    isReady: async (countryCode) =>
      baseUrl !== '' &&
      (options.requireRoutingGraphInstalled === false || (await isRoutingGraphInstalled(countryCode))),
    async computeRoute({ waypoints, signal, costing = 'auto', narrationLanguage }) {
      if (!baseUrl) throw new Error('missing_base_url');
      if (waypoints.length < 2) throw new Error('At least 2 waypoints required');
      const locations = waypoints.map(({ lat, lon }) => ({ lat: Number(lat), lon: Number(lon) }));
      const question = { locations, costing, units: 'kilometers', language: narrationLanguage };
      const { status, data } = await routingHttp.post<string>(`${baseUrl}/route`, question, {
        signal,
        responseType: 'text',
        // Else the client would parse the text by itself.
        transformResponse: (text: unknown) => text,
        validateStatus: () => true,
      });
      if (status < 200 || status >= 300) throw new Error(`valhalla_http_${status}:${String(data ?? '').slice(0, 200)}`);
      return adaptValhallaRouteResponse(JSON.parse(data));
    },
  };
}
