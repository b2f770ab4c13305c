import { isMeasure } from '../../../route_guidance/geometry/line_ahead';
import { type GeoPoint, haversineMeters, isOnEarth } from '../../../toolkit/points';

export const DROPOFF_ARRIVAL_RADIUS_M = 45;
const DROPOFF_LEFT_AGAIN_M = 300;
/** So little of a line is as good as none. */
export const ROUTE_ARRIVAL_M = 8;

type Metres = number | null | undefined;

const isWithin = (metres: Metres, limit: Metres) => isMeasure(metres) && isMeasure(limit) && metres <= limit;

/** Whether screen, banner and voice present the ride as arrived. */
export function isPassengerDropoffArrivalPresentation(ride: {
  navigationClosed: boolean;
  phase: string;
  targetKind: string | null | undefined;
  dropoffProximityMeters: Metres;
  arrivalRadiusMeters: Metres;
  remainingRouteDistanceMeters: Metres;
  routeArrivalMeters: Metres;
}): boolean {
  if (ride.navigationClosed) return true;
  if (ride.phase !== 'in_progress' || ride.targetKind !== 'dropoff') return false;
  return (
    isMeasure(ride.dropoffProximityMeters) &&
    (isWithin(ride.dropoffProximityMeters, ride.arrivalRadiusMeters) ||
      isWithin(ride.remainingRouteDistanceMeters, ride.routeArrivalMeters))
  );
}

/**
 * Once the car has been at the drop-off, the guidance stays closed while it looks for a place to stop nearby. Further
 * away it had only passed, or its position was wrong.
 */
export function shouldClosePassengerDropoffNavigation(ride: {
  phase: string;
  alreadyClosed: boolean;
  targetKind: string | null | undefined;
  driverLocation: GeoPoint | null | undefined;
  targetLocation: GeoPoint | null | undefined;
  arrivalRadiusMeters: Metres;
}): boolean {
  if (ride.phase.toLowerCase() !== 'in_progress') return false;
  const { driverLocation: driver, targetLocation: target } = ride;
  const areKnown = driver && target && isOnEarth(driver.lat, driver.lon) && isOnEarth(target.lat, target.lon);
  if (!areKnown) return ride.alreadyClosed;
  const metres = haversineMeters(driver, target);
  if (ride.alreadyClosed) return metres <= DROPOFF_LEFT_AGAIN_M;
  return ride.targetKind?.toLowerCase() === 'dropoff' && isWithin(metres, ride.arrivalRadiusMeters);
}
