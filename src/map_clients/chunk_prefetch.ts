/*
 * Works out which map chunks a route needs, country by country, and has the installer fetch what
 * is lacking. The positions found in the request are set against the active country's manifest, a
 * requested version or the whole catalogue to choose the countries, and each country's usable
 * chunks are then matched with the box around the route. Countries are handled one after the
 * other, and a failed download leaves a reason without stopping the rest. Two maps shared by all
 * calls hold the active country's manifest for a while and let calls made at the same time wait
 * for one read.
 */
import { getActiveMobileAppContextCountryCode } from '../app_context/active_context';
import type { MapInstallListener } from '../map_packs/download/download_progress';
import { downloadMissingMapPackParts } from '../map_packs/download/map_pack_download';
import { getInstalledMapPackChunks } from '../map_packs/installed_packs';
import {
  getMapPackCatalogCountryCodes,
  getMapPackManifest,
  getMapPackManifestForCountry,
  getMapPackManifestForVersion,
} from '../map_packs/map_pack_catalog';
import type { MapPackParts } from '../map_packs/map_pack_install';
import { getBootstrapMapPackChunkIds, type MapPackManifest } from '../map_packs/map_pack_manifest';
import { isRoutingGraphInstalledForManifest } from '../map_packs/routing/routing_graphs';
import { clock } from '../platform/clock';
import { boxAround, boxesOverlap, boxHolds, collectRoutePoints, readCoverageBox } from '../route_guidance/route_points';
import type { GeoPoint } from '../toolkit/points';

export type RouteChunkPrefetchRequest = {
  /** Anything that holds positions, normally a route. */
  route: unknown;
  coordinates?: unknown;
  waypoints?: unknown;
  /**
   * Its manifest takes precedence over the active one for the same country, and when it names a
   * country the catalogue isn't searched for others.
   */
  version?: string;
  onProgress?: MapInstallListener['onProgress'];
};

/** Chunks are named by their country, a colon and their id. */
export type RouteChunkPrefetchResult = {
  countryCodes: string[];
  /**
   * Includes chunks that are already installed; missingChunkIds is the part of these that isn't.
   */
  neededChunkIds: string[];
  missingChunkIds: string[];
  downloaded: boolean;
  skipped: boolean;
  /**
   * Can stand beside a successful download, when one country succeeded and another failed.
   */
  reason?: string;
};

const MANIFEST_KEPT_MS = 60_000;

const manifests = new Map<string, { manifest: MapPackManifest; expiresAt: number }>();
const manifestReads = new Map<string, Promise<MapPackManifest | null>>();

/** Fetches the map along a route in the background. Its outcome is nobody's concern. */
export function prefetchOfflineMapChunksForRoute(request: RouteChunkPrefetchRequest): void {
  // Failed downloads are already turned into a reason, but reading a manifest or the installed
  // chunks can still reject, and without the catch that would be an unhandled rejection.
  void ensureOfflineMapChunksForRoute(request).catch(() => undefined);
}

/** Installs what the route needs of the maps and routing graphs of every country that it crosses. */
export async function ensureOfflineMapChunksForRoute(
  request: RouteChunkPrefetchRequest,
): Promise<RouteChunkPrefetchResult> {
  const result: RouteChunkPrefetchResult = {
    countryCodes: [],
    neededChunkIds: [],
    missingChunkIds: [],
    downloaded: false,
    skipped: true,
  };
  const points = collectRoutePoints(request.route, request.coordinates, request.waypoints);
  if (points.length === 0) return { ...result, reason: 'route_coordinates_unavailable' };

  const active = await readActiveManifest();
  const requested = request.version ? await getMapPackManifestForVersion({ version: request.version }) : null;
  for (const countryCode of await candidateCountries({ active, requested, points })) {
    // The requested manifest comes first in the list, so it wins when both are for the same
    // country. A fetch is needed only for a country that neither covers.
    const manifest =
      [requested, active].find((known) => countryOf(known) === countryCode) ??
      (await getMapPackManifestForCountry(countryCode));
    const needed = manifest?.available && neededChunkIds(manifest, { points, isActive: manifest === active });
    // An empty list passes this check: the active country may need no chunk and still lack its
    // routing graph.
    if (!needed) continue;

    const parts = { countryCode, version: manifest.version || request.version || 'latest', chunkIds: needed };
    const installed = await getInstalledMapPackChunks(parts.version, countryCode);
    const missing = needed.filter((id) => !installed.includes(id));
    const hasGraph = await isRoutingGraphInstalledForManifest(manifest, parts);
    result.countryCodes.push(countryCode);
    result.neededChunkIds.push(...needed.map((id) => `${countryCode}:${id}`));
    result.missingChunkIds.push(...missing.map((id) => `${countryCode}:${id}`));
    if (missing.length === 0 && hasGraph) continue;

    // The installer is handed all the needed ids, not just the missing ones, and it is also called
    // when only the graph is lacking.
    const { downloaded, reason } = await download({ ...parts, onProgress: request.onProgress });
    result.downloaded ||= downloaded;
    // The latest failure is kept, and a later success doesn't clear it.
    result.reason = reason || result.reason;
  }
  if (result.countryCodes.length === 0) result.reason = 'route_artifact_coverage_unavailable';
  // A run counts as skipped whenever nothing was downloaded, whether all was in place or the
  // download failed.
  return { ...result, skipped: !result.downloaded };
}

/** The active country's manifest, read once a minute at most and only once at a time. */
function readActiveManifest(): Promise<MapPackManifest | null> {
  const countryCode = getActiveMobileAppContextCountryCode();
  // Without an active country there is no key to hold the manifest under, so each call reads it
  // again.
  if (!countryCode) return getMapPackManifest();
  const held = manifests.get(countryCode);
  if (held && held.expiresAt > clock.monotonic()) return Promise.resolve(held.manifest);
  const running = manifestReads.get(countryCode);
  if (running) return running;
  const read = getMapPackManifest()
    .then((manifest) => {
      // The active country can change while the read runs. A manifest of another country still
      // goes to the waiting callers but isn't held under this key, and neither is an unavailable
      // one.
      if (manifest?.available && countryOf(manifest) === countryCode) {
        manifests.set(countryCode, { manifest, expiresAt: clock.monotonic() + MANIFEST_KEPT_MS });
      }
      return manifest;
    })
    .finally(() => {
      // Runs after a failure too, so the next call tries again instead of receiving the same
      // rejected promise.
      if (manifestReads.get(countryCode) === read) manifestReads.delete(countryCode);
    });
  manifestReads.set(countryCode, read);
  return read;
}

/** The active country first; others only when the route leaves what its chunks cover. */
async function candidateCountries({
  active,
  requested,
  points,
}: {
  active: MapPackManifest | null;
  requested: MapPackManifest | null;
  points: readonly GeoPoint[];
}): Promise<string[]> {
  const others = async () => {
    if (countryOf(requested)) return [countryOf(requested)];
    // A route from 67.5 to 68.5 against chunks from 68 to 70 has a point outside, so every country
    // in the catalogue becomes a candidate.
    return active?.available && coversPoints(active, points) ? [] : getMapPackCatalogCountryCodes();
  };
  const codes = [active?.available ? countryOf(active) : '', ...(await others())].map((code) => code.toUpperCase());
  // A Set keeps the order of insertion, so TJ followed by RU, TJ, US, UZ gives TJ, RU, US, UZ. The
  // pattern drops the empty text that stands for a missing active country.
  return [...new Set(codes)].filter((code) => /^[A-Z]{2}$/.test(code));
}

/**
 * Checks the positions themselves, not the lines between them. A chunk without a readable box
 * covers nothing.
 */
function coversPoints(manifest: MapPackManifest, points: readonly GeoPoint[]): boolean {
  const chunks = usableChunks(manifest);
  return points.every((point) => chunks.some(({ box }) => box && boxHolds(box, point)));
}

/** The bootstrap chunks and those along the route; null when the country has nothing for it. */
function neededChunkIds(
  manifest: MapPackManifest,
  { points, isActive }: { points: readonly GeoPoint[]; isActive: boolean },
): string[] | null {
  const chunks = usableChunks(manifest);
  // One box spans the whole route, so a diagonal route also picks up chunks in corners that it
  // never enters.
  const routeBox = boxAround(points);
  const crossed = chunks.filter(({ box }) => box && boxesOverlap(box, routeBox)).map(({ id }) => id);
  // Another country must have a chunk that meets the route, while the active one gets its
  // bootstrap chunks even when the route lies elsewhere.
  if (chunks.length === 0 || (crossed.length === 0 && !isActive)) return null;
  const usable = new Set(chunks.map(({ id }) => id));
  // Bootstrap chunks come first: with west as bootstrap and a route from 69.2 to 69.5, the result
  // is west, east. The filter removes bootstrap ids whose chunk can't be downloaded.
  return [...new Set([...getBootstrapMapPackChunkIds(manifest), ...crossed])].filter((id) => usable.has(id));
}

/**
 * A chunk without a readable box stays in the list, since it can still be needed as a bootstrap
 * chunk. Chunks without an order count as 0, and equal ones keep the manifest's sequence.
 */
function usableChunks(manifest: MapPackManifest) {
  return (manifest.chunks ?? [])
    .flatMap(({ id, available, download_url, coverage_bbox, order }) =>
      id && available && download_url ? { id, order: order ?? 0, box: readCoverageBox(coverage_bbox) } : [],
    )
    .sort((a, b) => a.order - b.order);
}

/** The installer lets requests for the same parts share one download. */
async function download(parts: MapPackParts & MapInstallListener): Promise<{ downloaded: boolean; reason?: string }> {
  try {
    const { mapPackDownloaded, routingGraphDownloaded } = await downloadMissingMapPackParts({
      ...parts,
      isUnasked: true,
    });
    return { downloaded: mapPackDownloaded || routingGraphDownloaded };
  } catch (error) {
    // An error with an empty message, or a thrown value that isn't an Error, gets the general
    // reason.
    return { downloaded: false, reason: (error instanceof Error && error.message) || 'route_map_pack_download_failed' };
  }
}

/**
 * Gives the empty text for a missing manifest or code, which never equals a two-letter country
 * code.
 */
const countryOf = (manifest: MapPackManifest | null | undefined): string =>
  (manifest?.country_code ?? '').trim().toUpperCase();
