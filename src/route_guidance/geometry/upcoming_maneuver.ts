/*
 * Chooses the maneuver to announce and tells how far ahead it is. The car is placed on the line
 * once, then the maneuvers are walked in their given order and the first that is not ruled out is
 * returned. Car and maneuvers are both measured along the same prepared line, so their distances
 * can be subtracted directly.
 */
import { numberOrNull, textOf } from '../../toolkit/lenient_values';
import { isNavigationArrivalManeuver, type ManeuverType } from '../presentation/maneuver_presentation';
import type { RouteManeuver } from '../route_result';
import { isMeasure, locateOnRoute } from './line_ahead';
import type { LocationOnRoute } from './prepared_route';

const PASSED_TOLERANCE_M = 10;
const NEAR_ZERO_M = 15;
const NEAR_THE_END_M = 60;
const START_TYPES = [1, 2, 3];

export type PassengerUpcomingManeuver = {
  maneuver: RouteManeuver;
  distanceAheadMeters: number;
  driverProgressMeters: number;
  maneuverProgressMeters: number;
  remainingRouteDistanceMeters: number;
};

/**
 * A type that can't be read as a number counts as 0, which is not in the list.
 */
export const isStartManeuver = (maneuverType: ManeuverType): boolean =>
  START_TYPES.includes(numberOrNull(maneuverType) ?? 0);

/**
 * The next thing that the driver does. The arrival counts only near the end, and the start only while it is not under
 * the car. Maneuvers that are out of the route's order give none: a wrong turn is worse than no turn.
 */
export function selectPassengerUpcomingManeuver({
  maneuvers,
  passedToleranceMeters,
  nearZeroThresholdMeters,
  remainingRouteThresholdMeters,
  ...where
}: LocationOnRoute & {
  maneuvers: readonly RouteManeuver[] | null | undefined;
  passedToleranceMeters?: number;
  nearZeroThresholdMeters?: number;
  remainingRouteThresholdMeters?: number;
}): PassengerUpcomingManeuver | null {
  // Without maneuvers the line is not searched at all.
  const found = Array.isArray(maneuvers) && maneuvers.length > 0 ? locateOnRoute(where) : null;
  if (!found) return null;
  const { geometry, progressMeters: driverProgressMeters, remainingMeters: remainingRouteDistanceMeters } = found;
  const last = geometry.coordinates.length - 1;
  const toleranceM = limitOr(passedToleranceMeters, PASSED_TOLERANCE_M);
  const isFarFromTheEnd = remainingRouteDistanceMeters > limitOr(remainingRouteThresholdMeters, NEAR_THE_END_M);

  let previousBegin = 0;
  for (const maneuver of maneuvers ?? []) {
    if (textOf(maneuver?.instruction).trim() === '') continue;
    const begin = readClampedShapeIndex(maneuver.beginShapeIndex, last);
    // Equal indices are allowed. The check reaches only as far as the walk, so disorder after the
    // chosen maneuver goes unnoticed.
    if (begin === null || begin < previousBegin) return null;
    previousBegin = begin;
    const maneuverProgressMeters = geometry.cumulativeDistancesMeters[begin] ?? 0;
    // A turn at 500 m stays current for a car at 509 m and is passed at 511 m.
    if (maneuverProgressMeters + toleranceM < driverProgressMeters) continue;
    // Within the tolerance the car may already be past the maneuver; the distance then reads 0,
    // not negative.
    const distanceAheadMeters = Math.max(0, maneuverProgressMeters - driverProgressMeters);
    // Near the end neither exclusion applies, which is what lets the arrival through.
    if (isFarFromTheEnd) {
      const end = readClampedShapeIndex(maneuver.endShapeIndex, last) ?? begin;
      if (isTerminalOrArrivalManeuver(maneuver, begin >= last && end >= last)) continue;
      const isUnderTheCar = distanceAheadMeters <= limitOr(nearZeroThresholdMeters, NEAR_ZERO_M);
      if (isStartManeuver(maneuver.maneuverType) && isUnderTheCar) continue;
    }
    return {
      maneuver,
      distanceAheadMeters,
      driverProgressMeters,
      maneuverProgressMeters,
      remainingRouteDistanceMeters,
    };
  }
  return null;
}

/**
 * A given 0 counts as a limit; a negative or non-finite one gives way to the usual value.
 */
const limitOr = (given: number | undefined, usual: number) => (isMeasure(given) ? given : usual);

function readClampedShapeIndex(value: unknown, last: number): number | null {
  const index = numberOrNull(value);
  return index === null ? null : Math.min(last, Math.max(0, Math.round(index)));
}

/**
 * A maneuver at the last point that still has a distance or duration is kept, unless its type says
 * arrival.
 */
function isTerminalOrArrivalManeuver(maneuver: RouteManeuver, liesAtTheEnd: boolean): boolean {
  const hasLength = [maneuver.distanceMeters, maneuver.durationSeconds].some((size) => (numberOrNull(size) ?? 0) > 0);
  return isNavigationArrivalManeuver(maneuver.maneuverType) || (liesAtTheEnd && !hasLength);
}
