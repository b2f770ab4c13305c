import type { GraphTables, GridFrame } from './graph_format';

export type RoutePoint = { lat: number; lon: number };
export type Costing = 'auto' | 'pedestrian';

export type Street = {
  name: string;
  /** Its class in the words of the map's source: "primary", "residential", "service", "footway" … */
  kind: string;
  /** Where its lanes lead at its end, from the left, in the bits of Valhalla. */
  lanes?: readonly number[];
};

/** Who may use a piece of street, and which way. */
export const ACCESS = { carsForward: 1, carsBackward: 2, walkers: 4 } as const;

export type StreetPieces = Pick<GraphTables, 'points' | 'pieces'>;

/** Streets as straight pieces between points, with what finds the pieces at a point and near a place. */
export type StreetGraph = GraphTables & { grid: GridFrame };

/** A place on a piece; `part` runs from 0 at its first point to 1 at its second. */
export type StreetSpot = { piece: number; part: number; at: RoutePoint; metres: number };

export const PIECE_FIELDS = 4;
const METRES_PER_MICRODEGREE = 0.111195;
const FORWARD = { auto: ACCESS.carsForward, pedestrian: ACCESS.walkers };
const BACKWARD = { auto: ACCESS.carsBackward, pedestrian: ACCESS.walkers };

/** The nearest spot of the pieces that `wanted` accepts, no farther than `reachM`. */
export function nearestSpot(
  graph: StreetGraph,
  place: RoutePoint,
  reachM: number,
  wanted: (piece: number) => boolean,
): StreetSpot | null {
  const { west, south, columns, rows, cell } = graph.grid;
  const column = Math.floor((place.lon * 1e6 - west) / cell);
  const row = Math.floor((place.lat * 1e6 - south) / cell);
  const cellM = cell * METRES_PER_MICRODEGREE * Math.min(1, cosine(place.lat));
  let best: StreetSpot | null = null;
  const lastRing = Math.max(...[column, columns - 1 - column, row, rows - 1 - row].map(Math.abs));
  // Squares in growing rings; what a ring leaves out lies at least as far away as the ring is wide.
  for (let ring = 0; ring <= lastRing && (ring - 1) * cellM <= Math.min(reachM, best?.metres ?? reachM); ring++) {
    for (let y = Math.max(0, row - ring); y <= Math.min(rows - 1, row + ring); y++) {
      const isEdge = Math.abs(y - row) === ring;
      const last = isEdge ? Math.min(columns - 1, column + ring) : column + ring;
      for (let x = isEdge ? Math.max(0, column - ring) : column - ring; x <= last; x += isEdge ? 1 : 2 * ring) {
        if (x < 0 || x >= columns) continue;
        const end = field(graph.cellStarts, y * columns + x + 1);
        for (let index = field(graph.cellStarts, y * columns + x); index < end; index++) {
          const piece = field(graph.cellPieces, index);
          if (!wanted(piece)) continue;
          const spot = spotOnPiece(graph, piece, place);
          if (spot.metres <= reachM && (!best || spot.metres < best.metres)) best = spot;
        }
      }
    }
  }
  return best;
}

function spotOnPiece(graph: StreetGraph, piece: number, place: RoutePoint): StreetSpot {
  const a = pointAt(graph, endOf(graph, piece, 0));
  const b = pointAt(graph, endOf(graph, piece, 1));
  const [ax, ay] = offsetMetres(place, a);
  const [bx, by] = offsetMetres(place, b);
  const [dx, dy] = [bx - ax, by - ay];
  const square = dx * dx + dy * dy;
  const part = square === 0 ? 0 : Math.min(1, Math.max(0, -(ax * dx + ay * dy) / square));
  const at = { lat: round(a.lat + (b.lat - a.lat) * part), lon: round(a.lon + (b.lon - a.lon) * part) };
  return { piece, part, at, metres: Math.hypot(ax + dx * part, ay + dy * part) };
}

export const endOf = ({ pieces }: StreetPieces, piece: number, end: 0 | 1) => field(pieces, piece * PIECE_FIELDS + end);
export const accessOf = ({ pieces }: StreetPieces, piece: number) => field(pieces, piece * PIECE_FIELDS + 3);
export const streetNumberOf = ({ pieces }: StreetPieces, piece: number) => field(pieces, piece * PIECE_FIELDS + 2);

export const mayPass = (graph: StreetPieces, piece: number, toSecond: boolean, costing: Costing): boolean =>
  (accessOf(graph, piece) & (toSecond ? FORWARD : BACKWARD)[costing]) !== 0;

/** Read from its text at each call: a search itself needs only `streetFacts`. */
export function streetOf(graph: StreetGraph, piece: number): Street {
  const number = streetNumberOf(graph, piece);
  const text = graph.streetTexts.subarray(field(graph.streetStarts, number), field(graph.streetStarts, number + 1));
  const street: Partial<Street> | null = JSON.parse(new TextDecoder().decode(text));
  if (typeof street?.name !== 'string' || typeof street.kind !== 'string') throw new Error('routing_graph_invalid');
  return street as Street;
}

export const pointAt = ({ points }: StreetPieces, point: number): RoutePoint => ({
  lon: coordinate(points, point * 2) / 1e6,
  lat: coordinate(points, point * 2 + 1) / 1e6,
});

/** East and north of `from`; exact enough between neighbours. */
export function offsetMetres(from: RoutePoint, to: RoutePoint): [east: number, north: number] {
  const shrink = cosine((from.lat + to.lat) / 2);
  return [
    (to.lon - from.lon) * 1e6 * METRES_PER_MICRODEGREE * shrink,
    (to.lat - from.lat) * 1e6 * METRES_PER_MICRODEGREE,
  ];
}

const cosine = (degrees: number) => Math.cos((degrees * Math.PI) / 180);
const round = (degrees: number) => Math.round(degrees * 1e6) / 1e6;
const field = (numbers: Uint32Array, index: number) => numbers[index] as number;
const coordinate = (numbers: Int32Array, index: number) => numbers[index] as number;
