import type { MapPoint } from '../platform/map.types';
import { clamp } from '../toolkit/numbers';

export const ACTIVE_NAVIGATION_CONFIRMED_ENDPOINT_SETTLE_CAP_MS = 100;
export const ACTIVE_NAVIGATION_LOCAL_ENDPOINT_SETTLE_CAP_MS = 350;
/** After so long a silence a marker jumps: nobody knows which way it took. */
export const ACTIVE_NAVIGATION_CONFIRMED_ENDPOINT_REANCHOR_GAP_MS = 5000;
const LONGEST_MOTION_MS = 5000;

export const ACTIVE_NAVIGATION_FOLLOW_ZOOM_LEVEL = 17.5;
export const ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_ZOOM_LEVEL = 18;
export const ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_ZOOM_LEVEL = 18.7;
export const ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_M = 180;
export const ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_M = 80;
export const ACTIVE_NAVIGATION_FOLLOW_NEAR_EXIT_M = 200;
export const ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_EXIT_M = 95;

export type FollowZoomBand = 'normal' | 'near' | 'very_near';

/** A band is left farther from the turn than it is entered, so that the zoom doesn't flutter at its edge. */
export function resolveActiveNavigationFollowZoom(ahead: {
  closestAheadMeters?: number | null;
  currentBand?: FollowZoomBand;
}): { band: FollowZoomBand; zoomLevel: number } {
  const { closestAheadMeters, currentBand } = ahead;
  const meters = closestAheadMeters ?? Number.NaN;
  const isWithin = (band: FollowZoomBand, entryM: number, exitM: number) =>
    meters >= 0 && meters <= (currentBand === band ? exitM : entryM);
  if (isWithin('very_near', ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_M, ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_EXIT_M)) {
    return { band: 'very_near', zoomLevel: ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_ZOOM_LEVEL };
  }
  if (isWithin('near', ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_M, ACTIVE_NAVIGATION_FOLLOW_NEAR_EXIT_M)) {
    return { band: 'near', zoomLevel: ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_ZOOM_LEVEL };
  }
  return { band: 'normal', zoomLevel: ACTIVE_NAVIGATION_FOLLOW_ZOOM_LEVEL };
}

export type MotionSource = 'remote_driver' | 'local_device';

/** How long a marker takes to settle on its latest position. Its owner keeps it and hands it back with the next. */
export type ConfirmedMotionTiming = { identityKey: string; endpointTimestampMs: number | null; durationMs: number };

export const normalizeMotionDurationMs = (value: number): number =>
  Number.isFinite(value) ? clamp(Math.round(value), 0, LONGEST_MOTION_MS) : 0;

export function resolveConfirmedMotionDurationMs(intervalMs: number, source: MotionSource = 'remote_driver'): number {
  if (!Number.isFinite(intervalMs)) return 0;
  const cap =
    source === 'local_device'
      ? ACTIVE_NAVIGATION_LOCAL_ENDPOINT_SETTLE_CAP_MS
      : ACTIVE_NAVIGATION_CONFIRMED_ENDPOINT_SETTLE_CAP_MS;
  return normalizeMotionDurationMs(Math.min(intervalMs, cap));
}

export const canonicalMotionIdentityKey = (key: string): string => key.trim().replace(/[\r\n]/g, '_');

/** A position that is no newer than the last leaves the very same record. */
export function advanceConfirmedMotionTiming(next: {
  current: ConfirmedMotionTiming | null | undefined;
  identityKey: string;
  endpointTimestampMs: number | null | undefined;
  canonicalIntervalMs: number;
  source?: MotionSource;
}): ConfirmedMotionTiming {
  const { current, canonicalIntervalMs, source } = next;
  const identityKey = canonicalMotionIdentityKey(next.identityKey);
  const capturedAt = next.endpointTimestampMs ?? Number.NaN;
  const endpointTimestampMs = Number.isFinite(capturedAt) ? capturedAt : null;
  const settlingIn = (intervalMs: number) => ({
    identityKey,
    endpointTimestampMs,
    durationMs: resolveConfirmedMotionDurationMs(intervalMs, source),
  });
  if (current?.identityKey !== identityKey) return settlingIn(canonicalIntervalMs);
  if (endpointTimestampMs === null || current.endpointTimestampMs === null) return current;
  const gapMs = endpointTimestampMs - current.endpointTimestampMs;
  if (gapMs <= 0) return current;
  const jumps = gapMs >= ACTIVE_NAVIGATION_CONFIRMED_ENDPOINT_REANCHOR_GAP_MS;
  return settlingIn(jumps ? 0 : Math.max(canonicalIntervalMs, gapMs));
}

/** Names one continuous motion: whatever moves starts afresh, without a glide, when it changes. */
export function buildActiveNavigationMotionIdentity(motion: {
  role: string;
  actorId: string;
  rideId: string;
  mapEpoch: string;
  routeRevision: string;
}): string {
  const parts = [motion.actorId, motion.rideId, motion.mapEpoch, motion.routeRevision];
  return [motion.role, ...parts.map((part) => part.trim().replace(/[|\r\n]/g, '_'))].join('|');
}

const SAME_PLACE_DEGREES = 1e-9;

export const isSameMotionCoordinate = (a: MapPoint, b: MapPoint): boolean =>
  Math.abs(a[0] - b[0]) < SAME_PLACE_DEGREES && Math.abs(a[1] - b[1]) < SAME_PLACE_DEGREES;
