/*
 * Reads from a ride record how far the trip has come and how many route changes are left. Both
 * readers take a record of unknown shape and give null when it doesn't tell.
 */
import { fieldsOf, numberOrNull } from '../../toolkit/lenient_values';

/**
 * Order is priority: the first name that holds a number is used, even if the number is 0.
 */
const PROGRESS_FIELDS = [
  'route_progress_ratio',
  'routeProgressRatio',
  'ride_progress_ratio',
  'rideProgressRatio',
  'progress_ratio',
  'progressRatio',
];
const PLANNED_DISTANCE_FIELDS = [
  'planned_route_distance_meters',
  'plannedRouteDistanceMeters',
  'initial_route_distance_meters',
  'initialRouteDistanceMeters',
  'route_total_distance_meters',
  'routeTotalDistanceMeters',
  'distance_meters',
  'distanceMeters',
];

/** How much of the trip is behind, from 0 to 1: the server's word, else by the planned distance. */
export function readPassengerRouteMutationProgressRatio(
  record: unknown,
  remainingMeters: number | null,
): number | null {
  const ride = fieldsOf(record);
  const told = PROGRESS_FIELDS.map((name) => numberOrNull(ride[name])).find((value) => value !== null);
  // A value above 1 is taken as a percentage: 85 gives 0.85 and 250 is capped at 1, while exactly
  // 1 means the whole trip.
  if (told !== undefined) return Math.min(1, Math.max(0, told > 1 ? told / 100 : told));
  // The negated comparison also turns NaN away.
  if (remainingMeters === null || !(remainingMeters >= 0)) return null;
  const route = fieldsOf(ride.route);
  // A planned distance shorter than what remains is passed over, which keeps the ratio from going
  // negative. With 10000 planned and 2500 left, the result is 0.75.
  const planned = [...PLANNED_DISTANCE_FIELDS.map((name) => ride[name]), route.distance_meters, route.distanceMeters]
    .map((value) => numberOrNull(value) ?? 0)
    .find((meters) => meters > 0 && meters >= remainingMeters);
  return planned === undefined ? null : (planned - remainingMeters) / planned;
}

/** Null when the server names no limit. */
export function passengerRouteMutationRemaining(
  record: unknown,
  kind: 'destination_changes' | 'stop_additions',
): number | null {
  const limits = fieldsOf(fieldsOf(record).passenger_route_mutation_limits);
  const remaining = numberOrNull(fieldsOf(limits[kind]).remaining);
  return remaining === null ? null : Math.floor(Math.max(0, remaining));
}
