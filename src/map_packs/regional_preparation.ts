import { boxHolds, type CoverageBox, readCoverageBox } from '../route_guidance/route_points';
import { wheneverBack } from '../toolkit/once_online';
import { downloadMissingMapPackParts } from './download/map_pack_download';
import { getInstalledMapPackInfo } from './installed_packs';
import { getKelvoBootstrapMapPackManifest, INSTALL_LIMIT_MS } from './map_pack_catalog';
import { getActiveMapPackCountryCode, normalizeMapPackCountryCode } from './map_pack_country';
import {
  getBootstrapMapPackChunkIds,
  type MapPackManifest,
  type MapPackRegionalPack,
  normalizeChunkIdList,
} from './map_pack_manifest';

type Place = { countryCode: string; location: { latitude: number; longitude: number } };

export type RegionalMapPreparationResult = {
  countryCode: string;
  regionId: string | null;
  chunkIds: string[];
  prepared: boolean;
  /** A newer preparation began, or the app is in another country now. */
  stale: boolean;
  reason?: string;
};

const areaOf = ([west, south, east, north]: CoverageBox) => (east - west) * (north - south);

/** The smallest region of the catalogue around the point. */
export function resolveCatalogRegionForLocation(
  manifest: MapPackManifest,
  { latitude, longitude }: Place['location'],
): MapPackRegionalPack | null {
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude)) return null;
  const around = (manifest.regional_packs ?? []).flatMap((pack) => {
    const box = pack.available === false ? null : readCoverageBox(pack.coverage_bbox);
    return box && boxHolds(box, { lat: latitude, lon: longitude }) ? [{ pack, area: areaOf(box) }] : [];
  });
  around.sort(
    (a, b) =>
      a.area - b.area || (a.pack.order ?? 0) - (b.pack.order ?? 0) || (a.pack.id ?? '').localeCompare(b.pack.id ?? ''),
  );
  return around[0]?.pack ?? null;
}

let newest = 0;

/** Installs the basic map of the country and that of the region around the place. */
export async function prepareAutomaticRegionalMapPack(place: Place): Promise<RegionalMapPreparationResult> {
  newest += 1;
  const number = newest;
  const countryCode = place.countryCode.trim().toUpperCase();
  const country = normalizeMapPackCountryCode(countryCode);
  const isCurrent = () => country !== null && number === newest && getActiveMapPackCountryCode() === country;
  const nothing = { countryCode, regionId: null, chunkIds: [], prepared: false };
  const stale = { ...nothing, stale: true, reason: 'regional_preparation_stale' };
  if (!country || !isCurrent()) return stale;

  const manifest = await getKelvoBootstrapMapPackManifest(country, INSTALL_LIMIT_MS);
  if (!isCurrent()) return stale;
  if (!manifest?.available || manifest.country_code !== country) {
    return { ...nothing, stale: false, reason: manifest?.error || 'country_catalog_unavailable' };
  }
  const region = resolveCatalogRegionForLocation(manifest, place.location);
  const regionId = region?.id ?? null;
  const chunkIds = normalizeChunkIdList([...getBootstrapMapPackChunkIds(manifest), ...(region?.chunk_ids ?? [])]);
  if (chunkIds.length === 0 && !(await getInstalledMapPackInfo(country)).installed) {
    return { ...nothing, regionId, stale: false, reason: 'catalog_region_chunks_unavailable' };
  }
  // Equal requests share one download there.
  await downloadMissingMapPackParts({ countryCode: country, version: manifest.version, chunkIds, isUnasked: true });
  return isCurrent() ? { countryCode, regionId, chunkIds, prepared: true, stale: false } : stale;
}

let endEarlier = () => {};

/** Prepares in the background. What a lost network has cut short goes on when it is back, once for each loss. */
export function scheduleAutomaticRegionalMapPreparation(place: Place): void {
  endEarlier();
  let isPreparing = false;
  let isDue = true;

  async function prepare(): Promise<void> {
    if (isPreparing) return;
    isPreparing = true;
    // The network may be back before a request gives up that hangs since its loss.
    while (isDue) {
      isDue = false;
      if (await isSettled(place)) end();
    }
    isPreparing = false;
  }

  const stopListening = wheneverBack(() => {
    isDue = true;
    void prepare();
  });
  function end(): void {
    stopListening();
    isDue = false;
  }
  endEarlier = end;
  void prepare();
}

/** The phone is full, or a file isn't what the catalogue says: each further try would pay for the same bytes again. */
const LASTING_FAILURE = /ENOSPC|No space left|map_artifact_|map_unasked_/;

async function isSettled(place: Place): Promise<boolean> {
  try {
    const { prepared, stale } = await prepareAutomaticRegionalMapPack(place);
    return prepared || stale;
  } catch (failure) {
    console.warn('[offline-map-pack] region not prepared', failure);
    return LASTING_FAILURE.test(String(failure));
  }
}
