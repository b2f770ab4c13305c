import { isFreshFix } from '../../location/fix_age';
import type { GeoPoint } from '../../toolkit/points';
import type { PickupLocationProof } from '../records';

export const PICKUP_LOCATION_PROOF_MAX_ACCURACY_M = 100;
export const PICKUP_LOCATION_PROOF_MAX_AGE_MS = 120_000;

type Coordinates = { latitude: unknown; longitude: unknown; accuracy?: unknown };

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

  const capturedAt = number(snapshot.rawLocation ? snapshot.rawUpdatedAtMs : snapshot.updatedAtMs);
  if (capturedAt === null) return refused('missing_timestamp');
  if (!isFreshFix(capturedAt, PICKUP_LOCATION_PROOF_MAX_AGE_MS, nowMs, serverNowMs)) return refused('stale_fix');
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

/** Where the map shows the passenger: the published fix, if it would do as a proof. */
export function passengerHomeVisualLocation(
  snapshot: PickupLocationSnapshot,
  platform: string,
  nowMs: number,
  serverNowMs = nowMs,
): GeoPoint | null {
  const published = { ...snapshot, rawLocation: null, rawUpdatedAtMs: null };
  const outcome = buildPickupLocationProof(published, platform, nowMs, serverNowMs);
  return outcome.ok ? { lat: outcome.proof.lat, lon: outcome.proof.lon } : null;
}
