import type { RouteWaypoint } from '../route_result';

export type RouteCosting = 'auto' | 'pedestrian';

/** What a routing engine on the phone offers. */
export interface OfflineRoutingEngine {
  /** "auto" alone when absent. */
  readonly supportedCostings?: readonly RouteCosting[];
  /** For the given country, else for the one that the phone is in. Absent means always ready. */
  isReady?(countryCode?: string): boolean | Promise<boolean>;
  /** Answers with a route, or with the flat record that older engines give; both are read leniently. */
  computeRoute(request: EngineRouteRequest): Promise<unknown>;
  installGraph?(archivePath: string, options: { version?: string; signal?: AbortSignal }): Promise<unknown>;
}

export type EngineRouteRequest = {
  waypoints: RouteWaypoint[];
  signal?: AbortSignal;
  costing?: RouteCosting;
  narrationLanguage?: string;
};

let registered: OfflineRoutingEngine | null = null;

export function registerOfflineRoutingEngine(engine: OfflineRoutingEngine | null): void {
  registered = engine;
}

export const getOfflineRoutingEngine = (): OfflineRoutingEngine | null => registered;
