import type { LocalService } from '../../local_service/server';
import { getApiBaseUrl } from '../core_api/core_client';
import { startTestService } from '../test_kit/service';
import { type ComputeRouteRequest, computeRoute } from './compute_route';
import { type OfflineRoutingEngine, registerOfflineRoutingEngine } from './engines/engine_slot';

const FROM = { lat: 38.5598, lon: 68.787 };
const TO = { lat: 38.5678, lon: 68.795 };
const UNSET = { lat: 0, lon: 0 };

let service: LocalService;
const asked = () => service.world.requests.splice(0).map(({ method, status }) => `${method} ${status}`);
const refuse = (match: string) => service.world.switches.add({ match, refuse: { status: 500 } });

const route = (request: Partial<ComputeRouteRequest> = {}) =>
  computeRoute({
    waypoints: [FROM, TO],
    online: { coreApiBaseUrl: getApiBaseUrl(), countryCode: ' tj ', narrationLanguage: 'ru-RU' },
    ...request,
  });

/** Answers in the flat shape of older engines. */
const engine = (differences: Partial<OfflineRoutingEngine> = {}): OfflineRoutingEngine => ({
  computeRoute: async ({ waypoints }) => ({
    coordinates: waypoints.map(({ lat, lon }) => [lon, lat]),
    distanceKm: 1.4,
    durationSec: 130,
    narrationLanguage: 'Russian',
    maneuvers: [{ instruction: 'Поезжайте', distanceKm: 1.4, lat: FROM.lat, lon: FROM.lon, beginShapeIndex: 0 }, {}],
  }),
  ...differences,
});

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
afterEach(() => {
  registerOfflineRoutingEngine(null);
  service.world.switches.clear();
  asked();
});

test('the engine on the phone comes before the server', async () => {
  registerOfflineRoutingEngine(engine());
  const found = await route();
  expect(found).toMatchObject({ source: 'offline', isFallback: false, distanceMeters: 1400, narrationLanguage: null });
  expect(found.maneuvers).toHaveLength(1);
  expect(found.legs).toEqual([
    {
      summary: { distanceMeters: 1400, durationSeconds: 130 },
      geometry: found.geometry,
      maneuvers: found.maneuvers,
    },
  ]);
  expect(asked()).toEqual([]);
});

test.each<[string, OfflineRoutingEngine, string]>([
  ['none for walking', engine(), 'pedestrian'],
  ['not ready', engine({ isReady: async () => false }), 'auto'],
  ['failing', engine({ computeRoute: () => Promise.reject(new Error('no graph')) }), 'auto'],
  ['without a line', engine({ computeRoute: async () => ({ coordinates: [[68.8, 38.5]] }) }), 'bicycle'],
])('the server is asked when the engine is %s', async (_, offlineEngine, costing) => {
  const found = await route({ offlineEngine, costing });
  expect(found).toMatchObject({ source: 'online', isFallback: false, narrationLanguage: 'ru-RU' });
  expect(found.maneuvers.length).toBeGreaterThan(2);
  expect(asked()).toEqual(['POST 200']);
});

test('a refused POST is asked again by GET; after both a straight line stands in', async () => {
  refuse('POST /api/routing/route');
  expect(await route()).toMatchObject({ source: 'online' });
  refuse('/api/routing/route');
  refuse('/api/routing/route');
  const straight = await route({ waypoints: [FROM, { lat: 38.6, lon: 68.9 }, TO] });
  expect(straight).toMatchObject({ source: 'fallback', isFallback: true, maneuvers: [] });
  expect(straight.geometry.coordinates).toEqual([
    [FROM.lon, FROM.lat],
    [TO.lon, TO.lat],
  ]);
  expect(straight.durationSeconds).toBe(Math.round(straight.distanceMeters / (25 / 3.6)));
  expect(asked()).toEqual(['POST 500', 'GET 200', 'POST 500', 'GET 500']);
});

test('a cancelled call gives a straight line and asks nobody', async () => {
  expect(await route({ signal: AbortSignal.abort() })).toMatchObject({ source: 'fallback' });
  expect(asked()).toEqual([]);
});

test.each<[string, Partial<ComputeRouteRequest>]>([
  ['in airplane mode', { mode: 'airplane' }],
  ['over 4900 km', { waypoints: [FROM, { lat: 40, lon: -80 }] }],
  [
    'between antipodes',
    {
      waypoints: [
        { lat: 38.5, lon: 68.8 },
        { lat: -38.5, lon: -111.2 },
      ],
    },
  ],
  ['past a point that was never set', { waypoints: [UNSET, FROM, TO], costing: 'pedestrian' }],
])('the line is straight %s', async (_, request) => {
  const found = await route(request);
  expect(found.source).toBe('fallback');
  expect(found.distanceMeters).toBeGreaterThan(1000);
  expect(asked()).toEqual([]);
});

test.each<[string, Partial<ComputeRouteRequest>]>([
  ['At least 2 waypoints required', { waypoints: [FROM] }],
  ['Invalid waypoints', { waypoints: [UNSET, { lat: 95, lon: 1 }] }],
  ['missing_core_api_base_url', { online: undefined }],
  ['routing_country_required', { online: { coreApiBaseUrl: getApiBaseUrl(), countryCode: 'DE' } }],
])('fails with "%s"', async (message, request) => {
  await expect(route(request)).rejects.toThrow(message);
});
