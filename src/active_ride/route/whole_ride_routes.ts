/*
 * Gathers the routes of the whole ride that the screen can show when no live route is at hand. The
 * searching route is joined from one request per leg, the overview route is a single request
 * through all the waypoints, and the continuity route is converted from the server's package or
 * from the copy on file. The reactions at the end start each of these when its inputs change, and
 * a fetched or loaded route is written to the ride only if isCurrent still holds after the wait.
 */
import { computeCanonicalRoute } from '../../map_clients/routing_clients';
import { activeRouteContinuityPackageToRouteResult } from '../../route_guidance/continuity_package';
import type { GeoPoint } from '../../toolkit/points';
import { type ActiveRide, whenever } from '../active_ride';
import { activeRouteContinuity, storedRideRoute } from '../places';
import { isPassengerRideTerminal } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { rideStatusText } from '../selectors';
import {
  clearActiveRouteContinuityPackage,
  loadActiveRouteContinuityPackage,
  saveActiveRouteContinuityPackage,
} from './continuity_file';
import { combinePassengerSearchingRouteLegs, passengerSearchingRouteCoversWaypoints } from './rules/searching_route';
import { isBeforeApproach, selectRequiredWaypoints } from './shown_route';

const LEGS_RETRY_MS = 5000;

const routeThrough = (waypoints: readonly GeoPoint[]) => computeCanonicalRoute({ waypoints }).catch(() => null);

function keepSearchingRoute(ride: ActiveRide, isCurrent: () => boolean) {
  const requiredWaypoints = selectRequiredWaypoints(ride.get());
  if (!isBeforeApproach(ride.get())) return ride.set({ searchingRoute: null });
  if (requiredWaypoints.length < 2) return;

  async function requestCanonicalRoute(): Promise<void> {
    // Neighbouring points make a leg: pickup, stop and dropoff give [pickup, stop] and [stop,
    // dropoff], so two requests go out together.
    const pairs = requiredWaypoints.slice(1).map((_, index) => requiredWaypoints.slice(index, index + 2));
    const route = combinePassengerSearchingRouteLegs(await Promise.all(pairs.map(routeThrough)));
    if (!isCurrent()) return;
    // A failed leg arrives here as null, because routeThrough swallows the error. When the joined
    // route doesn't cover the waypoints, all the legs are asked for again after five seconds, not
    // just the one that failed.
    if (passengerSearchingRouteCoversWaypoints({ route, requiredWaypoints })) ride.set({ searchingRoute: route });
    else ride.timers.start('searchingRoute', LEGS_RETRY_MS, requestCanonicalRoute);
  }
  ride.set({ searchingRoute: null });
  void requestCanonicalRoute();
  // This cancels a waiting retry only. A request already sent runs on, and the isCurrent check
  // drops its answer.
  return () => ride.timers.cancel('searchingRoute');
}

/** Asked for once for a set of waypoints. */
async function keepOverviewRoute(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const waypoints = selectRequiredWaypoints(ride.get());
  if (waypoints.length < 2) return;
  // A stored route makes the overview needless, so it is cleared and no request is sent.
  if (storedRideRoute(ride.get())) return ride.set({ overviewRoute: null });
  const overviewRoute = await routeThrough(waypoints);
  if (overviewRoute && isCurrent()) ride.set({ overviewRoute });
}

const hasEnded = (s: RideState) => s.phase === 'completed' || isPassengerRideTerminal(rideStatusText(s));

/** The server's latest package is held and kept on file; without one, the file's is taken. */
async function keepContinuityPackage(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const s = ride.get();
  if (hasEnded(s)) {
    ride.set({ continuityRoute: null, storedContinuityPackage: null });
    return clearActiveRouteContinuityPackage(s.screenRideId);
  }
  const inUse = activeRouteContinuity(s);
  if (!inUse) return hydrateSavedContinuityRoute(ride, isCurrent);
  // The package in use can be the very object already held, which needs no second conversion. If a
  // new one can't be converted, the earlier route stays while the package is still replaced.
  if (inUse !== s.storedContinuityPackage) {
    const continuityRoute = activeRouteContinuityPackageToRouteResult(inUse) ?? s.continuityRoute;
    ride.set({ storedContinuityPackage: inUse, continuityRoute });
  }
  await saveActiveRouteContinuityPackage(inUse);
}

async function hydrateSavedContinuityRoute(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const saved = await loadActiveRouteContinuityPackage(ride.get().screenRideId);
  const continuityRoute = activeRouteContinuityPackageToRouteResult(saved);
  // Package and route are set together, and only when the saved package yields a route.
  if (continuityRoute && isCurrent()) ride.set({ storedContinuityPackage: saved, continuityRoute });
}

export const wholeRideRouteReactions = [
  whenever((s) => [activeRouteContinuity(s), s.phase, rideStatusText(s)], keepContinuityPackage),
  whenever((s) => [s.phase, selectRequiredWaypoints(s)], keepSearchingRoute),
  whenever((s) => [selectRequiredWaypoints(s), storedRideRoute(s) !== null], keepOverviewRoute),
];
