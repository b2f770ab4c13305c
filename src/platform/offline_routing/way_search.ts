import type { Steps } from './steps';
import {
  ACCESS,
  accessOf,
  type Costing,
  endOf,
  nearestSpot,
  offsetMetres,
  pointAt,
  type RoutePoint,
  type Street,
  type StreetGraph,
  type StreetSpot,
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
const POINTS_BETWEEN_PAUSES = 256;
const FORWARD = { auto: ACCESS.carsForward, pedestrian: ACCESS.walkers };
const BACKWARD = { auto: ACCESS.carsBackward, pedestrian: ACCESS.walkers };

type Arrival = { cost: number; from: number; piece: number; isSettled: boolean };

/** The place's spot on a street that this kind of traffic may use. */
export function spotFor(graph: StreetGraph, place: RoutePoint, costing: Costing, reachM = REACH_M): StreetSpot {
  const mask = FORWARD[costing] | BACKWARD[costing];
  const spot = nearestSpot(graph, place, reachM, (piece) => (accessOf(graph, piece) & mask) !== 0);
  if (!spot) throw new Error('no_street_near_location');
  return spot;
}

/** The shortest way between two spots; throws "no_path_found" when no street leads from one to the other. */
export function* findWay(graph: StreetGraph, start: StreetSpot, end: StreetSpot, costing: Costing): Steps<Way> {
  const target = end.at;
  const costOf = (piece: number, part = 1) => {
    const metres = Math.hypot(
      ...offsetMetres(pointAt(graph, endOf(graph, piece, 0)), pointAt(graph, endOf(graph, piece, 1))),
    );
    return metres * part * (costing === 'auto' && streetOf(graph, piece).kind === 'service' ? SERVICE_ROAD_COST : 1);
  };
  const mayGo = (piece: number, toSecond: boolean) =>
    (accessOf(graph, piece) & (toSecond ? FORWARD : BACKWARD)[costing]) !== 0;

  const reached = new Map<number, Arrival>();
  const open = new OpenPoints();
  const reach = (point: number, cost: number, from: number, piece: number) => {
    const known = reached.get(point);
    if (known && known.cost <= cost) return;
    reached.set(point, { cost, from, piece, isSettled: false });
    // A little less than the straight distance, which is rounded and must never be too much.
    open.push(point, cost + Math.hypot(...offsetMetres(pointAt(graph, point), target)) * 0.99);
  };

  let best = Number.POSITIVE_INFINITY;
  let last = -1;
  const ahead = end.part - start.part;
  if (start.piece === end.piece && (ahead === 0 || mayGo(start.piece, ahead > 0))) {
    best = costOf(start.piece, Math.abs(ahead));
  }
  if (mayGo(start.piece, true))
    reach(endOf(graph, start.piece, 1), costOf(start.piece, 1 - start.part), -1, start.piece);
  if (mayGo(start.piece, false)) reach(endOf(graph, start.piece, 0), costOf(start.piece, start.part), -1, start.piece);

  const { starts, items } = graph.piecesAt;
  for (let count = 1; open.size > 0; count++) {
    const { point, least } = open.pop();
    if (least >= best) break;
    const here = reached.get(point) as Arrival;
    if (here.isSettled) continue;
    here.isSettled = true;
    for (let index = starts[point] as number; index < (starts[point + 1] as number); index++) {
      const piece = items[index] as number;
      const toSecond = endOf(graph, piece, 0) === point;
      if (!mayGo(piece, toSecond)) continue;
      const staysOnStreet = streetOf(graph, piece).name === streetOf(graph, here.piece).name;
      const cost = here.cost + (staysOnStreet ? 0 : NEW_STREET_COST_M);
      if (piece === end.piece) {
        const total = cost + costOf(piece, toSecond ? end.part : 1 - end.part);
        if (total < best) [best, last] = [total, point];
      }
      reach(endOf(graph, piece, toSecond ? 1 : 0), cost + costOf(piece), point, piece);
    }
    if (count % POINTS_BETWEEN_PAUSES === 0) yield;
  }
  if (best === Number.POSITIVE_INFINITY) throw new Error('no_path_found');
  return drawWay(graph, start, end, reached, last);
}

function drawWay(
  graph: StreetGraph,
  start: StreetSpot,
  end: StreetSpot,
  reached: Map<number, Arrival>,
  last: number,
): Way {
  const passed: Array<{ at: RoutePoint; piece: number }> = [{ at: end.at, piece: end.piece }];
  for (let point = last; point >= 0; ) {
    const { from, piece } = reached.get(point) as Arrival;
    passed.push({ at: pointAt(graph, point), piece });
    point = from;
  }
  const way: Way = { line: [[start.at.lon, start.at.lat]], streets: [], distanceM: 0 };
  let here = start.at;
  for (const { at, piece } of passed.reverse()) {
    const metres = Math.hypot(...offsetMetres(here, at));
    // A line needs two points, even where there is no way to go.
    if (metres === 0 && !(at === end.at && way.streets.length === 0)) continue;
    way.line.push([at.lon, at.lat]);
    way.streets.push(streetOf(graph, piece));
    way.distanceM += metres;
    here = at;
  }
  return way;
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
