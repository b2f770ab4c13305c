import type { MapPoint } from '../platform/map.types';
import { positionBetween } from '../route_guidance/route_line';
import { fieldsOf } from '../toolkit/lenient_values';
import { clamp } from '../toolkit/numbers';
import { ACTIVE_NAVIGATION_MAX_SUPPORTED_SPEED_MPS } from './confirmed_progress';
import { canonicalMotionIdentityKey, normalizeMotionDurationMs } from './motion_timing';

const POOREST_ACCURACY_M = 20;

/** A confirmed position, as it is handed to a view that moves its marker there by itself. */
export type ActiveNavigationMotionEndpoint = {
  identityKey: string;
  /** Counts up within one motion. */
  sequence: number;
  longitude: number;
  latitude: number;
  /** Clockwise from north, from 0 up to 360. */
  bearing: number;
  durationMs: number;
  visible: boolean;
  roadLabel: string | null;
};

/** Brings a car's position into the form that such a view takes. @public */
export function createActiveNavigationMotionEndpoint(next: {
  identityKey: string;
  sequence: number;
  coordinate: MapPoint;
  bearing: number;
  durationMs: number;
  visible: boolean;
  roadLabel?: string | null;
}): ActiveNavigationMotionEndpoint {
  const [longitude, latitude] = next.coordinate;
  if (!Number.isFinite(longitude) || !Number.isFinite(latitude)) {
    throw new Error('ACTIVE_NAVIGATION_MOTION_COORDINATE_REJECTED');
  }
  return {
    identityKey: canonicalMotionIdentityKey(next.identityKey),
    sequence: Math.max(0, Math.trunc(next.sequence) || 0),
    longitude,
    latitude,
    bearing: Number.isFinite(next.bearing) ? ((next.bearing % 360) + 360) % 360 : 0,
    durationMs: normalizeMotionDurationMs(next.durationMs),
    visible: next.visible,
    roadLabel: next.roadLabel?.trim() || null,
  };
}

/**
 * Whether an endpoint carries its motion on, starts another one, or comes too late.
 * @public
 */
export function classifyMotionEndpoint({
  currentIdentityKey,
  currentSequence,
  next,
}: {
  currentIdentityKey: string;
  currentSequence: number;
  next: Pick<ActiveNavigationMotionEndpoint, 'identityKey' | 'sequence'>;
}): 'advance' | 'reset' | 'reject' {
  if (!next.identityKey) return 'reject';
  if (next.identityKey !== currentIdentityKey) return 'reset';
  return next.sequence > currentSequence ? 'advance' : 'reject';
}

/** Where a marker is on its way between two confirmed positions. @public */
export const interpolateConfirmedMotionCoordinate = (from: MapPoint, to: MapPoint, fraction: number): MapPoint =>
  positionBetween(from, to, clamp(fraction || 0, 0, 1));

const isWithin = (value: unknown, most: number): value is number =>
  typeof value === 'number' && value >= 0 && value <= most;

/**
 * What a fix tells about the next seconds; null unless its speed and its accuracy are both to be believed.
 * @public
 */
export function locationPrediction(fix: unknown): { speedMps: number; accuracyMeters: number } | null {
  const fields = fieldsOf(fix);
  const speedMps = fields.speed_mps ?? fields.speed;
  const accuracyMeters = fields.accuracy_m ?? fields.accuracy;
  const isBelievable =
    isWithin(speedMps, ACTIVE_NAVIGATION_MAX_SUPPORTED_SPEED_MPS) &&
    isWithin(accuracyMeters, POOREST_ACCURACY_M) &&
    accuracyMeters > 0;
  return isBelievable ? { speedMps, accuracyMeters } : null;
}
