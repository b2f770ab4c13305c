/*
 * Names the street the car is on. The position is first placed on the route's line, and more than
 * 25 m away from it there is no label. The maneuver that applies at that progress is asked first
 * and the speed profile's segment after it; a label that is only a general word for a street is
 * passed over in both.
 */
import { locateOnRoute } from '../../../route_guidance/geometry/line_ahead';
import type { LocationOnRoute } from '../../../route_guidance/geometry/prepared_route';
import {
  GENERIC_STREET_LABELS,
  getNavigationRoadLabel,
  type RoadLabelCandidate,
} from '../../../route_guidance/presentation/maneuver_presentation';
import { cleanWhiteSpace } from '../../../route_guidance/presentation/street_names';
import {
  selectCurrentManeuverRoadLabel,
  selectCurrentRouteStreetSourceSegment,
} from '../../../route_guidance/route_progress';
import type { RouteManeuver, RouteResult } from '../../../route_guidance/route_result';
import { fieldsOf } from '../../../toolkit/lenient_values';
import type { GeoPoint } from '../../../toolkit/points';
import { OFF_ROUTE_THRESHOLD_M } from './off_route';

/**
 * Arabic and full-width commas count as well. Only the ends are trimmed, so punctuation inside a
 * name stays.
 */
const PUNCTUATION_AT_THE_ENDS = /^[\s,.;:،，]+|[\s,.;:،，]+$/g;
const NAME_FIELDS = ['streetName', 'street_name', 'roadName', 'road_name', 'name'];

const normalizeManeuverStreetLabel = (label: string): string =>
  cleanWhiteSpace(label).replace(PUNCTUATION_AT_THE_ENDS, '');

/** It only says "street", "left" or the like. */
const isGenericManeuverStreetLabel = (label: string): boolean =>
  GENERIC_STREET_LABELS.has(normalizeManeuverStreetLabel(label).toLowerCase());

/** A label that names a street, or "". */
export function getPassengerNavigationStreetLabel(candidate: unknown): string {
  // The cast checks nothing: a value of any kind gets here, also undefined for each field that a
  // segment lacks.
  const label = getNavigationRoadLabel(candidate as RoadLabelCandidate);
  // The trimmed, lower-case form serves only for the lookup; the label goes out as
  // getNavigationRoadLabel gave it.
  return isGenericManeuverStreetLabel(label) ? '' : label;
}

/**
 * Gives "" both off the route and when no place on it is found. General words are not filtered
 * here, so a caller who wants a real name must test the result.
 */
export function getCurrentRouteManeuverStreetLabel({
  maneuvers,
  ...where
}: LocationOnRoute & { maneuvers: readonly RouteManeuver[] | null | undefined }): string {
  const found = locateOnRoute(where);
  if (!found || found.snapDistanceMeters > OFF_ROUTE_THRESHOLD_M) return '';
  // Progress and cumulative distances must come from the same prepared geometry, or the maneuver
  // chosen would not fit the place.
  const { cumulativeDistancesMeters } = found.geometry;
  return selectCurrentManeuverRoadLabel({ maneuvers, cumulativeDistancesMeters, progressMeters: found.progressMeters });
}

/** The street that the car is on, by the route's maneuvers or else its speed profile; null off the route. */
export function resolveDriverRoadLabel(route: RouteResult | null, driverLocation: GeoPoint | null): string | null {
  const where = { coordinates: route?.geometry.coordinates, driverLocation };
  const found = locateOnRoute(where);
  if (!route || !found || found.snapDistanceMeters > OFF_ROUTE_THRESHOLD_M) return null;
  const byManeuver = getCurrentRouteManeuverStreetLabel({ ...where, maneuvers: route.maneuvers });
  // Only tests whether the maneuver's label names a street; the label itself is returned
  // unchanged.
  if (getPassengerNavigationStreetLabel(byManeuver)) return byManeuver;
  const segments = route.speedProfile?.segments;
  const segment = fieldsOf(selectCurrentRouteStreetSourceSegment({ segments, progressMeters: found.progressMeters }));
  // All fields of the segment come before those of its metadata, so the segment's plain "name"
  // wins over a "streetName" in the metadata.
  const names = [segment, fieldsOf(segment.metadata)].flatMap((fields) => NAME_FIELDS.map((name) => fields[name]));
  return names.map(getPassengerNavigationStreetLabel).find((label) => label !== '') ?? null;
}
