import { clock } from '../platform/clock';
import { files } from '../platform/files';
import { getOfflineRoutingEngine } from '../route_guidance/engines/engine_slot';
import { getInstalledMapPackInfo, readSavedCatalogue } from './installed_packs';
import type { MapPackManifest } from './map_pack_manifest';
import {
  archiveFiles,
  downloadFolder,
  listFolder,
  manifestFile,
  packFolder,
  packsFolder,
  removePack,
} from './pack_files';
import { getRegionalRoutingGraphArtifacts } from './routing/routing_graph_choice';
import { getRoutingGraphPathParts } from './routing/routing_graphs';

type Edition = { manifest: MapPackManifest; country: string; version: string };

/** Servers may disagree for hours after a renewal, or take it back: nothing is to be fetched twice for that. */
const REST_MS = 24 * 60 * 60_000;

const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1);

/** Each file that the edition may have among the downloads. What lies beside one that still comes has a longer name. */
function downloadNames({ manifest, country, version }: Edition): string[] {
  const parts = [undefined, ...(manifest.chunks ?? []).map(({ id }) => id)];
  const graphs = [manifest.routing_graph, ...getRegionalRoutingGraphArtifacts(manifest)].flatMap((graph) =>
    graph ? [getRoutingGraphPathParts(country, graph, version)] : [],
  );
  return [
    manifestFile(country, version),
    ...parts.flatMap((id) => Object.values(archiveFiles(country, version, id))),
    ...graphs.flatMap(({ targetPath, tmpPath }) => [targetPath, tmpPath]),
  ].map(nameOf);
}

/**
 * Deletes what lies there of a country's maps and is neither on record nor offered, once nothing has been fetched for a
 * day. No install of the country may run meanwhile.
 */
export async function removeEarlierEditions(offered: Edition): Promise<void> {
  const { country } = offered;
  const record = await getInstalledMapPackInfo(country);
  const { version, mapPackLocalPath: archive, manifestLocalPath: catalogue, routingGraphLocalPath: graph } = record;
  if (!version) return;
  // Without its catalogue the earlier map can't be proved, and needs no more than what is on record.
  const saved = await readSavedCatalogue(record).catch(() => ({}));
  const kept: Edition[] = [offered, { country, version, manifest: saved }];
  const folder = downloadFolder(country);
  const names = await listFolder(folder);
  for (const name of names) {
    // A catalogue is written anew at each return to the app.
    if (name.includes('.manifest.json')) continue;
    const { modifiedAtMs } = await files.info(folder + name);
    // A clock that was set back must not keep them for ever.
    if (Math.abs(clock.now() - modifiedAtMs) < REST_MS) return;
  }

  const recorded = [archive, catalogue, graph].flatMap((path) => (path ? nameOf(path) : []));
  const keptNames = [...kept.flatMap(downloadNames), ...recorded];
  const earlier = names.filter((name) => !keptNames.some((own) => name.startsWith(own)));
  const isGraph = (name: string) => name.startsWith('routing_graph_');
  for (const name of earlier) if (!isGraph(name)) await files.remove(folder + name);
  const keptPacks = kept.map((edition) => packFolder(country, edition.version));
  for (const name of await listFolder(packsFolder(country))) {
    const pack = `${packsFolder(country)}${name}/`;
    if (!keptPacks.includes(pack)) await removePack(pack);
  }

  const graphs = earlier.filter(isGraph);
  if (!graph || graphs.length === 0) return;
  // The engine may still use one of them. It comes last, since it has to write, which a full phone can't.
  await getOfflineRoutingEngine()?.installGraph?.(graph, { version });
  for (const name of graphs) await files.remove(folder + name);
}
