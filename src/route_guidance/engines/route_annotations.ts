/*
 * Reads the navigation events and the speed profile out of a routing reply, along with what the
 * reply says about their availability. Both lists take the same path: an entry is read leniently,
 * dropped if it lacks a required field, and the rest are sorted by distance along the route.
 * Summary fields prefer what the service states and fall back on the reply's meta record or on the
 * entries that were kept. Nothing here throws over a missing field; it becomes null, false or an
 * empty list instead.
 */
import {
  type Fields,
  fieldsOf,
  firstPresent,
  isRecord,
  listOf,
  numberOrNull,
  sizeOrNull,
  textOrNull,
} from '../../toolkit/lenient_values';
import { readPosition } from '../route_line';
import type {
  RouteNavigationEvent,
  RouteNavigationEventsMeta,
  RouteSpeedProfile,
  RouteSpeedSegment,
  RouteSpeedUnit,
} from '../route_result';

/** What the routing service says along a route, beside the route itself; it writes names in either case. */
export function readRouteAnnotations(reply: Fields): {
  navigationEvents: RouteNavigationEvent[];
  navigationEventsMeta: RouteNavigationEventsMeta;
  speedProfile: RouteSpeedProfile;
} {
  const meta = fieldsOf(reply._meta);
  // The events are read before the meta fields because their number stands in for a count that
  // isn't stated.
  const navigationEvents = keepReadable(firstPresent(reply, 'navigation_events', 'navigationEvents'), readEvent);
  // A stated count is passed on even when entries were dropped, so it can differ from the length
  // of the list.
  return {
    navigationEvents,
    navigationEventsMeta: {
      available: Boolean(firstPresent(meta, 'navigation_events_available', 'navigationEventsAvailable')),
      navigationEventIndexVersion: textOrNull(
        firstPresent(meta, 'navigation_event_index_version', 'navigationEventIndexVersion'),
      ),
      count:
        sizeOrNull(firstPresent(meta, 'navigation_events_count', 'navigationEventsCount')) ?? navigationEvents.length,
      degradedReason: textOrNull(
        firstPresent(meta, 'navigation_events_degraded_reason', 'navigationEventsDegradedReason'),
      ),
    },
    speedProfile: readSpeedProfile(fieldsOf(firstPresent(reply, 'speed_profile', 'speedProfile')), meta),
  };
}

/**
 * The profile's own statements come first and the meta record fills the gaps. An explicit false
 * for availability is kept, since only null or undefined moves on to the meta record.
 */
function readSpeedProfile(profile: Fields, meta: Fields): RouteSpeedProfile {
  const segments = keepReadable(profile.segments, readSegment);
  // The policy's fields aren't interpreted, only copied one level deep.
  const { policy } = profile;
  return {
    available: Boolean(
      firstPresent(profile, 'available') ?? firstPresent(meta, 'speed_profile_available', 'speedProfileAvailable'),
    ),
    speedProfileIndexVersion: textOrNull(
      firstPresent(profile, 'speed_profile_index_version', 'speedProfileIndexVersion'),
    ),
    count: sizeOrNull(firstPresent(profile, 'segments_count', 'segmentsCount')) ?? segments.length,
    degradedReason:
      textOrNull(firstPresent(profile, 'degraded_reason', 'degradedReason')) ??
      textOrNull(firstPresent(meta, 'speed_profile_degraded_reason', 'speedProfileDegradedReason')),
    unit: readSpeedUnit(profile.unit),
    countryCode: textOrNull(firstPresent(profile, 'country_code', 'countryCode')),
    segments,
    currentSpeedLimit: sizeOrNull(firstPresent(profile, 'current_speed_limit', 'currentSpeedLimit')),
    policy: isRecord(policy) ? { ...policy } : null,
  };
}

/**
 * Consumers get entries in travel order whatever the order in the reply. The sort works on the new
 * array made by the steps before it, so the reply itself stays as it was, and entries at equal
 * distances keep their order.
 */
function keepReadable<Entry extends { distanceAlongRouteM: number }>(
  value: unknown,
  read: (entry: Fields) => Entry | null,
): Entry[] {
  return listOf(value)
    .map((entry) => read(fieldsOf(entry)))
    .filter((entry) => entry !== null)
    .sort((a, b) => a.distanceAlongRouteM - b.distanceAlongRouteM);
}

/**
 * Besides its place, an event needs only a type; an unreadable confidence becomes null and doesn't
 * cost the event.
 */
function readEvent(entry: Fields): RouteNavigationEvent | null {
  const place = readPlace(entry);
  const type = textOrNull(entry.type);
  if (!place || !type) return null;
  return {
    ...place,
    type,
    confidence: numberOrNull(entry.confidence),
    navigationEventIndexVersion: textOrNull(
      firstPresent(entry, 'navigation_event_index_version', 'navigationEventIndexVersion'),
    ),
  };
}

function readSegment(entry: Fields): RouteSpeedSegment | null {
  const place = readPlace(entry);
  const speedLimitValue = sizeOrNull(firstPresent(entry, 'speed_limit_value', 'speedLimitValue'));
  const speedUnit = readSpeedUnit(firstPresent(entry, 'speed_unit', 'speedUnit'));
  const snapDistanceM = sizeOrNull(firstPresent(entry, 'snap_distance_m', 'snapDistanceM'));
  // A limit is useless without its unit, so both are required, as is the snap distance. The
  // numbers are compared with null so that 0 isn't taken for a missing value.
  if (!place || speedLimitValue === null || !speedUnit || snapDistanceM === null) return null;
  // From the country code on, a missing field becomes null and the segment is kept.
  return {
    ...place,
    speedLimitValue,
    speedUnit,
    snapDistanceM,
    countryCode: textOrNull(firstPresent(entry, 'country_code', 'countryCode')),
    osmType: textOrNull(firstPresent(entry, 'osm_type', 'osmType')),
    osmId: sizeOrNull(firstPresent(entry, 'osm_id', 'osmId')),
    lengthM: sizeOrNull(firstPresent(entry, 'length_m', 'lengthM')),
    speedProfileIndexVersion: textOrNull(
      firstPresent(entry, 'speed_profile_index_version', 'speedProfileIndexVersion'),
    ),
    coverageStartM: sizeOrNull(firstPresent(entry, 'coverage_start_m', 'coverageStartM')),
    coverageEndM: sizeOrNull(firstPresent(entry, 'coverage_end_m', 'coverageEndM')),
  };
}

/** What events and speed segments share; null without one of the fields that place them on the route. */
function readPlace(entry: Fields) {
  const id = textOrNull(entry.id);
  const source = textOrNull(entry.source);
  // Unlike a maneuver of an engine on the phone, an entry without a readable position gets no
  // substitute from the line.
  const coordinate = readPosition(entry.coordinate);
  const distanceAlongRouteM = sizeOrNull(firstPresent(entry, 'distance_along_route_m', 'distanceAlongRouteM'));
  // The distance is compared with null because 0, the very start of the route, is falsy too.
  if (!id || !source || !coordinate || distanceAlongRouteM === null) return null;
  // Absent metadata is undefined, whereas the absent versions are null.
  return {
    id,
    source,
    coordinate,
    distanceAlongRouteM,
    mapVersion: textOrNull(firstPresent(entry, 'map_version', 'mapVersion')),
    graphVersion: textOrNull(firstPresent(entry, 'graph_version', 'graphVersion')),
    metadata: isRecord(entry.metadata) ? { ...entry.metadata } : undefined,
  };
}

/**
 * Case doesn't matter, so "KM/H" gives "km/h". Any other unit gives null, which drops a segment
 * but merely leaves the profile's unit empty.
 */
function readSpeedUnit(value: unknown): RouteSpeedUnit | null {
  const unit = textOrNull(value)?.toLowerCase();
  return unit === 'km/h' || unit === 'mph' ? unit : null;
}
