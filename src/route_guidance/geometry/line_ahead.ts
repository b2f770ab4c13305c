import type { MapPoint } from '../../platform/map.types';
import { positionDistanceMeters, toMapPoint } from '../../toolkit/points';
import {
  computePreparedPassengerRouteProgressMeters,
  type LocationOnRoute,
  preparePassengerRouteGeometry,
} from './prepared_route';

const START_CONNECTOR_M = 3;
const DISTINCT_M = 1;

export const isMeasure = (value: number | null | undefined): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;

/** A line, a location's place on it and the length that is left from there; null when either can't be read. */
export function locateOnRoute({ coordinates, driverLocation }: LocationOnRoute) {
  const geometry = preparePassengerRouteGeometry(coordinates);
  const progress = computePreparedPassengerRouteProgressMeters(geometry, driverLocation);
  if (!geometry || !progress) return null;
  return { geometry, ...progress, remainingMeters: Math.max(0, geometry.totalRouteMeters - progress.progressMeters) };
}

/** Starts at the vehicle when it is on the line, and at its foot point when it is beside it. */
export function buildPassengerRemainingRouteCoordinates({
  maxStartConnectorMeters,
  hideWhenRemainingBelowMeters: hideBelow,
  ...where
}: LocationOnRoute & { maxStartConnectorMeters?: number; hideWhenRemainingBelowMeters?: number }): MapPoint[] | null {
  const found = locateOnRoute(where);
  if (!found || !where.driverLocation || (isMeasure(hideBelow) && found.remainingMeters <= hideBelow)) return null;
  const ahead: MapPoint[] = [];
  const pushDistinctCoordinate = (position: MapPoint) => {
    const last = ahead.at(-1);
    if (!last || positionDistanceMeters(last, position) > DISTINCT_M) ahead.push(position);
  };
  const connectorM = isMeasure(maxStartConnectorMeters) ? maxStartConnectorMeters : START_CONNECTOR_M;
  if (found.snapDistanceMeters <= connectorM) pushDistinctCoordinate(toMapPoint(where.driverLocation));
  pushDistinctCoordinate(found.snappedCoordinate);
  found.geometry.coordinates.slice(found.segmentIndex + 1).forEach(pushDistinctCoordinate);
  return ahead.length < 2 ? null : ahead;
}

export type ActiveRouteLiveMetrics = {
  remainingDistanceMeters: number;
  remainingDurationSeconds: number;
  progressRatio: number;
};

/** The route's own stated distance and time, scaled by the share of its line that is still ahead. */
export function projectPassengerActiveRouteLiveMetrics({
  routeDistanceMeters,
  routeDurationSeconds,
  maximumSnapDistanceMeters,
  ...where
}: LocationOnRoute & {
  routeDistanceMeters: number | null | undefined;
  routeDurationSeconds: number | null | undefined;
  maximumSnapDistanceMeters: number;
}): ActiveRouteLiveMetrics | null {
  const found = locateOnRoute(where);
  if (!found || found.geometry.totalRouteMeters <= 0) return null;
  if (!isMeasure(routeDistanceMeters) || !isMeasure(routeDurationSeconds)) return null;
  if (!isMeasure(maximumSnapDistanceMeters) || found.snapDistanceMeters > maximumSnapDistanceMeters) return null;
  const progressRatio = Math.min(1, found.progressMeters / found.geometry.totalRouteMeters);
  return {
    remainingDistanceMeters: routeDistanceMeters * (1 - progressRatio),
    remainingDurationSeconds: routeDurationSeconds * (1 - progressRatio),
    progressRatio,
  };
}

/** How far it is to the next turn or to the end of the line, whichever comes first. */
export function computePassengerNavigationClosestAheadMeters({
  nextManeuverDistanceMeters: toTurn,
  ...where
}: LocationOnRoute & { nextManeuverDistanceMeters: number | null | undefined }): number | null {
  const found = locateOnRoute(where);
  return found && Math.min(found.remainingMeters, isMeasure(toTurn) ? toTurn : Number.POSITIVE_INFINITY);
}
