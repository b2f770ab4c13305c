import type { MapPoint } from '../platform/map.types';
import { listOf, numberOrNull } from '../toolkit/lenient_values';
import { lerp } from '../toolkit/numbers';
import { isOnEarth, positionDistanceMeters } from '../toolkit/points';

export function readPosition(value: unknown): MapPoint | null {
  if (!Array.isArray(value)) return null;
  const lon = numberOrNull(value[0]);
  const lat = numberOrNull(value[1]);
  if (lon === null || lat === null || !isOnEarth(lat, lon)) return null;
  // Routes have thousands of positions and are read again at each step: they share them.
  return value.length === 2 && value[0] === lon && value[1] === lat ? (value as MapPoint) : [lon, lat];
}

/** For records in which some writers put the latitude first; a pair that is plausible both ways keeps its order. */
export function readPositionInEitherOrder(value: unknown): MapPoint | null {
  return readPosition(value) ?? (Array.isArray(value) ? readPosition([value[1], value[0]]) : null);
}

/** The readable positions of a list, in their order. */
export function readPositions(value: unknown): MapPoint[] {
  const positions: MapPoint[] = [];
  for (const entry of listOf(value)) {
    const position = readPosition(entry);
    if (position) positions.push(position);
  }
  return positions;
}

/** Encoded polyline with six decimals, latitude first, as Valhalla writes its shapes. */
export function decodePolyline6(text: string): MapPoint[] {
  const positions: MapPoint[] = [];
  let index = 0;
  const readDelta = () => {
    let value = 0;
    let shift = 0;
    let group: number;
    do {
      group = text.charCodeAt(index++) - 63;
      value |= (group & 31) << shift;
      shift += 5;
    } while (group >= 32);
    return value & 1 ? ~(value >> 1) : value >> 1;
  };
  let lat = 0;
  let lon = 0;
  while (index < text.length) {
    lat += readDelta();
    lon += readDelta();
    // A text that was cut off ends inside a point; one of another precision leaves the earth.
    if (index <= text.length && isOnEarth(lat / 1e6, lon / 1e6)) positions.push([lon / 1e6, lat / 1e6]);
  }
  return positions;
}

const measured = new WeakMap<readonly MapPoint[], readonly number[]>();

/** Metres from the start of the line to each of its positions, measured once for each line. */
export function cumulativeDistancesMeters(line: readonly MapPoint[]): readonly number[] {
  const known = measured.get(line);
  if (known) return known;
  const distances: number[] = [];
  let total = 0;
  let previous: MapPoint | undefined;
  for (const position of line) {
    if (previous) total += positionDistanceMeters(previous, position);
    distances.push(total);
    previous = position;
  }
  measured.set(line, distances);
  return distances;
}

export const lineLengthMeters = (line: readonly MapPoint[]): number => cumulativeDistancesMeters(line).at(-1) ?? 0;

/** Index of the first of the ascending distances that is larger than `distance`; their count when none is. */
export function firstBeyond(distances: readonly number[], distance: number): number {
  let low = 0;
  let high = distances.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((distances[middle] ?? 0) > distance) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** The point at a share of the way from one position to the next, linear in degrees. */
export const positionBetween = (from: MapPoint, to: MapPoint, share: number): MapPoint => [
  lerp(from[0], to[0], share),
  lerp(from[1], to[1], share),
];
