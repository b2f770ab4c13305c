/*
 * Holds the rules for asking again for an active ride's route: whether the target is still the
 * same, how long to wait, and who may skip the wait. The caller supplies the clock, the retry
 * count and the state of the bypass.
 */
import type { GeoPoint } from '../../../toolkit/points';
import type { RouteTargetKind } from '../../files/runtime_route_state';

/**
 * About 1.1 m of latitude, so tiny differences in coordinates make no new target.
 */
const SAME_TARGET_DEGREES = 0.00001;
const BACKOFF_MS = [8000, 15_000];
const LONGEST_BACKOFF_MS = 30_000;

export type ActiveRouteTarget = { kind: RouteTargetKind; point: GeoPoint };

export type RecomputeTrigger = 'start' | 'interval' | 'move';
export type RecomputeReason = RecomputeTrigger | 'target_changed' | 'missing_invalid_active_leg' | 'off_route';

export const isSameRouteTarget = (a: ActiveRouteTarget | null | undefined, b: ActiveRouteTarget): boolean =>
  a?.kind === b.kind &&
  Math.abs(a.point.lat - b.point.lat) < SAME_TARGET_DEGREES &&
  Math.abs(a.point.lon - b.point.lon) < SAME_TARGET_DEGREES;

/**
 * A count of 0 or less waits 8 s, 1 waits 15 s, and 2 or more runs past the list to 30 s.
 */
export const getActiveRideRouteBackoffDelayMs = (retryCount: number): number =>
  BACKOFF_MS[Math.max(0, retryCount)] ?? LONGEST_BACKOFF_MS;

/** A new target never waits, and a missing route may jump the wait once. */
export function shouldDeferPassengerActiveRouteRecomputeForBackoff(wait: {
  nextAllowedAtMs: number;
  nowMs: number;
  recomputeReason: RecomputeReason;
  missingRouteBypassAvailable: boolean;
}): boolean {
  if (wait.nextAllowedAtMs <= wait.nowMs || wait.recomputeReason === 'target_changed') return false;
  // Nothing here records that the bypass was used; the caller has to withdraw it.
  return !(wait.recomputeReason === 'missing_invalid_active_leg' && wait.missingRouteBypassAvailable);
}

/**
 * A car that keeps to its route needs no other.
 * @public
 */
export const shouldPreservePassengerActiveRouteForOnRouteProgress = (of: { offCurrentRoute: boolean }): boolean =>
  !of.offCurrentRoute;
