import { clock } from '../platform/clock';
import { files } from '../platform/files';
import { getOfflineRoutingEngine } from '../route_guidance/engines/engine_slot';
import { hasRoomToSpare } from '../toolkit/phone_room';
import { bytesToFetch } from './download/artifact_trust';
import { mapBundleSize } from './download/download_progress';
import {
  getInstalledMapPackChunks,
  getInstalledMapPackInfo,
  isBootstrapMapPackInstalledForManifest,
  readSavedCatalogue,
  staysInUse,
} from './installed_packs';
import type { MapPackChunk, MapPackManifest } from './map_pack_manifest';
import {
  archiveFiles,
  downloadFolder,
  isPackFolderReady,
  listFolder,
  manifestFile,
  packFolder,
  packsFolder,
  removePack,
} from './pack_files';
import { getRegionalRoutingGraphArtifacts, pickRoutingGraphArtifacts } from './routing/routing_graph_choice';
import { findExistingRoutingGraphsForManifest, getRoutingGraphPathParts } from './routing/routing_graphs';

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
  const { version, routingGraphLocalPath: graph } = record;
  if (!version) return;
  const saved: MapPackManifest = await readSavedCatalogue(record).catch(() => ({}));
  // After an install that was cut short, the saved catalogue may be of another edition, by which the map is proved.
  const onRecord = [version, saved.version ?? version].map((own) => ({ country, version: own, manifest: saved }));
  const kept: Edition[] = [offered, ...onRecord];
  const folder = downloadFolder(country);
  const names = await files.list(folder);
  for (const name of names) {
    // A catalogue is written anew at each return to the app.
    if (name.includes('.manifest.json')) continue;
    const { modifiedAtMs } = await files.info(folder + name);
    // A clock that was set back must not keep them for ever.
    if (Math.abs(clock.now() - modifiedAtMs) < REST_MS) return;
  }

  const keptNames = [...kept.flatMap(downloadNames), ...(graph ? [nameOf(graph)] : [])];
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

/** Who has a map can wait for a newer one, but can't order on a full phone. */
export async function assertRoomForNewer(offered: Edition, chunks: readonly MapPackChunk[]): Promise<void> {
  if (!(await isRenewal(offered))) return;
  const bytes = await bytesToInstall(offered, chunks);
  if (bytes > 0 && !(await hasRoomToSpare(bytes))) throw new Error('map_unasked_without_room');
}

/** Whether it would take the place of a map that is whole. */
async function isRenewal({ manifest, country, version }: Edition): Promise<boolean> {
  const record = await getInstalledMapPackInfo(country);
  const saved = await readSavedCatalogue(record).catch(() => null);
  if (!saved) return false;
  // A street graph may be renewed alone.
  const hasNewGraph = saved.version === version && saved.routing_graph?.sha256 !== manifest.routing_graph?.sha256;
  return (
    (hasNewGraph || staysInUse(record, version)) &&
    (await isBootstrapMapPackInstalledForManifest(saved)) &&
    (await findExistingRoutingGraphsForManifest(saved, { countryCode: country })) !== null
  );
}

/** Maps lie there packed and unpacked, street graphs only as they came. */
async function bytesToInstall({ manifest, country, version }: Edition, chunks: readonly MapPackChunk[]) {
  const isUsable = await isPackFolderReady(packFolder(country, version));
  const unpacked = isUsable ? await getInstalledMapPackChunks(version, country) : [];
  const whole = isUsable ? [] : [{ artifact: manifest, ...archiveFiles(country, version) }];
  const parts = chunks
    .filter(({ id = '' }) => !unpacked.includes(id))
    .map((artifact) => ({ artifact, ...archiveFiles(country, version, artifact.id) }));
  const maps = chunks.length > 0 ? parts : whole;
  const graphs = pickRoutingGraphArtifacts(
    manifest,
    chunks.map(({ id }) => id ?? ''),
  ).map((artifact) => {
    const { targetPath: target, tmpPath: partial } = getRoutingGraphPathParts(country, artifact, version);
    return { artifact, target, partial };
  });
  let bytes = mapBundleSize(maps.map(({ artifact }) => artifact));
  for (const download of [...maps, ...graphs]) bytes += await bytesToFetch({ manifest, ...download });
  return bytes;
}
