import type { TownPoint } from '../map_packs/town';
import type { TownCountry } from '../town/countries';
import { nearestOnSegment, offsetMetres, streetMapOf } from '../town/street_map';
import { pointOf, stretchesOf } from './trip';

const BESIDE_THE_ROAD_M = 8;
const EVENTS: Record<string, string> = { traffic_signals: 'traffic_signal', stop: 'stop_sign', crossing: 'crosswalk' };
const LIMITS: Record<string, { 'km/h': number; mph: number }> = {
  primary: { 'km/h': 60, mph: 40 },
  secondary: { 'km/h': 60, mph: 35 },
  tertiary: { 'km/h': 50, mph: 30 },
  service: { 'km/h': 20, mph: 10 },
};
const TOWN_LIMIT = { 'km/h': 40, mph: 25 };

/** What the service says along a route beside the route itself: signs on the way and speed limits. */
export function annotationsOf(line: readonly TownPoint[], town: TownCountry) {
  const events = eventsAlong(line, town);
  const segments = speedSegments(line, town);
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

function eventsAlong(line: readonly TownPoint[], town: TownCountry) {
  return streetMapOf(town).signs.flatMap(({ at, tags }, index) => {
    const type = EVENTS[tags.highway ?? ''];
    const found = type && placeOnLine(line, at);
    if (!found) return [];
    const id = `${town.countryCode}-${index}`;
    return [{ id, type, source: 'osm', coordinate: at, distance_along_route_m: Math.round(found.alongM) }];
  });
}

function placeOnLine(line: readonly TownPoint[], at: TownPoint): { alongM: number } | null {
  let walked = 0;
  for (let end = 1; end < line.length; end++) {
    const [a, b] = [line[end - 1] as TownPoint, line[end] as TownPoint];
    const near = nearestOnSegment(pointOf(at), a, b);
    if (near.metres <= BESIDE_THE_ROAD_M) {
      return { alongM: walked + Math.hypot(...offsetMetres(pointOf(a), near.at)) };
    }
    walked += Math.hypot(...offsetMetres(pointOf(a), pointOf(b)));
  }
  return null;
}

function speedSegments(line: readonly TownPoint[], town: TownCountry) {
  let walked = 0;
  return stretchesOf(line, town).map(({ street, begin, metres }) => {
    const start = walked;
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
      coordinate: line[begin],
      source: 'osm',
      metadata: street.name ? { street_name: street.name } : {},
    };
  });
}
