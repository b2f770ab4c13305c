/*
 * Turns a position fix into the fields sent as evidence of a delivery, or throws if the fix can't
 * serve as such. The fix's own time is reported, not the time of the call.
 */
import { kelvoProductionProfile } from '../../../core_api/edition_profile';
import { clock } from '../../../platform/clock';

const OLDEST_FIX_MS = 60_000;

export const LOCATION_PROVENANCE = kelvoProductionProfile()
  ? 'DEVICE_LOCATION_PIPELINE'
  : 'DEVICE_LOCATION_PIPELINE_DEV';

export type DeviceLocationPayload = {
  lat: string;
  lon: string;
  accuracy_m: string;
  confidence: '1';
  observed_at: string;
  provenance: string;
  device_location: { pipeline_contract: 'DRIVER_CANONICAL_LOCATION_PIPELINE'; mocked: false };
};

type Fix = { lat: number; lon: number; accuracy: number; timestamp: number };

/** Where the phone is, as evidence: only a recent fix that is known not to be mocked will do. */
export function deliveryLocation(
  fix: Fix | null | undefined,
  mocked: boolean | undefined,
  now = clock.now(),
): DeviceLocationPayload {
  // Both ends count: an age of 0 or 60,000 ms passes, while a fix later than `now` fails.
  const isRecent = fix && now >= fix.timestamp && now - fix.timestamp <= OLDEST_FIX_MS;
  // An unknown `mocked` is refused like a true one. `isFinite` is needed for NaN, which `<= 0`
  // would let through.
  if (!isRecent || mocked !== false || !Number.isFinite(fix.accuracy) || fix.accuracy <= 0) {
    throw new Error('CURRENT_DEVICE_PIPELINE_FIX_REQUIRED');
  }
  return {
    lat: String(fix.lat),
    lon: String(fix.lon),
    accuracy_m: String(fix.accuracy),
    confidence: '1',
    observed_at: new Date(fix.timestamp).toISOString(),
    provenance: LOCATION_PROVENANCE,
    device_location: { pipeline_contract: 'DRIVER_CANONICAL_LOCATION_PIPELINE', mocked: false },
  };
}
