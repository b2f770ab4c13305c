/*
 * Puts a route into the ride's state as the live one of its leg, and brings a saved one back after
 * a restart. New and restored routes go through the same commit, where the source decides whether
 * the file is written. The reaction looks for a saved route when the target, binding key or auth
 * generation changes, and notes the target once the search is over.
 */
import { clock } from '../../platform/clock';
import type { RouteResult } from '../../route_guidance/route_result';
import { isSamePoint } from '../../toolkit/points';
import { type ActiveRide, whenever } from '../active_ride';
import { runtimeRouteTarget, runtimeRouteTargetKey } from '../places';
import { derived } from '../ride_state';
import { passengerId } from '../selectors';
import {
  loadActiveRuntimeRouteSnapshot,
  runtimeRouteBindingKey,
  saveActiveRuntimeRouteSnapshot,
} from './runtime_route_file';
import type { RouteTargetKind, RuntimeRouteMeta } from './runtime_route_state';

/**
 * About 1.1 m of latitude.
 */
const SAME_TARGET_DEGREES = 0.00001;

/** Without a network there is no profile: a ride that is shown from its file vouches for its own route. */
export const currentRuntimeRouteBindingKey = derived(
  (s) => [s.rideRecord, s.rideHydrated ? passengerId(s) : (s.rideRecord?.passenger_id ?? '')],
  runtimeRouteBindingKey,
);

/**
 * Stops and the drop-off share the onward slot.
 */
const slotOf = (kind: RouteTargetKind) => (kind === 'pickup' ? 'pickupRuntimeRoute' : 'onwardRuntimeRoute');

/** Makes a route the live one of its leg, and keeps it for a restart unless it came from there. */
export function commitPassengerRuntimeRoute(
  ride: ActiveRide,
  route: RouteResult,
  meta: Omit<RuntimeRouteMeta, 'route' | 'computedAt'> & { computedAt?: number },
): void {
  const { targetKind, target, source, computedAt = clock.now() } = meta;
  ride.set({ runtimeRouteMeta: { ...meta, route, computedAt }, [slotOf(targetKind)]: route });
  // A restored route is on file already. Saving it again would also raise the file module's epoch
  // and void a read that is under way.
  if (source === 'continuity_fallback') return;
  const s = ride.get();
  const bindingKey = currentRuntimeRouteBindingKey(s);
  void saveActiveRuntimeRouteSnapshot({ rideId: s.screenRideId, bindingKey, targetKind, targetPoint: target, route });
}

async function hydrateActiveRuntimeRoute(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const s = ride.get();
  const target = runtimeRouteTarget(s);
  if (!target) return ride.set({ hydratedRuntimeRouteTargetKey: null });
  const saved = await loadActiveRuntimeRouteSnapshot(s.screenRideId, currentRuntimeRouteBindingKey(s), s.language);
  // An outdated run sets nothing, not even the target key, which would report a search for the
  // wrong target.
  if (!isCurrent()) return;
  const matches =
    saved?.target_kind === target.kind && isSamePoint(saved.target_point, target.point, SAME_TARGET_DEGREES);
  // The slot is read afresh, so a live route that came in during the read is kept.
  if (matches && !ride.get()[slotOf(target.kind)]) {
    commitPassengerRuntimeRoute(ride, saved.route, {
      origin: null,
      target: saved.target_point,
      targetKind: saved.target_kind,
      source: 'continuity_fallback',
      reason: 'hydrate_runtime',
      status: 'hydrated_fallback',
    });
  }
  // Set even when nothing fitted, or route computing would wait for ever. The key comes from the
  // state read at the start, which is the target that was looked for.
  ride.set({ hydratedRuntimeRouteTargetKey: runtimeRouteTargetKey(s) });
}

export const runtimeRouteRestoreReaction = whenever(
  (s) => [runtimeRouteTargetKey(s), currentRuntimeRouteBindingKey(s), s.authGeneration],
  hydrateActiveRuntimeRoute,
);
