import { z } from 'zod';
import { phoneCrypto } from '../platform/crypto';
import { files } from '../platform/files';
import { secureStore } from '../platform/secure_store';
import { emitOfflineMapsChanged } from '../route_guidance/offline_maps_events';
import { secureChunkStorage } from '../toolkit/secure_chunk_storage';
import { countryOrActive, getActiveMapPackCountryCode, normalizeMapPackCountryCode } from './map_pack_country';
import {
  getBootstrapMapPackChunkIds,
  type MapPackManifest,
  mapPackManifestSchema,
  normalizeChunkIdList,
} from './map_pack_manifest';
import {
  archiveFiles,
  fileExistsWithContent,
  hasTileTree,
  isFile,
  isPackFolderReady,
  listFolder,
  manifestFile,
  packFolder,
} from './pack_files';

export type InstalledMapPackInfo = {
  installed: boolean;
  countryCode?: string;
  version?: string;
  /** The archive that was downloaded last. */
  mapPackLocalPath?: string;
  manifestLocalPath?: string;
  routingGraphLocalPath?: string;
};

/**
 * A map can be used before its graph comes, and also when none does. But an earlier edition with a graph stays on record
 * until the new one has its own: the map on screen and the routes are of one edition.
 */
export const staysInUse = (recorded: InstalledMapPackInfo, version: string): boolean =>
  recorded.installed && recorded.routingGraphLocalPath !== undefined && recorded.version !== version;

/** One record a country under each key. */
const keys = {
  installed: 'offline_map_pack_installed',
  version: 'offline_map_pack_version',
  archive: 'offline_map_pack_local_path',
  manifest: 'offline_map_pack_manifest_local_path',
  graph: 'offline_routing_graph_local_path',
  chunks: 'offline_map_pack_installed_chunks',
} as const;

/** The list of a large country's parts is longer than one secure value. */
const store = secureChunkStorage(secureStore, phoneCrypto.uuidv4);
const read = async (key: string, country: string) => (await store.getItem(`${key}.${country}`))?.trim() || undefined;
const write = (key: string, country: string, value: string) => store.setItem(`${key}.${country}`, value);
const erase = (key: string, country: string) => store.deleteItem(`${key}.${country}`);

const chunkRecord = z.object({
  version: z.string().optional().catch(undefined),
  chunks: z.unknown().optional().transform(normalizeChunkIdList),
});

async function readChunkRecord(country: string): Promise<z.output<typeof chunkRecord>> {
  try {
    return chunkRecord.parse(JSON.parse((await read(keys.chunks, country)) ?? ''));
  } catch {
    return { chunks: [] };
  }
}

/** Answers from a country's pack folder; the negative answer when there is none or anything fails. */
async function fromPackFolder<Answer>(
  { version, countryCode }: { version?: string; countryCode?: string },
  negative: Answer,
  find: (folder: string) => Promise<Answer>,
): Promise<Answer> {
  try {
    const country = countryOrActive(countryCode);
    const known = country && (version?.trim() || (await read(keys.version, country)));
    return known ? await find(packFolder(country, known)) : negative;
  } catch {
    return negative;
  }
}

/** Decided from the files; without a version, for the one that was recorded. */
export const isVectorMapPackInstalled = (version?: string, countryCode?: string): Promise<boolean> =>
  fromPackFolder({ version, countryCode }, false, isPackFolderReady);

export const isMapPackInstalled = (countryCode?: string): Promise<boolean> =>
  isVectorMapPackInstalled(undefined, countryCode);

export const isMapPackInstalledForVersion = async (version: string, countryCode?: string): Promise<boolean> =>
  version.trim() !== '' && isVectorMapPackInstalled(version, countryCode);

export const getInstalledMapPackStyleUri = (version?: string, countryCode?: string): Promise<string | null> =>
  fromPackFolder<string | null>({ version, countryCode }, null, async (folder) =>
    (await isFile(`${folder}style.json`)) ? `${folder}style.json` : null,
  );

/** For a map view that reads a pack's tiles from one file. @public */
export const getInstalledMbtilesUri = (version?: string, countryCode?: string): Promise<string | null> =>
  fromPackFolder<string | null>({ version, countryCode }, null, async (folder) =>
    (await isFile(`${folder}tiles.mbtiles`)) ? `${folder}tiles.mbtiles` : null,
  );

/** For a map view that reads a pack's tiles one by one. @public */
export const getInstalledVectorTileTemplate = (version?: string, countryCode?: string): Promise<string | null> =>
  fromPackFolder<string | null>({ version, countryCode }, null, async (folder) =>
    (await hasTileTree(folder)) ? `${folder}tiles/{z}/{x}/{y}.pbf` : null,
  );

/** The marks that the installer left in the pack folder; the stored list only when there are none. */
export async function getInstalledMapPackChunks(version?: string, countryCode?: string): Promise<string[]> {
  const country = countryOrActive(countryCode);
  if (!country) return [];
  const wanted = version?.trim();
  const record = await readChunkRecord(country);
  const marked = await fromPackFolder<string[]>(
    { version: wanted || record.version, countryCode: country },
    [],
    async (folder) => normalizeChunkIdList((await listFolder(folder)).map(chunkOfMark)),
  );
  if (marked.length > 0) return marked;
  return !wanted || !record.version || record.version === wanted ? record.chunks : [];
}

function chunkOfMark(name: string): string {
  const id = /^\.chunk_(.+)_install\.json$/.exec(name.trim())?.[1] ?? '';
  try {
    return decodeURIComponent(id);
  } catch {
    return id;
  }
}

export async function isRoutingGraphInstalled(countryCode?: string): Promise<boolean> {
  try {
    const country = countryOrActive(countryCode);
    const path = country && (await read(keys.graph, country));
    return path ? await fileExistsWithContent(path) : false;
  } catch {
    return false;
  }
}

export async function getInstalledMapPackInfo(countryCode?: string): Promise<InstalledMapPackInfo> {
  const country = countryOrActive(countryCode);
  if (!country) return { installed: false };
  const installed = await isMapPackInstalled(country);
  try {
    const [version, mapPackLocalPath, manifestLocalPath, routingGraphLocalPath] = await Promise.all(
      [keys.version, keys.archive, keys.manifest, keys.graph].map((key) => read(key, country)),
    );
    return { installed, countryCode: country, version, mapPackLocalPath, manifestLocalPath, routingGraphLocalPath };
  } catch {
    return { installed };
  }
}

/** Whether the basic map of a catalogue lies on the phone. */
export async function isBootstrapMapPackInstalledForManifest(manifest: MapPackManifest): Promise<boolean> {
  const country = normalizeMapPackCountryCode(manifest.country_code) ?? undefined;
  const { version } = manifest;
  const isInstalled = version ? isMapPackInstalledForVersion(version, country) : isMapPackInstalled(country);
  if (!(await isInstalled)) return false;
  const installed = await getInstalledMapPackChunks(version, country);
  return getBootstrapMapPackChunkIds(manifest).every((id) => installed.includes(id));
}

/** The catalogue that the last install followed. Rejects when it can't be read. */
export const readSavedCatalogue = async ({ manifestLocalPath = '' }: InstalledMapPackInfo): Promise<MapPackManifest> =>
  mapPackManifestSchema.parse(JSON.parse(await files.readText(manifestLocalPath)));

export async function markMapPackChunkInstalled(version: string, chunkId: string, countryCode?: string): Promise<void> {
  const country = countryOrActive(countryCode);
  const marked = version.trim() || 'latest';
  if (!country || !chunkId.trim()) return;
  const record = await readChunkRecord(country);
  const chunks = normalizeChunkIdList([...(record.version === marked ? record.chunks : []), chunkId]);
  await write(keys.chunks, country, JSON.stringify({ version: marked, chunks })).catch(() => undefined);
}

/** Records a pack whose files were just proved. False when it couldn't be recorded. */
export async function reconcileVerifiedMapPackInstall(proved: {
  countryCode: string;
  version: string;
}): Promise<boolean> {
  const country = normalizeMapPackCountryCode(proved.countryCode);
  const version = proved.version.trim();
  if (!country || !version) return false;
  try {
    const [mark, known] = await Promise.all([read(keys.installed, country), read(keys.version, country)]);
    if (mark === '1' && known === version) return true;
    await Promise.all([write(keys.installed, country, '1'), write(keys.version, country, version)]);
  } catch {
    return false;
  }
  emitOfflineMapsChanged();
  return true;
}

/** An absent version, archive or manifest leaves what is recorded; an absent graph is forgotten. */
export async function setInstalledMapPackInfo(info: InstalledMapPackInfo): Promise<void> {
  const country = countryOrActive(info.countryCode);
  if (!country) return;
  try {
    await writeMark(info.installed, country);
    if (info.version) await write(keys.version, country, info.version);
    if (info.mapPackLocalPath) await write(keys.archive, country, info.mapPackLocalPath);
    if (info.manifestLocalPath) await write(keys.manifest, country, info.manifestLocalPath);
    if (info.routingGraphLocalPath) await write(keys.graph, country, info.routingGraphLocalPath);
    else await erase(keys.graph, country);
  } catch {
    return;
  }
  emitOfflineMapsChanged();
}

const writeMark = (installed: boolean, country: string) =>
  installed ? write(keys.installed, country, '1') : erase(keys.installed, country);

/** Says that a country's map is there, or not, without touching its files. @public */
export async function setMapPackInstalled(installed: boolean, countryCode?: string): Promise<void> {
  const country = countryOrActive(countryCode);
  if (!country) return;
  await writeMark(installed, country).then(emitOfflineMapsChanged, () => undefined);
}

/** Removes the active country's map, its downloads and its records. */
export async function uninstallMapPack(): Promise<void> {
  const country = getActiveMapPackCountryCode();
  if (!country) return;
  const info = await getInstalledMapPackInfo(country);
  const version = info.version ?? 'latest';
  const parts = [undefined, ...(await getInstalledMapPackChunks(version, country))];
  const downloads = [manifestFile(country, version), ...parts.map((id) => archiveFiles(country, version, id).target)];
  const recorded = [info.mapPackLocalPath, info.manifestLocalPath, info.routingGraphLocalPath];
  for (const path of [packFolder(country, version), ...downloads, ...recorded]) {
    if (path) await files.remove(path).catch(() => undefined);
  }
  try {
    for (const key of Object.values(keys)) await erase(key, country);
  } catch {
    // The files decide; what is left of the records names nothing.
  }
  emitOfflineMapsChanged();
}
