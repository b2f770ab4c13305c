import { type GeoPoint, getDistanceMeters } from '../../toolkit/points';
import { isPassengerStopWaitingForRendezvous } from '../places';
import type { PassengerActiveRidePhase } from '../record/phases';

const STALE_AFTER_MS = 60_000;
const MIN_INTERVAL_MS = 1000;
const MIN_MOVE_M = 5;
const STATIONARY_HEARTBEAT_MS = 10_000;

/** Only while driver and passenger have yet to find each other. */
export const shouldPublishPassengerRideLocation = (phase: PassengerActiveRidePhase, stopStatus: string): boolean =>
  phase === 'in_progress' ? isPassengerStopWaitingForRendezvous(stopStatus) : phase !== 'completed';

export type TimedPoint = { point: GeoPoint; atMs: number };

export function shouldPublishPassengerLocationNow(
  fix: TimedPoint,
  lastSent: TimedPoint | null,
  nowMs: number,
): boolean {
  if (nowMs - fix.atMs > STALE_AFTER_MS) return false;
  if (!lastSent) return true;
  const hasMoved = getDistanceMeters(lastSent.point, fix.point) >= MIN_MOVE_M;
  return nowMs - lastSent.atMs >= (hasMoved ? MIN_INTERVAL_MS : STATIONARY_HEARTBEAT_MS);
}
