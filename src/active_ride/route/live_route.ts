/*
 * Keeps the driver's route to the current target fresh by asking the online route service again
 * and again. A loop runs for one target; its start, a five-second interval and the driver's moves
 * all lead into runRouteCompute, which finds a reason, respects the wait after failures and sends
 * at most one request at a time. A reply is either committed as the new route or leaves the shown
 * one in place, and a failure lengthens the wait. What must outlive a loop is held in
 * ride.work.liveRoute, so a restart toward the same target keeps its wait.
 */
import { computeActiveRideOnlineRouteStrict } from '../../map_clients/active_ride_route';
import { clock } from '../../platform/clock';
import { notePassengerNavigationRouteRevision } from '../../route_guidance/navigation_timing';
import {
  isFallbackRouteResult,
  type RouteResult,
  routeResultHasUsableGeometry,
} from '../../route_guidance/route_result';
import type { GeoPoint } from '../../toolkit/points';
import { type ActiveRide, whenever } from '../active_ride';
import { commitPassengerRuntimeRoute, currentRuntimeRouteBindingKey } from '../files/runtime_route';
import { runtimeRouteTarget, runtimeRouteTargetKey } from '../places';
import type { RideState } from '../ride_state';
import { freshLiveRouteMemory } from './route_state';
import { nextPassengerOffRouteCandidate, OFF_ROUTE_REQUIRED_HITS } from './rules/off_route';
import { type RouteReply, shouldAdoptRouteReply, snapDistanceOn } from './rules/route_acceptance';
import {
  type ActiveRouteTarget,
  getActiveRideRouteBackoffDelayMs,
  isSameRouteTarget,
  type RecomputeReason,
  type RecomputeTrigger,
  shouldDeferPassengerActiveRouteRecomputeForBackoff,
} from './rules/route_recompute';
import { selectShownRoute } from './shown_route';

const RECOMPUTE_MS = 5000;
const REQUEST_LIMIT_MS = 25_000;

/** One run of the loop, toward one target. Its replies count only while it is current. */
type Loop = { target: ActiveRouteTarget; isCurrent: () => boolean; request: AbortController | null };

/**
 * Stops and the drop-off share the onward slot.
 */
const legRouteOf = (s: RideState, { kind }: ActiveRouteTarget): RouteResult | null =>
  kind === 'pickup' ? s.pickupRuntimeRoute : s.onwardRuntimeRoute;

/**
 * Starts a loop and returns the function that ends it. The early returns start nothing; the
 * reaction's inputs include what they wait for, so a change there runs this again.
 */
function runLiveRouteLoop(ride: ActiveRide, isCurrent: () => boolean) {
  const s = ride.get();
  const target = runtimeRouteTarget(s);
  if (!target) {
    ride.work.liveRoute = freshLiveRouteMemory();
    return ride.set({ pickupRuntimeRoute: null, onwardRuntimeRoute: null, runtimeRouteMeta: null });
  }
  // The saved route for this target has to be restored first; otherwise the loop would take the
  // leg for one without a route.
  if (s.hydratedRuntimeRouteTargetKey !== runtimeRouteTargetKey(s)) return;
  // Only the slot of the current leg may hold a route, so the other one is emptied.
  ride.set(target.kind === 'pickup' ? { onwardRuntimeRoute: null } : { pickupRuntimeRoute: null });
  if (!s.latestDriverPosition) return;

  const loop: Loop = { target, isCurrent, request: null };
  const timer = setInterval(() => runRouteCompute(ride, loop, 'interval'), RECOMPUTE_MS);
  ride.work.onDriverMoved = () => runRouteCompute(ride, loop, 'move');
  runRouteCompute(ride, loop, 'start');
  // Ending drops the off-route count and the open request, but not the backoff, which the next
  // loop to this target still obeys.
  return () => {
    clearInterval(timer);
    ride.work.onDriverMoved = null;
    ride.work.liveRoute.offRouteCandidate = null;
    loop.request?.abort();
  };
}

function runRouteCompute(ride: ActiveRide, loop: Loop, trigger: RecomputeTrigger): void {
  const origin = ride.get().latestDriverPosition;
  // A trigger that comes while a request is open is dropped, not queued; a later tick or move has
  // to ask again.
  if (!origin || loop.request || !loop.isCurrent()) return;
  const reason = recomputeReasonFor(ride, loop.target, trigger, origin);
  if (!reason) return;
  if (reason === 'target_changed') {
    const { nextAllowedAtMs } = ride.work.liveRoute.routeBackoff;
    // A wait earned by the old target must not hold back the new one. This replaces the whole
    // object, so memory is read below and not before.
    if (nextAllowedAtMs > 0) ride.work.liveRoute = freshLiveRouteMemory();
  }
  const memory = ride.work.liveRoute;
  const isDeferred = shouldDeferPassengerActiveRouteRecomputeForBackoff({
    nextAllowedAtMs: memory.routeBackoff.nextAllowedAtMs,
    nowMs: clock.monotonic(),
    recomputeReason: reason,
    missingRouteBypassAvailable: !memory.missingLegBypassUsed,
  });
  if (isDeferred) return;
  // One jump over the wait for a leg without a route. It comes back only when the memory is
  // replaced.
  if (reason === 'missing_invalid_active_leg') memory.missingLegBypassUsed = true;
  memory.lastRequestedTarget = loop.target;
  void requestRoute(ride, loop, origin, reason);
}

/** Null when the trigger is no cause to ask. Each tick also looks whether the driver has left the route. */
function recomputeReasonFor(
  ride: ActiveRide,
  target: ActiveRouteTarget,
  trigger: RecomputeTrigger,
  origin: GeoPoint,
): RecomputeReason | null {
  const s = ride.get();
  const memory = ride.work.liveRoute;
  const route = legRouteOf(s, target);
  // Compared with the target last asked for, not with the last one answered: after a failed first
  // request the target no longer counts as changed.
  const targetChanged = !isSameRouteTarget(memory.lastRequestedTarget, target);
  if (targetChanged || !routeResultHasUsableGeometry(route)) {
    memory.offRouteCandidate = null;
    return targetChanged ? 'target_changed' : trigger === 'start' ? trigger : 'missing_invalid_active_leg';
  }
  // With a usable route a move is no cause to ask. Moves also never reach the count below, so its
  // hits are ticks and not a burst of positions.
  if (trigger !== 'interval') return trigger === 'start' ? trigger : null;

  memory.offRouteCandidate = nextPassengerOffRouteCandidate({
    previous: memory.offRouteCandidate,
    origin,
    targetKind: target.kind,
    snapDistanceMeters: snapDistanceOn(route, origin),
    nowMs: clock.monotonic(),
  });
  // Too few hits still return the interval as the reason, so the regular request goes out all the
  // same.
  if ((memory.offRouteCandidate?.hits ?? 0) < OFF_ROUTE_REQUIRED_HITS) return trigger;
  // The record is marked before the reply comes, since shouldAdoptRouteReply is given this record.
  if (s.runtimeRouteMeta) ride.set({ runtimeRouteMeta: { ...s.runtimeRouteMeta, reason: 'off_route' } });
  return 'off_route';
}

async function requestRoute(ride: ActiveRide, loop: Loop, origin: GeoPoint, reason: RecomputeReason): Promise<void> {
  const request = new AbortController();
  loop.request = request;
  const limit = setTimeout(() => request.abort(), REQUEST_LIMIT_MS);
  // The client may be waiting for something that doesn't hear the signal.
  const aborted = new Promise<null>((end) => request.signal.addEventListener('abort', () => end(null)));
  const answered = computeActiveRideOnlineRouteStrict({
    waypoints: [origin, loop.target.point],
    signal: request.signal,
    debugMeta: { rideId: ride.get().screenRideId, requestId: ++ride.work.routeRequestCount, reason },
  });
  // A rejection and an abort both end as null. The catch also takes a rejection that comes after
  // the race is over.
  const route = await Promise.race([answered.catch(() => null), aborted]);
  clearTimeout(limit);
  // Cleared before the check for the current loop. A loop that has ended goes no further, so its
  // abort is not counted as a failure.
  loop.request = null;
  if (!loop.isCurrent()) return;
  if (!route || isFallbackRouteResult(route)) scheduleRouteRetry(ride);
  else takeReply(ride, loop.target, { route, origin, reason });
}

/** No timer is set: the first trigger after the wait asks again. */
function scheduleRouteRetry({ work: { liveRoute } }: ActiveRide): void {
  // The delay is taken with the count before this failure: 0 for the first, which waits 8 seconds,
  // then 1, which waits 15.
  const { retryCount } = liveRoute.routeBackoff;
  const nextAllowedAtMs = clock.monotonic() + getActiveRideRouteBackoffDelayMs(retryCount);
  liveRoute.routeBackoff = { retryCount: retryCount + 1, nextAllowedAtMs };
}

function takeReply(ride: ActiveRide, target: ActiveRouteTarget, reply: RouteReply): void {
  // State is read again, as the driver and the shown route may have changed during the request. A
  // reply that isn't adopted changes neither the route nor the memory.
  const s = ride.get();
  const { route, origin, reason } = reply;
  const driver = s.latestDriverPosition ?? origin;
  if (!shouldAdoptRouteReply(reply, { route: legRouteOf(s, target), record: s.runtimeRouteMeta, driver })) return;
  commitPassengerRuntimeRoute(ride, route, {
    origin,
    target: target.point,
    targetKind: target.kind,
    source: 'live_online',
    reason,
    status: 'active',
  });
  // Clears wait, bypass and off-route count, but keeps the target; without it the next tick would
  // see a changed target.
  ride.work.liveRoute = freshLiveRouteMemory(target);
}

/**
 * The loop depends on whether a driver position exists, not on its value, so new positions don't
 * restart it. They reach the running loop through onDriverMoved, which is null when none runs. The
 * last reaction reports the shown route's edition whenever it changes.
 */
export const liveRouteReactions = [
  whenever(
    (s) => [
      runtimeRouteTargetKey(s),
      s.hydratedRuntimeRouteTargetKey,
      s.phase,
      s.latestDriverPosition !== null,
      currentRuntimeRouteBindingKey(s),
    ],
    runLiveRouteLoop,
  ),
  whenever(
    ({ remoteDriverPresentation: { location } }) => [location?.lat, location?.lon],
    (ride) => ride.work.onDriverMoved?.(),
  ),
  whenever(
    (s) => [selectShownRoute(s)?.activeNavigationRevision],
    (ride) => notePassengerNavigationRouteRevision(selectShownRoute(ride.get())?.activeNavigationRevision),
  ),
];
