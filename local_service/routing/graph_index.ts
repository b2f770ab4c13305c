/*
 * Turns plain streets into the flat number arrays that a route search reads. It lists the pieces
 * at each point and in each square of a grid, measures them, packs the street records into bytes,
 * and marks for cars and for walkers which points hang together. The lists by point come first,
 * because the search for regions walks from point to point over them.
 */
import type { GridFrame } from '../../src/platform/offline_routing/graph_format';
import {
  type Costing,
  endOf,
  mayPass,
  offsetMetres,
  PIECE_FIELDS,
  pointAt,
  type Street,
  type StreetGraph,
  type StreetPieces,
} from '../../src/platform/offline_routing/street_graph';
import { listByKey, type NumberLists } from './number_lists';

export type PlainStreets = StreetPieces & { streets: readonly Street[] };

const SMALLEST_CELL = 4000;
const ROOTS_TRIED = 5;

/** Works out everything that a search needs beside the streets, so that no phone has to. */
export function indexStreets(plain: PlainStreets): StreetGraph {
  const { points, pieces, streets } = plain;
  const pieceCount = pieces.length / PIECE_FIELDS;
  const ends = (piece: number) => [endOf(plain, piece, 0), endOf(plain, piece, 1)] as const;
  const piecesAt = listByKey(points.length / 2, pieceCount, (piece, visit) =>
    ends(piece).forEach((end) => void visit(end)),
  );
  const { frame, lists } = layGrid(plain, pieceCount);
  const texts = streets.map((street) => Buffer.from(JSON.stringify(street)));
  // One entry more than there are streets: the text of street i runs from entry i up to entry i +
  // 1, counted in bytes, not characters.
  const streetStarts = new Uint32Array(texts.length + 1);
  for (const [index, text] of texts.entries()) streetStarts[index + 1] = (streetStarts[index] ?? 0) + text.length;
  // Streets with the same name share one number, that of the last of them, and so do all unnamed
  // ones. `streetFacts` doubles it and adds 1 for a service street: number 7 becomes 15 there, or
  // 14 for another kind.
  const names = new Map(streets.map(({ name }, index) => [name, index]));
  return {
    grid: frame,
    points,
    pieces,
    lengthsM: Float32Array.from({ length: pieceCount }, (_, piece) => {
      const [from, to] = ends(piece);
      return Math.hypot(...offsetMetres(pointAt(plain, from), pointAt(plain, to)));
    }),
    pointStarts: piecesAt.starts,
    pointPieces: piecesAt.items,
    cellStarts: lists.starts,
    cellPieces: lists.items,
    carRegions: findRegions(plain, piecesAt, 'auto'),
    walkRegions: findRegions(plain, piecesAt, 'pedestrian'),
    streetFacts: Uint32Array.from(streets, ({ name, kind }) => (names.get(name) ?? 0) * 2 + Number(kind === 'service')),
    streetStarts,
    streetTexts: new Uint8Array(Buffer.concat(texts)),
  };
}

/** Lists the pieces that touch each square of the ground; about as many squares as pieces at most. */
function layGrid(plain: StreetPieces, pieceCount: number): { frame: GridFrame; lists: NumberLists } {
  const x = (point: number) => plain.points[point * 2] as number;
  const y = (point: number) => plain.points[point * 2 + 1] as number;
  // Starts inside out, in millionths of a degree, so the first point already replaces all four
  // bounds.
  let [west, south, east, north] = [180e6, 90e6, -180e6, -90e6];
  for (let point = 0; point < plain.points.length / 2; point++) {
    [west, east] = [Math.min(west, x(point)), Math.max(east, x(point))];
    [south, north] = [Math.min(south, y(point)), Math.max(north, y(point))];
  }
  // Spreads the area over the pieces. An extent of 200000 by 200000 with 100 pieces gives the root
  // of 400000000, a side of 20000, and so 11 columns and 11 rows. The lower bound keeps a small or
  // flat extent from getting tiny squares or a side of 0.
  const cell = Math.max(SMALLEST_CELL, Math.ceil(Math.sqrt(((east - west) * (north - south)) / pieceCount)));
  const columnOf = (lon: number) => Math.floor((lon - west) / cell);
  const rowOf = (lat: number) => Math.floor((lat - south) / cell);
  // The one more is for the eastern and northern edges: a point exactly on them would otherwise
  // fall outside the grid.
  const [columns, rows] = [columnOf(east) + 1, rowOf(north) + 1];
  const lists = listByKey(columns * rows, pieceCount, (piece, visit) => {
    const [a, b] = [endOf(plain, piece, 0), endOf(plain, piece, 1)];
    // Goes over the whole box around the piece. A slanting piece is thus also listed in squares
    // that it only passes near, but it is missing from none that it crosses.
    for (let row = rowOf(Math.min(y(a), y(b))); row <= rowOf(Math.max(y(a), y(b))); row++) {
      for (let column = columnOf(Math.min(x(a), x(b))); column <= columnOf(Math.max(x(a), x(b))); column++) {
        visit(row * columns + column);
      }
    }
  });
  return { frame: { west, south, columns, rows, cell }, lists };
}

/** For each point twice the number of its island, and one more where the main network leads to it. */
function findRegions(plain: StreetPieces, { starts, items }: NumberLists, costing: Costing): Uint32Array {
  const count = starts.length - 1;
  // Collects the points connected with the root: those it leads to for "out", those that lead to
  // it for "in", and for "either" those joined by pieces that can be passed in at least one
  // direction. `seen` is changed in place, so the caller can share it between floods or read it
  // afterwards.
  function flood(root: number, seen: Uint8Array, way: 'out' | 'in' | 'either'): number[] {
    const found = [root];
    seen[root] = 1;
    // `found` grows during this loop, and the iteration goes on over what was added, so the array
    // is its own queue.
    for (const point of found) {
      for (let index = starts[point] as number; index < (starts[point + 1] as number); index++) {
        const piece = items[index] as number;
        const toSecond = endOf(plain, piece, 0) === point;
        const other = endOf(plain, piece, toSecond ? 1 : 0);
        // `toSecond` tells the direction of leaving this point along the piece; its opposite is
        // the direction of arriving here from the other end.
        const leads =
          (way !== 'in' && mayPass(plain, piece, toSecond, costing)) ||
          (way !== 'out' && mayPass(plain, piece, !toSecond, costing));
        if (!leads || seen[other]) continue;
        seen[other] = 1;
        found.push(other);
      }
    }
    return found;
  }

  const regions = new Uint32Array(count);
  const onIsland = new Uint8Array(count);
  let largest: number[] = [];
  for (let root = 0; root < count; root++) {
    if (onIsland[root]) continue;
    const island = flood(root, onIsland, 'either');
    // An island is numbered by its lowest point, the one at which the scan first meets it, so no
    // two islands share a number. Doubling leaves the last bit free for the mark set at the end.
    for (const point of island) regions[point] = root * 2;
    if (island.length > largest.length) largest = island;
  }

  // Any root gives true answers; one that most points lead back to gives them soonest.
  let main = { reached: [] as number[], returning: 0 };
  for (let tried = 0; tried < ROOTS_TRIED; tried++) {
    // Spreads the tries evenly over the island: with 100 points they start at positions 0, 20, 40,
    // 60 and 80.
    const root = largest[Math.floor((largest.length * tried) / ROOTS_TRIED)] ?? 0;
    const leadsBack = new Uint8Array(count);
    flood(root, leadsBack, 'in');
    const reached = flood(root, new Uint8Array(count), 'out');
    // Counts the points that can be reached from the root and also lead back to it. A root in a
    // dead end of one-way streets scores low and loses to one in the network proper.
    const returning = reached.filter((point) => leadsBack[point]).length;
    if (returning > main.returning) main = { reached, returning };
  }
  // Makes the number odd for points that the chosen root leads to: on the island of point 12 they
  // have 25, the rest 24.
  for (const point of main.reached) regions[point] = (regions[point] as number) + 1;
  return regions;
}
