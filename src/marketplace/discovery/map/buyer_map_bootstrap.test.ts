import '../../../test_kit/marketplace_edition';
import { strToU8, zipSync } from 'fflate';
import { registerOfflineRoutingEngine } from '../../../route_guidance/engines/engine_slot';
import { startMapServer } from '../../../test_kit/map_server';
import { kelvoMapBootstrap } from './buyer_map_bootstrap';

const UNCHECKED = 'the check has failed';
const read = () =>
  kelvoMapBootstrap.read(
    'RU',
    () => {},
    () => true,
  );

test('a catalogue that can’t be read says nothing of the map: what is on the phone counts, else the check has failed', async () => {
  const server = await startMapServer();
  // The phone may be abroad, or not know where it is.
  const isReady = (country?: string) => country === 'RU';
  registerOfflineRoutingEngine({ installGraph: async () => {}, isReady, computeRoute: async () => null });
  const map = zipSync({ 'style.json': strToU8('{"version":8}'), 'tiles/5/1/2.pbf': strToU8('coarse') });
  server.publish('RU', {
    catalog_version: '1',
    bootstrap_chunk_ids: ['core'],
    chunks: [{ id: 'core', ...server.offer('core.bin', map) }],
    routing_graph: { id: 'all', version: '1', ...server.offer('graph.tar', strToU8('roads')) },
  });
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
  await server.close();
});
