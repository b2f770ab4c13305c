/*
 * Connects points of a town with its street graph: a route by car between two of them, the nearest
 * street that has a name, and the position after some metres along a line. The first two search
 * the graph from `townGraph`; the last needs only the line, such as that of a finished route.
 */
import { runAtOnce } from '../../src/platform/offline_routing/steps';
import { nearestSpot, type Street, streetOf } from '../../src/platform/offline_routing/street_graph';
import { DRIVING_SPEED_MPS } from '../../src/platform/offline_routing/trip';
import { findWay, spotFor, type Way } from '../../src/platform/offline_routing/way_search';
import type { TownPoint } from '../map_packs/town';
import { townGraph } from '../routing/town_graph';
import { metresBetween, type Point, type TownCountry } from './countries';

export type StreetRoute = Way & { durationS: number };

/** The way by car between the streets nearest to `from` and `to`, however far away those are. */
export function routeThroughTown(town: TownCountry, from: Point, to: Point): StreetRoute {
  const graph = townGraph(town);
  const [start, end] = [from, to].map((place) => spotFor(graph, place, 'auto', Number.POSITIVE_INFINITY));
  // With no limit on the reach, a missing spot is taken to mean that the town has no streets, not
  // that the place is too far away.
  if (!start || !end) throw new Error('town_without_streets');
  const way = runAtOnce(findWay(graph, start, end, 'auto'));
  return { ...way, durationS: Math.round(way.distanceM / DRIVING_SPEED_MPS) };
}

export function nearestNamedStreet(town: TownCountry, place: Point, reachM: number): Street | null {
  const graph = townGraph(town);
  // Unnamed pieces are passed over during the search, so a nearer nameless lane does not hide a
  // named street within reach.
  const spot = nearestSpot(graph, place, reachM, (piece) => streetOf(graph, piece).name !== '');
  return spot && streetOf(graph, spot.piece);
}

/** Where somebody is who has come `metres` along the line. */
export function pointAlong(line: readonly TownPoint[], metres: number): Point {
  // A negative distance counts as the start.
  let left = Math.max(0, metres);
  for (let index = 1; index < line.length; index++) {
    const [a, b] = [point(line[index - 1]), point(line[index])];
    const length = metresBetween(a, b);
    // On pieces of 100 m and 50 m, 120 m leaves 20 for the second, which is 0.4 of it. Repeated
    // points have no length and are skipped, as 0 / 0 would give NaN.
    if (length > 0 && left <= length) return between(a, b, left / length);
    left -= length;
  }
  // Beyond the end, somebody stays at the last point.
  return point(line.at(-1));
}

/**
 * The default stands in for a point that an empty line does not have, and gives 0, 0.
 */
const point = ([lon, lat]: TownPoint = [0, 0]): Point => ({ lat, lon });
const between = (a: Point, b: Point, part: number): Point => ({
  lat: a.lat + (b.lat - a.lat) * part,
  lon: a.lon + (b.lon - a.lon) * part,
});
