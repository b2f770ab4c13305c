import '../../../test_kit/marketplace_edition';
import { waitFor } from '@testing-library/react-native';
import { strToU8, zipSync } from 'fflate';
import { createMapBootstrap } from '../../../map_packs/gate/map_bootstrap';
import { mapInstallActivity } from '../../../map_packs/install_activity';
import { getInstalledMapPackInfo } from '../../../map_packs/installed_packs';
import { files } from '../../../platform/files';
import { secureStore } from '../../../platform/secure_store';
import { registerOfflineRoutingEngine } from '../../../route_guidance/engines/engine_slot';
import { startMapServer } from '../../../test_kit/map_server';
import { resetPhone } from '../../../test_kit/phone';
import { sleep } from '../../../toolkit/back_off';
import { installMapAround, kelvoMapBootstrap } from './buyer_map_bootstrap';
import type { MapVenue } from './commerce_map_props';

const noReport = () => {};
const UNCHECKED = 'the check has failed';
const read = () =>
  kelvoMapBootstrap.read(
    'RU',
    () => {},
    () => true,
  );

const map = zipSync({ 'style.json': strToU8('{"version":8}'), 'tiles/5/1/2.pbf': strToU8('coarse') });

let server: Awaited<ReturnType<typeof startMapServer>>;
const publish = (version: string) =>
  server.publish('RU', {
    catalog_version: version,
    bootstrap_chunk_ids: ['core'],
    chunks: [{ id: 'core', ...server.offer('core.bin', map) }],
    routing_graph: { id: 'all', version, ...server.offer('graph.tar', strToU8(version)) },
  });

beforeEach(async () => {
  await resetPhone();
  server = await startMapServer();
  publish('1');
  // The phone may be abroad, or not know where it is.
  const isReady = (country?: string) => country === 'RU';
  registerOfflineRoutingEngine({ installGraph: async () => {}, isReady, computeRoute: async () => null });
});
afterEach(() => {
  jest.restoreAllMocks();
  return server.close();
});

test('a catalogue that can’t be read says nothing of the map: what is on the phone counts, else the check has failed', async () => {
  const answers: unknown[] = [];
  for (const catalogueStatus of [503, 404, 200]) {
    server.state.catalogueStatus = catalogueStatus;
    answers.push(await read().catch(() => UNCHECKED));
  }
  const nothing = { mapReady: false, graphReady: false };
  expect(answers).toEqual([UNCHECKED, { available: false, ...nothing }, { available: true, ...nothing }]);

  await kelvoMapBootstrap.install('RU', () => {});
  expect(await read()).toEqual({ available: true, mapReady: true, graphReady: true });
  server.state.catalogueStatus = 503;
  expect(await read()).toEqual({ available: false, mapReady: true, graphReady: true });
});

test('the shop of a country that the phone isn’t in renews its map, and a day later keeps one edition', async () => {
  const editions = () => files.list(`${files.documentDirectory}map-pack/RU/`);
  await kelvoMapBootstrap.install('RU', () => {});
  publish('2');
  expect(await read()).toEqual({ available: true, mapReady: true, graphReady: true });
  await waitFor(async () => expect(await getInstalledMapPackInfo('RU')).toMatchObject({ version: '2' }));
  expect(await editions()).toEqual(['1', '2']);
  const aDayLater = Date.now() + 25 * 3_600_000;
  jest.spyOn(Date, 'now').mockReturnValue(aDayLater);
  await read();
  await waitFor(async () => expect(await editions()).toEqual(['2']));
});

test('a phone that keeps no records is asked for its map once, not without end', async () => {
  jest.spyOn(secureStore, 'setItem').mockRejectedValue(new Error('no key'));
  await kelvoMapBootstrap.install('RU', noReport);
  const reading = jest.spyOn(kelvoMapBootstrap, 'read');
  const bootstrap = createMapBootstrap('RU', kelvoMapBootstrap);
  const end = bootstrap.run(() => true);
  await waitFor(() => expect(bootstrap.state.getState().status).toBe('missing'));
  await sleep(300);
  expect(reading).toHaveBeenCalledTimes(1);
  end();
});

test('a map in one piece also comes at the button of an address', async () => {
  server.publish('RU', {
    catalog_version: '1',
    bootstrap_chunk_ids: [],
    chunks: [],
    ...server.offer('whole.bin', map),
    routing_graph: { id: 'all', ...server.offer('graph.tar', map) },
  });
  await installMapAround('RU', [], noReport, () => true);
  expect(await getInstalledMapPackInfo('RU')).toMatchObject({ installed: true, version: '1' });
});

test.each(['1', '2'])('who has one region is sent no other by itself while edition %s is offered', async (offered) => {
  const publishRegions = (version: string) =>
    server.publish('RU', {
      catalog_version: version,
      chunks: ['west', 'east'].map((id) => ({ id, ...server.offer(`${version}-${id}.bin`, map) })),
      regional_packs: [{ id: 'west', chunk_ids: ['west'], coverage_bbox: [37, 55, 38, 56] }],
      routing_graph: { id: 'all', version, ...server.offer(`${version}.tar`, strToU8(version)) },
    });
  publishRegions('1');
  const venue = { position: { latitude: 55.5, longitude: 37.5 } } as MapVenue;
  await installMapAround('RU', [venue], noReport, () => true);
  publishRegions(offered);
  const installing = jest.fn();
  const stop = mapInstallActivity.subscribe(installing);
  expect(await read()).toEqual({ available: true, mapReady: true, graphReady: true });
  await waitFor(() => expect(installing).toHaveBeenLastCalledWith({ RU: undefined }, expect.anything()));
  stop();
  expect(server.requests.filter((request) => request.includes('east'))).toEqual([]);
  expect(await getInstalledMapPackInfo('RU')).toMatchObject({ installed: true, version: offered });
});
