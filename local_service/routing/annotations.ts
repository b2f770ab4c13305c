/*
 * Derives from a route what a navigating client shows beside it: the traffic signs it passes and a
 * speed limit for each stretch. Both are measured in metres from the start of the same line, so
 * that signs and limits fit together. Signs come from the map of the town and are held per
 * country; limits follow from the kind of street.
 */
import { offsetMetres } from '../../src/platform/offline_routing/street_graph';
import { stretchesOf } from '../../src/platform/offline_routing/trip';
import type { Way } from '../../src/platform/offline_routing/way_search';
import { placeTown, type TownPoint, type TownTags } from '../map_packs/town';
import type { Point, TownCountry } from '../town/countries';

type Sign = { at: TownPoint; tags: TownTags };

const BESIDE_THE_ROAD_M = 8;
/**
 * The keys are values of the `highway` tag; a place with any other value yields no event.
 */
const EVENTS: Record<string, string> = { traffic_signals: 'traffic_signal', stop: 'stop_sign', crossing: 'crosswalk' };
/**
 * Both units are given as round numbers of their own, not converted from each other. Kinds of
 * street that aren't listed get `TOWN_LIMIT`.
 */
const LIMITS: Record<string, { 'km/h': number; mph: number }> = {
  primary: { 'km/h': 60, mph: 40 },
  secondary: { 'km/h': 60, mph: 35 },
  tertiary: { 'km/h': 50, mph: 30 },
  service: { 'km/h': 20, mph: 10 },
};
const TOWN_LIMIT = { 'km/h': 40, mph: 25 };

const signsByCountry = new Map<string, Sign[]>();

/** What the service says along a route beside the route itself: signs on the way and speed limits. */
export function annotationsOf(way: Way, town: TownCountry) {
  const events = eventsAlong(way.line, town);
  const segments = speedSegments(way, town);
  return {
    navigation_events: events,
    speed_profile: {
      available: true,
      unit: town.units.speed,
      country_code: town.countryCode,
      segments_count: segments.length,
      segments,
    },
    _meta: {
      navigation_events_available: true,
      navigation_events_count: events.length,
      speed_profile_available: true,
    },
  };
}

function signsIn(town: TownCountry): Sign[] {
  // Places are filtered once per country and then held. The order must stay fixed, because a
  // sign's place in this list becomes part of its event id, which is therefore the same on every
  // route.
  const held =
    signsByCountry.get(town.countryCode) ?? placeTown(town).places.filter(({ tags }) => tags.highway !== undefined);
  signsByCountry.set(town.countryCode, held);
  return held;
}

function eventsAlong(line: readonly TownPoint[], town: TownCountry) {
  return signsIn(town).flatMap(({ at, tags }, index) => {
    const type = EVENTS[tags.highway ?? ''];
    const alongM = type ? metresToSign(line, pointOf(at)) : null;
    // Compared with null, since 0 is a valid distance for a sign at the very start.
    if (alongM === null) return [];
    const id = `${town.countryCode}-${index}`;
    return [{ id, type, source: 'osm', coordinate: at, distance_along_route_m: Math.round(alongM) }];
  });
}

/** How far along the line a sign stands; null when it stands beside another street. */
function metresToSign(line: readonly TownPoint[], sign: Point): number | null {
  let walked = 0;
  for (let end = 1; end < line.length; end++) {
    // Both ends of the piece are taken relative to the sign, which makes the sign the origin of
    // the sums below.
    const [ax, ay] = offsetMetres(sign, pointOf(line[end - 1]));
    const [bx, by] = offsetMetres(sign, pointOf(line[end]));
    const [dx, dy] = [bx - ax, by - ay];
    const length = Math.hypot(dx, dy);
    // The share of the piece at which it comes closest to the sign, held between its two ends. A
    // piece from (-30, 6) to (70, 6) gives 3000 / 10000 = 0.3; the closest point is (0, 6), 6 m
    // away, so the sign stands 30 m along this piece. A piece without length would divide by zero
    // and gets 0.
    const part = length === 0 ? 0 : Math.min(1, Math.max(0, -(ax * dx + ay * dy) / length ** 2));
    if (Math.hypot(ax + dx * part, ay + dy * part) <= BESIDE_THE_ROAD_M) return walked + length * part;
    walked += length;
  }
  return null;
}

function speedSegments(way: Way, town: TownCountry) {
  let walked = 0;
  return stretchesOf(way).map(({ street, begin, metres }) => {
    const start = walked;
    // Summed unrounded, so rounding errors don't pile up and each stretch starts at exactly the
    // metre where the one before it ends.
    walked += metres;
    return {
      id: `${town.countryCode}-${begin}`,
      speed_limit_value: (LIMITS[street.kind] ?? TOWN_LIMIT)[town.units.speed],
      speed_unit: town.units.speed,
      country_code: town.countryCode,
      distance_along_route_m: Math.round(start),
      coverage_start_m: Math.round(start),
      coverage_end_m: Math.round(walked),
      length_m: Math.round(metres),
      snap_distance_m: 0,
      coordinate: way.line[begin],
      source: 'osm',
      metadata: street.name ? { street_name: street.name } : {},
    };
  });
}

/**
 * Turns the map's longitude, latitude order into a named point. The default only covers an index
 * outside the line.
 */
const pointOf = ([lon, lat]: TownPoint = [0, 0]): Point => ({ lat, lon });
