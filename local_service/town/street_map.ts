/*
 * Answers which street lies nearest to a point, from segments cut out of the town's drivable ways.
 * `streetMapOf` builds one map for each country on first use and shares it afterwards. Distances
 * are worked out on a flat plane in metres around the point asked about, which holds only over
 * short stretches.
 */
import { placeTown, type TownPoint, type TownTags } from '../map_packs/town';
import type { Point, TownCountry } from './countries';
import { DRIVABLE } from './streets';

export type Street = { name: string; kind: string };
/**
 * `south` and `north` are kept in advance so that `nearest` can pass over a segment by latitude
 * alone.
 */
type Segment = { a: TownPoint; b: TownPoint; south: number; north: number; street: Street };
export type StreetSpot = { street: Street; at: Point; metres: number };

const METRES_PER_DEGREE = 111_195;

/** A country's copy of the town: which street lies where, and what stands beside it. */
export class StreetMap {
  private readonly segments: Segment[] = [];
  readonly signs: Array<{ at: TownPoint; tags: TownTags }>;

  constructor(town: TownCountry) {
    const { nodes, ways, places } = placeTown(town);
    this.signs = places.filter(({ tags }) => tags.highway !== undefined);
    for (const { nodes: line, tags } of ways) {
      if (!DRIVABLE.has(tags.highway ?? '')) continue;
      const street = { name: tags.name ?? '', kind: tags.highway ?? '' };
      for (let index = 1; index < line.length; index++) {
        const [a, b] = [nodes[line[index - 1] as number], nodes[line[index] as number]];
        // A missing node drops just the pieces that touch it; the rest of the way stays.
        if (!a || !b) continue;
        this.segments.push({ a, b, south: Math.min(a[1], b[1]), north: Math.max(a[1], b[1]), street });
      }
    }
  }

  /** The nearest spot of a street, of a named one on request. */
  nearest(point: Point, { named = false } = {}): StreetSpot | null {
    let best: StreetSpot | null = null;
    // `reach` is the best distance so far in degrees of latitude, infinite until a first segment
    // is found.
    let reach = Number.POSITIVE_INFINITY;
    for (const segment of this.segments) {
      // Nearly every segment lies too far north or south to be looked at closely.
      if (segment.south - point.lat > reach || point.lat - segment.north > reach) continue;
      if (named && !segment.street.name) continue;
      const found = nearestOnSegment(point, segment.a, segment.b);
      // At equal distance the earlier segment stays.
      if (best && found.metres >= best.metres) continue;
      best = { street: segment.street, ...found };
      // A hit at 111 m narrows the band to about 0.001° on either side.
      reach = found.metres / METRES_PER_DEGREE;
    }
    // Null when the map has no segment, or no named one on request.
    return best;
  }
}

const maps = new Map<string, StreetMap>();

export function streetMapOf(town: TownCountry): StreetMap {
  const held = maps.get(town.countryCode) ?? new StreetMap(town);
  maps.set(town.countryCode, held);
  return held;
}

/** East and north of `from` in metres, which is exact enough within the town. */
export function offsetMetres(from: Point, to: Point): [east: number, north: number] {
  // The scale is taken at the latitude of `from`, so swapping the points does not give exactly the
  // opposite offset.
  const shrink = Math.cos((from.lat * Math.PI) / 180);
  return [(to.lon - from.lon) * METRES_PER_DEGREE * shrink, (to.lat - from.lat) * METRES_PER_DEGREE];
}

export function nearestOnSegment(point: Point, a: TownPoint, b: TownPoint): { at: Point; metres: number } {
  const [ax, ay] = offsetMetres(point, { lon: a[0], lat: a[1] });
  const [bx, by] = offsetMetres(point, { lon: b[0], lat: b[1] });
  const [dx, dy] = [bx - ax, by - ay];
  const length = dx * dx + dy * dy;
  // The point is the origin here. With a at (-3, 4) and b at (7, 4) the part is 30 / 100 = 0.3,
  // which gives the spot (0, 4), 4 m away. The limits keep the spot between the ends, and a
  // segment without length would otherwise divide by zero.
  const part = length === 0 ? 0 : Math.min(1, Math.max(0, -(ax * dx + ay * dy) / length));
  return {
    at: { lat: a[1] + (b[1] - a[1]) * part, lon: a[0] + (b[0] - a[0]) * part },
    metres: Math.hypot(ax + dx * part, ay + dy * part),
  };
}
