/*
 * Measures how far the car is from its target, and derives from that whether a stop may still be
 * removed and whether the ride is shown as arriving at the drop-off. Distances start at
 * driverOnRoute.point; where several are known, the smallest counts.
 */
import { isMeasure } from '../../route_guidance/geometry/line_ahead';
import { fromMapPoint, type GeoPoint, getDistanceMeters } from '../../toolkit/points';
import { runtimeRouteTarget } from '../places';
import { derived, type RideState } from '../ride_state';
import { dropoffNavigationClosed } from '../room/presence';
import {
  DROPOFF_ARRIVAL_RADIUS_M,
  isPassengerDropoffArrivalPresentation,
  ROUTE_ARRIVAL_M,
} from './rules/dropoff_arrival';
import { selectRouteLineEnds, selectRouteToTarget } from './shown_route';

const STOP_REMOVAL_LOCK_M = 1000;

const fromTheCar = (s: RideState, point: GeoPoint) => getDistanceMeters(s.driverOnRoute.point, point);

/**
 * Undefined without a route line, which smallest then leaves out.
 */
function toLineEnd(s: RideState): number | undefined {
  const end = selectRouteLineEnds(s)?.end;
  return end && fromTheCar(s, fromMapPoint(end));
}

/**
 * Values that isMeasure refuses are skipped. If none remain, Math.min gives Infinity, which lies
 * within no radius.
 */
const smallest = (...distances: (number | undefined)[]) => Math.min(...distances.filter(isMeasure));

/**
 * Either distance is enough: a stop 1200 m away is locked if the line ends 900 m from the car.
 */
export function selectStopRemovalLocked(s: RideState): boolean {
  const target = runtimeRouteTarget(s);
  return target?.kind === 'stop' && smallest(fromTheCar(s, target.point), toLineEnd(s)) <= STOP_REMOVAL_LOCK_M;
}

/** The shortest of what is known of the way to the drop-off, while that is the target. */
export const selectDropoffProximityMeters = derived(
  (s) => [s],
  (s): number | null => {
    const target = runtimeRouteTarget(s);
    if (target?.kind !== 'dropoff') return null;
    const direct = fromTheCar(s, target.point);
    const route = selectRouteToTarget(s);
    // Example: 420 m direct, 380 m to the line's end and 510 m by route give 380. Without a route
    // only the direct distance counts.
    return route ? smallest(direct, toLineEnd(s), route.distanceMeters) : direct;
  },
);

export const selectDropoffArrival = derived(
  (s) => [
    dropoffNavigationClosed(s),
    s.phase,
    runtimeRouteTarget(s)?.kind,
    selectDropoffProximityMeters(s),
    s.driverOnRoute.upcoming?.remainingRouteDistanceMeters,
  ],
  (navigationClosed, phase, targetKind, dropoffProximityMeters, remainingRouteDistanceMeters) =>
    isPassengerDropoffArrivalPresentation({
      navigationClosed,
      phase,
      targetKind,
      dropoffProximityMeters,
      arrivalRadiusMeters: DROPOFF_ARRIVAL_RADIUS_M,
      remainingRouteDistanceMeters,
      routeArrivalMeters: ROUTE_ARRIVAL_M,
    }),
);
