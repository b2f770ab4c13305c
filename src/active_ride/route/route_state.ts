import type { ActiveRouteContinuityPackage } from '../../route_guidance/continuity_package';
import type { RouteResult } from '../../route_guidance/route_result';

export type RouteState = {
  storedContinuityPackage: ActiveRouteContinuityPackage | null;
  overviewRoute: RouteResult | null;
  searchingRoute: RouteResult | null;
  airportWalkRoute: RouteResult | null;
  rendezvousWalkRoute: RouteResult | null;
};

export const initialRouteState = (): RouteState => ({
  storedContinuityPackage: null,
  overviewRoute: null,
  searchingRoute: null,
  airportWalkRoute: null,
  rendezvousWalkRoute: null,
});

export type RouteWork = Record<never, never>;

export const initialRouteWork = (): RouteWork => ({});

export type RouteTimer = never;
