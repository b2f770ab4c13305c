/*
 * Repaints the layers of a map style by type and by the words in their names. `themeLayer` joins a
 * layer's id and source layer into one lower-case key, and the paint functions try word lists
 * against it in a fixed order. They write into the layer's own paint object, so properties they
 * don't name keep their values. Symbol layers are tuned by `tunePassengerReadableSymbolLayer`
 * first and get the fallback colours here only if they still lack a text colour.
 */
import { tunePassengerReadableSymbolLayer } from './label_tuning';
import { orvaSoftNavigationMapTheme as palette } from './map_palette';
import {
  byZoom,
  containsAny,
  idOf,
  layersOf,
  partOf,
  type StyleLayer,
  sourceLayerOf,
  type ZoomStops,
} from './style_layers';

type Paint = Record<string, unknown>;

/**
 * Words match anywhere in the key, so the source layer `transportation` alone makes a line a road.
 * A word added to a list that is tried early takes layers away from the later ones.
 */
const words = {
  water: ['water', 'river', 'lake', 'ocean'],
  green: ['park', 'green', 'wood', 'forest', 'grass', 'garden'],
  building: ['building', 'house'],
  road: ['road', 'street', 'transportation', 'highway', 'bridge', 'tunnel', 'path', 'track'],
  majorRoad: ['motorway', 'trunk', 'primary', 'secondary', 'major', 'highway'],
  minorRoad: ['minor', 'service', 'residential', 'street'],
  path: ['path', 'track', 'footway'],
  casing: ['case', 'casing', 'outline'],
  waterLine: ['water', 'river', 'stream'],
  boundary: ['boundary', 'admin'],
  strongLabel: ['road', 'street', 'place', 'city', 'town'],
};

const pathWidth: ZoomStops = [
  [14, 0.8],
  [17, 2.2],
  [20, 4.5],
];
/** In the order in which they are tried. */
const roadWidths: { words: string[]; casing: ZoomStops; road: ZoomStops }[] = [
  {
    words: words.majorRoad,
    casing: [
      [10, 1.8],
      [14, 4.8],
      [18, 13],
    ],
    road: [
      [10, 1.2],
      [14, 3.4],
      [18, 10],
    ],
  },
  {
    words: words.minorRoad,
    casing: [
      [13, 1.3],
      [16, 4.2],
      [19, 9],
    ],
    road: [
      [13, 0.9],
      [16, 3.1],
      [19, 7.5],
    ],
  },
  { words: words.path, casing: pathWidth, road: pathWidth },
];

function paintFill(key: string, paint: Paint): void {
  if (containsAny(key, words.water)) Object.assign(paint, { 'fill-color': palette.water, 'fill-opacity': 1 });
  else if (containsAny(key, words.green)) Object.assign(paint, { 'fill-color': palette.green, 'fill-opacity': 0.72 });
  else if (containsAny(key, words.building)) {
    // Buildings fade in with the zoom: 0.35 at 13 and 0.72 at 14 give 0.535 at 13.5.
    const stops = [
      [13, 0.35],
      [14, 0.72],
      [15, 0.92],
      [17, 1],
    ];
    Object.assign(paint, {
      'fill-color': palette.building,
      'fill-outline-color': palette.buildingOutline,
      'fill-opacity': { base: 1, stops },
    });
  } else Object.assign(paint, { 'fill-color': palette.land, 'fill-opacity': 1 });
}

function paintRoad(key: string, paint: Paint): void {
  const isCasing = containsAny(key, words.casing);
  const isMajor = containsAny(key, words.majorRoad);
  // Casing is tested before road class, so the casing of a motorway gets the casing colour, while
  // its width still comes from the major roads.
  paint['line-color'] = isCasing ? palette.roadCasing : isMajor ? palette.roadMajor : palette.road;
  paint['line-opacity'] = isCasing ? 0.7 : isMajor ? 0.95 : 0.86;
  paint['line-blur'] = isCasing ? 0.1 : 0;
  // The first matching entry wins, and a road that matches none keeps the width it had. For a
  // major road at zoom 12, halfway between the stops 10 and 14, the road is 2.3 wide and its
  // casing 3.3.
  const width = roadWidths.find((candidate) => containsAny(key, candidate.words));
  if (width) paint['line-width'] = byZoom(isCasing ? width.casing : width.road);
}

function paintLine(key: string, paint: Paint): void {
  // Roads come before water and boundaries, so `river_bridge` is painted as a road. A line that
  // matches none of the three lists stays unchanged.
  if (containsAny(key, words.road)) paintRoad(key, paint);
  else if (containsAny(key, words.waterLine)) {
    Object.assign(paint, { 'line-color': palette.water, 'line-opacity': 0.92 });
  } else if (containsAny(key, words.boundary)) {
    Object.assign(paint, { 'line-color': palette.boundary, 'line-opacity': 0.45 });
  }
}

function paintUnknownLabel(key: string, paint: Paint): void {
  const isStrong = containsAny(key, words.strongLabel);
  Object.assign(paint, {
    'text-color': isStrong ? palette.text : palette.textMuted,
    'text-halo-color': palette.textHalo,
    'text-halo-width': 2,
    'text-opacity': isStrong ? 1 : 0.9,
    'icon-opacity': 0.82,
  });
}

function themeLayer(layer: StyleLayer): void {
  const key = `${idOf(layer)} ${sourceLayerOf(layer)}`;
  // A missing paint object is created and attached here, even for a layer type that no branch
  // below handles.
  const paint = partOf(layer, 'paint');
  if (layer.type === 'background') paint['background-color'] = palette.background;
  else if (layer.type === 'fill') paintFill(key, paint);
  else if (layer.type === 'line') paintLine(key, paint);
  else if (layer.type === 'symbol') {
    tunePassengerReadableSymbolLayer(layer);
    // `paint` was fetched before the tuning, so a colour that the tuning writes into that same
    // object prevents the fallback.
    if (!paint['text-color']) paintUnknownLabel(key, paint);
  } else if (layer.type === 'circle') {
    Object.assign(paint, {
      'circle-color': palette.roadCasing,
      'circle-opacity': 0.62,
      'circle-stroke-color': palette.textHalo,
      'circle-stroke-opacity': 0.75,
    });
  }
}

/** Recolours an installed style in the soft light palette. In place; what it doesn't recognise stays. */
export function applyPassengerSoftNavigationMapTheme(style: unknown): void {
  for (const layer of layersOf(style)) themeLayer(layer);
}
