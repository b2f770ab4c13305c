/*
 * Checks the position that a phone sends as proof for a pickup. The first check that fails decides
 * the code, and later ones build on the types that earlier ones have settled, so their order
 * matters.
 */
import { Refusal } from '../../refusal';
import { metresBetween, type Point } from '../../town/countries';
import type { World } from '../../world';

const OLDEST_MS = 120_000;
const GREATEST_LEAD_MS = 5000;
const WORST_ACCURACY_M = 100;
/** A car may be sent this far from where the passenger stands. */
const REACH_M = 5000;

/** Why a pickup doesn't count as proved; null when it does. */
export function pickupRefusal({ clock }: World, proof: unknown, pickup: Point): Refusal | null {
  // A missing proof is read as an empty object, so that the destructuring doesn't throw before the
  // check below can refuse it.
  const { lat, lon, accuracy_m, captured_at_ms, mocked, platform, source } = (proof ?? {}) as Record<string, unknown>;
  const refused = (code: string) => new Refusal(422, { code });
  if (typeof proof !== 'object' || proof === null) return refused('pickup_location_proof_required');
  if (typeof lat !== 'number' || typeof lon !== 'number') return refused('pickup_location_coordinate_invalid');
  if (typeof accuracy_m !== 'number' || accuracy_m <= 0 || accuracy_m > WORST_ACCURACY_M) {
    return refused('pickup_location_accuracy_insufficient');
  }
  if (typeof captured_at_ms !== 'number') return refused('pickup_location_timestamp_invalid');
  // Negative when the phone's clock runs ahead. Ages from -5 to 125 seconds pass.
  const age = clock.now() - captured_at_ms;
  if (age < -GREATEST_LEAD_MS) return refused('pickup_location_timestamp_future');
  if (age > OLDEST_MS + GREATEST_LEAD_MS) return refused('pickup_location_proof_stale');
  if (platform !== 'android' && platform !== 'ios') return refused('pickup_location_platform_invalid');
  if (mocked === true) return refused('pickup_location_mocked');
  // Android has to state false outright, while on iOS a missing signal passes.
  if (platform === 'android' && mocked !== false) return refused('pickup_location_mock_signal_required');
  if (source !== 'device_gnss') return refused('pickup_location_source_invalid');
  return metresBetween({ lat, lon }, pickup) > REACH_M ? refused('pickup_outside_allowed_radius') : null;
}
