/*
 * Asks for a leg between each two neighbouring waypoints in turn, checks the answer at once and
 * joins the results. The join relies on those checks: it drops the first position of each later
 * line, which is right only because that position equals the end of the line before. Indexes of
 * maneuvers are moved to count along the joined line. Any unusable waypoint or answer, or a
 * cancelled signal, fails the whole request, so no partial route is returned.
 */
import type { MapPoint } from '../../platform/map.types';
import { numberOrNull } from '../../toolkit/lenient_values';
import { isOnEarth } from '../../toolkit/points';
import { normalizeTypedManeuverGuidance } from '../presentation/maneuver_guidance';
import { isWellFormedLanguageTag } from '../presentation/narration_language';
import {
  lineString,
  type RouteLeg,
  type RouteManeuver,
  type RouteWaypoint,
  type UnsourcedRoute,
} from '../route_result';

/** Routes through several waypoints with an engine that knows only pairs, and joins the answers into one route. */
export async function computeNativeRouteWaypoints<Route extends UnsourcedRoute>({
  waypoints,
  signal,
  computeLeg,
}: {
  waypoints: readonly { lat: number | string; lon: number | string }[];
  signal?: AbortSignal;
  computeLeg: (from: RouteWaypoint, to: RouteWaypoint) => Promise<Route>;
}): Promise<Route | UnsourcedRoute> {
  // All waypoints are read before the first leg is asked for, so a bad one at the end costs no
  // engine work.
  const points = waypoints.map(readWaypoint);
  if (points.length < 2) throw new Error('invalid_native_route_waypoints');

  const answers: Route[] = [];
  for (const [index, to] of points.entries()) {
    const from = points[index - 1];
    // The first waypoint has none before it and only serves as the start of the next pair.
    if (!from) continue;
    throwWhenAborted(signal);
    const answer = await computeLeg(from, to);
    // The signal isn't handed to computeLeg here, so a cancellation during the call is noticed
    // only now, and the answer is thrown away.
    throwWhenAborted(signal);
    assertUsableAnswer(answer);
    const previousEnd = answers.at(-1)?.geometry.coordinates.at(-1);
    const start = answer.geometry.coordinates[0];
    if (previousEnd && (previousEnd[0] !== start?.[0] || previousEnd[1] !== start?.[1])) {
      throw new Error('disconnected_native_route_legs');
    }
    answers.push(answer);
  }
  const [only, ...others] = answers;
  // A single answer goes back as the same object, with whatever extra fields its type has; a
  // merged one has only the fields common to routes.
  return only && others.length === 0 ? only : mergeAnswers(answers);
}

/**
 * Numbers may come as text. One that can't be read becomes NaN, which the range check then
 * refuses.
 */
function readWaypoint({ lat, lon }: { lat: unknown; lon: unknown }): RouteWaypoint {
  const point = { lat: numberOrNull(lat) ?? Number.NaN, lon: numberOrNull(lon) ?? Number.NaN };
  if (!isOnEarth(point.lat, point.lon)) throw new Error('invalid_native_route_waypoints');
  return point;
}

function throwWhenAborted(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new Error('aborted');
}

/**
 * The declared type isn't relied on: the answer may be null or lack its geometry, and sizes must
 * be finite and not negative.
 */
function assertUsableAnswer(answer: UnsourcedRoute | null | undefined): void {
  const line: unknown = answer?.geometry?.coordinates;
  const isSize = (value: unknown) => typeof value === 'number' && Number.isFinite(value) && value >= 0;
  const usable =
    Array.isArray(line) &&
    line.length >= 2 &&
    line.every(isExactPosition) &&
    isSize(answer?.distanceMeters) &&
    isSize(answer?.durationSeconds);
  if (!usable) throw new Error('invalid_native_route_leg');
}

/** Stricter than `readPosition`: the joins are compared number by number. */
function isExactPosition(value: unknown): boolean {
  // Exactly two real numbers, longitude first; numeric text is refused.
  return (
    Array.isArray(value) &&
    value.length === 2 &&
    typeof value[0] === 'number' &&
    typeof value[1] === 'number' &&
    isOnEarth(value[1], value[0])
  );
}

function mergeAnswers(answers: readonly UnsourcedRoute[]): UnsourcedRoute {
  const line: MapPoint[] = [];
  const legs: RouteLeg[] = [];
  const maneuvers: RouteManeuver[] = [];
  let distanceMeters = 0;
  let durationSeconds = 0;
  for (const answer of answers) {
    const { coordinates } = answer.geometry;
    // The shared point is counted once: after a line of four points the offset is 3, so index 0 of
    // the next line falls on index 3 of the joined one. For the first answer it is 0.
    const offset = Math.max(0, line.length - 1);
    const shift = (maneuver: RouteManeuver) => shiftManeuver(maneuver, coordinates.length, offset);
    for (const position of line.length === 0 ? coordinates : coordinates.slice(1)) line.push(position);
    maneuvers.push(...answer.maneuvers.map(shift));
    // A leg keeps its own geometry, yet the indexes of its maneuvers count along the joined line,
    // as those of the route do.
    legs.push(...answer.legs.map((leg) => ({ ...leg, maneuvers: leg.maneuvers.map(shift) })));
    distanceMeters += answer.distanceMeters;
    durationSeconds += answer.durationSeconds;
  }
  // Sums of finite sizes can still overflow to Infinity.
  if (!Number.isFinite(distanceMeters + durationSeconds)) throw new Error('invalid_native_route_totals');
  return {
    distanceMeters,
    durationSeconds,
    geometry: lineString(line),
    legs,
    maneuvers,
    narrationLanguage: commonLanguage(answers),
  };
}

function shiftManeuver(maneuver: RouteManeuver, pointCount: number, offset: number): RouteManeuver {
  // Indexes are checked against the answer's own line before they are moved. Otherwise an index
  // past its end could land on a point of a later leg and look valid.
  const guidance = normalizeTypedManeuverGuidance(maneuver, pointCount);
  const shifted = (index: number | undefined) => (index === undefined ? undefined : index + offset);
  return {
    ...maneuver,
    ...guidance,
    beginShapeIndex: shifted(guidance.beginShapeIndex),
    endShapeIndex: shifted(guidance.endShapeIndex),
  };
}

/**
 * One language for the route only if every answer names the same one, letter for letter; with
 * mixed or malformed tags it is null.
 */
function commonLanguage(answers: readonly UnsourcedRoute[]): string | null {
  const language = answers[0]?.narrationLanguage;
  return isWellFormedLanguageTag(language) && answers.every((answer) => answer.narrationLanguage === language)
    ? language
    : null;
}
