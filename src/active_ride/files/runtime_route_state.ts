import type { RouteResult } from '../../route_guidance/route_result';
import type { GeoPoint } from '../../toolkit/points';

export type RouteTargetKind = 'pickup' | 'stop' | 'dropoff';

export type RuntimeRouteMeta = {
  origin: GeoPoint | null;
  target: GeoPoint;
  targetKind: RouteTargetKind;
  source: 'live_online' | 'continuity_fallback';
  reason: string;
  status: 'active' | 'hydrated_fallback';
  route: RouteResult;
  computedAt: number;
};

/** The live routes to the pickup and onward from it. `commitPassengerRuntimeRoute` fills them. */
export type RuntimeRouteState = {
  pickupRuntimeRoute: RouteResult | null;
  onwardRuntimeRoute: RouteResult | null;
  runtimeRouteMeta: RuntimeRouteMeta | null;
  /** The target whose saved route has been looked for; no route is computed before that. */
  hydratedRuntimeRouteTargetKey: string | null;
};

export const initialRuntimeRouteState = (): RuntimeRouteState => ({
  pickupRuntimeRoute: null,
  onwardRuntimeRoute: null,
  runtimeRouteMeta: null,
  hydratedRuntimeRouteTargetKey: null,
});
