/*
 * Turns an untyped Valhalla reply into a route with one joined line, its legs, their maneuvers and
 * up to two alternatives. Control runs from the trip to its legs and from each leg to its
 * maneuvers, while missing totals are filled from the level below. Shape indices count within one
 * leg in the reply and are shifted to count along the joined line before they are handed on.
 * Alternates pass through the same trip reading, but a failure there drops that alternate alone,
 * while a failure in the main trip reaches the caller.
 */
import type { MapPoint } from '../../platform/map.types';
import {
  type Fields,
  fieldsOf,
  isRecord,
  listOf,
  numberOrNull,
  stretchOrNull,
  textOf,
  textOrNull,
} from '../../toolkit/lenient_values';
import { normalizeTypedManeuverGuidance } from '../presentation/maneuver_guidance';
import { decodePolyline6 } from '../route_line';
import {
  lineString,
  type RouteAlternative,
  type RouteLeg,
  type RouteManeuver,
  type RouteSummary,
  singleLegRoute,
  type UnsourcedRoute,
} from '../route_result';
import { readRouteAnnotations } from './route_annotations';

/**
 * The cut is made before alternates are checked, so a dropped one is not replaced by a later one.
 */
const ALTERNATES_READ = 2;

/** Fails with "valhalla_response_invalid" when the reply holds no line. */
export function adaptValhallaRouteResponse(reply: unknown): UnsourcedRoute {
  const fields = fieldsOf(reply);
  const route = adaptTrip(fields);
  return {
    distanceMeters: route.distanceMeters,
    durationSeconds: route.durationSeconds,
    geometry: route.geometry,
    narrationLanguage: textOrNull(fieldsOf(fields.trip).language),
    legs: route.legs,
    maneuvers: route.maneuvers,
    ...readRouteAnnotations(fields),
    alternatives: distinctAlternatives(route.geometry.coordinates, fields.alternates),
  };
}

/**
 * Takes the object around the trip, not the trip itself, because each alternate wraps a trip of
 * its own in the same way.
 */
function adaptTrip(reply: Fields): Pick<UnsourcedRoute, 'geometry' | 'legs' | 'maneuvers' | keyof RouteSummary> {
  const trip = fieldsOf(reply.trip);
  const { line, legs } = adaptLegs(trip);
  if (line.length < 2) throw new Error('valhalla_response_invalid');
  // Missing trip totals come from the legs, whose own may come from their maneuvers: legs of 1200
  // m and 800 m give 2000 m.
  const summary = readSummary(
    trip.summary,
    legs.map((leg) => leg.summary),
  );
  // With no usable leg, the line can only have come from the trip's own shape.
  if (legs.length === 0) return singleLegRoute(summary, line, [], {});
  return { ...summary, geometry: lineString(line), legs, maneuvers: legs.flatMap((leg) => leg.maneuvers) };
}

/** Joins the legs' shapes into one line; the point that two legs share stands in it once. */
function adaptLegs(trip: Fields): { line: MapPoint[]; legs: RouteLeg[] } {
  // Decoded at most once, and only when a leg has no usable shape or no leg yields a line.
  let decodedTripLine: MapPoint[] | undefined;
  const tripLine = () => {
    decodedTripLine ??= decodePolyline6(textOf(trip.shape));
    return decodedTripLine;
  };
  const line: MapPoint[] = [];
  const legs: RouteLeg[] = [];
  for (const leg of listOf(trip.legs).map(fieldsOf)) {
    const shape = decodePolyline6(textOf(leg.shape));
    const points = shape.length >= 2 ? shape : tripLine();
    // Skipping the leg drops its maneuvers too. adaptManeuver and pointIndex rely on there being
    // points to index.
    if (points.length < 2) continue;
    const joined = isSamePosition(line.at(-1), points[0]);
    // The place of this leg's first point in the joined line. Legs of 5 and 4 points that share
    // one give the second an offset of 4, so its index 2 becomes 6 in a line of 8 points.
    const offset = joined ? line.length - 1 : line.length;
    for (let index = joined ? 1 : 0; index < points.length; index += 1) line.push(points[index] as MapPoint);
    legs.push(adaptLeg(leg, points, offset));
  }
  return line.length >= 2 ? { line, legs } : { line: tripLine(), legs };
}

/**
 * The leg's geometry keeps its shared first point and counts from 0, while its maneuvers' indices
 * are handed on for the joined line.
 */
function adaptLeg(leg: Fields, points: MapPoint[], offset: number): RouteLeg {
  const maneuvers = listOf(leg.maneuvers)
    .map((maneuver) => adaptManeuver(fieldsOf(maneuver), points, offset))
    .filter((maneuver) => maneuver !== null);
  return { summary: readSummary(leg.summary, maneuvers), geometry: lineString(points), maneuvers };
}

/** The totals as stated, else the sum of the parts. Valhalla counts in kilometres. */
function readSummary(value: unknown, parts: readonly RouteSummary[]): RouteSummary {
  const summary = fieldsOf(value);
  // Distance and time fall back separately, so a stated time survives a missing length. A stated
  // 1.5 gives 1500 m.
  const kilometres = stretchOrNull(summary.length);
  return {
    distanceMeters: kilometres === null ? sum(parts, 'distanceMeters') : kilometres * 1000,
    durationSeconds: stretchOrNull(summary.time) ?? sum(parts, 'durationSeconds'),
  };
}

const sum = (parts: readonly RouteSummary[], field: keyof RouteSummary): number =>
  parts.reduce((total, part) => total + part[field], 0);

function adaptManeuver(raw: Fields, points: MapPoint[], offset: number): RouteManeuver | null {
  const instruction = textOf(raw.instruction).trim();
  const kilometres = stretchOrNull(raw.length);
  const seconds = stretchOrNull(raw.time);
  // Any one of text, length or time is enough to keep a maneuver; adaptLeg filters out the null.
  if (instruction === '' && kilometres === null && seconds === null) return null;
  // Clamped within the leg before the offset is added, so a stray index can't point into the next
  // leg.
  const begin = pointIndex(raw.begin_shape_index, points);
  const end = pointIndex(raw.end_shape_index, points);
  const [lon, lat] = points[begin ?? 0] as MapPoint;
  return {
    ...normalizeTypedManeuverGuidance(
      {
        ...raw,
        beginShapeIndex: begin === null ? undefined : begin + offset,
        endShapeIndex: end === null ? undefined : end + offset,
        maneuverType: raw.type,
        streetName: raw.street_names,
        roadName: raw.street_names,
        beginStreetName: raw.begin_street_names,
        sign: isRecord(raw.sign) && {
          exits: elementTexts(raw.sign.exit_number_elements),
          branches: elementTexts(raw.sign.exit_branch_elements),
          toward: elementTexts(raw.sign.exit_toward_elements),
        },
        roundaboutExitCount: numberOrNull(raw.roundabout_exit_count),
        verbalInstructions: {
          alert: raw.verbal_transition_alert_instruction,
          before: raw.verbal_pre_transition_instruction,
          after: raw.verbal_post_transition_instruction,
          depart: raw.verbal_depart_instruction,
          arrive: raw.verbal_arrive_instruction,
          multiCue: raw.verbal_multi_cue,
        },
      },
      offset + points.length,
    ),
    instruction,
    distanceMeters: (kilometres ?? 0) * 1000,
    durationSeconds: seconds ?? 0,
    location: { lat, lon },
  };
}

/**
 * Rounds, then clamps to the ends: with 5 points, 7.6 gives 4 and -1 gives 0.
 */
function pointIndex(value: unknown, points: readonly MapPoint[]): number | null {
  const index = numberOrNull(value);
  return index === null ? null : Math.min(Math.max(Math.round(index), 0), points.length - 1);
}

const elementTexts = (elements: unknown) => listOf(elements).map((element) => fieldsOf(element).text);

function distinctAlternatives(mainLine: readonly MapPoint[], alternates: unknown): RouteAlternative[] {
  // The main line goes in first, so an alternative must differ from it as well as from those
  // already accepted.
  const lines = [mainLine];
  const alternatives: RouteAlternative[] = [];
  for (const reply of listOf(alternates).slice(0, ALTERNATES_READ)) {
    const alternative = readAlternative(fieldsOf(reply));
    if (!alternative || lines.some((line) => isSameLine(line, alternative.geometry.coordinates))) continue;
    lines.push(alternative.geometry.coordinates);
    alternatives.push(alternative);
  }
  return alternatives;
}

/**
 * Totals that are missing and can't be summed come out as 0, so such an alternate is refused here.
 * The main route is not held to that.
 */
function readAlternative(reply: Fields): RouteAlternative | null {
  try {
    const { geometry, distanceMeters, durationSeconds } = adaptTrip(reply);
    return distanceMeters > 0 && durationSeconds > 0 ? { geometry, distanceMeters, durationSeconds } : null;
  } catch {
    return null;
  }
}

/**
 * Exact equality without tolerance: legs whose ends differ by the last digit keep both points.
 */
const isSamePosition = (a: MapPoint | undefined, b: MapPoint | undefined): boolean =>
  a?.[0] === b?.[0] && a?.[1] === b?.[1];

const isSameLine = (a: readonly MapPoint[], b: readonly MapPoint[]): boolean =>
  a.length === b.length && a.every((position, index) => isSamePosition(position, b[index]));
