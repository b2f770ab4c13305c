import { randomBytes } from 'node:crypto';
import { strToU8, zipSync } from 'fflate';

import { setActiveMobileAppContext } from '../app_context/active_context';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { files } from '../platform/files';
import { registerOfflineRoutingEngine } from '../route_guidance/engines/engine_slot';
import { fillDisk } from '../test_kit/full_disk';
import { startMapServer } from '../test_kit/map_server';
import { phone, resetPhone } from '../test_kit/phone';
import type { MapPackInstallStage } from './download/download_progress';
import { downloadBootstrapMapPack, downloadMissingMapPackParts } from './download/map_pack_download';
import {
  getInstalledMapPackChunks,
  getInstalledMapPackInfo,
  isBootstrapMapPackInstalledForManifest,
  isRoutingGraphInstalled,
  reconcileVerifiedMapPackInstall,
  setInstalledMapPackInfo,
  uninstallMapPack,
} from './installed_packs';
import {
  getAvailableMapPacks,
  getDefaultInstallMapPackVersion,
  getMapPackManifestForCountry,
  getMapPackManifestForVersion,
  requireConnectedOrThrow,
} from './map_pack_catalog';
import { downloadAndInstallMapPack } from './map_pack_install';
import type { MapPackManifest } from './map_pack_manifest';
import { isEarlierMapReady, isMapReady, readMapReadiness } from './map_readiness';
import { isRoutingGraphInstalledForManifest } from './routing/routing_graphs';

const zip = (entries: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(entries).map(([name, text]) => [name, strToU8(text)])));

const core = zip({ 'style.json': '{"version":8}', 'tiles/5/1/2.pbf': 'coarse' });
const centre = zip({ 'tiles/14/1/2.pbf': 'fine' });
const graph = randomBytes(5000);

let server: Awaited<ReturnType<typeof startMapServer>>;
const installGraph = jest.fn(async (_path: string, _options: { version?: string }) => undefined);

beforeAll(async () => {
  server = await startMapServer();
});
afterAll(() => server.close());
beforeEach(async () => {
  await resetPhone();
  server.requests.length = 0;
  Object.assign(server.state, { fault: null, catalogueStatus: 200, answersAfterMs: 0 });
  installGraph.mockReset();
  registerOfflineRoutingEngine({ installGraph, isReady: () => true, computeRoute: async () => null });
  enter('TJ');
  publish('TJ');
});

function enter(country: string): void {
  setActiveMobileAppContext({ country_code: country } as MobileAppContext);
}

function publish(country: string, change: object = {}): void {
  server.publish(country, {
    catalog_version: '2026.1',
    bootstrap_chunk_ids: ['core'],
    chunks: [
      { id: 'town/centre', order: 2, ...server.offer(`${country}-centre.bin`, centre) },
      { id: 'core', order: 1, ...server.offer(`${country}-core.bin`, core) },
    ],
    routing_graph: { id: 'all', version: '2026.1', ...server.offer(`${country}-graph.tar`, graph) },
    ...change,
  });
}

const fetched = () => server.requests.map((request) => request.split(' ')[0]);
const catalogue = async (country = 'TJ') => (await getMapPackManifestForCountry(country)) as MapPackManifest;

test('the basic map comes with its routing graph, and further parts come alone', async () => {
  const stages: MapPackInstallStage[] = [];
  const written: number[] = [];
  const result = await downloadBootstrapMapPack({
    countryCode: 'TJ',
    onStage: (stage) => stages.push(stage),
    onProgress: (progress) => written.push(progress.totalBytesWritten / progress.totalBytesExpectedToWrite),
  });
  expect(result).toMatchObject({ mapPackDownloaded: true, routingGraphDownloaded: true, skipped: false });
  expect(stages).toEqual(['catalog', 'catalog', 'map', 'verify', 'verify', 'graph']);
  expect([written[0], written.at(-1)]).toEqual([0, 1]);
  expect(written).toEqual([...written].sort((a, b) => a - b));
  expect(installGraph.mock.calls).toEqual([
    [`${files.documentDirectory}map-packs/TJ/routing_graph_2026.1_all.bin`, { version: '2026.1' }],
  ]);

  const manifest = await catalogue();
  expect(await isBootstrapMapPackInstalledForManifest(manifest)).toBe(true);
  expect(await isRoutingGraphInstalledForManifest(manifest, { countryCode: 'TJ' })).toBe(true);
  expect(await isRoutingGraphInstalled('TJ')).toBe(true);
  expect(await getInstalledMapPackInfo('TJ')).toMatchObject({ installed: true, version: '2026.1' });

  const more = await downloadMissingMapPackParts({ countryCode: 'TJ', chunkIds: ['town/centre'] });
  expect(more).toMatchObject({ mapPackDownloaded: true, routingGraphDownloaded: false, bytes: centre.length });
  expect((await getInstalledMapPackChunks('2026.1', 'TJ')).sort()).toEqual(['core', 'town/centre']);
  expect(fetched()).toEqual(['TJ-core.bin', 'TJ-graph.tar', 'TJ-centre.bin']);
  expect(await downloadMissingMapPackParts({ chunkIds: ['town/centre'] })).toMatchObject({ skipped: true, bytes: 0 });
});

test('an install waits for answers that a start doesn’t wait for', async () => {
  server.state.answersAfterMs = 5200;
  const [look, install] = await Promise.all([
    getMapPackManifestForCountry('TJ'),
    getMapPackManifestForVersion({ countryCode: 'TJ' }),
    requireConnectedOrThrow(),
  ]);
  expect([look?.available, install.available]).toEqual([false, true]);
}, 10_000);

test('equal requests share one install, also when one of them comes later', async () => {
  const first = downloadMissingMapPackParts({ countryCode: 'TJ', chunkIds: ['core', 'town/centre'] });
  const second = downloadMissingMapPackParts({
    countryCode: 'tj',
    version: 'latest',
    chunkIds: ['town/centre', 'core'],
  });
  const other = downloadMissingMapPackParts({ countryCode: 'TJ' });
  expect(await second).toBe(await first);
  expect(await other).toMatchObject({ skipped: true });
  expect(fetched()).toHaveLength(3);
});

test.each([
  ['tiles are gone', (pack: string) => files.remove(`${pack}tiles`)],
  ['style is empty', (pack: string) => files.writeText(`${pack}style.json`, '')],
])('a map whose %s is installed anew, whatever was recorded of it', async (_, damage) => {
  const parts = { countryCode: 'TJ', chunkIds: ['town/centre'] };
  await downloadMissingMapPackParts(parts);
  const manifest = await catalogue();
  await damage(`${files.documentDirectory}map-pack/TJ/2026.1/`);
  await files.writeText(`${files.documentDirectory}map-packs/TJ/routing_graph_2026.1_all.bin`, 'damaged');
  expect(await isBootstrapMapPackInstalledForManifest(manifest)).toBe(false);
  expect(await isRoutingGraphInstalledForManifest(manifest, { countryCode: 'TJ' })).toBe(false);

  await downloadMissingMapPackParts(parts);
  const pack = `${files.documentDirectory}map-pack/TJ/2026.1/`;
  expect([await files.readText(`${pack}tiles/14/1/2.pbf`), await files.readText(`${pack}style.json`)]).toEqual([
    'fine',
    '{"version":8}',
  ]);
  expect(await isBootstrapMapPackInstalledForManifest(manifest)).toBe(true);
  expect(await isRoutingGraphInstalledForManifest(manifest, { countryCode: 'TJ' })).toBe(true);
  // The proved archives were still there.
  expect(fetched()).toEqual(['TJ-core.bin', 'TJ-centre.bin', 'TJ-graph.tar', 'TJ-graph.tar']);
});

test.each([
  ['without a connection', () => phone.network.off(), true],
  ['while the server is broken', () => Object.assign(server.state, { catalogueStatus: 503 }), true],
  ['while the server wants no more requests', () => Object.assign(server.state, { catalogueStatus: 429 }), true],
  ['when the server knows no catalogue', () => Object.assign(server.state, { catalogueStatus: 404 }), false],
  ['when the catalogue withdraws it', () => publish('TJ', { available: false }), false],
  ['when the catalogue is of another country', () => publish('TJ', { country_code: 'UZ' }), false],
  ['when the catalogue doesn’t say whether it is offered', () => publish('TJ', { available: undefined }), true],
  ['when a newer one is offered', () => publish('TJ', { version: '2026.2' }), false],
])('whether an installed map is ready %s', async (_case, happen, isReady) => {
  await downloadBootstrapMapPack({ countryCode: 'TJ' });
  happen();
  expect(isMapReady(await readMapReadiness('TJ'))).toBe(isReady);
});

const packFile = (path: string) => `${files.documentDirectory}map-pack/TJ/2026.1/${path}`;
const damageGraph = () =>
  files.writeText(`${files.documentDirectory}map-packs/TJ/routing_graph_2026.1_all.bin`, 'damaged');
const stayWhole = async () => {};
const renewedGraph = { id: 'all', ...elsewhere() };
const newer = { catalog_version: '2026.2', routing_graph: renewedGraph };

test.each([
  ['a newer one is offered', newer, stayWhole, true],
  ['only its graph was renewed', { routing_graph: renewedGraph }, stayWhole, true],
  ['a newer one is offered in one piece', { ...newer, bootstrap_chunk_ids: [], chunks: [] }, stayWhole, true],
  ['it was damaged since', newer, () => files.remove(packFile('tiles')), false],
  ['a basic part of it is missing', newer, () => files.remove(packFile('.chunk_town%2Fcentre_install.json')), false],
  ['its graph was damaged since', newer, damageGraph, false],
  ['none is offered', { available: false }, stayWhole, false],
])('whether the map that was installed will do when %s', async (_case, change, happen, isReady) => {
  publish('TJ', { bootstrap_chunk_ids: ['core', 'town/centre'] });
  await downloadBootstrapMapPack({ countryCode: 'TJ' });
  publish('TJ', change);
  await happen();
  const offered = await readMapReadiness('TJ');
  expect([isMapReady(offered), await isEarlierMapReady('TJ', offered.manifest)]).toEqual([false, isReady]);
});

test.each([
  ['in parts', {}],
  ['in one piece', { chunks: [], bootstrap_chunk_ids: [] }],
])(
  'a newer map %s takes over with its graph, and until then the earlier one with its own',
  async (_case, form) => {
    const offer = (version: string, roads: Uint8Array) =>
      publish('TJ', {
        ...server.offer('whole.bin', core),
        ...form,
        catalog_version: version,
        routing_graph: { id: 'all', ...server.offer(`${version}.tar`, roads) },
      });
    offer('2026.1', graph);
    await downloadBootstrapMapPack({ countryCode: 'TJ' });
    const earlier = await getInstalledMapPackInfo('TJ');
    offer('2026.2', randomBytes(5000));
    server.state.fault = (request, response) => {
      if (request.url?.endsWith('.tar')) response.writeHead(404).end();
      return response.writableEnded;
    };
    await expect(downloadBootstrapMapPack({ countryCode: 'TJ' })).rejects.toThrow();
    expect(await getInstalledMapPackInfo('TJ')).toEqual(earlier);

    server.state.fault = null;
    await downloadBootstrapMapPack({ countryCode: 'TJ' });
    expect(await getInstalledMapPackInfo('TJ')).toMatchObject({ installed: true, version: '2026.2' });
    phone.network.off();
    expect(isMapReady(await readMapReadiness('TJ'))).toBe(true);
  },
  20_000,
);

const offerEdition = (number: number, change: object = {}) =>
  publish('TJ', {
    catalog_version: `2026.${number}`,
    routing_graph: { id: 'all', version: number, ...server.offer(`${number}.tar`, graph) },
    ...change,
  });
const spoilt = { sha256: 'a'.repeat(64) };
const filesOfMaps = async () => {
  const folders = ['map-pack', 'map-packs'].map((name) => `${files.documentDirectory}${name}/TJ/`);
  return (await Promise.all(folders.map((folder) => files.list(folder)))).flat().sort();
};
const openAgain = () => downloadBootstrapMapPack({ countryCode: 'TJ', isUnasked: true });

describe('earlier maps', () => {
  const { now } = Date;
  const atHour = (hour: number) => jest.spyOn(Date, 'now').mockImplementation(() => now() + hour * 3_600_000);
  const hasRoom = (bytes: number) => jest.spyOn(files, 'freeBytes').mockResolvedValue(bytes);
  afterEach(() => jest.restoreAllMocks());

  test.each([
    ['ends with one more figure', [12, 2, 1]],
    ['ends with one less', [1, 2, 12]],
  ])(
    'stay for a day, should the catalogue go back, and then leave nothing, also where a name %s',
    async (_case, all) => {
      for (const number of [...all, ...all]) {
        offerEdition(number);
        await openAgain();
      }
      expect(fetched()).toEqual(all.flatMap((number) => ['TJ-core.bin', `${number}.tar`]));
      atHour(25);
      await openAgain();
      const last = all.at(-1);
      expect(await filesOfMaps()).toEqual([
        `2026.${last}`,
        `map_pack_2026.${last}.manifest.json`,
        `map_pack_2026.${last}_core.bin`,
        `routing_graph_${last}_all.bin`,
      ]);
    },
  );

  describe.each([
    ['in parts', {}],
    ['in one piece', { bootstrap_chunk_ids: [], chunks: [] }],
  ])('when a newer one %s was taken back', (_case, form) => {
    const offer = (number: number) => offerEdition(number, { ...server.offer('whole.bin', core), ...form });
    const opens = async () => isEarlierMapReady('TJ', await catalogue());

    beforeEach(async () => {
      for (const number of [1, 2]) {
        offer(number);
        await openAgain();
      }
      offer(1);
      // As a check of the files does, which doesn't wait for the install.
      await reconcileVerifiedMapPackInstall({ countryCode: 'TJ', version: '2026.1' });
    });

    test('are on record again, and a day later alone', async () => {
      await openAgain();
      atHour(25);
      await openAgain();
      expect((await filesOfMaps()).filter((name) => /2026\.2|graph_2/.test(name))).toEqual([]);
      offer(3);
      expect(await opens()).toBe(true);
    });

    test('do a day later, though the app ended before that was on record', async () => {
      offer(3);
      server.state.fault = (_request, response) => Boolean(response.writeHead(404).end());
      atHour(25);
      await expect(openAgain()).rejects.toThrow();
      expect(await opens()).toBe(true);
    });
  });

  test('leave their street graph only once the engine has taken the one on record, wherever the phone is', async () => {
    const engineFiles: string[][] = [];
    offerEdition(1);
    await openAgain();
    offerEdition(2);
    await openAgain();
    enter('UZ');
    atHour(25);
    const graphs = async () => (await filesOfMaps()).filter((name) => /2026\.1|graph/.test(name));
    installGraph.mockRejectedValueOnce(new Error('ENOSPC'));
    await openAgain();
    expect(await graphs()).toEqual(['routing_graph_1_all.bin', 'routing_graph_2_all.bin']);
    installGraph.mockImplementationOnce(async (path) => void engineFiles.push([path, ...(await graphs())]));
    await openAgain();
    expect(engineFiles).toEqual([
      [expect.stringContaining('routing_graph_2_all'), 'routing_graph_1_all.bin', 'routing_graph_2_all.bin'],
    ]);
    expect(await graphs()).toEqual(['routing_graph_2_all.bin']);
  });

  test('don’t count as maps when the app ended while they were deleted, and go at the next start', async () => {
    for (const number of [1, 2]) {
      offerEdition(number);
      await openAgain();
    }
    atHour(25);
    const { remove } = files;
    const removing = jest
      .spyOn(files, 'remove')
      .mockImplementation((path) => (path.endsWith('tiles/5') ? Promise.reject(new Error('ended')) : remove(path)));
    await openAgain();
    // One folder of tiles at a time: the phone's other reads wait for each.
    expect(removing).toHaveBeenCalledWith(packFile('tiles/5/1'));
    removing.mockRestore();
    expect(await files.list(packFile('tiles'))).toEqual(['5']);
    expect(await isBootstrapMapPackInstalledForManifest({ country_code: 'TJ', version: '2026.1' })).toBe(false);
    await openAgain();
    expect((await filesOfMaps()).filter((name) => name.includes('2026.1'))).toEqual([]);
  });

  test('do while the newer one is faulty, which is fetched once a day, whatever other servers offer', async () => {
    offerEdition(1);
    await openAgain();
    const tries = async () => {
      offerEdition(2, { chunks: [{ id: 'core', ...server.offer('faulty.bin', core), ...spoilt }] });
      await expect(openAgain()).rejects.toThrow();
      expect(await isEarlierMapReady('TJ', await catalogue())).toBe(true);
      offerEdition(1);
      await openAgain();
      return fetched().filter((name) => name === 'faulty.bin').length;
    };
    const counts: number[] = [];
    for (const hour of [25, 26, 48, 50]) {
      atHour(hour);
      counts.push(await tries());
    }
    expect(counts).toEqual([1, 1, 1, 2]);
  });

  const manyBytes = { size_bytes: 300e6 };
  const newerParts = (size = {}) => ({
    bootstrap_chunk_ids: ['core', 'more'],
    chunks: ['core', 'more'].map((id) => ({ id, ...server.offer(`next-${id}.bin`, core), ...size })),
  });

  test.each([
    ['leaves a phone its last room', 128e6, () => offerEdition(2, newerParts()), false],
    ['comes to a phone that has room for it', 600e6, () => offerEdition(2, newerParts()), true],
    ['doesn’t come where it fits only packed', 1.2e9, () => offerEdition(2, newerParts(manyBytes)), false],
    [
      'leaves a phone its last room when only its graph is new',
      128e6,
      () =>
        publish('TJ', {
          routing_graph: { id: 'all', version: '2026.1', ...server.offer('next.tar', randomBytes(5000)) },
        }),
      false,
    ],
  ])('do where a newer one that nobody asked for %s', async (_case, freeBytes, offer, comes) => {
    await openAgain();
    hasRoom(freeBytes);
    // A region of the present edition comes all the same.
    await downloadMissingMapPackParts({ chunkIds: ['town/centre'], isUnasked: true });
    offer();
    const hasCome = () => fetched().some((name) => name?.startsWith('next'));
    const outcome = await openAgain().then(
      () => 'came',
      (failure) => failure.message,
    );
    expect([outcome, hasCome()]).toEqual(comes ? ['came', true] : ['map_unasked_without_room', false]);
    expect(comes || (await isEarlierMapReady('TJ', await catalogue()))).toBe(true);
    // A press isn't refused, not even one that comes while such a try is running.
    void openAgain().catch(() => undefined);
    await downloadBootstrapMapPack({ countryCode: 'TJ' }).catch(() => undefined);
    expect(hasCome()).toBe(true);
  });

  test('don’t hold a newer one back on a full phone once their own street graph is lost', async () => {
    offerEdition(1);
    await openAgain();
    await files.remove(`${files.documentDirectory}map-packs/TJ/routing_graph_1_all.bin`);
    offerEdition(2);
    hasRoom(128e6);
    expect(await openAgain()).toMatchObject({ mapPackDownloaded: true });
  });

  test('make room for the newer one', async () => {
    for (const number of [1, 2]) {
      offerEdition(number);
      await openAgain();
    }
    offerEdition(3);
    atHour(25);
    jest
      .spyOn(files, 'freeBytes')
      .mockImplementation(async () => ((await files.info(packFile(''))).exists ? 128e6 : 600e6));
    await openAgain();
    expect((await filesOfMaps()).filter((name) => /^2026|graph/.test(name))).toEqual([
      '2026.2',
      '2026.3',
      'routing_graph_2_all.bin',
      'routing_graph_3_all.bin',
    ]);
  });

  test('give way to one that was cut short, if there is room for the rest', async () => {
    offerEdition(1);
    await openAgain();
    offerEdition(2, { routing_graph: { id: 'all', version: 2, ...server.offer('2.tar', graph), ...spoilt } });
    await expect(openAgain()).rejects.toThrow('sha256_mismatch');
    offerEdition(2);
    hasRoom(300e6 + graph.length - 1);
    await expect(openAgain()).rejects.toThrow('map_unasked_without_room');
    hasRoom(300e6 + graph.length);
    expect(await openAgain()).toMatchObject({ bytes: graph.length });
  });
});

test('a graph that was fetched just before the app ended reaches the engine at the next check, once', async () => {
  await downloadBootstrapMapPack({ countryCode: 'TJ' });
  await setInstalledMapPackInfo({ installed: true, countryCode: 'TJ' });
  installGraph.mockClear();
  await readMapReadiness('TJ');
  await readMapReadiness('TJ');
  expect(installGraph).toHaveBeenCalledTimes(1);
  expect(await isRoutingGraphInstalled('TJ')).toBe(true);
});

test.each([
  [
    'the phone is full when it looks for missing parts',
    async () => {
      await fillDisk();
      await downloadBootstrapMapPack({ countryCode: 'TJ' });
    },
  ],
  [
    'its graph was renewed and the catalogue wasn’t saved then',
    async (savedPath: string) => {
      const old = await files.readText(savedPath);
      publish('TJ', {
        routing_graph: { id: 'all', version: '2026.1', ...server.offer('renewed.tar', randomBytes(5000)) },
      });
      await downloadBootstrapMapPack({ countryCode: 'TJ' });
      await files.writeText(savedPath, old);
      await readMapReadiness('TJ');
    },
  ],
])('a map keeps its proof for a start without the server, though %s', async (_case, happen) => {
  await downloadBootstrapMapPack({ countryCode: 'TJ' });
  const { manifestLocalPath = '' } = await getInstalledMapPackInfo('TJ');
  await happen(manifestLocalPath);
  phone.network.off();
  expect(isMapReady(await readMapReadiness('TJ'))).toBe(true);
});

test('an archive that leads out of its folder installs nothing, and writes nothing outside', async () => {
  const escaping = zip({ 'style.json': '{}', 'tiles/1/0/0.pbf': 'x', '../../../stolen.json': 'x' });
  publish('TJ', { chunks: [{ id: 'core', ...server.offer('escaping.bin', escaping) }] });
  await expect(downloadBootstrapMapPack({ countryCode: 'TJ' })).rejects.toThrow('map_pack_install_failed');
  expect(await isBootstrapMapPackInstalledForManifest(await catalogue())).toBe(false);
  expect((await files.list(files.documentDirectory)).sort()).toEqual(['map-pack', 'map-packs']);
});

test.each([
  ['a version that leads to another folder', { version: '..' }, 'map_pack_version_invalid'],
  ['an untrusted source', { source_status: 'community' }, 'map_artifact_source_not_production_trusted'],
  ['no provenance', { source_provenance: {} }, 'map_artifact_provenance_missing'],
  ['another country', { country_code: 'UZ' }, 'country_catalog_scope_mismatch'],
  ['a file elsewhere', { chunks: [{ id: 'core', ...elsewhere() }] }, 'map_artifact_core_origin_required'],
])('a catalogue with %s is refused before anything is fetched', async (_case, change, code) => {
  publish('TJ', change);
  await expect(downloadMissingMapPackParts({ countryCode: 'TJ' })).rejects.toThrow(code);
  expect(fetched()).toEqual([]);
});

function elsewhere() {
  const download_url = 'https://maps.example/api/map-pack/core.bin';
  return { available: true, download_url, size_bytes: 5, sha256: 'a'.repeat(64) };
}

test('in Russia a graph counts only once the engine has taken it', async () => {
  enter('RU');
  publish('RU');
  installGraph.mockRejectedValueOnce(new Error('graph_unreadable'));
  await expect(downloadBootstrapMapPack({ countryCode: 'RU' })).rejects.toThrow('graph_unreadable');
  const manifest = await catalogue('RU');
  expect(await isRoutingGraphInstalledForManifest(manifest, { countryCode: 'RU' })).toBe(true);
  expect(installGraph).toHaveBeenCalledTimes(2);
  enter('TJ');
  expect(await isRoutingGraphInstalledForManifest(manifest, { countryCode: 'RU' })).toBe(false);
});

test('a catalogue without parts is installed as one archive, and abroad its graph waits for the phone to come', async () => {
  publish('UZ', { chunks: undefined, bootstrap_chunk_ids: undefined, ...server.offer('whole.bin', core) });
  expect(await downloadMissingMapPackParts({ countryCode: 'UZ' })).toMatchObject({ mapPackDownloaded: true });
  expect(await isBootstrapMapPackInstalledForManifest(await catalogue('UZ'))).toBe(true);
  expect(await downloadMissingMapPackParts({ countryCode: 'UZ' })).toMatchObject({ skipped: true });
  expect(installGraph).not.toHaveBeenCalled();
  enter('UZ');
  expect(await downloadMissingMapPackParts({ countryCode: 'UZ' })).toMatchObject({ skipped: true });
  expect(installGraph).toHaveBeenCalledWith(expect.stringContaining('/UZ/routing_graph_2026.1_all'), expect.anything());
});

test('a forced install unpacks an archive again that the folder already holds', async () => {
  publish('TJ', { chunks: undefined, bootstrap_chunk_ids: undefined, ...server.offer('whole.bin', core) });
  const tile = `${files.documentDirectory}map-pack/TJ/2026.1/tiles/5/1/2.pbf`;
  await downloadAndInstallMapPack({ countryCode: 'TJ' });
  await files.writeText(tile, 'damaged');
  await downloadAndInstallMapPack({ countryCode: 'TJ' });
  expect(await files.readText(tile)).toBe('damaged');
  await downloadAndInstallMapPack({ countryCode: 'TJ', forceReinstall: true });
  expect(await files.readText(tile)).toBe('coarse');
});

test('a folder that can’t be read for once costs no region, and the install says that it failed', async () => {
  await downloadMissingMapPackParts({ countryCode: 'TJ', chunkIds: ['town/centre'] });
  const { list } = files;
  const reading = jest
    .spyOn(files, 'list')
    .mockImplementation((path) => (path.endsWith('/tiles/') ? Promise.reject(new Error('busy')) : list(path)));
  const outcome = await downloadBootstrapMapPack({ countryCode: 'TJ' }).catch(() => 'failed');
  reading.mockRestore();
  expect((await getInstalledMapPackChunks('2026.1', 'TJ')).sort()).toEqual(['core', 'town/centre']);
  expect(outcome).toBe('failed');
});

test('"latest" is content with the whole pack that is installed', async () => {
  const whole = { chunks: undefined, bootstrap_chunk_ids: undefined, ...server.offer('TJ-whole.bin', core) };
  publish('TJ', whole);
  await downloadMissingMapPackParts({ countryCode: 'TJ' });
  publish('TJ', { ...whole, catalog_version: '2026.2' });
  expect(await downloadMissingMapPackParts({ countryCode: 'TJ', version: 'latest' })).toMatchObject({ skipped: true });
  expect(await downloadMissingMapPackParts({ countryCode: 'TJ', version: '2026.2' })).toMatchObject({ skipped: false });
});

test('the catalogue is kept whole, and without the server the graph is proved against it', async () => {
  publish('TJ', {
    licence: 'ODbL',
    routing_graph: { version: 'g7', edges: 9, ...server.offer('TJ-graph.tar', graph) },
  });
  await downloadBootstrapMapPack({ countryCode: 'TJ' });
  expect(installGraph).toHaveBeenCalledWith(expect.stringContaining('routing_graph_g7'), { version: '2026.1' });
  const { manifestLocalPath = '', routingGraphLocalPath = '' } = await getInstalledMapPackInfo('TJ');
  expect(JSON.parse(await files.readText(manifestLocalPath))).toMatchObject({
    licence: 'ODbL',
    routing_graph: { edges: 9 },
  });

  phone.network.off();
  expect(await readMapReadiness('TJ')).toMatchObject({ manifest: null, routingGraphReady: true });
  await files.writeBytes(routingGraphLocalPath, randomBytes(graph.length));
  expect(await readMapReadiness('TJ')).toMatchObject({ manifest: null, routingGraphReady: false });
});

test('uninstalling a version leaves the archives of one whose name begins alike', async () => {
  for (const version of ['v1_2', 'v1']) {
    publish('TJ', { catalog_version: version });
    await downloadBootstrapMapPack({ countryCode: 'TJ' });
  }
  await uninstallMapPack();
  const left = await files.list(`${files.documentDirectory}map-packs/TJ/`);
  expect(left.sort()).toEqual(['map_pack_v1_2.manifest.json', 'map_pack_v1_2_core.bin']);
});

test('the default version is the active country’s, and a list that the server lacks says why', async () => {
  expect(await getDefaultInstallMapPackVersion()).toBe('2026.1');
  publish('TJ', { available: false });
  expect(await getDefaultInstallMapPackVersion()).toBeUndefined();
  expect(await getAvailableMapPacks()).toEqual({ available: false, error: 'versions_http_404' });
});
