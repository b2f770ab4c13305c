import { GRAPH_ENTRIES, GRAPH_FORMAT, type GraphDescription } from '../../src/platform/offline_routing/graph_format';
import { townGraphFiles } from '../routing/town_graph';
import type { TownCountry } from '../town/countries';
import { tar } from './tar';

/** The town's streets for the phone's own search. */
export function graphArchive(town: TownCountry, version: string, stamp = ''): Buffer {
  const { points, pieces, streets } = townGraphFiles(town);
  const description: GraphDescription = { format: GRAPH_FORMAT, countryCode: town.countryCode, version };
  return tar({
    [GRAPH_ENTRIES.description]: Buffer.from(JSON.stringify({ ...description, stamp })),
    [GRAPH_ENTRIES.points]: Buffer.from(points.buffer),
    [GRAPH_ENTRIES.pieces]: Buffer.from(pieces.buffer),
    [GRAPH_ENTRIES.streets]: Buffer.from(streets.map((street) => JSON.stringify(street)).join('\n')),
  });
}
