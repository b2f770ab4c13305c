/*
 * Drives the route prefetch with the catalogue, the list of installed chunks and the installer all
 * mocked, and the routing graph always reported as installed, so chunks alone decide whether a
 * download starts. The made-up countries own boxes between latitudes 38 and 39, and the routes run
 * along latitude 38.5, so a route's longitudes tell which chunks it meets. The code under test
 * holds manifests between calls, which is why the tests move a mocked clock. The last test covers
 * the collecting of positions by itself.
 */
import { setActiveMobileAppContext } from '../app_context/active_context';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { downloadMissingMapPackParts } from '../map_packs/download/map_pack_download';
import { getInstalledMapPackChunks } from '../map_packs/installed_packs';
import {
  getMapPackCatalogCountryCodes,
  getMapPackManifest,
  getMapPackManifestForCountry,
} from '../map_packs/map_pack_catalog';
import type { MapPackManifest } from '../map_packs/map_pack_manifest';
import { clock } from '../platform/clock';
import { collectRoutePoints } from '../route_guidance/route_points';
import { ensureOfflineMapChunksForRoute } from './chunk_prefetch';

jest.mock('../map_packs/map_pack_catalog');
jest.mock('../map_packs/installed_packs');
jest.mock('../map_packs/download/map_pack_download');
jest.mock('../map_packs/routing/routing_graphs', () => ({ isRoutingGraphInstalledForManifest: async () => true }));

const chunk = (id: string, west: number, east: number) => ({
  id,
  available: true,
  download_url: `/${id}`,
  coverage_bbox: [west, 38, east, 39],
});
/**
 * TJ lists east before its bootstrap chunk west, and "closed" spans both of them but isn't
 * available, so it must not turn up in any result.
 */
const manifests: Record<string, MapPackManifest> = {
  TJ: {
    available: true,
    country_code: 'TJ',
    version: '7',
    bootstrap_chunk_ids: ['west'],
    chunks: [chunk('east', 69, 70), chunk('west', 68, 69), { ...chunk('closed', 68, 70), available: false }],
  },
  UZ: { available: true, country_code: 'UZ', version: '3', chunks: [chunk('border', 67, 68)] },
  RU: { available: true, country_code: 'RU', version: '3', chunks: [chunk('moscow', 37, 38)] },
};
const route = (...lons: number[]) => ({
  geometry: { type: 'LineString', coordinates: lons.map((lon) => [lon, 38.5]) },
});

/**
 * The same ids are given for whichever country and version is asked about.
 */
const installed = (...ids: string[]) => jest.mocked(getInstalledMapPackChunks).mockResolvedValue(ids);
const downloaded = { bytes: 1, mapPackDownloaded: true, routingGraphDownloaded: false, skipped: false };
let minutes = 0;

beforeEach(() => {
  // This forgets the recorded calls but not the behaviour given to the mocks, so the defaults are
  // set again below; otherwise a rejecting download would leak into the next test.
  jest.clearAllMocks();
  // Each test reads the catalogue anew.
  minutes += 2;
  // A manifest is held for 60,000 ms. One read in the first test at 120,000 expires at 180,000,
  // and the second test starts at 240,000.
  jest.spyOn(clock, 'monotonic').mockReturnValue(minutes * 60_000);
  setActiveMobileAppContext({ country_code: 'TJ' } as MobileAppContext);
  installed('west');
  jest.mocked(getMapPackManifest).mockResolvedValue(manifests.TJ ?? null);
  jest.mocked(getMapPackManifestForCountry).mockImplementation(async (country) => manifests[country] ?? null);
  jest.mocked(getMapPackCatalogCountryCodes).mockResolvedValue(['RU', 'TJ', 'US', 'UZ']);
  jest.mocked(downloadMissingMapPackParts).mockResolvedValue(downloaded);
});
afterAll(() => setActiveMobileAppContext(null));

test('a route that the installed chunks cover fetches nothing and asks no other country', async () => {
  expect(await ensureOfflineMapChunksForRoute({ route: route(68.2, 68.8) })).toEqual({
    countryCodes: ['TJ'],
    neededChunkIds: ['TJ:west'],
    missingChunkIds: [],
    downloaded: false,
    skipped: true,
  });
  expect(getMapPackCatalogCountryCodes).not.toHaveBeenCalled();
  expect(downloadMissingMapPackParts).not.toHaveBeenCalled();
});

test('a route over the border fetches what is missing of each country that it meets', async () => {
  installed();
  // Longitude 67.5 lies outside TJ's chunks, so the catalogue is asked. RU is dropped because its
  // chunk is far away, and US because it has no manifest.
  const result = await ensureOfflineMapChunksForRoute({ route: route(67.5, 68.5) });
  expect(result).toMatchObject({ countryCodes: ['TJ', 'UZ'], missingChunkIds: ['TJ:west', 'UZ:border'] });
  expect(result).toMatchObject({ downloaded: true, skipped: false });
  expect(downloadMissingMapPackParts).toHaveBeenCalledTimes(2);
});

test('routes at the same time read one catalogue, and hear when the download fails', async () => {
  jest.mocked(downloadMissingMapPackParts).mockRejectedValue(new Error('map_pack_unavailable'));
  const ensure = (lon: number) => ensureOfflineMapChunksForRoute({ route: route(lon, 69.5) });
  // Both calls start before either read ends, so the second joins the first one's read. West is
  // installed, which leaves east as the only missing chunk.
  for (const result of await Promise.all([ensure(69.2), ensure(69.8)])) {
    expect(result).toMatchObject({ missingChunkIds: ['TJ:east'], skipped: true, reason: 'map_pack_unavailable' });
  }
  expect(getMapPackManifest).toHaveBeenCalledTimes(1);
});

test('without positions, or without any country that has maps, nothing is considered', async () => {
  // An unavailable manifest offers no active country, and the empty catalogue adds no other.
  jest.mocked(getMapPackManifest).mockResolvedValue({ available: false });
  jest.mocked(getMapPackCatalogCountryCodes).mockResolvedValue([]);
  expect(await ensureOfflineMapChunksForRoute({ route: {} })).toMatchObject({
    reason: 'route_coordinates_unavailable',
  });
  expect(await ensureOfflineMapChunksForRoute({ route: route(68, 69) })).toMatchObject({
    reason: 'route_artifact_coverage_unavailable',
  });
});

test('positions are found in every shape of route', () => {
  // A bare pair whose second number is too large for a latitude is read with the latitude first,
  // numeric text counts as a number, null positions are dropped, and nested lists are searched.
  const points = collectRoutePoints(
    route(69),
    [[38.5, 120]],
    {
      waypoints: [
        { latitude: '1', lng: 2 },
        { lat: null, lon: null },
      ],
    },
    { features: [{ geometry: { coordinates: [[[3, 4]]] } }] },
  );
  expect(points).toEqual([
    { lon: 69, lat: 38.5 },
    { lon: 120, lat: 38.5 },
    { lat: 1, lon: 2 },
    { lon: 3, lat: 4 },
  ]);
});
