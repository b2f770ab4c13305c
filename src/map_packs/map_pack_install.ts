import { files } from '../platform/files';
import { replaceText } from '../toolkit/replaced_text';
import { tryInstallRasterTilesFromMapPackArchive } from './archive_install';
import { downloadVerifiedMapArtifact } from './download/artifact_trust';
import {
  type MapDownloadProgress,
  type MapInstallListener,
  mapBundleProgress,
  mapBundleSize,
} from './download/download_progress';
import {
  getInstalledMapPackChunks,
  getInstalledMapPackInfo,
  isMapPackInstalled,
  isMapPackInstalledForVersion,
  markMapPackChunkInstalled,
  setInstalledMapPackInfo,
  staysInUse,
} from './installed_packs';
import { getMapPackManifestForVersion, requireConnectedOrThrow } from './map_pack_catalog';
import { assertMapPackCountry } from './map_pack_country';
import {
  getBootstrapMapPackChunkIds,
  type MapPackChunk,
  type MapPackManifest,
  normalizeChunkIdList,
} from './map_pack_manifest';
import { assertRoomForNewer, removeEarlierEditions } from './map_room';
import {
  archiveFiles,
  assertPackVersion,
  downloadFolder,
  isPackFolderReady,
  manifestFile,
  packFolder,
  removePack,
} from './pack_files';
import { pickRoutingGraphArtifacts } from './routing/routing_graph_choice';
import {
  activateRoutingGraph,
  downloadAndActivateRoutingGraphArtifacts,
  findExistingRoutingGraphsForManifest,
  resolveRoutingGraphArtifacts,
} from './routing/routing_graphs';

export type MapPackParts = {
  countryCode?: string;
  version?: string;
  chunkIds?: readonly string[];
  /**
   * Begins by itself, as at each return to the app: it leaves a file alone that was faulty a while ago, and a newer map
   * that would take the phone's last room.
   */
  isUnasked?: boolean;
};

export type MapPackDownloadResult = {
  /** The last file that was fetched. */
  localPath?: string;
  bytes: number;
  mapPackDownloaded: boolean;
  routingGraphDownloaded: boolean;
  skipped: boolean;
};

/** One install: the catalogue that it follows, and what hears of it. */
type Run = {
  manifest: MapPackManifest;
  country: string;
  version: string;
  isUnasked?: boolean;
  relay: Required<MapInstallListener>;
};

/** Fetches and installs what is missing on the phone of the wanted parts, and the routing graph for them. */
export async function installMissingMapPackParts(
  request: MapPackParts,
  relay: Required<MapInstallListener>,
): Promise<MapPackDownloadResult> {
  const run = await begin(request, relay);
  const chunks = selectChunks(run.manifest, request.chunkIds);
  // First: a phone full of earlier maps would else never have room for the newer one.
  await removeEarlierEditions(run).catch((failure) => console.warn('[offline-map-pack] earlier maps stay', failure));
  if (request.isUnasked) await assertRoomForNewer(run, chunks);
  return chunks.length > 0 ? installChunks(run, chunks) : installWholePack(run, request.version?.trim());
}

async function begin(request: MapPackParts, relay: Required<MapInstallListener>): Promise<Run> {
  relay.onStage('catalog');
  const manifest = await getMapPackManifestForVersion(request);
  if (!manifest.available) throw new Error(manifest.error || 'map_pack_unavailable');
  const country = assertMapPackCountry(manifest);
  const version = assertPackVersion(manifest.version || request.version?.trim() || 'latest');
  await files.makeDirectory(downloadFolder(country));
  return { manifest, country, version, isUnasked: request.isUnasked, relay };
}

/** The wanted chunks and always the basic ones; without either, all that aren't optional. */
function selectChunks(manifest: MapPackManifest, chunkIds: readonly string[] | undefined): MapPackChunk[] {
  const basic = getBootstrapMapPackChunkIds(manifest);
  const wanted = new Set([...normalizeChunkIdList(chunkIds), ...basic]);
  return (manifest.chunks ?? [])
    .filter(({ id, available, download_url: url }) => id && available && url)
    .filter(({ id = '', required }) => (wanted.size > 0 ? wanted.has(id) : required !== false))
    .sort((a, b) => (a.order ?? 0) - (b.order ?? 0));
}

async function installChunks(run: Run, chunks: MapPackChunk[]): Promise<MapPackDownloadResult> {
  const { manifest, country, version, relay } = run;
  const chunkIds = chunks.map((chunk) => chunk.id ?? '');
  // The marks of parts say nothing once the map itself is damaged. A read that fails proves no damage: it ends the run.
  const isUsable = await isPackFolderReady(packFolder(country, version));
  if (!isUsable) await removePack(packFolder(country, version));
  const installed = new Set(isUsable ? await getInstalledMapPackChunks(version, country) : []);
  const chunkBytes = mapBundleSize(chunks);
  const allBytes = mapBundleSize([...chunks, ...pickRoutingGraphArtifacts(manifest, chunkIds)]);
  const sizeOf = (chunk: MapPackChunk) => chunk.size_bytes ?? 0;
  const report = (written: number) =>
    relay.onProgress({ totalBytesWritten: written, totalBytesExpectedToWrite: allBytes });

  const missing = chunks.filter((chunk) => !installed.has(chunk.id ?? ''));
  let written = chunks.filter((chunk) => !missing.includes(chunk)).reduce((sum, chunk) => sum + sizeOf(chunk), 0);
  let archive: string | undefined;
  let bytes = 0;
  report(written);
  for (const chunk of missing) {
    relay.onStage('map');
    const before = written;
    const fetched = await installChunk(run, chunk, (progress) =>
      relay.onProgress(mapBundleProgress(progress, before, allBytes)),
    );
    archive = fetched.localPath;
    bytes += fetched.bytes;
    written += sizeOf(chunk);
    report(written);
  }

  relay.onStage('verify');
  const recorded = await getInstalledMapPackInfo(country);
  const mapPackLocalPath = archive ?? recorded.mapPackLocalPath;
  if (!staysInUse(recorded, version)) {
    await setInstalledMapPackInfo({ ...recorded, installed: true, countryCode: country, version, mapPackLocalPath });
  }

  const existing = await findSingleGraph(run, chunkIds);
  const graph = existing ?? (await installGraph(run, { chunkIds, before: chunkBytes, total: allBytes }));
  if (existing) await activateRoutingGraph(country, existing);

  const manifestLocalPath = await writeManifest(run);
  await setInstalledMapPackInfo({
    installed: missing.length > 0 || (await isMapPackInstalled(country)),
    countryCode: country,
    version,
    mapPackLocalPath,
    manifestLocalPath,
    routingGraphLocalPath: graph.localPath === 'legacy' ? recorded.routingGraphLocalPath : graph.localPath,
  });
  return {
    localPath: existing ? archive : graph.localPath,
    bytes: bytes + ('bytes' in graph ? graph.bytes : 0),
    mapPackDownloaded: missing.length > 0,
    routingGraphDownloaded: !existing,
    skipped: missing.length === 0 && existing !== null,
  };
}

async function findSingleGraph({ manifest, country, version }: Run, chunkIds: string[]) {
  if (pickRoutingGraphArtifacts(manifest, chunkIds).length > 1) return null;
  const existing = await findExistingRoutingGraphsForManifest(manifest, { chunkIds, countryCode: country, version });
  return existing?.[0] ?? null;
}

async function installChunk(
  { manifest, country, version, isUnasked, relay }: Run,
  chunk: MapPackChunk,
  onProgress: Required<MapInstallListener>['onProgress'],
): Promise<{ localPath: string; bytes: number }> {
  const chunkId = chunk.id ?? '';
  await requireConnectedOrThrow();
  const fetched = await downloadVerifiedMapArtifact({
    ...archiveFiles(country, version, chunkId),
    manifest,
    artifact: chunk,
    isUnasked,
    onProgress,
  });
  relay.onStage('verify');
  const archive = { archivePath: fetched.localPath, countryCode: country, version, chunkId };
  if (!(await tryInstallRasterTilesFromMapPackArchive(archive))) throw new Error('map_pack_install_failed');
  await markMapPackChunkInstalled(version, chunkId, country);
  return fetched;
}

/** For a catalogue without chunks: its one archive holds the country's map. */
async function installWholePack(run: Run, requested: string | undefined): Promise<MapPackDownloadResult> {
  const { manifest, country, version } = run;
  const { archiveBytes, allBytes } = wholePackBytes(manifest);
  const recorded = await getInstalledMapPackInfo(country);
  const isAnyWanted = !requested || requested === 'latest';
  const held = isAnyWanted && recorded.installed ? recorded.version : version;
  if (held && (await isMapPackInstalledForVersion(held, country))) {
    // The app may have ended before it was on record, or the catalogue has gone back to it.
    const isOnRecord = recorded.manifestLocalPath === manifestFile(country, held) && recorded.routingGraphLocalPath;
    const existing = isOnRecord ? await findSingleGraph(run, []) : null;
    if (existing) {
      // The engine has none yet of a country whose map was fetched from abroad.
      await activateRoutingGraph(country, existing);
      return { bytes: 0, mapPackDownloaded: false, routingGraphDownloaded: false, skipped: true };
    }
    const graph = await installGraph(run, { before: archiveBytes, total: allBytes });
    await setInstalledMapPackInfo({
      ...recorded,
      countryCode: country,
      version: held,
      manifestLocalPath: await writeManifest(run),
      routingGraphLocalPath: graph.localPath,
    });
    return { ...graph, mapPackDownloaded: false, routingGraphDownloaded: true, skipped: false };
  }
  const pack = await fetchWholePack(run, false);
  return { ...pack, mapPackDownloaded: true, routingGraphDownloaded: true, skipped: false };
}

function wholePackBytes(manifest: MapPackManifest): { archiveBytes: number; allBytes: number } {
  return {
    archiveBytes: mapBundleSize([manifest]),
    allBytes: mapBundleSize([manifest, ...pickRoutingGraphArtifacts(manifest)]),
  };
}

/**
 * Installs a country's one archive and its routing graph, whatever is there. It waits for no other install:
 * `downloadMissingMapPackParts` is the way in for screens.
 * @public
 */
export async function downloadAndInstallMapPack(request: {
  countryCode?: string;
  version?: string;
  onProgress?: (progress: MapDownloadProgress) => void;
  /** Unpacks the archive also when the pack folder already holds it. */
  forceReinstall?: boolean;
}): Promise<{ localPath: string; bytes: number }> {
  const relay = { onStage: () => undefined, onProgress: request.onProgress ?? (() => undefined) };
  return fetchWholePack(await begin(request, relay), request.forceReinstall === true);
}

async function fetchWholePack(run: Run, forceReinstall: boolean): Promise<{ localPath: string; bytes: number }> {
  const { manifest, country, version, isUnasked, relay } = run;
  const { archiveBytes, allBytes } = wholePackBytes(manifest);
  if (!manifest.download_url) throw new Error('missing_download_url');
  relay.onStage('map');
  await requireConnectedOrThrow();
  const { localPath, bytes } = await downloadVerifiedMapArtifact({
    ...archiveFiles(country, version),
    manifest,
    artifact: manifest,
    isUnasked,
    onProgress: (progress) => relay.onProgress(mapBundleProgress(progress, 0, allBytes)),
  });
  relay.onStage('verify');
  const archive = { archivePath: localPath, countryCode: country, version, forceReinstall };
  if (!(await tryInstallRasterTilesFromMapPackArchive(archive))) throw new Error('map_pack_install_failed');
  const info = {
    installed: true,
    countryCode: country,
    version,
    mapPackLocalPath: localPath,
    manifestLocalPath: await writeManifest(run),
  };
  if (!staysInUse(await getInstalledMapPackInfo(country), version)) await setInstalledMapPackInfo(info);
  const graph = await installGraph(run, { before: archiveBytes, total: allBytes });
  await setInstalledMapPackInfo({ ...info, routingGraphLocalPath: graph.localPath });
  return { localPath, bytes };
}

async function installGraph(
  { manifest, country, version, isUnasked, relay }: Run,
  { chunkIds, before, total }: { chunkIds?: readonly string[]; before: number; total: number },
): Promise<{ localPath: string; bytes: number }> {
  relay.onStage('graph');
  await requireConnectedOrThrow();
  const resolved = await resolveRoutingGraphArtifacts(manifest, chunkIds);
  return downloadAndActivateRoutingGraphArtifacts({
    ...resolved,
    country,
    fallbackVersion: resolved.manifest.version || version,
    isUnasked,
    onProgress: (progress) => relay.onProgress(mapBundleProgress(progress, before, total)),
  });
}

/** A copy of the catalogue that was followed, against which the graph is proved while the server can't be asked. */
export async function writeManifest({
  manifest,
  country,
  version,
}: Pick<Run, 'manifest' | 'country' | 'version'>): Promise<string | undefined> {
  const path = manifestFile(country, version);
  return replaceText(path, JSON.stringify(manifest, null, 2)).then(
    () => path,
    () => undefined,
  );
}
