import { getActiveMobileAppContextCountryCode } from '../app_context/active_context';
import type { GeoPoint } from '../location/distance';
import { clock } from '../platform/clock';
import { boxAround, boxesOverlap, boxHolds, collectRoutePoints, readCoverageBox } from './route_points';

export type RouteMapChunk = {
  id?: string | null;
  available?: boolean | null;
  download_url?: string | null;
  coverage_bbox?: unknown;
  order?: number | null;
};

export type RouteMapManifest = {
  available?: boolean;
  country_code?: string | null;
  version?: string | null;
  chunks?: readonly RouteMapChunk[] | null;
};

type PartsOfCountry = { countryCode: string; version: string; chunkIds: string[] };
type Download = { mapPackDownloaded?: boolean; routingGraphDownloaded?: boolean };

/** What the map packs do for a route: say what there is and what is installed, and fetch the rest. */
export interface RouteMapPacks {
  getMapPackManifest(): Promise<RouteMapManifest | null>;
  getMapPackManifestForVersion(request: { version: string }): Promise<RouteMapManifest | null>;
  getMapPackManifestForCountry(countryCode: string): Promise<RouteMapManifest | null>;
  getMapPackCatalogCountryCodes(): Promise<readonly string[]>;
  getBootstrapMapPackChunkIds(manifest: RouteMapManifest): readonly string[];
  getInstalledMapPackChunks(version: string, countryCode: string): Promise<readonly string[]>;
  isRoutingGraphInstalledForManifest(manifest: RouteMapManifest, parts: PartsOfCountry): Promise<boolean>;
  downloadMissingMapPackParts(request: PartsOfCountry & { onProgress?: unknown }): Promise<Download>;
}

export type RouteChunkPrefetchRequest = {
  /** Anything that holds positions, normally a route. */
  route: unknown;
  coordinates?: unknown;
  waypoints?: unknown;
  version?: string;
  onProgress?: unknown;
};

/** Chunks are named by their country, a colon and their id. */
export type RouteChunkPrefetchResult = {
  countryCodes: string[];
  neededChunkIds: string[];
  missingChunkIds: string[];
  downloaded: boolean;
  skipped: boolean;
  reason?: string;
};

const MANIFEST_KEPT_MS = 60_000;

let mapPacks: RouteMapPacks | null = null;
const manifests = new Map<string, { manifest: RouteMapManifest; expiresAt: number }>();
const manifestReads = new Map<string, Promise<RouteMapManifest | null>>();
const downloads = new Map<string, Promise<{ downloaded: boolean; reason?: string }>>();

/** The installer of the map packs hands itself over at start; without one, routes fetch no maps. */
export function registerRouteMapPacks(packs: RouteMapPacks | null): void {
  mapPacks = packs;
  manifests.clear();
  manifestReads.clear();
}

/** Fetches the map along a route in the background. Its outcome is nobody's concern. */
export function prefetchOfflineMapChunksForRoute(request: RouteChunkPrefetchRequest): void {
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
  const packs = mapPacks;
  const points = collectRoutePoints(request.route, request.coordinates, request.waypoints);
  if (points.length === 0) return { ...result, reason: 'route_coordinates_unavailable' };
  if (!packs) return { ...result, reason: 'route_artifact_coverage_unavailable' };

  const active = await readActiveManifest(packs);
  const requested = request.version ? await packs.getMapPackManifestForVersion({ version: request.version }) : null;
  for (const countryCode of await candidateCountries(packs, { active, requested, points })) {
    const manifest =
      [requested, active].find((known) => countryOf(known) === countryCode) ??
      (await packs.getMapPackManifestForCountry(countryCode));
    const needed = manifest?.available && neededChunkIds(packs, manifest, { points, isActive: manifest === active });
    if (!needed) continue;

    const parts = { countryCode, version: manifest.version || request.version || 'latest', chunkIds: needed };
    const installed = await packs.getInstalledMapPackChunks(parts.version, countryCode);
    const missing = needed.filter((id) => !installed.includes(id));
    const hasGraph = await packs.isRoutingGraphInstalledForManifest(manifest, parts);
    result.countryCodes.push(countryCode);
    result.neededChunkIds.push(...needed.map((id) => `${countryCode}:${id}`));
    result.missingChunkIds.push(...missing.map((id) => `${countryCode}:${id}`));
    if (missing.length === 0 && hasGraph) continue;

    const { downloaded, reason } = await download(packs, parts, request.onProgress);
    result.downloaded ||= downloaded;
    result.reason = reason || result.reason;
  }
  if (result.countryCodes.length === 0) result.reason = 'route_artifact_coverage_unavailable';
  return { ...result, skipped: !result.downloaded };
}

/** The active country's manifest, read once a minute at most and only once at a time. */
function readActiveManifest(packs: RouteMapPacks): Promise<RouteMapManifest | null> {
  const countryCode = getActiveMobileAppContextCountryCode();
  if (!countryCode) return packs.getMapPackManifest();
  const held = manifests.get(countryCode);
  if (held && held.expiresAt > clock.monotonic()) return Promise.resolve(held.manifest);
  const running = manifestReads.get(countryCode);
  if (running) return running;
  const read = packs
    .getMapPackManifest()
    .then((manifest) => {
      if (manifest?.available && countryOf(manifest) === countryCode) {
        manifests.set(countryCode, { manifest, expiresAt: clock.monotonic() + MANIFEST_KEPT_MS });
      }
      return manifest;
    })
    .finally(() => {
      if (manifestReads.get(countryCode) === read) manifestReads.delete(countryCode);
    });
  manifestReads.set(countryCode, read);
  return read;
}

/** The active country first; others only when the route leaves what its chunks cover. */
async function candidateCountries(
  packs: RouteMapPacks,
  {
    active,
    requested,
    points,
  }: { active: RouteMapManifest | null; requested: RouteMapManifest | null; points: readonly GeoPoint[] },
): Promise<string[]> {
  const others = async () => {
    if (countryOf(requested)) return [countryOf(requested)];
    return active?.available && coversPoints(active, points) ? [] : packs.getMapPackCatalogCountryCodes();
  };
  const codes = [active?.available ? countryOf(active) : '', ...(await others())].map((code) => code.toUpperCase());
  return [...new Set(codes)].filter((code) => /^[A-Z]{2}$/.test(code));
}

function coversPoints(manifest: RouteMapManifest, points: readonly GeoPoint[]): boolean {
  const chunks = usableChunks(manifest);
  return points.every((point) => chunks.some(({ box }) => box && boxHolds(box, point)));
}

/** The bootstrap chunks and those along the route; null when the country has nothing for it. */
function neededChunkIds(
  packs: RouteMapPacks,
  manifest: RouteMapManifest,
  { points, isActive }: { points: readonly GeoPoint[]; isActive: boolean },
): string[] | null {
  const chunks = usableChunks(manifest);
  const routeBox = boxAround(points);
  const crossed = chunks.filter(({ box }) => box && boxesOverlap(box, routeBox)).map(({ id }) => id);
  if (chunks.length === 0 || (crossed.length === 0 && !isActive)) return null;
  const usable = new Set(chunks.map(({ id }) => id));
  return [...new Set([...packs.getBootstrapMapPackChunkIds(manifest), ...crossed])].filter((id) => usable.has(id));
}

function usableChunks(manifest: RouteMapManifest) {
  return (manifest.chunks ?? [])
    .flatMap(({ id, available, download_url, coverage_bbox, order }) =>
      id && available && download_url ? { id, order: order ?? 0, box: readCoverageBox(coverage_bbox) } : [],
    )
    .sort((a, b) => a.order - b.order);
}

/** Routes that need the same parts at the same time share one download. */
function download(packs: RouteMapPacks, parts: PartsOfCountry, onProgress: unknown) {
  const key = [parts.countryCode, parts.version, parts.chunkIds.join(',')].join(':');
  const running = downloads.get(key);
  if (running) return running;
  const started = packs
    .downloadMissingMapPackParts({ ...parts, onProgress })
    .then(
      ({ mapPackDownloaded, routingGraphDownloaded }) => ({
        downloaded: Boolean(mapPackDownloaded || routingGraphDownloaded),
        reason: undefined,
      }),
      (error: unknown) => ({
        downloaded: false,
        reason: (error instanceof Error && error.message) || 'route_map_pack_download_failed',
      }),
    )
    .finally(() => downloads.delete(key));
  downloads.set(key, started);
  return started;
}

const countryOf = (manifest: RouteMapManifest | null | undefined): string =>
  (manifest?.country_code ?? '').trim().toUpperCase();
