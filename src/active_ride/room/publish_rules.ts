import { isFreshFix } from '../../location/fix_age';
import { numberOrNull } from '../../toolkit/lenient_values';
import type { GeoPoint } from '../../toolkit/points';
import { isPassengerStopWaitingForRendezvous } from '../places';
import type { PassengerActiveRidePhase } from '../record/phases';

/** Only while driver and passenger have yet to find each other. */
export const shouldPublishPassengerRideLocation = (phase: PassengerActiveRidePhase, stopStatus: string): boolean =>
  phase === 'in_progress' ? isPassengerStopWaitingForRendezvous(stopStatus) : phase !== 'completed';

export type PassengerPublishLocation =
  | { ok: true; point: GeoPoint; reason: 'stable' | 'stable_dev_preset' }
  | { ok: false; point: null; reason: 'skipped_no_stable_location' | 'skipped_stale_stable_location' };

/** The fix to send. A place that a developer has set never grows old. */
export function selectPassengerPublishLocation(of: {
  stableLocation: { latitude: unknown; longitude: unknown } | null;
  stableUpdatedAtMs: number | null;
  stableSource: string | null;
  nowMs: number;
  serverNowMs?: number;
  staleAfterMs: number;
}): PassengerPublishLocation {
  const lat = numberOrNull(of.stableLocation?.latitude);
  const lon = numberOrNull(of.stableLocation?.longitude);
  if (lat === null || lon === null) return { ok: false, point: null, reason: 'skipped_no_stable_location' };
  if (of.stableSource === 'devPreset') return { ok: true, point: { lat, lon }, reason: 'stable_dev_preset' };
  if (!isFreshFix(of.stableUpdatedAtMs ?? Number.NaN, of.staleAfterMs, of.nowMs, of.serverNowMs ?? of.nowMs)) {
    return { ok: false, point: null, reason: 'skipped_stale_stable_location' };
  }
  return { ok: true, point: { lat, lon }, reason: 'stable' };
}

/** A passenger who stands still is sent too, only seldom. */
export function shouldPublishPassengerLocationNow(of: {
  elapsedMs: number;
  movedM: number;
  minIntervalMs: number;
  minMoveM: number;
  stationaryHeartbeatMs: number;
}): boolean {
  return of.elapsedMs >= (of.movedM < of.minMoveM ? of.stationaryHeartbeatMs : of.minIntervalMs);
}
