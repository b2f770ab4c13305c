// A routing graph archive is a tar file of "graph.json" and one "<name>.bin" for each table, little-endian as on every
// phone. The indexes come with it: a phone without a compiler would need seconds to work them out.
export const GRAPH_FORMAT = 'vesk_street_graph_2';
export const DESCRIPTION_ENTRY = 'graph.json';

/** Squares of `cell` millionths of a degree, counted from the south-west. */
export type GridFrame = { west: number; south: number; columns: number; rows: number; cell: number };

export type GraphDescription = { format: string; countryCode: string; version: string; grid: GridFrame };

/** Where there are `…Starts`, entry `n`'s share of the table after them lies between `starts[n]` and the next start. */
export type GraphTables = {
  /** Longitude and latitude by turns, in millionths of a degree. */
  points: Int32Array;
  /** Four numbers each: the two points that it joins, its street, its access. */
  pieces: Uint32Array;
  lengthsM: Float32Array;
  pointStarts: Uint32Array;
  pointPieces: Uint32Array;
  cellStarts: Uint32Array;
  cellPieces: Uint32Array;
  /** For each point twice the number of its island, and one more where the main network leads to it. */
  carRegions: Uint32Array;
  walkRegions: Uint32Array;
  /** For each street twice the number of its name, and one more for a service road. */
  streetFacts: Uint32Array;
  streetStarts: Uint32Array;
  /** One JSON record for each street. */
  streetTexts: Uint8Array;
};

export const GRAPH_TABLES: { [Name in keyof GraphTables]: new (bytes: ArrayBuffer) => GraphTables[Name] } = {
  points: Int32Array,
  pieces: Uint32Array,
  lengthsM: Float32Array,
  pointStarts: Uint32Array,
  pointPieces: Uint32Array,
  cellStarts: Uint32Array,
  cellPieces: Uint32Array,
  carRegions: Uint32Array,
  walkRegions: Uint32Array,
  streetFacts: Uint32Array,
  streetStarts: Uint32Array,
  streetTexts: Uint8Array,
};
