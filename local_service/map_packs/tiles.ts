import { fromGeojsonVt } from '@maplibre/vt-pbf';
import geojsonVt from 'geojson-vt';
import type { MapLayers } from './map_layers';
import type { TownPoint } from './town';

/** West, south, east, north. */
export type Box = [west: number, south: number, east: number, north: number];
export type Tile = { z: number; x: number; y: number; bytes: Uint8Array };

/** Both packages describe the same record in types of their own. */
type SlicedLayers = Parameters<typeof fromGeojsonVt>[0];

/** Renderers enlarge these tiles for every closer view. */
export const MAX_TILE_ZOOM = 14;

/** Twice the usual grid, or the walls of houses would stand askew in the closest view. */
const EXTENT = 8192;

/** Lines keep all their points at the last zoom level. */
const TILE_OPTIONS = { extent: EXTENT, buffer: 256, maxZoom: MAX_TILE_ZOOM, indexMaxZoom: 0, tolerance: 6 };

/** The tiles of a zoom level that touch the box. */
export function drawTiles(layers: MapLayers, z: number, box: Box): Tile[] {
  const shown = [...layers].map(([name, all]) => {
    const features = all.filter((feature) => feature.minZoom <= z);
    return { name, index: geojsonVt({ type: 'FeatureCollection', features }, TILE_OPTIONS) };
  });
  const [left, bottom] = tileAt([box[0], box[1]], z);
  const [right, top] = tileAt([box[2], box[3]], z);
  const tiles: Tile[] = [];
  for (let x = left; x <= right; x++) {
    for (let y = top; y <= bottom; y++) {
      const drawn = shown.flatMap(({ name, index }) => {
        const tile = index.getTile(z, x, y);
        return tile?.features.length ? [[name, tile] as const] : [];
      });
      tiles.push({
        z,
        x,
        y,
        bytes: fromGeojsonVt(Object.fromEntries(drawn) as SlicedLayers, { version: 2, extent: EXTENT }),
      });
    }
  }
  return tiles;
}

export function tileAt([lon, lat]: TownPoint, z: number): [x: number, y: number] {
  const sine = Math.sin((lat * Math.PI) / 180);
  const y = 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI);
  return [Math.floor((lon / 360 + 0.5) * 2 ** z), Math.floor(y * 2 ** z)];
}

export function boxOf(points: readonly TownPoint[]): Box {
  const box: Box = [180, 90, -180, -90];
  for (const [lon, lat] of points) {
    box[0] = Math.min(box[0], lon);
    box[1] = Math.min(box[1], lat);
    box[2] = Math.max(box[2], lon);
    box[3] = Math.max(box[3], lat);
  }
  return box;
}
