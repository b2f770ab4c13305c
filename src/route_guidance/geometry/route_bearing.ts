import { computeBearingDegrees } from '../../toolkit/points';
import {
  computePassengerRouteProgressMeters,
  interpolatePreparedPassengerRouteCoordinateAtProgress,
  type LocationOnRoute,
} from './prepared_route';

const LOOK_M = 8;
const SHORTEST_STRETCH_M = 0.5;

/** The direction of the last metres driven, so that the map turns after the car; at the very start, of the first. */
export function computePassengerRouteFollowHeadingDegrees(where: LocationOnRoute): number | null {
  const progress = computePassengerRouteProgressMeters(where);
  if (!progress) return null;
  const { progressMeters, snappedCoordinate } = progress;
  const looksBack = progressMeters > SHORTEST_STRETCH_M;
  const other = interpolatePreparedPassengerRouteCoordinateAtProgress({
    coordinates: where.coordinates,
    targetProgressMeters: progressMeters + (looksBack ? -LOOK_M : LOOK_M),
  });
  if (!other) return null;
  return looksBack ? computeBearingDegrees(other, snappedCoordinate) : computeBearingDegrees(snappedCoordinate, other);
}
