import { computeCanonicalRoute } from '../../../map_clients/routing_clients';
import { isFallbackRouteResult, type RouteResult } from '../../../route_guidance/route_result';
import type { GeoPoint } from '../../../toolkit/points';
import type { Home } from '../home';
import { whenever } from '../home';
import type { HomeState } from '../home_state';
import { buildRoutePointsKey, isUnchosenDestinationPoint, type RoutePoints } from '../rules/points';
import { routeMatchesRequestedPoints } from '../rules/route_geometry';
import { isDestinationChosen } from '../selectors';
import { takePreviewRoute } from './held_quote';

const LIVE_STOP_ROUTE_DELAY_MS = 650;
const LIVE_STOP_ROUTE_LIMIT_MS = 15_000;

async function computeHomeRoute(points: RoutePoints, signal: AbortSignal): Promise<RouteResult | null> {
  const waypoints = [points.pickup, points.stop, points.destination].filter((point) => point !== null);
  const route = await computeCanonicalRoute({ waypoints, signal, prefetchOffline: false }).catch(() => null);
  return route && !signal.aborted && !isFallbackRouteResult(route) ? route : null;
}

/** While no drop-off is chosen the route ends at the stop. */
function pointsThrough(s: HomeState, stop: GeoPoint): RoutePoints | null {
  const { confirmedPickup: pickup, destination } = s;
  if (!pickup || isUnchosenDestinationPoint(pickup, stop)) return null;
  if (!isDestinationChosen(s)) return { pickup, stop: null, destination: stop };
  return isUnchosenDestinationPoint(stop, destination) ? null : { pickup, stop, destination };
}

export function cancelLiveStopRoute(home: Home): void {
  home.timers.cancel('liveRoute');
  home.work.liveRoute?.abort.abort();
  home.work.liveRoute = null;
  home.set({ liveRouteLoading: false });
}

/** Lets the line follow the stop's pin before there is a price for it. */
export function scheduleLiveStopRoute(home: Home, stop: GeoPoint): void {
  const points = pointsThrough(home.get(), stop);
  const pointsKey = points && buildRoutePointsKey(points);
  if (pointsKey === home.work.liveRoute?.pointsKey) return;
  cancelLiveStopRoute(home);
  if (!points || !pointsKey) return;
  const own = { pointsKey, abort: new AbortController() };
  home.work.liveRoute = own;
  home.set({ liveRouteLoading: true });
  home.timers.start('liveRoute', LIVE_STOP_ROUTE_DELAY_MS, async () => {
    home.timers.start('liveRoute', LIVE_STOP_ROUTE_LIMIT_MS, () => cancelLiveStopRoute(home));
    const route = await computeHomeRoute(points, own.abort.signal);
    if (home.work.liveRoute !== own) return;
    if (route && routeMatchesRequestedPoints(route, points)) takePreviewRoute(home, route);
    cancelLiveStopRoute(home);
  });
}

export const liveStopRouteReactions = [
  whenever(
    (s) => [s.homeState, s.adjustMode],
    (home) => (home.get().adjustMode === 'stop' ? () => cancelLiveStopRoute(home) : undefined),
  ),
];
