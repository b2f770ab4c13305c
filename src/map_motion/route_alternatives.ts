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

type Fork = RemainingAlternative & { forkMeters: number; lengthMeters: number };

const forksByRoute = new WeakMap<RouteResult, Fork[]>();

/** Found once for a route: the lines are walked whole. */
function forksOf(route: RouteResult): Fork[] {
  const primary = route.geometry.coordinates;
  const forks =
    forksByRoute.get(route) ??
    (route.alternatives ?? []).flatMap(({ geometry, distanceMeters, durationSeconds }, id) => {
      const line = geometry.coordinates;
      const parted = line.findIndex((point, index) => {
        const beside = primary[index];
        return !beside || positionDistanceMeters(point, beside) > SAME_POINT_M;
      });
      if (primary.length < 2 || parted < 1) return [];
      const along = cumulativeDistancesMeters(line);
      const measures = { forkMeters: along[parted - 1] ?? 0, lengthMeters: along.at(-1) ?? 0 };
      return { id, coordinates: line.slice(parted - 1), distanceMeters, durationSeconds, ...measures };
    });
  forksByRoute.set(route, forks);
  return forks;
}

/** The other ways from their forks on, as long as the car hasn't passed the fork. */
export function remainingRouteAlternatives(
  route: RouteResult | null | undefined,
  progressMeters: number | null | undefined,
): RemainingAlternative[] {
  if (!route || route.isFallback || progressMeters == null || !Number.isFinite(progressMeters)) return [];
  const progress = Math.max(0, progressMeters);
  return forksOf(route).flatMap(({ forkMeters, lengthMeters, ...way }) => {
    if (progress > forkMeters + SAME_POINT_M || lengthMeters <= progress) return [];
    const left = 1 - progress / lengthMeters;
    return { ...way, distanceMeters: way.distanceMeters * left, durationSeconds: way.durationSeconds * left };
  });
}
