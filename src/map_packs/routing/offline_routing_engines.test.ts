import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { graphArchive } from '../../../local_service/map_packs/graph_archive';
import { townIn } from '../../../local_service/town/countries';
import { setActiveMobileAppContext } from '../../app_context/active_context';
import { files } from '../../platform/files';
import { offlineRouting } from '../../platform/offline_routing';
import { encodePolyline6 } from '../../platform/offline_routing/trip';
import {
  createAndroidNativeOfflineRoutingEngine,
  createLocalValhallaHttpOfflineRoutingEngine,
} from './offline_routing_engines';

type Context = Parameters<typeof setActiveMobileAppContext>[0];
const inCountry = (country_code: string) => setActiveMobileAppContext({ country_code } as Context);

const waypoints = [
  { lat: 1, lon: 1 },
  { lat: 1, lon: 2 },
  { lat: 1, lon: 3 },
];
const shape = encodePolyline6([
  [1, 1],
  [2, 1],
]);
const answerOf = (legs: number) => JSON.stringify({ trip: { legs: Array.from({ length: legs }, () => ({ shape })) } });

afterEach(() => {
  setActiveMobileAppContext(null);
  jest.restoreAllMocks();
});

test('a route counts only for the country it was asked in, and with all its legs', async () => {
  const asked: unknown[] = [];
  let answer = async () => answerOf(2);
  jest.spyOn(offlineRouting, 'isReadyForCountry').mockImplementation(async (country) => country === 'TJ');
  jest.spyOn(offlineRouting, 'computeRouteWithOptions').mockImplementation((...question) => {
    asked.push(question);
    return answer();
  });
  const engine = createAndroidNativeOfflineRoutingEngine();
  expect([await engine.isReady?.(), await engine.isReady?.('TJ')]).toEqual([false, true]);
  await expect(engine.computeRoute({ waypoints })).rejects.toThrow('offline_route_context_unavailable');

  inCountry('TJ');
  expect([await engine.isReady?.(), await engine.isReady?.('RU')]).toEqual([true, false]);
  expect(await engine.computeRoute({ waypoints, narrationLanguage: 'tg' })).toMatchObject({ legs: [{}, {}] });
  expect(asked).toEqual([['TJ', waypoints, 'auto', 'ru-RU']]);

  answer = async () => answerOf(1);
  await expect(engine.computeRoute({ waypoints })).rejects.toThrow('offline_route_incomplete');
  answer = async () => {
    inCountry('UZ');
    return answerOf(2);
  };
  await expect(engine.computeRoute({ waypoints })).rejects.toThrow('aborted');
});

test('a graph that is handed over twice at once is taken both times, also after one that is broken', async () => {
  const town = townIn('TJ');
  if (!town) throw new Error('no town');
  const path = `${files.documentDirectory}town.bin`;
  await files.writeBytes(path, graphArchive(town, '1'));
  const engine = createAndroidNativeOfflineRoutingEngine();
  const handovers = ['nothing.bin', path, path].map((archive) => engine.installGraph?.(archive, {}));
  const outcomes = await Promise.allSettled(handovers);
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled']);
  expect(await engine.isReady?.('TJ')).toBe(true);
});

test('a routing service beside the app answers over HTTP, and its refusal is told in short', async () => {
  const asked: string[] = [];
  const server = createServer(async (request, response) => {
    let body = '';
    for await (const part of request) body += part;
    asked.push(`${request.method} ${request.url} ${body}`);
    if (asked.length === 1) response.end(answerOf(1));
    else response.writeHead(503).end('x'.repeat(500));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const engine = createLocalValhallaHttpOfflineRoutingEngine({ baseUrl, requireRoutingGraphInstalled: false });
  const request = { waypoints: waypoints.slice(0, 2), narrationLanguage: 'tg' };
  expect(await engine.computeRoute(request)).toMatchObject({ legs: [{}] });
  expect(asked[0]).toBe(
    'POST /route {"locations":[{"lat":1,"lon":1},{"lat":1,"lon":2}],"costing":"auto","units":"kilometers","language":"tg"}',
  );
  await expect(engine.computeRoute(request)).rejects.toThrow(/^valhalla_http_503:x{200}$/);
  server.close();
});
