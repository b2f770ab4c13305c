/** What a routing graph archive holds: a tar file of these entries. */
export type GraphDescription = { format: string; countryCode: string; version: string };

/** Both numbers of the points and the fields of the pieces are little-endian, as on every phone. */
export const GRAPH_ENTRIES = {
  description: 'graph.json',
  points: 'points.bin',
  pieces: 'pieces.bin',
  /** One JSON record a line. */
  streets: 'streets.jsonl',
} as const;
export const GRAPH_FORMAT = 'vesk_street_graph_1';
