import { mapInstallActivity } from '../install_activity';
import { createMapInstallOwner } from '../install_owner';
import { getInstalledMapPackChunks, getInstalledMapPackInfo } from '../installed_packs';
import {
  getKelvoBootstrapMapPackManifest,
  getMapPackManifest,
  getMapPackManifestForVersion,
  INSTALL_LIMIT_MS,
} from '../map_pack_catalog';
import { countryOrActive } from '../map_pack_country';
import { installMissingMapPackParts, type MapPackDownloadResult, type MapPackParts } from '../map_pack_install';
import { getBootstrapMapPackChunkIds, normalizeChunkIdList } from '../map_pack_manifest';
import type { MapInstallListener } from './download_progress';

const own = createMapInstallOwner<MapPackDownloadResult>();

/**
 * The one way in for every install. An empty version and "latest" stand for the one that the catalogue offers; the
 * basic parts of a country come with every request.
 */
export async function downloadMissingMapPackParts(
  request: MapPackParts & MapInstallListener,
): Promise<MapPackDownloadResult> {
  const isNameless = normalizeChunkIdList(request.chunkIds).length === 0;
  try {
    if (!request.isUnasked || !isNameless) return await joinInstall(request);
    return await joinInstall({ ...request, chunkIds: await partsToRenew(request) });
  } catch (failure) {
    // A press may have joined an install that was only held back because nobody had asked for it.
    if (request.isUnasked || !/map_unasked_/.test(String(failure))) throw failure;
    return downloadMissingMapPackParts(request);
  }
}

/** A whole country is much to fetch: by itself a map that is there is renewed part for part. */
async function partsToRenew({ countryCode }: MapPackParts): Promise<string[]> {
  const { version } = await getInstalledMapPackInfo(countryCode);
  return getInstalledMapPackChunks(version, countryCode);
}

function joinInstall(request: MapPackParts & MapInstallListener): Promise<MapPackDownloadResult> {
  const countryCode = countryOrActive(request.countryCode) ?? undefined;
  const version = request.version?.trim() || 'latest';
  const chunkIds = normalizeChunkIdList(request.chunkIds).sort();
  return own(countryCode ?? 'unresolved', JSON.stringify([version, chunkIds]), request, async (relay) => {
    if (!countryCode) throw new Error('country_context_required');
    const show = (change: object) =>
      mapInstallActivity.setState((all) => ({
        [countryCode]: { stage: 'catalog', ...all[countryCode], ...change },
      }));
    try {
      return await installMissingMapPackParts(
        { countryCode, version, chunkIds, isUnasked: request.isUnasked },
        {
          onStage(stage) {
            show({ stage });
            relay.onStage(stage);
          },
          onProgress(progress) {
            show({ progress });
            relay.onProgress(progress);
          },
        },
      );
    } finally {
      mapInstallActivity.setState({ [countryCode]: undefined });
    }
  });
}

/** Installs the basic map of a country. */
export async function downloadBootstrapMapPack(
  request: Omit<MapPackParts, 'chunkIds'> & MapInstallListener,
): Promise<MapPackDownloadResult> {
  const { countryCode, version } = request;
  request.onStage?.('catalog');
  const manifest = version
    ? await getMapPackManifestForVersion({ countryCode, version })
    : await (countryCode ? getKelvoBootstrapMapPackManifest(countryCode, INSTALL_LIMIT_MS) : getMapPackManifest());
  if (!manifest?.available) throw new Error(manifest?.error || 'map_pack_unavailable');
  return downloadMissingMapPackParts({
    ...request,
    countryCode: countryCode ?? manifest.country_code,
    version: manifest.version ?? version,
    chunkIds: getBootstrapMapPackChunkIds(manifest),
  });
}
