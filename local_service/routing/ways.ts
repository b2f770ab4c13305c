/*
 * Finds ways through a town's street graph and works on the results. Locations are set on streets
 * and a way is searched between each two neighbours; ways can then be joined, measured or cut into
 * parts. Detours run the same search past an extra point and keep what differs enough from the
 * ways already known.
 */
import { runAtOnce } from '../../src/platform/offline_routing/steps';
import type { Costing, StreetSpot } from '../../src/platform/offline_routing/street_graph';
import { findWay, spotFor, type Way } from '../../src/platform/offline_routing/way_search';
import { Refusal } from '../refusal';
import { metresBetween, type Point, type TownCountry } from '../town/countries';
import { townGraph } from './town_graph';

/**
 * As a multiple of the first way: for 1000 m, a detour of 1600 m still passes.
 */
const LONGEST_DETOUR = 1.6;

/** One way for each pair of locations that follow each other. */
export function waysThrough(town: TownCountry, points: readonly Point[], costing: Costing): Way[] {
  const graph = townGraph(town);
  try {
    const spots = points.map((point) => spotFor(graph, point, costing));
    // `slice(1)` shifts the index by one, so `spots[index]` is the location before `spot`. Three
    // locations give two ways.
    return spots.slice(1).map((spot, index) => runAtOnce(findWay(graph, spots[index] as StreetSpot, spot, costing)));
  } catch (error) {
    throw error instanceof Error ? new Refusal(400, error.message) : error;
  }
}

function possible<Result>(search: () => Result): Result | null {
  try {
    return search();
  } catch {
    return null;
  }
}

export function joined(ways: readonly Way[]): Way {
  // Each later way starts where the one before ended, so its first point is dropped: lines of 3
  // and 4 points join into 6. No ways at all give an empty one.
  const [first = { line: [], streets: [], distanceM: 0 }, ...others] = ways;
  return others.reduce(
    (whole, way) => ({
      line: [...whole.line, ...way.line.slice(1)],
      streets: [...whole.streets, ...way.streets],
      distanceM: whole.distanceM + way.distanceM,
    }),
    first,
  );
}

/** Other ways between the ends of one: led past a point beside its middle, unless they turn back on themselves. */
export function detours(town: TownCountry, way: Way, costing: Costing, wanted: number): Way[] {
  const [[fromLon, fromLat], [toLon, toLat]] = [way.line[0] ?? [0, 0], way.line.at(-1) ?? [0, 0]];
  const [from, to] = [
    { lat: fromLat, lon: fromLon },
    { lat: toLat, lon: toLon },
  ];
  const found: Way[] = [];
  for (const aside of [0.25, -0.25, 0.45, -0.45]) {
    if (found.length >= wanted) break;
    // Shifts the middle at right angles to the straight line, by a share of its length in degrees.
    // From 0, 0 to lat 0, lon 0.04, an `aside` of 0.25 gives lat 0.01, lon 0.02. The sign picks
    // the side.
    const past = {
      lat: (from.lat + to.lat) / 2 + (to.lon - from.lon) * aside,
      lon: (from.lon + to.lon) / 2 - (to.lat - from.lat) * aside,
    };
    const ways = possible(() => waysThrough(town, [from, past, to], costing));
    // A point that can't be reached just uses up this try.
    if (!ways) continue;
    const detour = joined(ways);
    const known = [way, ...found].some((other) => String(other.line) === String(detour.line));
    if (!turnsBack(detour) && !known && detour.distanceM <= way.distanceM * LONGEST_DETOUR) found.push(detour);
  }
  return found;
}

/**
 * A Set compares arrays by identity, so points are compared as text. One point met twice is
 * enough.
 */
export const turnsBack = ({ line }: Way): boolean => new Set(line.map(String)).size < line.length;

/** Metres from the start of a way to each of its points. */
export function distancesAlong({ line }: Way): number[] {
  const points = line.map(([lon, lat]) => ({ lat, lon }));
  let walked = 0;
  return points.map((point, index) => {
    walked += metresBetween(points[index - 1] ?? point, point);
    return walked;
  });
}

/** The part of a way from one of its points to another. */
export function partOf(way: Way, first: number, last = way.line.length - 1): Way {
  const along = distancesAlong(way);
  const distanceM = (along[last] ?? 0) - (along[first] ?? 0);
  // Streets belong to the segments between points: points 2 to 5 give four points and three
  // streets.
  return { line: way.line.slice(first, last + 1), streets: way.streets.slice(first, last), distanceM };
}
