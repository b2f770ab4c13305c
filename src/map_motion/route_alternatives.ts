import type { MapPoint } from '../platform/map.types';
import { cumulativeDistancesMeters } from '../route_guidance/route_line';
import type { RouteResult } from '../route_guidance/route_result';
import { positionDistanceMeters } from '../toolkit/points';

const SAME_POINT_M = 0.5;

export type RemainingAlternative = {
  id: number;
  coordinates: MapPoint[];
  distanceMeters: number;
  durationSeconds: number;
};

/** The other ways from their forks on, as long as the car hasn't passed the fork. */
export function remainingRouteAlternatives(
  route: RouteResult | null | undefined,
  progressMeters: number | null | undefined,
): RemainingAlternative[] {
  if (!route || route.isFallback || progressMeters == null || !Number.isFinite(progressMeters)) return [];
  const progress = Math.max(0, progressMeters);
  const primary = route.geometry.coordinates;
  return (route.alternatives ?? []).flatMap(({ geometry, distanceMeters, durationSeconds }, id) => {
    const line = geometry.coordinates;
    const parted = line.findIndex((point, index) => {
      const beside = primary[index];
      return !beside || positionDistanceMeters(point, beside) > SAME_POINT_M;
    });
    if (primary.length < 2 || parted < 1) return [];
    const along = cumulativeDistancesMeters(line);
    const length = along.at(-1) ?? 0;
    if (progress > (along[parted - 1] ?? 0) + SAME_POINT_M || length <= progress) return [];
    const left = 1 - progress / length;
    return {
      id,
      coordinates: line.slice(parted - 1),
      distanceMeters: distanceMeters * left,
      durationSeconds: durationSeconds * left,
    };
  });
}
