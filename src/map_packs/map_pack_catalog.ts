import { z } from 'zod';
import { disposableMapReadHeaders } from '../core_api/build_guards';
import { kelvoProductionProfile } from '../core_api/edition_profile';
import { dropForeignReplies } from '../core_api/foreign_reply';
import { coreApiUrl } from '../core_api/plain_core_api';
import { createHttpClient } from '../platform/http';
import { pingConnectivity } from '../route_guidance/connectivity';
import { createSharedFlights } from '../toolkit/shared_flights';
import { countryOrActive, getActiveMapPackCountryCode, normalizeMapPackCountryCode } from './map_pack_country';
import { type MapPackManifest, mapPackManifestSchema } from './map_pack_manifest';

/** Catalogues are public: they are asked for without session, cookies or capability. */
const http = dropForeignReplies(
  createHttpClient({
    withCredentials: false,
    validateStatus: () => true,
    headers: { Accept: 'application/json' },
  }),
);

const PILOT_VERSION = 'tj_tondari_v1';
/** Enough for a start that only looks which maps are there. */
const LOOK_LIMIT_MS = 5000;
/** For who installs a map, by itself or at a press: on a weak network each answer takes seconds. */
export const INSTALL_LIMIT_MS = 15_000;

const isSuccess = (status: number) => status >= 200 && status < 300;

const share = createSharedFlights<{ status: number; data: unknown }>();

function get(path: string, timeout = LOOK_LIMIT_MS): Promise<{ status: number; data: unknown }> {
  const url = coreApiUrl + path;
  return share(`${timeout} ${url}`, async () =>
    http.get(url, { timeout, headers: await disposableMapReadHeaders(url, 'GET') }),
  );
}

const failed = (error: string, countryCode?: string | null): MapPackManifest => ({
  available: false,
  country_code: countryCode ?? undefined,
  error,
});

/** The country's catalogue; a record with `error` when it can't be had; null for what is no country. */
export async function getMapPackManifestForCountry(
  countryCode: string,
  limitMs = LOOK_LIMIT_MS,
): Promise<MapPackManifest | null> {
  const country = normalizeMapPackCountryCode(countryCode);
  if (!country) return null;
  try {
    const { status, data } = await get(`/map-pack/countries/${country}/catalog`, limitMs);
    if (!isSuccess(status)) return failed(`country_catalog_http_${status}`, country);
    const manifest = mapPackManifestSchema.parse(data);
    const owner = manifest.country_code?.toUpperCase() || country;
    if (owner !== country) return failed('country_catalog_scope_mismatch', country);
    const version = manifest.version || manifest.active_map_version || manifest.catalog_version || undefined;
    return { ...manifest, country_code: country, version };
  } catch {
    return failed('country_catalog_fetch_failed', country);
  }
}

/** What a first install of a country takes: its catalogue, or that of the marketplace's pilot town. */
export async function getKelvoBootstrapMapPackManifest(
  countryCode: string,
  limitMs = LOOK_LIMIT_MS,
): Promise<MapPackManifest | null> {
  const profile = kelvoProductionProfile();
  const isPilot = countryCode === 'TJ' && profile?.market === 'TONDARI' && profile.countryCode === 'TJ';
  if (!isPilot) return getMapPackManifestForCountry(countryCode, limitMs);
  try {
    const { status, data } = await get('/map-pack/pilots/TJ/tondari/catalog', INSTALL_LIMIT_MS);
    const manifest = mapPackManifestSchema.parse(data);
    const isWanted = manifest.available && manifest.country_code === 'TJ' && manifest.version === PILOT_VERSION;
    if (status === 200 && isWanted) return manifest;
  } catch {
    // Told below.
  }
  return failed('country_catalog_fetch_failed', countryCode);
}

export async function getMapPackManifest(): Promise<MapPackManifest | null> {
  const country = getActiveMapPackCountryCode();
  return country
    ? getKelvoBootstrapMapPackManifest(country, INSTALL_LIMIT_MS)
    : failed('active_country_context_required');
}

/** The active country's own catalogue, never the pilot town's; null without a country. */
export async function getMapPackManifestForActiveCountry(): Promise<MapPackManifest | null> {
  const country = getActiveMapPackCountryCode();
  return country ? getMapPackManifestForCountry(country) : null;
}

/** For an install: only the version that a catalogue offers now can be had; "latest" and nothing stand for it. */
export async function getMapPackManifestForVersion(request: {
  countryCode?: string;
  version?: string;
}): Promise<MapPackManifest> {
  const country = countryOrActive(request.countryCode);
  if (!country) return failed('country_context_required');
  try {
    if (country === 'TJ' && request.version === PILOT_VERSION) {
      const pilot = await getKelvoBootstrapMapPackManifest('TJ');
      return pilot?.version === PILOT_VERSION ? pilot : failed('pilot_catalog_unavailable', 'TJ');
    }
    const manifest =
      (await getMapPackManifestForCountry(country, INSTALL_LIMIT_MS)) ?? failed('manifest_fetch_failed', country);
    const wanted = request.version?.trim();
    const isOther = wanted && wanted !== 'latest' && manifest.version && manifest.version !== wanted;
    return isOther ? failed('map_pack_version_not_owned_by_active_country', manifest.country_code) : manifest;
  } catch {
    return failed('manifest_fetch_failed', country);
  }
}

/** What an install takes when nobody names a version. @public */
export async function getDefaultInstallMapPackVersion(): Promise<string | undefined> {
  const manifest = await getMapPackManifestForActiveCountry();
  return manifest?.available ? manifest.version : undefined;
}

const versionsSchema = z.object({
  available: z.boolean().catch(false),
  default_version: z.string().optional().catch(undefined),
  packs: z.array(z.looseObject({ country_code: z.unknown().optional() })).catch([]),
});

type MapPackVersions = Partial<z.infer<typeof versionsSchema>> & { available: boolean; error?: string };

/** The server's list of all maps; a record with `error` when it can't be had. */
export async function getAvailableMapPacks(): Promise<MapPackVersions> {
  try {
    const { status, data } = await get('/map-pack/versions');
    return isSuccess(status) ? versionsSchema.parse(data) : { available: false, error: `versions_http_${status}` };
  } catch {
    return { available: false, error: 'versions_fetch_failed' };
  }
}

/** The countries that have maps; none when the server doesn't say. */
export async function getMapPackCatalogCountryCodes(): Promise<string[]> {
  const { packs = [] } = await getAvailableMapPacks();
  const codes = packs.map((pack) => normalizeMapPackCountryCode(pack.country_code));
  return [...new Set(codes.filter((code) => code !== null))].sort();
}

/**
 * Asks the server itself before a download: a phone with a connection may still not reach it. The kind of connection
 * stays unknown.
 */
export async function getSimpleNetworkStateOrThrow(): Promise<{ isConnected: true; type: 'unknown' }> {
  if (!(await pingConnectivity(INSTALL_LIMIT_MS))) throw new Error('not_connected');
  return { isConnected: true, type: 'unknown' };
}

export async function requireConnectedOrThrow(): Promise<void> {
  await getSimpleNetworkStateOrThrow();
}

/**
 * For a download that should spare mobile data. The probe can't tell the kind of a connection, so that passes too.
 * @public
 */
export const requireWifiOrThrow = (): Promise<void> => requireConnectedOrThrow();
