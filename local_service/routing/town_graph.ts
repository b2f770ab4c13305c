/*
 * Builds the street graph that the way search runs on, once per country code, and keeps it for
 * later questions. The town's ways are cut into pieces between neighbouring nodes, each with bits
 * for who may use it in which direction. Pieces outside the largest connected part then lose those
 * bits, and the rest is indexed. Points are numbered in order of first use and held as whole
 * millionths of a degree.
 */
import { ACCESS, PIECE_FIELDS, type Street, type StreetGraph } from '../../src/platform/offline_routing/street_graph';
import { placeTown, type TownTags } from '../map_packs/town';
import type { TownCountry } from '../town/countries';
import { indexStreets, type PlainStreets } from './graph_index';

const DRIVABLE = ['primary', 'secondary', 'tertiary', 'unclassified', 'residential', 'service'];
const WALKABLE = [...DRIVABLE, 'footway', 'path', 'steps', 'track'];
/** The town's wide streets have a lane for the left turn and one that also leads to the right. */
const WIDE = ['primary', 'secondary'];
const LANES = [8, 2, 2 | 64];

const graphs = new Map<string, StreetGraph>();

export function townGraph(town: TownCountry): StreetGraph {
  const held = graphs.get(town.countryCode) ?? indexStreets(streetsOf(town));
  graphs.set(town.countryCode, held);
  return held;
}

function streetsOf(country: TownCountry): PlainStreets {
  const town = placeTown(country);
  const points: number[] = [];
  const pointOfNode = new Map<number, number>();
  const pointFor = (node: number) => {
    // Each point takes two numbers, so half the length is the next free point number. It is read
    // before the push: the first node gets 0, the second 1.
    const point = pointOfNode.get(node) ?? points.length / 2;
    if (!pointOfNode.has(node)) {
      pointOfNode.set(node, point);
      points.push(...(town.nodes[node] ?? []).map((degrees) => Math.round(degrees * 1e6)));
    }
    return point;
  };
  const streets: Street[] = [];
  const pieces: number[] = [];
  for (const { nodes, tags } of town.ways) {
    const access = accessFor(tags);
    // Skipped before its nodes are numbered, so a way that is closed to all leaves no loose points
    // behind.
    if (access === 0) continue;
    const kind = tags.highway ?? '';
    streets.push({ name: tags.name ?? '', kind, ...(WIDE.includes(kind) && { lanes: LANES }) });
    for (let index = 1; index < nodes.length; index++) {
      const [from, to] = [nodes[index - 1] as number, nodes[index] as number];
      // Four numbers per piece: two points, the street and the access bits. `closeBlindEnds` reads
      // them back by these positions.
      pieces.push(pointFor(from), pointFor(to), streets.length - 1, access);
    }
  }
  closeBlindEnds(pieces, points.length / 2);
  return { points: Int32Array.from(points), pieces: Uint32Array.from(pieces), streets };
}

/**
 * `oneway` binds cars alone; walkers keep both directions. Just the value `yes` closes the way
 * back.
 */
function accessFor({ highway = '', oneway }: TownTags): number {
  const walkers = WALKABLE.includes(highway) ? ACCESS.walkers : 0;
  if (!DRIVABLE.includes(highway)) return walkers;
  return walkers | ACCESS.carsForward | (oneway === 'yes' ? 0 : ACCESS.carsBackward);
}

/** The map ends at the town's edge, so some streets lead nowhere. Nobody shall start or end on one that is cut off. */
function closeBlindEnds(pieces: number[], pointCount: number): void {
  // Finds the largest group of points that can all reach each other with the given access bits.
  const open = (forward: number, backward: number) => {
    const leaving: number[][] = Array.from({ length: pointCount }, () => []);
    const entering: number[][] = Array.from({ length: pointCount }, () => []);
    const join = (from: number, to: number) => {
      leaving[from]?.push(to);
      entering[to]?.push(from);
    };
    for (let index = 0; index < pieces.length; index += PIECE_FIELDS) {
      const [a = 0, b = 0, , access = 0] = pieces.slice(index, index + PIECE_FIELDS);
      if (access & forward) join(a, b);
      if (access & backward) join(b, a);
    }
    let largest = new Set<number>();
    const seen = new Set<number>();
    for (let start = 0; start < pointCount; start++) {
      if (seen.has(start)) continue;
      const back = flood(start, entering);
      // Keeps the points that `start` leads to and that also lead back. With 0→1, 1→0 and 1→2,
      // start 0 reaches 0, 1 and 2, but just 0 and 1 reach it, so the group is 0 and 1.
      const both = new Set([...flood(start, leaving)].filter((point) => back.has(point)));
      for (const point of both) seen.add(point);
      if (both.size > largest.size) largest = both;
    }
    return largest;
  };
  const forCars = open(ACCESS.carsForward, ACCESS.carsBackward);
  const forWalkers = open(ACCESS.walkers, ACCESS.walkers);
  // A piece stays open when both its ends lie in the group. Cars and walkers are judged apart, so
  // a piece can close for one and stay open for the other. Closed pieces remain in the array with
  // fewer bits, which keeps the numbering intact.
  for (let index = 0; index < pieces.length; index += PIECE_FIELDS) {
    const ends = [pieces[index] as number, pieces[index + 1] as number];
    let access = pieces[index + 3] as number;
    if (!ends.every((point) => forCars.has(point))) access &= ACCESS.walkers;
    if (!ends.every((point) => forWalkers.has(point))) access &= ~ACCESS.walkers;
    pieces[index + 3] = access;
  }
}

function flood(start: number, next: readonly number[][]): Set<number> {
  const reached = new Set([start]);
  // A Set's loop also visits members added while it runs, so this one line is the whole search; a
  // point already reached isn't queued again.
  for (const point of reached) for (const other of next[point] ?? []) reached.add(other);
  return reached;
}
