import { files } from '../platform/files';
import { isRecord, readJson } from '../toolkit/lenient_values';

/** Downloads, and routing graphs, lie here; what the map reads lies in the pack folder. */
export const downloadFolder = (country: string): string => `${files.documentDirectory}map-packs/${country}/`;

/** Versions come from the server. One that is made of dots would lead to another folder. */
export function assertPackVersion(version: string): string {
  if (/^\.*$/.test(version.trim())) throw new Error('map_pack_version_invalid');
  return version.trim();
}

/** Holds a folder for each edition. */
export const packsFolder = (country: string): string => `${files.documentDirectory}map-pack/${country}/`;

export const packFolder = (country: string, version: string): string =>
  `${packsFolder(country)}${encodeURIComponent(assertPackVersion(version))}/`;

/** Before anything else goes the style, so that the rest doesn't count as a map should the app end now. */
export async function removePack(folder: string): Promise<void> {
  await files.remove(`${folder}style.json`);
  await removeInSteps(folder.replace(/\/$/, ''), 3);
}

/** There are thousands of tiles, and while the phone deletes a folder it reads neither files nor secrets. */
async function removeInSteps(path: string, depth: number): Promise<void> {
  const names = depth > 0 ? await listFolder(path) : [];
  for (const name of names) await removeInSteps(`${path}/${name}`, depth - 1);
  await files.remove(path);
}

/** For a part of a file name: whatever could be more than a name becomes "_". */
export const safeFileToken = (value: string): string => value.trim().replace(/[^A-Za-z0-9._-]/g, '_') || 'latest';

export function archiveFiles(country: string, version: string, chunkId?: string): { target: string; partial: string } {
  const name = ['map_pack', version, ...(chunkId === undefined ? [] : [chunkId])].map(safeFileToken).join('_');
  const folder = downloadFolder(country);
  return { target: `${folder}${name}.bin`, partial: `${folder}.tmp_${name}.bin` };
}

export const manifestFile = (country: string, version: string): string =>
  `${downloadFolder(country)}map_pack_${safeFileToken(version)}.manifest.json`;

export async function isFile(path: string): Promise<boolean> {
  const { exists, isDirectory } = await files.info(path);
  return exists && !isDirectory;
}

export async function fileExistsWithContent(path: string): Promise<boolean> {
  return (await isFile(path)) && (await files.info(path)).size > 0;
}

/** The names in a folder; none when it can't be read. */
export const listFolder = (path: string): Promise<string[]> => files.list(path).catch(() => []);

/**
 * Whether a map view can draw from the folder: a whole style, and tiles of at least one zoom level. Rejects when a failed
 * read leaves that open.
 */
export async function isPackFolderReady(folder: string): Promise<boolean> {
  const style = `${folder}style.json`;
  if (!(await isFile(style)) || !isRecord(readJson(await files.readText(style)))) return false;
  return (await isFile(`${folder}tiles.mbtiles`)) || hasTileTree(folder);
}

const namesIn = async (path: string) => ((await files.info(path)).isDirectory ? files.list(path) : []);

export async function hasTileTree(folder: string): Promise<boolean> {
  const zooms = (await namesIn(`${folder}tiles/`))
    .filter((name) => /^\d{1,2}$/.test(name) && Number(name) <= 22)
    .sort((a, b) => Number(b) - Number(a));
  const failures: unknown[] = [];
  for (const zoom of zooms) {
    try {
      if ((await namesIn(`${folder}tiles/${zoom}/`)).length > 0) return true;
    } catch (failure) {
      failures.push(failure);
    }
  }
  if (failures.length > 0) throw failures[0];
  return false;
}
