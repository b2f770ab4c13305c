import { createHash, randomBytes } from 'node:crypto';
import { strToU8, zipSync } from 'fflate';

import { clock } from './clock';
import { files } from './files';
import { createHttpClient } from './http';
import { offlineMaps } from './offline_maps';

const downloads = `${files.documentDirectory}map-packs/TJ/`;
const pack = `${files.documentDirectory}map-pack/TJ/v 1/`.replace(' ', '%20');
const style = {
  version: 8,
  sources: {
    openmaptiles: { type: 'vector', url: 'https://maps.example/tiles.json', tiles: ['tiles/{z}/{x}/{y}.pbf'] },
  },
  glyphs: 'http://localhost:4000/glyphs/{fontstack}/{range}.pbf',
  sprite: 'sprites/day',
  layers: [],
};

async function archive(name: string, entries: Record<string, string>): Promise<string> {
  const bytes = zipSync(Object.fromEntries(Object.entries(entries).map(([path, text]) => [path, strToU8(text)])));
  await files.writeBytes(downloads + name, bytes);
  return downloads + name;
}

afterEach(() => jest.restoreAllMocks());
beforeEach(async () => {
  await files.remove(`${files.documentDirectory}map-pack`);
  await files.makeDirectory(downloads);
});

test('a pack and its parts are installed into one folder, and the style asks the phone for tiles', async () => {
  expect(await offlineMaps.getInstalledMapStyle('TJ', 'v 1')).toBeNull();
  const whole = await archive('whole.bin', { 'style.json': JSON.stringify(style), 'tiles/3/5/2.pbf': 'coarse' });
  expect(await offlineMaps.installMapPackFromZip(whole, 'TJ', 'v 1')).toBe(true);
  const { size } = await files.info(whole);
  expect(JSON.parse(await files.readText(`${pack}.archive_install.json`))).toEqual({ archiveSize: size });

  const part = await archive('part.bin', { 'tiles/14/1/2.pbf': 'fine' });
  expect(await offlineMaps.installMapPackChunkFromZip(part, 'TJ', 'v 1', 'core/a')).toBe(true);
  expect((await files.list(pack)).sort()).toEqual([
    '.archive_install.json',
    '.chunk_core%2Fa_install.json',
    'style.json',
    'tiles',
  ]);

  const served = JSON.parse(JSON.stringify(await offlineMaps.getInstalledMapStyle('TJ', 'v 1')));
  expect(served.sources.openmaptiles.url).toBeUndefined();
  const [template] = served.sources.openmaptiles.tiles;
  expect(template).toMatch(/^http:\/\/127\.0\.0\.1:\d+\/TJ\//);
  const base = template.replace(/tiles\/\{z\}.*$/, '');
  expect(served).toMatchObject({ glyphs: `${base}glyphs/{fontstack}/{range}.pbf`, sprite: `${base}sprites/day` });
  const client = createHttpClient();
  expect((await client.get(`${base}tiles/14/1/2.pbf`)).data).toBe('fine');
  expect((await client.get(`${base}tiles/3/5/2.pbf`)).data).toBe('coarse');
  // "Not found" would mean an empty tile to the map.
  await expect(client.get(`${base}tiles/14/9/9.pbf`)).rejects.toMatchObject({ response: { status: 403 } });

  const next = await archive('next.bin', { 'tiles/14/1/3.pbf': 'next', 'tiles/14/1/2.pbf': 'finer' });
  await new Promise((tick) => setTimeout(tick, 5));
  await offlineMaps.installMapPackChunkFromZip(next, 'TJ', 'v 1', 'b');
  expect([await files.readText(`${pack}tiles/14/1/2.pbf`), await files.readText(`${pack}tiles/14/1/3.pbf`)]).toEqual([
    'finer',
    'next',
  ]);
  const anew = await offlineMaps.getInstalledMapStyle('TJ', 'v 1');
  expect(anew?.sources.openmaptiles).not.toMatchObject({ tiles: [template] });
});

test('a part that can not be unpacked leaves the map in use as it was, and nothing beside it', async () => {
  const whole = await archive('whole.bin', { 'style.json': JSON.stringify(style), 'tiles/3/5/2.pbf': 'coarse' });
  await offlineMaps.installMapPackFromZip(whole, 'TJ', 'v 1');
  const part = zipSync({ 'tiles/3/5/2.pbf': strToU8('half'), 'tiles/4/1/1.pbf': randomBytes(600_000) });
  await files.writeBytes(`${downloads}cut.bin`, part.subarray(0, part.length / 2));
  await expect(offlineMaps.installMapPackChunkFromZip(`${downloads}cut.bin`, 'TJ', 'v 1', 'a')).rejects.toThrow();
  expect(await files.readText(`${pack}tiles/3/5/2.pbf`)).toBe('coarse');
  expect(await files.list(`${files.documentDirectory}map-pack/TJ/`)).toEqual(['v%201']);
});

test.each([
  ['later', 60_000],
  ['by a clock that was set back since', -60_000],
])('a file that is looked at %s is read for its digest again only once it has changed', async (_, laterMs) => {
  const graph = `${downloads}graph`;
  await files.writeText(graph, 'one');
  const reads = jest.spyOn(files, 'readBytes');
  const now = jest.spyOn(clock, 'now').mockReturnValue(Date.now() + laterMs);
  const digest = await offlineMaps.sha256File(graph);
  expect([await offlineMaps.sha256File(graph), reads.mock.calls.length]).toEqual([digest, 1]);
  await new Promise((tick) => setTimeout(tick, 5));
  await files.writeText(graph, 'two');
  expect(await offlineMaps.sha256File(graph)).not.toBe(digest);
  now.mockRestore();
});

test('a large entry is written as it comes, and a cut archive installs nothing', async () => {
  const tiles = Buffer.from(randomBytes(1_000_000).toString('hex'));
  const whole = zipSync({ 'empty/': new Uint8Array(), 'tiles.mbtiles': tiles, 'style.json': strToU8('{}') });
  await files.writeBytes(`${downloads}cut.bin`, whole.subarray(0, whole.length / 2));
  await expect(offlineMaps.installMapPackFromZip(`${downloads}cut.bin`, 'TJ', 'v 1')).rejects.toThrow();
  expect((await files.info(pack)).exists).toBe(false);

  await files.writeBytes(`${downloads}large.bin`, whole);
  const [write, writeAt] = [jest.spyOn(files, 'writeBytes'), jest.spyOn(files, 'writeBytesAt')];
  await offlineMaps.installMapPackFromZip(`${downloads}large.bin`, 'TJ', 'v 1');
  const written = [...write.mock.calls.map((call) => call[1]), ...writeAt.mock.calls.map((call) => call[2])];
  expect(Math.max(...written.map((bytes) => bytes.length))).toBeLessThan(tiles.length / 2);
  expect(await offlineMaps.sha256File(`${pack}tiles.mbtiles`)).toBe(createHash('sha256').update(tiles).digest('hex'));
});

test('an archive or a name that leads out of the pack installs nothing', async () => {
  const escaping = await archive('bad.bin', { 'style.json': '{}', '../../secrets.json': 'x' });
  await expect(offlineMaps.installMapPackFromZip(escaping, 'TJ', '1')).rejects.toThrow('archive_entry_outside');
  expect(await offlineMaps.getInstalledMapStyle('TJ', 'v 1')).toBeNull();
  const good = await archive('good.bin', { 'style.json': '{}' });
  await expect(offlineMaps.installMapPackFromZip(good, 'TJ', '..')).rejects.toThrow('map_pack_name_invalid');
  await expect(offlineMaps.installMapPackFromZip(good, '../', '1')).rejects.toThrow('map_pack_country_invalid');
});

test('downloaded blocks join into the file that the digest proves', async () => {
  const target = `${downloads}joined`;
  const block = `${downloads}joined.range`;
  await files.remove(target);
  await files.writeText(block, 'ab');
  await offlineMaps.appendMapDownloadPart(target, block, 0, 2);
  await files.writeText(block, 'c');
  await offlineMaps.appendMapDownloadPart(target, block, 2, 1);
  await expect(offlineMaps.appendMapDownloadPart(target, block, 2, 1)).rejects.toThrow('map_download_part_mismatch');
  expect(await offlineMaps.sha256File(target)).toBe('ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad');
});
