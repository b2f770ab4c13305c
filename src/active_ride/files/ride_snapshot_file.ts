/*
 * Keeps a ride record in a JSON file and gives it back only while it still fits the question
 * asked. Saving and loading share one test of a usable ride, and loading also checks the schema,
 * ride id, age and owner. A refusal reads as null, just like an absent file.
 */
import { z } from 'zod';
import { readRideRecord } from '../../core_api/endpoints/ride';
import { clock } from '../../platform/clock';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { isOnEarth } from '../../toolkit/points';
import type { PassengerRideRecord } from '../record/ride_record';
import { rideFile } from './ride_files';

const SCHEMA_VERSION = 'active_ride_snapshot.v2';
export const ACTIVE_RIDE_SNAPSHOT_MAX_AGE_MS = 86_400_000;

const fileOf = (rideId: string) => rideFile('active-ride-snapshots', rideId);

/**
 * Text that is no date becomes NaN. Comparisons with NaN are false, so such a file never counts as
 * recent.
 */
const time = z.string().transform(Date.parse);
const snapshot = z.object({
  schema_version: z.literal(SCHEMA_VERSION),
  saved_at: time,
  last_server_verified_at: time,
  owner_passenger_id: z.string().trim(),
  ride: z.unknown().transform(readRideRecord),
});

const isPlace = (lat: unknown, lon: unknown) =>
  isOnEarth(numberOrNull(lat) ?? Number.NaN, numberOrNull(lon) ?? Number.NaN);

const isUsable = (ride: PassengerRideRecord) =>
  [ride.id, ride.status, ride.passenger_id].every(trimmed) &&
  isPlace(ride.from_lat, ride.from_lon) &&
  isPlace(ride.to_lat, ride.to_lon);

export async function saveActiveRideSnapshot(ride: PassengerRideRecord): Promise<void> {
  if (!isUsable(ride)) return;
  const now = new Date(clock.now()).toISOString();
  await fileOf(trimmed(ride.id)).write({
    schema_version: SCHEMA_VERSION,
    saved_at: now,
    last_server_verified_at: now,
    owner_passenger_id: trimmed(ride.passenger_id),
    ride,
  });
}

/** An empty `expectedPassengerId` takes any owner. A file that is refused stays on disk. */
export async function loadActiveRideSnapshot(
  rideId: string,
  expectedPassengerId: string,
  nowMs = clock.now(),
): Promise<PassengerRideRecord | null> {
  const saved = snapshot.safeParse(await fileOf(rideId).read()).data;
  // The file name does not prove whose file it is: "ab/c d" and "ab_c_d" share one, so the id
  // inside decides.
  if (!saved?.ride || !isUsable(saved.ride) || trimmed(saved.ride.id) !== rideId.trim()) return null;
  const ageMs = nowMs - saved.saved_at;
  const isRecent =
    ageMs >= 0 && ageMs <= ACTIVE_RIDE_SNAPSHOT_MAX_AGE_MS && saved.last_server_verified_at <= saved.saved_at;
  const owner = saved.owner_passenger_id;
  // Without an expected passenger the second test compares the owner with itself, while the first
  // still holds it to the ride's own passenger.
  const isOwn = owner === trimmed(saved.ride.passenger_id) && owner === (expectedPassengerId.trim() || owner);
  return isRecent && isOwn ? saved.ride : null;
}

export const clearActiveRideSnapshot = (rideId: string): Promise<void> => fileOf(rideId).remove();
