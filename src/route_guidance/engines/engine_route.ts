/*
 * Turns the loosely typed answer of an engine into a route. The line is read first, because
 * without two positions there is no route, and the rest leans on it: a maneuver without a place
 * takes the start of its line, and a leg without coordinates takes the whole line. Missing sizes
 * are filled from below, a leg's from its maneuvers and the route's from its legs. Unusable legs
 * and maneuvers are dropped without an error.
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
} from '../../toolkit/lenient_values';
import { isOnEarth } from '../../toolkit/points';
import { normalizeTypedManeuverGuidance } from '../presentation/maneuver_guidance';
import { isWellFormedLanguageTag } from '../presentation/narration_language';
import { readPositions } from '../route_line';
import {
  lineString,
  type RouteLeg,
  type RouteManeuver,
  type RouteSummary,
  type RouteWaypoint,
  singleLegRoute,
  type UnsourcedRoute,
} from '../route_result';

/** Reads what an engine on the phone answers, in the shape of a route or in the older flat one; null without a line. */
export function normalizeEngineResult(answer: unknown): (UnsourcedRoute & { isFallback: boolean }) | null {
  if (!isRecord(answer)) return null;
  const line = positionsOf(answer);
  if (line.length < 2) return null;
  const maneuvers = readManeuvers(answer.maneuvers, line, line.length);
  const legs = listOf(answer.legs)
    .map((leg) => normalizeLeg(fieldsOf(leg), line, maneuvers))
    .filter((leg) => leg !== null);
  const summary = readSummary(
    [answer],
    legs.map((leg) => leg.summary),
  );
  const rest = { narrationLanguage: readLanguage(answer.narrationLanguage), isFallback: Boolean(answer.isFallback) };
  // When no leg is usable, the route still gets one, which spans the whole line.
  return legs.length === 0
    ? singleLegRoute(summary, line, maneuvers, rest)
    : { ...summary, geometry: lineString(line), legs, maneuvers, ...rest };
}

/**
 * Coordinates nested in a geometry win over flat ones; the flat ones are read only when the nested
 * are null or absent.
 */
function positionsOf(fields: Fields): MapPoint[] {
  return readPositions(fieldsOf(fields.geometry).coordinates ?? fields.coordinates);
}

function readLanguage(value: unknown): string | null {
  return isWellFormedLanguageTag(value) ? value : null;
}

/** The first stated value among the records, metres before kilometres; else the sum of the parts. */
function readSummary(stated: readonly Fields[], parts: readonly RouteSummary[]): RouteSummary {
  // Gives undefined when no record states the field, which lets the callers below chain on with
  // "??".
  const first = (field: string) => stated.map((fields) => stretchOrNull(fields[field])).find((size) => size !== null);
  const kilometres = first('distanceKm');
  // Metres in a later record beat kilometres in an earlier one: with distanceKm 2 in the first and
  // distanceMeters 1900 in the second, the result is 1900.
  return {
    distanceMeters:
      first('distanceMeters') ??
      (kilometres === undefined ? parts.reduce((sum, part) => sum + part.distanceMeters, 0) : kilometres * 1000),
    durationSeconds:
      first('durationSeconds') ?? first('durationSec') ?? parts.reduce((sum, part) => sum + part.durationSeconds, 0),
  };
}

function normalizeLeg(leg: Fields, routeLine: MapPoint[], routeManeuvers: RouteManeuver[]): RouteLeg | null {
  // A leg that states coordinates is judged by them, so if they are unreadable the leg is dropped
  // and doesn't borrow the route's line.
  const hasOwnLine = fieldsOf(leg.geometry).coordinates != null || leg.coordinates != null;
  const line = hasOwnLine ? positionsOf(leg) : routeLine;
  if (line.length < 2) return null;
  // An empty list counts as the leg's own answer. The index limit is the length of the route's
  // line even here, while a missing place is taken from the leg's line.
  const maneuvers = Array.isArray(leg.maneuvers)
    ? readManeuvers(leg.maneuvers, line, routeLine.length)
    : routeManeuvers;
  return { summary: readSummary([fieldsOf(leg.summary), leg], maneuvers), geometry: lineString(line), maneuvers };
}

function readManeuvers(value: unknown, line: readonly MapPoint[], pointCount: number): RouteManeuver[] {
  return listOf(value)
    .map((maneuver) => normalizeManeuver(fieldsOf(maneuver), line, pointCount))
    .filter((maneuver) => maneuver !== null);
}

function normalizeManeuver(raw: Fields, line: readonly MapPoint[], pointCount: number): RouteManeuver | null {
  const instruction = textOf(raw.instruction).trim();
  const distanceMeters = stretchOrNull(raw.distanceMeters) ?? (stretchOrNull(raw.distanceKm) ?? 0) * 1000;
  const durationSeconds = stretchOrNull(raw.durationSeconds) ?? stretchOrNull(raw.timeSec) ?? 0;
  const location = readLocation(raw, line);
  // A maneuver that has neither text nor any length or time tells the driver nothing and is left
  // out.
  if (!location || (instruction === '' && distanceMeters === 0 && durationSeconds === 0)) return null;
  return {
    ...normalizeTypedManeuverGuidance(raw, pointCount),
    instruction,
    distanceMeters,
    durationSeconds,
    location,
  };
}

function readLocation(raw: Fields, line: readonly MapPoint[]): RouteWaypoint | null {
  const location = fieldsOf(raw.location);
  const lat = numberOrNull(location.lat) ?? numberOrNull(raw.lat);
  const lon = numberOrNull(location.lon) ?? numberOrNull(raw.lon);
  // Latitude and longitude may come from different levels of the record, so they are checked as a
  // pair only once both are found.
  if (lat !== null && lon !== null && isOnEarth(lat, lon)) return { lat, lon };
  const first = line[0];
  // Positions on a line have the longitude first.
  return first ? { lat: first[1], lon: first[0] } : null;
}
