import type { MapInstallListener } from '../../../map_packs/download/download_progress';
import { downloadBootstrapMapPack, downloadMissingMapPackParts } from '../../../map_packs/download/map_pack_download';
import type { MapBootstrapAdapter, MapInstallReport } from '../../../map_packs/gate/map_bootstrap';
import {
  isBootstrapMapPackInstalledForManifest,
  isMapPackInstalled,
  isRoutingGraphInstalled,
  reconcileVerifiedMapPackInstall,
} from '../../../map_packs/installed_packs';
import { getKelvoBootstrapMapPackManifest, INSTALL_LIMIT_MS } from '../../../map_packs/map_pack_catalog';
import { getActiveMapPackCountryCode } from '../../../map_packs/map_pack_country';
import { getBootstrapMapPackChunkIds, type MapPackManifest } from '../../../map_packs/map_pack_manifest';
import { isEarlierMapReady, isUnreadable } from '../../../map_packs/map_readiness';
import { resolveCatalogRegionForLocation } from '../../../map_packs/regional_preparation';
import { isRoutingGraphInstalledForManifest } from '../../../map_packs/routing/routing_graphs';
import type { MapVenue } from './commerce_map_props';
import { firstVenuePoint } from './map_coordinate';

type Report = (report: Partial<MapInstallReport>) => void;

export const isCountryCode = (text: string): boolean => /^[A-Z]{2}$/.test(text);

function usableManifest(manifest: MapPackManifest | null, country: string) {
  const isUsable = manifest?.available && manifest.country_code === country;
  return isUsable && manifest.version ? { ...manifest, version: manifest.version } : null;
}

const reportingTo = (report: Report): MapInstallListener => ({
  onStage: (stage) => report({ stage }),
  onProgress: ({ totalBytesWritten: written, totalBytesExpectedToWrite: expected }) => report({ written, expected }),
});

/** How the boundary in front of the shop checks and installs a country's map and street graph. */
export const kelvoMapBootstrap: MapBootstrapAdapter = {
  async read(countryCode, onStage, isCurrentBuyerMap) {
    if (!isCountryCode(countryCode)) return { available: false, mapReady: false, graphReady: false };
    onStage('catalog');
    const catalogue = await getKelvoBootstrapMapPackManifest(countryCode);
    const manifest = usableManifest(catalogue, countryCode);
    const available = manifest !== null;
    onStage('map-and-graph');
    let running = 2;
    const telling = (other: string) => () => onStage(--running > 0 ? other : 'done');
    const mapCheck = manifest ? isBootstrapMapPackInstalledForManifest(manifest) : isMapPackInstalled(countryCode);
    const graphCheck = manifest
      ? isRoutingGraphInstalledForManifest(manifest, { countryCode, isCurrentBuyerMap })
      : isRoutingGraphInstalled(countryCode);
    const [hasMap, graphReady] = await Promise.all([
      mapCheck.finally(telling('graph')),
      graphCheck.finally(telling('map')),
    ]);
    const isWhole = hasMap && graphReady;
    const hasEarlier = !isWhole && (await isEarlierMapReady(countryCode, manifest, isCurrentBuyerMap));
    if (!isCurrentBuyerMap()) return { available, mapReady: false, graphReady: false };
    const renew = () => void downloadBootstrapMapPack({ countryCode, isUnasked: true }).catch(() => undefined);
    if (hasEarlier) {
      renew();
      return { available, mapReady: true, graphReady: true };
    }
    const mapReady =
      manifest && isWhole ? await reconcileVerifiedMapPackInstall({ countryCode, version: manifest.version }) : hasMap;
    // The app itself renews a map, and clears away earlier ones, only for the country that the phone is in. Behind a
    // closed shop the end of each install would make it read again, and so for ever.
    if (manifest && isWhole && mapReady && getActiveMapPackCountryCode() !== countryCode) renew();
    // Whether there is a map to download is known only from the catalogue.
    if (isUnreadable(catalogue) && !(mapReady && graphReady)) throw new Error('COUNTRY_CATALOGUE_UNREADABLE');
    return { available, mapReady, graphReady };
  },
  install: (countryCode, onProgress) => downloadBootstrapMapPack({ countryCode, ...reportingTo(onProgress) }),
};

/** Installs the country's basic map and the region around the first venue that has a position; without either, all of it. */
export async function installMapAround(
  countryCode: string,
  venues: readonly MapVenue[],
  report: Report,
  isWanted: () => boolean,
): Promise<void> {
  const manifest = usableManifest(await getKelvoBootstrapMapPackManifest(countryCode, INSTALL_LIMIT_MS), countryCode);
  if (!isWanted()) return;
  if (!manifest) throw new Error('EXACT_COUNTRY_MAP_UNAVAILABLE');
  const anchor = firstVenuePoint(venues);
  const region = anchor && resolveCatalogRegionForLocation(manifest, { longitude: anchor[0], latitude: anchor[1] });
  const chunkIds = [...new Set([...getBootstrapMapPackChunkIds(manifest), ...(region?.chunk_ids ?? [])])];
  await downloadMissingMapPackParts({ countryCode, version: manifest.version, chunkIds, ...reportingTo(report) });
}
