/*
 * Records that a passenger confirmed a pickup, and decides whether that confirmation still holds
 * when a draft is restored. Both ways read points through the same range check, but bad input
 * throws when a confirmation is made and merely drops it on a restore.
 */
import type { GeoPoint } from '../../toolkit/points';
import { isSamePoint } from '../../toolkit/points';

export const REQUEST_RIDE_DRAFT_SCHEMA = 'passenger_request_ride_draft_v3';
export const REQUEST_RIDE_DRAFT_SCHEMA_V2 = 'passenger_request_ride_draft_v2';

/**
 * About one centimetre of latitude.
 */
const SAME_PICKUP_DEGREES = 1e-7;

/** The passenger's own word for a pickup; only with it does a restored draft keep the pickup confirmed. */
export type ExplicitPickupConfirmation = { kind: 'passenger_explicit'; confirmedAtMs: number; pickup: GeoPoint };

export type RestoredPickupAuthority = {
  pickup: GeoPoint | null;
  confirmedPickup: GeoPoint | null;
  explicitConfirmationAtMs: number | null;
};

function usablePoint(value: unknown): GeoPoint | null {
  if (typeof value !== 'object' || value === null) return null;
  const { lat, lon } = value as { lat?: unknown; lon?: unknown };
  // `Number` turns null and '' into 0, which would put a missing coordinate on the equator. NaN
  // fails the range check below instead, while text such as "38.5" is read as a number.
  const [latitude, longitude] = [lat, lon].map((part) => (part === null || part === '' ? Number.NaN : Number(part)));
  const inRange = Math.abs(latitude as number) <= 90 && Math.abs(longitude as number) <= 180;
  return inRange ? { lat: latitude as number, lon: longitude as number } : null;
}

const isInstant = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value) && value > 0;

export function createExplicitPickupConfirmation(point: unknown, confirmedAtMs: number): ExplicitPickupConfirmation {
  const pickup = usablePoint(point);
  if (!pickup || !isInstant(confirmedAtMs)) throw new Error('PASSENGER_PICKUP_CONFIRMATION_INVALID');
  return { kind: 'passenger_explicit', confirmedAtMs, pickup };
}

/** Whether a draft's pickup still counts as confirmed, or has to be confirmed again. */
export function resolveRestoredPickupAuthority(draft: {
  schema: unknown;
  pickup: unknown;
  confirmedPickup: unknown;
  confirmation: { kind?: unknown; confirmedAtMs?: unknown; pickup?: unknown } | null | undefined;
}): RestoredPickupAuthority {
  const pickup = usablePoint(draft.pickup);
  const confirmed = usablePoint(draft.confirmedPickup);
  const word = usablePoint(draft.confirmation?.pickup);
  const confirmedAtMs = draft.confirmation?.confirmedAtMs;
  // All three points must agree, so a pickup moved after the confirmation loses it. A draft with
  // the v2 schema has to be confirmed again, whatever it holds.
  const stands =
    draft.schema === REQUEST_RIDE_DRAFT_SCHEMA &&
    draft.confirmation?.kind === 'passenger_explicit' &&
    isInstant(confirmedAtMs) &&
    pickup !== null &&
    confirmed !== null &&
    word !== null &&
    isSamePoint(pickup, confirmed, SAME_PICKUP_DEGREES) &&
    isSamePoint(confirmed, word, SAME_PICKUP_DEGREES);
  // A pickup that doesn't stand is still returned, so it can be offered for a new confirmation.
  return stands
    ? { pickup: confirmed, confirmedPickup: confirmed, explicitConfirmationAtMs: confirmedAtMs }
    : { pickup, confirmedPickup: null, explicitConfirmationAtMs: null };
}
