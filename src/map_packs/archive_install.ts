import { files } from '../platform/files';
import { offlineMaps } from '../platform/offline_maps';
import { isFile, isPackFolderReady, packFolder } from './pack_files';

type ArchiveInstall = {
  archivePath: string;
  countryCode: string;
  version: string;
  /** The part of the map that the archive holds; absent for a whole pack. */
  chunkId?: string;
  /** Unpacks also what the folder already holds. */
  forceReinstall?: boolean;
};

/** Unpacks an archive into the pack folder, unless the folder already holds it. False when that failed. */
export async function tryInstallRasterTilesFromMapPackArchive(install: ArchiveInstall): Promise<boolean> {
  const { archivePath, countryCode, version, chunkId } = install;
  try {
    if (!install.forceReinstall && (await isArchiveInstalled(install))) return true;
    return await (chunkId === undefined
      ? offlineMaps.installMapPackFromZip(archivePath, countryCode, version)
      : offlineMaps.installMapPackChunkFromZip(archivePath, countryCode, version, chunkId));
  } catch (failure) {
    console.warn('[offline-map-pack] archive not installed', failure);
    return false;
  }
}

/** The installer's mark names the size of the archive that it unpacked. */
async function isArchiveInstalled({ archivePath, countryCode, version, chunkId }: ArchiveInstall): Promise<boolean> {
  const folder = packFolder(countryCode, version);
  const name = chunkId === undefined ? 'archive' : `chunk_${encodeURIComponent(chunkId)}`;
  const mark = `${folder}.${name}_install.json`;
  if (!(await isFile(mark)) || !(await isPackFolderReady(folder))) return false;
  try {
    const { archiveSize } = JSON.parse(await files.readText(mark));
    return archiveSize === (await files.info(archivePath)).size;
  } catch {
    return false;
  }
}
