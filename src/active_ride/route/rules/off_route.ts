/*
 * Counts sightings of the car away from its route, one position at a time. Nothing is remembered
 * here: the caller hands back the last candidate and stores the one it gets, where null means that
 * the count starts afresh.
 */
import { type GeoPoint, getDistanceMeters } from '../../../toolkit/points';

export const OFF_ROUTE_THRESHOLD_M = 25;
export const OFF_ROUTE_REQUIRED_HITS = 2;
const SAME_DETOUR_MS = 20_000;
const SAME_DETOUR_M = 120;

/** Sightings of the car away from its route, one after another. A single stray fix proves nothing. */
export type PassengerOffRouteCandidate = GeoPoint & {
  targetKind: string;
  snapDistanceMeters: number;
  hits: number;
  recordedAtMs: number;
};

export function nextPassengerOffRouteCandidate({
  previous,
  origin,
  targetKind,
  snapDistanceMeters,
  nowMs,
}: {
  previous: PassengerOffRouteCandidate | null;
  origin: GeoPoint;
  targetKind: string;
  snapDistanceMeters: number | null;
  nowMs: number;
}): PassengerOffRouteCandidate | null {
  // Exactly 25 m still counts as on the route, and an unknown distance ends the count too.
  if (snapDistanceMeters === null || snapDistanceMeters <= OFF_ROUTE_THRESHOLD_M) return null;
  // Measured from the last sighting, not the first, so a long detour goes on counting while fixes
  // keep coming.
  const goesOn =
    previous?.targetKind === targetKind &&
    nowMs - previous.recordedAtMs <= SAME_DETOUR_MS &&
    getDistanceMeters(previous, origin) <= SAME_DETOUR_M;
  const hits = goesOn ? previous.hits + 1 : 1;
  return { lat: origin.lat, lon: origin.lon, targetKind, snapDistanceMeters, hits, recordedAtMs: nowMs };
}
