import { waitFor } from '@testing-library/react-native';
import { strToU8, zipSync } from 'fflate';
import { setActiveMobileAppContext } from '../app_context/active_context';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { fillDisk } from '../test_kit/full_disk';
import { startMapServer } from '../test_kit/map_server';
import { phone, resetPhone } from '../test_kit/phone';
import { sleep } from '../toolkit/back_off';
import { downloadBootstrapMapPack } from './download/map_pack_download';
import { mapInstallActivity } from './install_activity';
import { isMapReady, readMapReadiness } from './map_readiness';
import { prepareAutomaticRegionalMapPack, scheduleAutomaticRegionalMapPreparation } from './regional_preparation';

const place = { countryCode: 'TJ', location: { latitude: 38.5, longitude: 68.7 } };
const map = zipSync({ 'style.json': strToU8('{"version":8}'), 'tiles/5/1/2.pbf': strToU8('coarse') });

const failures = jest.spyOn(console, 'warn').mockImplementation();
let server: Awaited<ReturnType<typeof startMapServer>>;

function publish(change: object = {}): void {
  server.publish('TJ', {
    catalog_version: '1',
    bootstrap_chunk_ids: ['core'],
    chunks: [{ id: 'core', ...server.offer('core.bin', map) }],
    routing_graph: { id: 'all', version: '1', ...server.offer('graph.tar', strToU8('roads')) },
    ...change,
  });
}

const isInstalled = () =>
  waitFor(async () => expect(isMapReady(await readMapReadiness('TJ'))).toBe(true), { timeout: 4000 });

beforeAll(async () => {
  server = await startMapServer();
});
afterAll(() => server.close());
beforeEach(async () => {
  await resetPhone();
  server.requests.length = 0;
  failures.mockClear();
  setActiveMobileAppContext({ country_code: 'TJ' } as MobileAppContext);
  publish();
});

test('a preparation that found no network begins when there is one', async () => {
  phone.network.off();
  scheduleAutomaticRegionalMapPreparation(place);
  await sleep(50);
  phone.network.on();
  await isInstalled();
});

test('a download that a lost network cut short goes on by itself, once for each loss', async () => {
  const stop = mapInstallActivity.subscribe(({ TJ }) => {
    if (TJ?.stage !== 'map') return;
    stop();
    phone.network.off();
  });
  scheduleAutomaticRegionalMapPreparation(place);
  await waitFor(() => expect(failures).toHaveBeenCalledTimes(1));

  server.state.fault = (_request, response) => {
    response.writeHead(503).end();
    return true;
  };
  phone.network.on();
  await waitFor(() => expect(failures).toHaveBeenCalledTimes(2));
  await sleep(100);
  expect(failures).toHaveBeenCalledTimes(2);

  server.state.fault = null;
  phone.network.off();
  phone.network.on();
  await isInstalled();
});

test.each([
  ['in one piece', { chunks: [] }],
  ['without basic parts', {}],
])('a map %s comes by itself only in place of an earlier one', async (_case, form) => {
  const wholeCountry = { bootstrap_chunk_ids: [], ...server.offer('whole.bin', map), ...form };
  publish(wholeCountry);
  expect(await prepareAutomaticRegionalMapPack(place)).toMatchObject({ prepared: false });
  await downloadBootstrapMapPack({ countryCode: 'TJ' });
  publish({ ...wholeCountry, catalog_version: '2' });
  expect(await prepareAutomaticRegionalMapPack(place)).toMatchObject({ prepared: true });
  expect(isMapReady(await readMapReadiness('TJ'))).toBe(true);
});

test('who leaves the only region on the phone isn’t sent the rest of the country', async () => {
  publish({
    bootstrap_chunk_ids: [],
    chunks: ['west', 'east'].map((id) => ({ id, ...server.offer(`${id}.bin`, map) })),
    regional_packs: [{ id: 'west', chunk_ids: ['west'], coverage_bbox: [68, 38, 69, 39] }],
  });
  await prepareAutomaticRegionalMapPack(place);
  await prepareAutomaticRegionalMapPack({ ...place, location: { latitude: 40, longitude: 70 } });
  expect(server.requests.map((request) => request.split(' ')[0])).toEqual(['west.bin', 'graph.tar']);
});

const ofOtherContent = () =>
  publish({ chunks: [{ id: 'core', ...server.offer('core.bin', map), sha256: '0'.repeat(64) }] });

test('a file that isn’t what the catalogue says isn’t paid for again at the next return to the app', async () => {
  publish({ catalog_version: '2', chunks: [{ id: 'core', ...server.offer('core.bin', map), sha256: '1'.repeat(64) }] });
  for (const tries of [1, 2]) {
    scheduleAutomaticRegionalMapPreparation(place);
    await waitFor(() => expect(failures).toHaveBeenCalledTimes(tries));
  }
  expect(server.requests).toHaveLength(1);
});

test.each([
  ['a file that isn’t what the catalogue says', ofOtherContent],
  ['a map for which the phone has no room', fillDisk],
])('%s isn’t fetched anew whenever the network comes back', async (_case, arrange) => {
  await arrange();
  scheduleAutomaticRegionalMapPreparation(place);
  await waitFor(() => expect(failures).toHaveBeenCalledTimes(1));
  phone.network.off();
  phone.network.on();
  await sleep(300);
  expect(failures).toHaveBeenCalledTimes(1);
});
