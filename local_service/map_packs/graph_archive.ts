/*
 * Packs the street graph into a tar archive: one JSON entry describes it and one binary entry
 * holds each table. The stamp goes into the description, so a new stamp changes the archive's
 * bytes even when the streets are the same.
 */
import {
  DESCRIPTION_ENTRY,
  GRAPH_FORMAT,
  type GraphDescription,
} from '../../src/platform/offline_routing/graph_format';
import type { StreetGraph } from '../../src/platform/offline_routing/street_graph';
import { townGraph } from '../routing/town_graph';
import type { TownCountry } from '../town/countries';
import { tar } from './tar';

export function graphEntries({ grid, ...tables }: StreetGraph, countryCode: string, version: string, stamp = '') {
  const description: GraphDescription = { format: GRAPH_FORMAT, countryCode, version, grid };
  const entries: Record<string, Uint8Array> = {
    [DESCRIPTION_ENTRY]: Buffer.from(JSON.stringify({ ...description, stamp })),
  };
  // Takes the whole buffer beneath a table, so a table must not be a view of part of a larger one.
  for (const [name, table] of Object.entries(tables)) entries[`${name}.bin`] = Buffer.from(table.buffer);
  return entries;
}

/** The town's streets for the phone's own search. */
export const graphArchive = (town: TownCountry, version: string, stamp = ''): Buffer =>
  tar(graphEntries(townGraph(town), town.countryCode, version, stamp));
