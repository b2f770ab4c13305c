import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { zipSync } from 'fflate';
import { sha256 } from '../sha256';
import { type Point, placeInTown, TOWN_CENTER, type TownCountry } from '../town/countries';
import { graphArchive } from './graph_archive';
import { mapLayers } from './map_layers';
import { packStyle } from './style';
import { type Box, boxOf, drawTiles, MAX_TILE_ZOOM, type Tile, tileAt } from './tiles';
import { placeTown } from './town';

export type Archive = { name: string; bytes: Buffer; sha256: string };
export type ChunkId = 'town' | 'west' | 'east';
export type MapEdition = {
  whole: Archive;
  chunks: Array<Archive & { id: ChunkId; box: Box }>;
  graph: Archive;
};

type Files = Record<string, Uint8Array>;

const ASSETS = join(__dirname, 'assets');
/** The same content always gives the same archive, so a download goes on after the service was started anew. */
const WRITTEN_AT = new Date(2026, 0, 1);
/** Around the town's centre; the closest view of what lies outside comes in the parts of its side. */
const MIDDLE: Point = { lat: 0.009, lon: 0.012 };

/** All that a country's phones can download. `stamp` tells editions apart that have the same version. */
export function makeMapEdition(country: TownCountry, version: string, stamp: string): MapEdition {
  const town = placeTown(country);
  const layers = mapLayers(town);
  const about = Buffer.from(`${town.about}\n${stamp}\n`);
  const whole = boxOf(town.nodes);
  const corner = (side: 1 | -1) =>
    placeInTown(country, { lat: TOWN_CENTER.lat + side * MIDDLE.lat, lon: TOWN_CENTER.lon + side * MIDDLE.lon });
  const [west, south, east, north] = [corner(-1).lon, corner(-1).lat, corner(1).lon, corner(1).lat];
  const [left, bottom] = tileAt([west, south], MAX_TILE_ZOOM);
  const [right, top] = tileAt([east, north], MAX_TILE_ZOOM);

  const parts: Record<ChunkId, Files> = { town: {}, west: {}, east: {} };
  for (let zoom = 0; zoom < MAX_TILE_ZOOM; zoom++) addTiles(parts.town, drawTiles(layers, zoom, whole));
  for (const tile of drawTiles(layers, MAX_TILE_ZOOM, whole)) {
    const isMiddle = tile.x >= left && tile.x <= right && tile.y >= top && tile.y <= bottom;
    addTiles(parts[isMiddle ? 'town' : tile.x * 2 < left + right ? 'west' : 'east'], [tile]);
  }
  Object.assign(parts.town, { 'style.json': Buffer.from(JSON.stringify(packStyle(town, whole, stamp))) }, assets());

  const middleLon = country.center.lon;
  const boxes: Record<ChunkId, Box> = {
    town: whole,
    west: [whole[0], whole[1], middleLon, whole[3]],
    east: [middleLon, whole[1], whole[2], whole[3]],
  };
  const ids: ChunkId[] = ['town', 'west', 'east'];
  return {
    whole: archive('whole.zip', zip({ ...parts.east, ...parts.west, ...parts.town, 'ABOUT.txt': about })),
    chunks: ids.map((id) => ({
      ...archive(`${id}.zip`, zip({ ...parts[id], 'ABOUT.txt': about })),
      id,
      box: boxes[id],
    })),
    graph: archive('graph.tar', graphArchive(country, version, stamp)),
  };
}

function addTiles(files: Files, tiles: readonly Tile[]): void {
  for (const { z, x, y, bytes } of tiles) files[`tiles/${z}/${x}/${y}.pbf`] = bytes;
}

function assets(): Files {
  const entries = ['glyphs', 'sprites'].flatMap((folder) =>
    readdirSync(join(ASSETS, folder), { recursive: true, withFileTypes: true }),
  );
  return Object.fromEntries(
    entries
      .filter((entry) => entry.isFile())
      .map((entry) => {
        const path = join(entry.parentPath, entry.name);
        return [relative(ASSETS, path).split(sep).join('/'), readFileSync(path)];
      }),
  );
}

/** The glyphs make most of a pack. Left as they are, they install sooner, and a pack has several blocks to fetch. */
const zip = (files: Files) =>
  Buffer.from(
    zipSync(
      Object.fromEntries(
        Object.entries(files).map(([name, bytes]) => [name, [bytes, { level: name.startsWith('glyphs/') ? 0 : 6 }]]),
      ),
      { mtime: WRITTEN_AT },
    ),
  );

function archive(name: string, bytes: Buffer): Archive {
  return { name, bytes, sha256: sha256(bytes) };
}
