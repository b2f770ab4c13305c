/*
 * Tells from distances along a route which road is being driven, which maneuver to announce along
 * with the current one, and which speed segment applies. Maneuvers find their place through shape
 * indexes into the cumulative distances, while speed segments carry their own metres. Input that
 * can't be placed gives an empty string or null instead of an error.
 */
import { firstPresent, isRecord, listOf, numberOrNull } from '../toolkit/lenient_values';
import { getStructuredNavigationRoadLabel } from './presentation/maneuver_presentation';
import type { RouteManeuver } from './route_result';

const FOLLOWING_WITHIN_M = 250;
const FOLLOWING_STRETCH_M = 150;
const BEHIND_LIMIT_M = 120;
const START_TYPES = [0, 1, 2, 3];

/** The name of the road being driven, or "" where the maneuvers don't say. */
export function selectCurrentManeuverRoadLabel({
  maneuvers,
  cumulativeDistancesMeters,
  progressMeters,
}: {
  maneuvers: readonly RouteManeuver[] | null | undefined;
  cumulativeDistancesMeters: readonly number[];
  progressMeters: number;
}): string {
  if (!isProgress(progressMeters)) return '';
  // A missing index becomes -1, which no list holds, so it reads as NaN just like an index past
  // the end.
  const distanceAt = (index: number | undefined) => cumulativeDistancesMeters[index ?? -1] ?? Number.NaN;
  let current: RouteManeuver | undefined;
  let currentBegin = 0;
  for (const maneuver of maneuvers ?? []) {
    const begin = distanceAt(maneuver.beginShapeIndex);
    // One maneuver without a place on the line empties the answer, even if an earlier one already
    // matched.
    if (!Number.isFinite(begin)) return '';
    // Of equal begins the later maneuver wins: with begins 0, 400 and 400 and a progress of 450 it
    // is the third.
    if (begin > progressMeters || begin < currentBegin) continue;
    current = maneuver;
    currentBegin = begin;
  }
  if (!current) return '';
  const isDriven = current.endShapeIndex == null || progressMeters <= distanceAt(current.endShapeIndex);
  return isDriven ? getStructuredNavigationRoadLabel(current) : '';
}

/** The maneuver to announce together with the current one, because it comes right after it. */
export function selectFollowingNavigationManeuver(
  maneuvers: readonly RouteManeuver[] | null | undefined,
  current: RouteManeuver | null | undefined,
  distanceToCurrentMeters: number | null | undefined,
): RouteManeuver | null {
  if (!current || !isWithin(distanceToCurrentMeters, FOLLOWING_WITHIN_M)) return null;
  if (!isWithin(current.distanceMeters, FOLLOWING_STRETCH_M)) return null;
  // Compares by identity: `current` must be the very object from the list, since a copy isn't
  // found and gives null.
  const index = maneuvers?.indexOf(current) ?? -1;
  const following = index < 0 ? undefined : maneuvers?.[index + 1];
  // A type that is no number counts as 0, which is among the start types, so such a maneuver is
  // not announced.
  return following && !START_TYPES.includes(numberOrNull(following.maneuverType) ?? 0) ? following : null;
}

/**
 * The speed segment that the vehicle is on. Segments may stand as the server wrote them. Without any coverage data it
 * is the last one passed, unless that lies too far behind.
 */
export function selectCurrentRouteStreetSourceSegment<Segment extends object>({
  segments,
  progressMeters,
  legacyBehindLimitMeters = BEHIND_LIMIT_M,
}: {
  segments: readonly Segment[] | null | undefined;
  progressMeters: number;
  legacyBehindLimitMeters?: number;
}): Segment | null {
  if (!isProgress(progressMeters)) return null;
  const placed = (listOf(segments) as readonly Segment[]).map(readPlacement).filter((placement) => placement !== null);
  // NaN fails these comparisons, so a segment that lacks either end drops out here.
  const covered = placed.filter(({ start, end }) => start >= 0 && end >= start);
  // As soon as one segment has a valid stretch, those without are ignored, and a gap between
  // stretches gives null.
  if (covered.length === 0) {
    const behindLimit = Math.max(0, legacyBehindLimitMeters);
    const passed = placed.filter(({ at }) => at <= progressMeters && progressMeters - at <= behindLimit);
    return best(passed, (a, b) => a.at > b.at);
  }
  const around = covered.filter(({ start, end }) => start <= progressMeters && progressMeters <= end);
  // The later start wins, then the earlier end: at 150 m, a stretch from 100 to 200 beats both 0
  // to 300 and 100 to 400.
  return best(around, (a, b) => a.start > b.start || (a.start === b.start && a.end < b.end));
}

type Placement<Segment> = { segment: Segment; at: number; start: number; end: number };

function readPlacement<Segment extends object>(segment: Segment): Placement<Segment> | null {
  if (!isRecord(segment)) return null;
  const read = (...names: string[]) => numberOrNull(firstPresent(segment, ...names)) ?? Number.NaN;
  const at = read('distanceAlongRouteM', 'distance_along_route_m');
  // Written as a negation so that NaN is refused too; `at < 0` would let it through.
  if (!(at >= 0)) return null;
  const start = read('coverageStartM', 'coverage_start_m');
  return { segment, at, start, end: read('coverageEndM', 'coverage_end_m') };
}

/** The first of those that no other is better than. */
function best<Segment>(
  placements: readonly Placement<Segment>[],
  isBetter: (a: Placement<Segment>, b: Placement<Segment>) => boolean,
): Segment | null {
  let found: Placement<Segment> | undefined;
  for (const placement of placements) if (!found || isBetter(placement, found)) found = placement;
  return found?.segment ?? null;
}

const isProgress = (metres: number) => Number.isFinite(metres) && metres >= 0;
const isWithin = (metres: number | null | undefined, limit: number) => metres != null && metres >= 0 && metres <= limit;
