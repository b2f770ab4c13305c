import type { MapPoint } from '../../platform/map.types';
import type { GeoPoint } from '../../toolkit/points';

const SEGMENTS_IN_A_LEAF = 8;
const EARTH_DIAMETER_M = 12_742_000;
const RADIANS = Math.PI / 180;
/** Rounding must never rule out a box that holds a segment exactly as near as the best. */
const SLACK_M = 0.001;

/** The box around the segments from `first` up to but without `end`, and the same for its two halves. */
export type SegmentBoxes = {
  first: number;
  end: number;
  west: number;
  south: number;
  east: number;
  north: number;
  halves?: [SegmentBoxes, SegmentBoxes];
};

export function buildSegmentBoxes(line: readonly MapPoint[], first = 0, end = line.length - 1): SegmentBoxes {
  if (end - first > SEGMENTS_IN_A_LEAF) {
    const middle = (first + end) >> 1;
    const [a, b] = [buildSegmentBoxes(line, first, middle), buildSegmentBoxes(line, middle, end)];
    const [west, south] = [Math.min(a.west, b.west), Math.min(a.south, b.south)];
    const [east, north] = [Math.max(a.east, b.east), Math.max(a.north, b.north)];
    return { first, end, west, south, east, north, halves: [a, b] };
  }
  const points = line.slice(first, end + 1);
  const [lons, lats] = [points.map(([lon]) => lon), points.map(([, lat]) => lat)];
  const [west, south] = [Math.min(...lons), Math.min(...lats)];
  return { first, end, west, south, east: Math.max(...lons), north: Math.max(...lats) };
}

/**
 * Shows `measure` every segment that may be the nearest to the point, in no particular order. `measure` answers with
 * the smallest distance found so far.
 */
export function visitNearSegments(boxes: SegmentBoxes, point: GeoPoint, measure: (segment: number) => number): void {
  let nearestM = Number.POSITIVE_INFINITY;
  const visit = (box: SegmentBoxes, atLeastM: number): void => {
    if (atLeastM > nearestM + SLACK_M) return;
    if (!box.halves) {
      for (let segment = box.first; segment < box.end; segment++) nearestM = measure(segment);
      return;
    }
    const [a, b] = box.halves;
    const [toA, toB] = [leastDistanceMeters(a, point), leastDistanceMeters(b, point)];
    visit(toA <= toB ? a : b, Math.min(toA, toB));
    visit(toA <= toB ? b : a, Math.max(toA, toB));
  };
  visit(boxes, 0);
}

/** No point of the box is nearer than this on the great circle. */
function leastDistanceMeters({ west, south, east, north }: SegmentBoxes, { lat, lon }: GeoPoint): number {
  const latGap = Math.max(0, south - lat, lat - north);
  const lonGap = Math.max(0, west - lon, lon - east);
  const lonGapEitherWay = Math.min(lonGap, 360 - (east - west) - lonGap);
  const narrowest = Math.cos(Math.max(Math.abs(south), Math.abs(north)) * RADIANS);
  const h =
    Math.sin((latGap * RADIANS) / 2) ** 2 +
    Math.cos(lat * RADIANS) * narrowest * Math.sin((lonGapEitherWay * RADIANS) / 2) ** 2;
  return EARTH_DIAMETER_M * Math.asin(Math.sqrt(Math.min(1, h)));
}
