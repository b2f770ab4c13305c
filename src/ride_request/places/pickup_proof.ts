import { isFreshFix } from '../../location/fix_age';
import type { GeoPoint } from '../../toolkit/points';
import type { PickupLocationProof } from '../records';

export const PICKUP_LOCATION_PROOF_MAX_ACCURACY_M = 100;
export const PICKUP_LOCATION_PROOF_MAX_AGE_MS = 120_000;

type Coordinates = { latitude: unknown; longitude: unknown; accuracy?: unknown; mocked?: boolean };

/** What the rule reads of the location store. */
export type PickupLocationSnapshot = {
  rawLocation: Coordinates | null;
  rawUpdatedAtMs: number | null;
  location: Coordinates | null;
  updatedAtMs: number | null;
  source: string | null;
  isFallback: boolean;
  mocked: boolean | null;
  devLocationPreset: string | null;
};

export type PickupLocationRefusal =
  | 'unsupported_platform'
  | 'fallback_fix'
  | 'missing_source'
  | 'missing_fix'
  | 'invalid_coordinates'
  | 'missing_accuracy'
  | 'poor_accuracy'
  | 'dev_preset_disabled'
  | 'missing_timestamp'
  | 'stale_fix'
  | 'mocked_fix'
  | 'unknown_mock_status_android';

export type PickupLocationProofOutcome =
  { ok: true; proof: PickupLocationProof } | { ok: false; reason: PickupLocationRefusal };

const refused = (reason: PickupLocationRefusal): PickupLocationProofOutcome => ({ ok: false, reason });

function number(value: unknown): number | null {
  const read = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : null;
}

/**
 * When the fix was taken, as the server will reckon it; null when that is too long ago. Wi-Fi and cells give no time of
 * their own, so such a fix has that of the phone's clock, which only the phone can compare it with.
 */
function provableTime(takenAtMs: number, nowMs: number, serverNowMs: number): number | null {
  const isFreshBy = (clockMs: number) => isFreshFix(takenAtMs, PICKUP_LOCATION_PROOF_MAX_AGE_MS, clockMs, clockMs);
  if (isFreshBy(serverNowMs)) return takenAtMs;
  return isFreshBy(nowMs) ? Math.round(serverNowMs - (nowMs - takenAtMs)) : null;
}

/** The proof that the phone had a fresh, accurate and real fix, or the first reason why it has none. */
export function buildPickupLocationProof(
  snapshot: PickupLocationSnapshot,
  platform: string,
  nowMs: number,
  serverNowMs = nowMs,
): PickupLocationProofOutcome {
  const system = platform.toLowerCase();
  if (system !== 'android' && system !== 'ios') return refused('unsupported_platform');
  if (snapshot.isFallback || snapshot.source === 'fallback') return refused('fallback_fix');
  if (!snapshot.source) return refused('missing_source');
  const fix = snapshot.rawLocation ?? snapshot.location;
  if (!fix) return refused('missing_fix');

  const lat = number(fix.latitude);
  const lon = number(fix.longitude);
  if (lat === null || lon === null || Math.abs(lat) > 90 || Math.abs(lon) > 180) return refused('invalid_coordinates');
  const accuracy = number(fix.accuracy);
  if (accuracy === null || accuracy <= 0) return refused('missing_accuracy');
  if (accuracy > PICKUP_LOCATION_PROOF_MAX_ACCURACY_M) return refused('poor_accuracy');
  if (snapshot.devLocationPreset) return refused('dev_preset_disabled');

  const takenAt = number(snapshot.rawLocation ? snapshot.rawUpdatedAtMs : snapshot.updatedAtMs);
  if (takenAt === null) return refused('missing_timestamp');
  const capturedAt = provableTime(takenAt, nowMs, serverNowMs);
  if (capturedAt === null) return refused('stale_fix');
  if (snapshot.mocked) return refused('mocked_fix');
  if (system === 'android' && snapshot.mocked !== false) return refused('unknown_mock_status_android');

  return {
    ok: true,
    proof: {
      lat,
      lon,
      accuracy_m: accuracy,
      captured_at_ms: capturedAt,
      mocked: snapshot.mocked,
      platform: system,
      source: 'device_gnss',
    },
  };
}

/** The filtered fix alone. It may still be one that an app made up, though the newest isn't. */
const publishedOf = (snapshot: PickupLocationSnapshot): PickupLocationSnapshot => ({
  ...snapshot,
  rawLocation: null,
  rawUpdatedAtMs: null,
  mocked: snapshot.location?.mocked || snapshot.mocked,
});

/** For a price or a request: who steps indoors is still where the last good fix was. */
export function buildRequestLocationProof(
  snapshot: PickupLocationSnapshot,
  platform: string,
  nowMs: number,
  serverNowMs: number,
): PickupLocationProofOutcome {
  const newest = buildPickupLocationProof(snapshot, platform, nowMs, serverNowMs);
  return newest.ok ? newest : buildPickupLocationProof(publishedOf(snapshot), platform, nowMs, serverNowMs);
}

/** Where the map shows the passenger: the published fix, else the phone's own, if it would do as a proof. */
export function passengerHomeVisualLocation(
  snapshot: PickupLocationSnapshot,
  platform: string,
  nowMs: number,
  serverNowMs = nowMs,
): GeoPoint | null {
  for (const shown of [publishedOf(snapshot), snapshot]) {
    const outcome = buildPickupLocationProof(shown, platform, nowMs, serverNowMs);
    if (outcome.ok) return { lat: outcome.proof.lat, lon: outcome.proof.lon };
  }
  return null;
}
