/*
 * Draws the route line during guidance in one of two ways: by cutting the coordinates at the
 * vehicle, or by keeping the line whole and hiding its driven part with a gradient. The cut finds
 * the segment that holds the progress and interpolates a new first point on it. The gradient first
 * turns metres into ratios of the route's length, then into a MapLibre expression over the line's
 * progress. Progress that is unknown counts as none.
 */
import type { ExpressionSpecification } from 'maplibre-gl';
import type { MapPoint } from '../../platform/map.types';
import { numberOrNull } from '../../toolkit/lenient_values';
import { preparePassengerRouteGeometry } from '../geometry/prepared_route';
import { firstBeyond, positionBetween } from '../route_line';

export const ACTIVE_GUIDANCE_ROUTE_COLOR = '#666666';
export const ACTIVE_GUIDANCE_ROUTE_WIDTH = 8;
export const ACTIVE_GUIDANCE_ROUTE_CASING_COLOR = '#151515';
export const ACTIVE_GUIDANCE_ROUTE_CASING_WIDTH = 12;
export const ACTIVE_ROUTE_LINE_FADE_DISTANCE_METERS = 12;
export const ACTIVE_ROUTE_LINE_TRANSPARENT_COLOR = 'rgba(0,0,0,0)';

/** The part of the line still ahead, or null when nothing of it remains. */
export function buildRemainingActiveRouteLineCoordinates({
  coordinates,
  progressMeters,
}: {
  coordinates: readonly MapPoint[] | null | undefined;
  progressMeters: number | null | undefined;
}): MapPoint[] | null {
  const geometry = preparePassengerRouteGeometry(coordinates);
  if (!geometry) return null;
  const { coordinates: line, cumulativeDistancesMeters: distances } = geometry;
  const progress = numberOrNull(progressMeters) ?? 0;
  // This is the prepared line itself, not a copy, so callers must not change it.
  if (progress <= 0) return line;
  // The first point strictly beyond the progress ends the current segment. A vehicle exactly on a
  // corner therefore belongs to the segment that starts there, and repeated points are stepped
  // over.
  const next = firstBeyond(distances, progress);
  const [from, to] = [line[next - 1], line[next]];
  // At or past the end no point lies beyond, so there is no segment to cut.
  if (!from || !to) return null;
  const walked = distances[next - 1] ?? 0;
  // The divisor is above zero because the next point lies strictly beyond the progress. With 300 m
  // walked at the last point, 500 m at the next and a progress of 350 m, the fraction is 0.25.
  const fraction = (progress - walked) / ((distances[next] ?? 0) - walked);
  return [positionBetween(from, to, fraction), ...line.slice(next)];
}

type Transition = {
  totalRouteMeters: number | null | undefined;
  progressMeters: number | null | undefined;
  fadeDistanceMeters?: number | null;
};

export type ActiveRouteLineTransition = {
  progressMeters: number;
  totalRouteMeters: number;
  fadeDistanceMeters: number;
  progressRatio: number;
  fadeEndRatio: number;
  complete: boolean;
};

export function resolveActiveRouteLineTransition(route: Transition): ActiveRouteLineTransition | null {
  const totalRouteMeters = numberOrNull(route.totalRouteMeters) ?? 0;
  // Without a length there is nothing to divide by, so no ratios exist.
  if (totalRouteMeters <= 0) return null;
  // Keeps the ratio between 0 and 1 even when progress runs past the end.
  const progressMeters = Math.min(Math.max(numberOrNull(route.progressMeters) ?? 0, 0), totalRouteMeters);
  const fadeDistanceMeters = Math.max(
    numberOrNull(route.fadeDistanceMeters) ?? ACTIVE_ROUTE_LINE_FADE_DISTANCE_METERS,
    0,
  );
  return {
    progressMeters,
    totalRouteMeters,
    fadeDistanceMeters,
    progressRatio: progressMeters / totalRouteMeters,
    fadeEndRatio: Math.min(totalRouteMeters, progressMeters + fadeDistanceMeters) / totalRouteMeters,
    complete: progressMeters >= totalRouteMeters,
  };
}

/** Hides what is driven and fades the line in ahead of the vehicle; a `line-gradient` over the line's progress. */
export function buildActiveRouteLineGradient({
  color,
  ...route
}: Transition & { color: string | null | undefined }): ExpressionSpecification {
  const hidden = ACTIVE_ROUTE_LINE_TRANSPARENT_COLOR;
  // Without a colour the whole line stays invisible.
  const shown = color || hidden;
  const transition = resolveActiveRouteLineTransition(route);
  if (!transition || transition.complete) return interpolate([0, hidden], [1, hidden]);
  const { progressRatio, fadeEndRatio } = transition;
  // The renderer refuses stops that don't rise, which a tiny fade on a long line would give.
  if (fadeEndRatio <= progressRatio) {
    // With nothing driven the whole line shows; otherwise it switches from hidden to shown right
    // at the vehicle.
    return progressRatio === 0
      ? interpolate([0, shown], [1, shown])
      : ['step', ['line-progress'], hidden, progressRatio, shown];
  }
  // For 500 of 1000 m and a fade of 12 m the stops are 0, 0.5, 0.512 and 1. A middle stop that
  // would fall on 0 or 1 is left out, since the ratio would then appear twice.
  return interpolate(
    [0, hidden],
    ...(progressRatio > 0 ? [[progressRatio, hidden] as const] : []),
    ...(fadeEndRatio < 1 ? [[fadeEndRatio, shown] as const] : []),
    [1, shown],
  );
}

function interpolate(...stops: ReadonlyArray<readonly [ratio: number, color: string]>): ExpressionSpecification {
  return ['interpolate', ['linear'], ['line-progress'], ...stops.flat()] as ExpressionSpecification;
}
