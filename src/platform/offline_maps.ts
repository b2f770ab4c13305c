import { clock } from './clock';
import { files } from './files';
import type { MapStyle } from './map.types';
import { openTileServer, sha256File, unpackZip } from './offline_maps/pack_tools';
import type { OfflineMaps } from './offline_maps.types';

const packs = `${files.documentDirectory}map-pack/`;

function countryFolder(countryCode: string): string {
  if (!/^[A-Z]{2}$/.test(countryCode)) throw new Error('map_pack_country_invalid');
  return `${packs}${countryCode}/`;
}

/** Versions and chunk ids come from the server and must not lead out of the pack's folder. */
function nameOf(text: string): string {
  const name = encodeURIComponent(text);
  if (/^\.*$/.test(name)) throw new Error('map_pack_name_invalid');
  return name;
}

/** Whole folders where it can: a part holds thousands of tiles. */
async function moveInto(folder: string, from: string): Promise<void> {
  const held = new Set(await files.list(folder));
  for (const name of await files.list(from)) {
    const [source, target] = [`${from}/${name}`, `${folder}/${name}`];
    if (held.has(name) && (await files.info(source)).isDirectory) await moveInto(target, source);
    else await files.move(source, target);
  }
}

/** Unpacks aside: the map may be in use, and a folder with a style and some tiles counts as a whole pack. */
async function install(archive: string, countryCode: string, version: string, mark: string): Promise<boolean> {
  const country = countryFolder(countryCode);
  const folder = `${country}${nameOf(version)}`;
  const { size: archiveSize } = await files.info(archive);
  const markText = JSON.stringify({ archiveSize });
  const unfinished = `${country}.unpacking`;
  try {
    await files.remove(unfinished);
    await files.makeDirectory(unfinished);
    await unpackZip(archive, unfinished);
    if ((await files.info(folder)).exists) {
      await files.remove(`${folder}/${mark}`);
      await moveInto(folder, unfinished);
      await files.writeText(`${folder}/${mark}`, markText);
    } else {
      await files.writeText(`${unfinished}/${mark}`, markText);
      await files.move(unfinished, folder);
    }
  } finally {
    await files.remove(unfinished).catch(() => undefined);
  }
  return true;
}

type InstalledPack = { name: string; installedAtMs: number };

async function installedPack(countryCode: string, version: string): Promise<InstalledPack | null> {
  const name = nameOf(version);
  const folder = `${countryFolder(countryCode)}${name}`;
  if (!(await files.info(folder)).exists) return null;
  const marks = (await files.list(folder)).filter((entry) => /^\..*_install\.json$/.test(entry));
  const times = await Promise.all(marks.map(async (mark) => (await files.info(`${folder}/${mark}`)).modifiedAtMs));
  return marks.length > 0 ? { name, installedAtMs: Math.max(...times) } : null;
}

/** A file that was written a moment ago may change again within the same tick of the disk's clock. */
const SETTLED_MS = 2000;
const digests = new Map<string, { state: string; digest: string }>();

/**
 * A country's graph is proved at every gate and many routes, on the thread that also sends the requests: a file that has
 * not changed since is read once.
 */
async function digestOnce(path: string): Promise<string> {
  const { size, modifiedAtMs } = await files.info(path);
  const state = `${size} ${modifiedAtMs}`;
  const known = digests.get(path);
  if (known?.state === state) return known.digest;
  const digest = await sha256File(path);
  if (modifiedAtMs > 0 && Math.abs(clock.now() - modifiedAtMs) > SETTLED_MS) digests.set(path, { state, digest });
  return digest;
}

/** Packs name their files relative to themselves, or on the port of the phone that made them. */
function pointAt(pack: string, address: string): string {
  const inPack = address.trim().replace(/^http:\/\/(?:127\.0\.0\.1|localhost):\d+\//i, '');
  return inPack.includes('://') ? inPack : pack + inPack.replace(/^[./]+/, '');
}

function serveStyle(style: MapStyle, pack: string, tileFile: string | null, installedAtMs: number): MapStyle {
  const sources = Object.entries(style.sources ?? {}).map(([name, source]) => {
    if (source.type !== 'vector' && source.type !== 'raster') return [name, source];
    const tiles = source.tiles?.map((template) => pointAt(pack, template));
    if (name === 'openmaptiles' && tileFile) return [name, { ...source, url: tileFile, tiles: undefined }];
    // A description by address would win over the templates. The map asks once for a missing tile, and again only under
    // another address: after each install.
    const template = `${pack}tiles/{z}/{x}/{y}.pbf?installed=${installedAtMs}`;
    if (name === 'openmaptiles') return [name, { ...source, url: undefined, tiles: [template] }];
    return [name, { ...source, ...(tiles && { tiles }) }];
  });
  const { glyphs, sprite } = style;
  const served = {
    ...style,
    sources: Object.fromEntries(sources),
    ...(glyphs && { glyphs: pointAt(pack, glyphs) }),
    ...(typeof sprite === 'string' && { sprite: pointAt(pack, sprite) }),
  };
  return JSON.parse(JSON.stringify(served));
}

export const offlineMaps: OfflineMaps = {
  async appendMapDownloadPart(targetPath, blockPath, offset, length) {
    const target = await files.info(targetPath);
    const block = await files.readBytes(blockPath);
    if (target.size !== offset || block.length !== length) throw new Error('map_download_part_mismatch');
    if (target.exists) await files.writeBytesAt(targetPath, offset, block);
    else await files.writeBytes(targetPath, block);
  },
  sha256File: digestOnce,
  installMapPackFromZip: (archive, countryCode, version) =>
    install(archive, countryCode, version, '.archive_install.json'),
  installMapPackChunkFromZip: (archive, countryCode, version, chunkId) =>
    install(archive, countryCode, version, `.chunk_${encodeURIComponent(chunkId)}_install.json`),
  async getInstalledMapStyle(countryCode, version) {
    const pack = await installedPack(countryCode, version);
    if (!pack) return null;
    const folder = `${packs}${countryCode}/${pack.name}/`;
    const style = JSON.parse(await files.readText(`${folder}style.json`));
    // The map reads a tile file by itself; glyphs and sprites still come from the server.
    const hasTileFile = (await files.info(`${folder}tiles.mbtiles`)).exists;
    const tileFile = hasTileFile ? `${encodeURI(folder).replace(/^file:/, 'mbtiles:')}tiles.mbtiles` : null;
    const address = `${await openTileServer()}/${countryCode}/${encodeURIComponent(pack.name)}/`;
    return serveStyle(style, address, tileFile, pack.installedAtMs);
  },
};
