import { placeTown, type TownPoint } from '../map_packs/town';
import { metresBetween, type Point, type TownCountry } from './countries';

/** A way along the town's streets; the line has longitude first. */
export type StreetRoute = { line: TownPoint[]; distanceM: number; durationS: number };

type Crossing = { at: Point; reached: Array<{ to: number; metres: number }> };

export const DRIVABLE = new Set(['primary', 'secondary', 'tertiary', 'unclassified', 'residential', 'service']);
const LONGEST_PIECE_M = 25;
export const DRIVING_SPEED_MPS = 9;

const streetsByCountry = new Map<string, Crossing[]>();

/** The shortest way by car between the street points nearest to `from` and `to`. One-way signs are ignored. */
export function routeThroughTown(town: TownCountry, from: Point, to: Point): StreetRoute {
  const streets = streetsOf(town);
  const start = nearest(streets, from);
  const end = nearest(streets, to);
  const distances = new Map([[start, 0]]);
  const cameFrom = new Map<number, number>();
  const open = new Set([start]);

  while (open.size > 0) {
    let here = -1;
    for (const candidate of open) {
      if (here < 0 || distance(distances, candidate) < distance(distances, here)) here = candidate;
    }
    if (here === end) break;
    open.delete(here);
    for (const { to: next, metres } of streets[here]?.reached ?? []) {
      const length = distance(distances, here) + metres;
      if (length >= distance(distances, next)) continue;
      distances.set(next, length);
      cameFrom.set(next, here);
      open.add(next);
    }
  }

  const path = [end];
  for (let here = cameFrom.get(end); here !== undefined; here = cameFrom.get(here)) path.unshift(here);
  // A map can't draw a line of one point.
  if (path.length === 1) path.push(end);
  const distanceM = distance(distances, end);
  return {
    line: path.map((index) => lonLat(streets[index]?.at ?? to)),
    distanceM,
    durationS: Math.round(distanceM / DRIVING_SPEED_MPS),
  };
}

/** Where somebody is who has come `metres` along the line. */
export function pointAlong(line: readonly TownPoint[], metres: number): Point {
  let left = Math.max(0, metres);
  for (let index = 1; index < line.length; index++) {
    const [a, b] = [point(line[index - 1]), point(line[index])];
    const length = metresBetween(a, b);
    if (length > 0 && left <= length) return between(a, b, left / length);
    left -= length;
  }
  return point(line.at(-1));
}

function streetsOf(town: TownCountry): Crossing[] {
  const held = streetsByCountry.get(town.countryCode);
  if (held) return held;
  const { nodes, ways } = placeTown(town);
  const crossings: Crossing[] = nodes.map((node) => ({ at: point(node), reached: [] }));
  for (const way of ways.filter(({ tags }) => DRIVABLE.has(tags.highway ?? ''))) {
    for (let index = 1; index < way.nodes.length; index++) {
      join(crossings, way.nodes[index - 1] as number, way.nodes[index] as number);
    }
  }
  const connected = largestNetwork(crossings);
  for (const [index, crossing] of crossings.entries()) if (!connected.has(index)) crossing.reached = [];
  streetsByCountry.set(town.countryCode, crossings);
  return crossings;
}

/** In short pieces, so that every house has a street point near its door. */
function join(crossings: Crossing[], from: number, to: number): void {
  const a = (crossings[from] as Crossing).at;
  const b = (crossings[to] as Crossing).at;
  const length = metresBetween(a, b);
  const pieces = Math.max(1, Math.ceil(length / LONGEST_PIECE_M));
  let last = from;
  for (let piece = 1; piece <= pieces; piece++) {
    const next = piece === pieces ? to : crossings.push({ at: between(a, b, piece / pieces), reached: [] }) - 1;
    crossings[last]?.reached.push({ to: next, metres: length / pieces });
    crossings[next]?.reached.push({ to: last, metres: length / pieces });
    last = next;
  }
}

function largestNetwork(crossings: Crossing[]): Set<number> {
  let largest = new Set<number>();
  const seen = new Set<number>();
  for (const start of crossings.keys()) {
    if (seen.has(start)) continue;
    const network = new Set([start]);
    for (const here of network) for (const { to } of crossings[here]?.reached ?? []) network.add(to);
    for (const index of network) seen.add(index);
    if (network.size > largest.size) largest = network;
  }
  return largest;
}

function nearest(streets: Crossing[], wanted: Point): number {
  let [best, bestMetres] = [0, Number.POSITIVE_INFINITY];
  for (const [index, { at, reached }] of streets.entries()) {
    const metres = reached.length > 0 ? metresBetween(at, wanted) : Number.POSITIVE_INFINITY;
    if (metres < bestMetres) [best, bestMetres] = [index, metres];
  }
  return best;
}

const distance = (distances: Map<number, number>, index: number) => distances.get(index) ?? Number.POSITIVE_INFINITY;
const point = ([lon, lat]: TownPoint = [0, 0]): Point => ({ lat, lon });
const lonLat = ({ lat, lon }: Point): TownPoint => [Math.round(lon * 1e6) / 1e6, Math.round(lat * 1e6) / 1e6];
const between = (a: Point, b: Point, part: number): Point => ({
  lat: a.lat + (b.lat - a.lat) * part,
  lon: a.lon + (b.lon - a.lon) * part,
});
