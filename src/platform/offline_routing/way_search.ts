import type { Steps } from './steps';
import {
  type Costing,
  endOf,
  mayPass,
  nearestSpot,
  offsetMetres,
  pointAt,
  type RoutePoint,
  type Street,
  type StreetGraph,
  type StreetSpot,
  streetNumberOf,
  streetOf,
} from './street_graph';

/** A line along the streets, longitude first. `streets[i]` is the one between the points `i` and `i + 1`. */
export type Way = { line: Array<[lon: number, lat: number]>; streets: Street[]; distanceM: number };

/** Beyond this a place belongs to no street. */
export const REACH_M = 3000;
/** Through a car park or an alley only when the way round is this many times longer. */
const SERVICE_ROAD_COST = 3;
/** Among ways of much the same length, the one with fewer turns. */
const NEW_STREET_COST_M = 25;
const POINTS_BETWEEN_PAUSES = 64;

/** The place's spot on a street that this kind of traffic may use. */
export function spotFor(graph: StreetGraph, place: RoutePoint, costing: Costing, reachM = REACH_M): StreetSpot {
  const isOpen = (piece: number) => mayPass(graph, piece, true, costing) || mayPass(graph, piece, false, costing);
  const spot = nearestSpot(graph, place, reachM, isOpen);
  if (!spot) throw new Error('no_street_near_location');
  return spot;
}

/** The shortest way between two spots; throws "no_path_found" when no street leads from one to the other. */
export function* findWay(graph: StreetGraph, start: StreetSpot, end: StreetSpot, costing: Costing): Steps<Way> {
  const mayGo = (piece: number, toSecond: boolean) => mayPass(graph, piece, toSecond, costing);
  const factsOf = (piece: number) => graph.streetFacts[streetNumberOf(graph, piece)] as number;
  const costOf = (piece: number, part = 1) => {
    const isSlow = costing === 'auto' && (factsOf(piece) & 1) === 1;
    return (graph.lengthsM[piece] as number) * part * (isSlow ? SERVICE_ROAD_COST : 1);
  };
  const mayLeadToEnd = regionTest(graph, end.piece, costing);
  const leastTo = straightDistance(graph, start.at, end.at);
  const reached = new Arrivals(graph.points.length / 2);
  const open = new OpenPoints();
  const reach = (point: number, cost: number, from: number, piece: number) => {
    if (mayLeadToEnd(point) && reached.note(point, cost, from, piece)) open.push(point, cost + leastTo(point));
  };

  let best = Number.POSITIVE_INFINITY;
  let last = -1;
  const ahead = end.part - start.part;
  if (start.piece === end.piece && (ahead === 0 || mayGo(start.piece, ahead > 0))) {
    best = costOf(start.piece, Math.abs(ahead));
  }
  for (const toSecond of [true, false]) {
    if (!mayGo(start.piece, toSecond)) continue;
    const rest = toSecond ? 1 - start.part : start.part;
    reach(endOf(graph, start.piece, toSecond ? 1 : 0), costOf(start.piece, rest), -1, start.piece);
  }

  const { pointStarts: starts, pointPieces: items } = graph;
  for (let count = 1; open.size > 0; count++) {
    const { point, least } = open.pop();
    if (least >= best) break;
    if (!reached.settle(point)) continue;
    const street = factsOf(reached.pieces[point] as number) >> 1;
    for (let index = starts[point] as number; index < (starts[point + 1] as number); index++) {
      const piece = items[index] as number;
      const toSecond = endOf(graph, piece, 0) === point;
      if (!mayGo(piece, toSecond)) continue;
      const turn = factsOf(piece) >> 1 === street ? 0 : NEW_STREET_COST_M;
      const cost = (reached.costs[point] as number) + turn;
      if (piece === end.piece) {
        const total = cost + costOf(piece, toSecond ? end.part : 1 - end.part);
        if (total < best) [best, last] = [total, point];
      }
      reach(endOf(graph, piece, toSecond ? 1 : 0), cost + costOf(piece), point, piece);
    }
    if (count % POINTS_BETWEEN_PAUSES === 0) yield;
  }
  if (best === Number.POSITIVE_INFINITY) throw new Error('no_path_found');
  return yield* drawWay(graph, start, end, reached, last);
}

/**
 * False for a point from which the piece certainly can't be reached: it lies on another island, or the main network leads
 * to the point and not to the piece. So a search for an unreachable place ends at once, and not at the country's edge.
 */
function regionTest(graph: StreetGraph, piece: number, costing: Costing): (point: number) => boolean {
  const regions = costing === 'auto' ? graph.carRegions : graph.walkRegions;
  const entrances = ([0, 1] as const).filter((end) => mayPass(graph, piece, end === 0, costing));
  const wanted = Math.max(...entrances.map((end) => regions[endOf(graph, piece, end)] as number));
  return (point) => regions[point] === wanted || regions[point] === (wanted & ~1);
}

/** How far the target is from each point, a little less at most: an estimate must never be too long. */
function straightDistance({ points }: StreetGraph, start: RoutePoint, target: RoutePoint): (point: number) => number {
  const north = { lat: target.lat + 1e-3, lon: target.lon };
  const farther = Math.abs(start.lat) > Math.abs(target.lat) ? start.lat : target.lat;
  const perLat = (offsetMetres(target, north)[1] / 1e3) * 0.99;
  const perLon = perLat * Math.cos((farther * Math.PI) / 180);
  const [lon, lat] = [target.lon * 1e6, target.lat * 1e6];
  return (point) => {
    const east = ((points[point * 2] as number) - lon) * perLon;
    const up = ((points[point * 2 + 1] as number) - lat) * perLat;
    return Math.sqrt(east * east + up * up);
  };
}

function* drawWay(graph: StreetGraph, start: StreetSpot, end: StreetSpot, reached: Arrivals, last: number): Steps<Way> {
  const passed: Array<{ at: RoutePoint; piece: number }> = [{ at: end.at, piece: end.piece }];
  for (let point = last; point >= 0; point = reached.from[point] as number) {
    passed.push({ at: pointAt(graph, point), piece: reached.pieces[point] as number });
  }
  const way: Way = { line: [[start.at.lon, start.at.lat]], streets: [], distanceM: 0 };
  const streets = new Map<number, Street>();
  let here = start.at;
  for (const { at, piece } of passed.reverse()) {
    const metres = Math.hypot(...offsetMetres(here, at));
    // A line needs two points, even where there is no way to go.
    if (metres === 0 && !(at === end.at && way.streets.length === 0)) continue;
    way.line.push([at.lon, at.lat]);
    const number = streetNumberOf(graph, piece);
    if (!streets.has(number)) streets.set(number, streetOf(graph, piece));
    way.streets.push(streets.get(number) as Street);
    if (way.line.length % POINTS_BETWEEN_PAUSES === 0) yield;
    way.distanceM += metres;
    here = at;
  }
  return way;
}

/** The cheapest known way to each point: its cost, the point before and the piece between the two. */
class Arrivals {
  readonly costs: Float64Array;
  readonly from: Int32Array;
  readonly pieces: Uint32Array;
  /** 0 until a way is known, then 1, and 2 once no cheaper one can come. */
  private readonly states: Uint8Array;

  constructor(points: number) {
    this.costs = new Float64Array(points);
    this.from = new Int32Array(points);
    this.pieces = new Uint32Array(points);
    this.states = new Uint8Array(points);
  }

  /** False when a way at least as cheap is known. */
  note(point: number, cost: number, from: number, piece: number): boolean {
    const state = this.states[point];
    if (state === 2 || (state === 1 && (this.costs[point] as number) <= cost)) return false;
    this.states[point] = 1;
    this.costs[point] = cost;
    this.from[point] = from;
    this.pieces[point] = piece;
    return true;
  }

  /** False when it was settled before. */
  settle(point: number): boolean {
    if (this.states[point] === 2) return false;
    this.states[point] = 2;
    return true;
  }
}

/** Gives out the most promising point first. */
class OpenPoints {
  private readonly points: number[] = [];
  private readonly leasts: number[] = [];

  get size(): number {
    return this.points.length;
  }

  push(point: number, least: number): void {
    let at = this.points.length;
    while (at > 0) {
      const parent = (at - 1) >> 1;
      if ((this.leasts[parent] as number) <= least) break;
      this.put(at, this.points[parent] as number, this.leasts[parent] as number);
      at = parent;
    }
    this.put(at, point, least);
  }

  pop(): { point: number; least: number } {
    const first = { point: this.points[0] as number, least: this.leasts[0] as number };
    const point = this.points.pop() as number;
    const least = this.leasts.pop() as number;
    const size = this.points.length;
    if (size === 0) return first;
    let at = 0;
    for (;;) {
      let child = at * 2 + 1;
      if (child + 1 < size && (this.leasts[child + 1] as number) < (this.leasts[child] as number)) child++;
      if (child >= size || (this.leasts[child] as number) >= least) break;
      this.put(at, this.points[child] as number, this.leasts[child] as number);
      at = child;
    }
    this.put(at, point, least);
    return first;
  }

  private put(at: number, point: number, least: number): void {
    this.points[at] = point;
    this.leasts[at] = least;
  }
}
