import { files } from './files';
import { openGraphArchive } from './offline_routing/graph_archive';
import { runInSlices } from './offline_routing/steps';
import type { StreetGraph, StreetSpot } from './offline_routing/street_graph';
import { tripOver } from './offline_routing/trip';
import { findWay, spotFor, type Way } from './offline_routing/way_search';
import type { OfflineRouting } from './offline_routing.types';

/** Names the archive that a country's routes come from. The archives themselves stay where they were downloaded. */
type InstalledGraph = { archive: string; version: string };
type OpenGraph = { key: string; countryCode: string; graph: StreetGraph };

const folder = `${files.documentDirectory}routing-graphs/`;

/** One graph at a time stays in memory. */
let current: OpenGraph | null = null;
let opening: { key: string; result: Promise<OpenGraph> } | null = null;

function recordOf(countryCode: string): string {
  if (!/^[A-Z]{2}$/.test(countryCode)) throw new Error('routing_graph_country_invalid');
  return `${folder}${countryCode}.json`;
}

async function openArchive(archive: string): Promise<OpenGraph> {
  const { exists, size, modifiedAtMs } = await files.info(archive);
  if (!exists) throw new Error('routing_graph_missing');
  const key = `${archive}|${size}|${modifiedAtMs}`;
  if (current?.key === key) return current;
  if (opening?.key === key) return opening.result;
  const read = (position: number, length: number) => files.readBytes(archive, { position, length });
  const result = openGraphArchive({ size, read }).then(({ description, graph }) => ({
    key,
    countryCode: description.countryCode,
    graph,
  }));
  const attempt = { key, result };
  opening = attempt;
  try {
    return await result;
  } finally {
    if (opening === attempt) opening = null;
  }
}

async function archiveOf(countryCode: string): Promise<string> {
  const { archive } = JSON.parse(await files.readText(recordOf(countryCode))) as InstalledGraph;
  return archive;
}

async function graphOf(countryCode: string): Promise<StreetGraph> {
  const opened = await openArchive(await archiveOf(countryCode));
  if (opened.countryCode !== countryCode) throw new Error('routing_graph_country_invalid');
  current = opened;
  return opened.graph;
}

export const offlineRouting: OfflineRouting = {
  isReady: async () => current !== null,
  isReadyForCountry: (countryCode) =>
    graphOf(countryCode).then(
      () => true,
      () => false,
    ),
  async computeRouteWithOptions(countryCode, waypoints, costing, language, signal) {
    const graph = await graphOf(countryCode);
    const spots = waypoints.map((waypoint) => spotFor(graph, waypoint, costing));
    const ways: Way[] = [];
    for (const [index, spot] of spots.slice(1).entries()) {
      ways.push(await runInSlices(findWay(graph, spots[index] as StreetSpot, spot, costing), signal));
    }
    return JSON.stringify({ trip: tripOver(ways, { costing, language }) });
  },
  async installGraphFromTar(archive, version) {
    const opened = await openArchive(archive);
    // On a full phone the write fails, and one over the record would cost the graph in use.
    if ((await archiveOf(opened.countryCode).catch(() => null)) !== archive) {
      const record: InstalledGraph = { archive, version };
      const path = recordOf(opened.countryCode);
      await files.makeDirectory(folder);
      await files.writeText(`${path}.tmp`, JSON.stringify(record));
      await files.move(`${path}.tmp`, path);
    }
    current = opened;
  },
};
