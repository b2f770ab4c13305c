import { listByKey, type NumberLists } from './number_lists';
import type { Steps } from './steps';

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

export type GraphFiles = {
  /** Longitude and latitude by turns, in millionths of a degree. */
  points: Int32Array;
  /** Four numbers each: the two points that it joins, its street, its access. */
  pieces: Uint32Array;
  streets: readonly Street[];
};

/** Streets as straight pieces between points, with what finds the pieces at a point and near a place. */
export type StreetGraph = GraphFiles & { lengthsM: Float32Array; piecesAt: NumberLists; grid: Grid };

type Grid = { west: number; south: number; columns: number; rows: number; cell: number; pieces: NumberLists };

/** A place on a piece; `part` runs from 0 at its first point to 1 at its second. */
export type StreetSpot = { piece: number; part: number; at: RoutePoint; metres: number };

export const PIECE_FIELDS = 4;
const METRES_PER_MICRODEGREE = 0.111195;
const SMALLEST_CELL = 4000;
const PIECES_BETWEEN_PAUSES = 4096;

export function* openStreetGraph(files: GraphFiles): Steps<StreetGraph> {
  const { points, pieces, streets } = files;
  const pieceCount = pieces.length / PIECE_FIELDS;
  const pointCount = points.length / 2;
  if (!Number.isInteger(pieceCount) || !Number.isInteger(pointCount) || pieceCount === 0) {
    throw new Error('routing_graph_invalid');
  }
  const lengthsM = new Float32Array(pieceCount);
  for (let index = 0; index < pieces.length; index += PIECE_FIELDS) {
    const isWhole =
      field(pieces, index) < pointCount &&
      field(pieces, index + 1) < pointCount &&
      field(pieces, index + 2) < streets.length;
    if (!isWhole) throw new Error('routing_graph_invalid');
    const ends = [pointAt(files, field(pieces, index)), pointAt(files, field(pieces, index + 1))] as const;
    lengthsM[index / PIECE_FIELDS] = Math.hypot(...offsetMetres(...ends));
    if (index % PIECES_BETWEEN_PAUSES === 0) yield;
  }
  const piecesAt = yield* listByKey(pointCount, pieceCount, (piece, visit) => {
    visit(field(pieces, piece * PIECE_FIELDS));
    visit(field(pieces, piece * PIECE_FIELDS + 1));
  });
  return { ...files, lengthsM, piecesAt, grid: yield* layGrid(files, pieceCount) };
}

/** Lists the pieces that touch each square of the ground; about as many squares as pieces at most. */
function* layGrid({ points, pieces }: GraphFiles, pieceCount: number): Steps<Grid> {
  let [west, south, east, north] = [Number.MAX_SAFE_INTEGER, Number.MAX_SAFE_INTEGER, -180e6, -90e6];
  for (let index = 0; index < points.length; index += 2) {
    west = Math.min(west, coordinate(points, index));
    east = Math.max(east, coordinate(points, index));
    south = Math.min(south, coordinate(points, index + 1));
    north = Math.max(north, coordinate(points, index + 1));
    if (index % PIECES_BETWEEN_PAUSES === 0) yield;
  }
  const cell = Math.max(SMALLEST_CELL, Math.ceil(Math.sqrt(((east - west) * (north - south)) / pieceCount)));
  const columns = Math.floor((east - west) / cell) + 1;
  const rows = Math.floor((north - south) / cell) + 1;
  const lists = yield* listByKey(columns * rows, pieceCount, (piece, visit) => {
    const a = field(pieces, piece * PIECE_FIELDS) * 2;
    const b = field(pieces, piece * PIECE_FIELDS + 1) * 2;
    const [ax, bx] = [coordinate(points, a) - west, coordinate(points, b) - west];
    const [ay, by] = [coordinate(points, a + 1) - south, coordinate(points, b + 1) - south];
    const lastRow = Math.floor(Math.max(ay, by) / cell);
    const lastColumn = Math.floor(Math.max(ax, bx) / cell);
    for (let row = Math.floor(Math.min(ay, by) / cell); row <= lastRow; row++) {
      for (let column = Math.floor(Math.min(ax, bx) / cell); column <= lastColumn; column++) {
        visit(row * columns + column);
      }
    }
  });
  return { west, south, columns, rows, cell, pieces: lists };
}

/** The nearest spot of the pieces that `wanted` accepts, no farther than `reachM`. */
export function nearestSpot(
  graph: StreetGraph,
  place: RoutePoint,
  reachM: number,
  wanted: (piece: number) => boolean,
): StreetSpot | null {
  const { west, south, columns, rows, cell, pieces } = graph.grid;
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
        const end = field(pieces.starts, y * columns + x + 1);
        for (let index = field(pieces.starts, y * columns + x); index < end; index++) {
          const piece = field(pieces.items, index);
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

export const endOf = ({ pieces }: GraphFiles, piece: number, end: 0 | 1) => field(pieces, piece * PIECE_FIELDS + end);
export const accessOf = ({ pieces }: GraphFiles, piece: number) => field(pieces, piece * PIECE_FIELDS + 3);
export const streetOf = ({ pieces, streets }: GraphFiles, piece: number) =>
  streets[field(pieces, piece * PIECE_FIELDS + 2)] as Street;

export const pointAt = ({ points }: GraphFiles, point: number): RoutePoint => ({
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
