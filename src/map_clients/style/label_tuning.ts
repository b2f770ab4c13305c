import { orvaSoftNavigationMapTheme as palette } from './map_palette';
import { byZoom, containsAny, idOf, partOf, type StyleLayer, sourceLayerOf, type ZoomStops } from './style_layers';

type LabelLook = {
  /** The label shows from this zoom on, or earlier where the pack says so. */
  minZoom?: number;
  size: ZoomStops;
  maxWidth: number;
  padding: number;
  color: string;
  haloWidth: number;
  opacity: number;
};

const poiSizes: ZoomStops = [
  [14, 11.5],
  [16, 13.5],
  [18, 16],
];

const looks = {
  houseNumber: {
    minZoom: 15,
    size: [
      [15, 12],
      [16, 13],
      [18, 16],
      [20, 18],
    ],
    maxWidth: 8,
    padding: 1,
    color: palette.houseNumber,
    haloWidth: 2.2,
    opacity: 1,
  },
  buildingName: {
    minZoom: 15,
    size: [
      [15, 10.5],
      [17, 12.5],
      [19, 15],
    ],
    maxWidth: 12,
    padding: 1,
    color: palette.textMuted,
    haloWidth: 2,
    opacity: 0.96,
  },
  minorRoad: {
    minZoom: 13,
    size: [
      [13, 10.5],
      [15, 12],
      [17, 14.5],
      [20, 17],
    ],
    maxWidth: 12,
    padding: 2,
    color: palette.text,
    haloWidth: 2.2,
    opacity: 1,
  },
  majorRoad: {
    minZoom: 10,
    size: [
      [10, 10],
      [13, 12],
      [16, 15],
      [20, 18],
    ],
    maxWidth: 14,
    padding: 2,
    color: palette.text,
    haloWidth: 2.6,
    opacity: 1,
  },
  place: {
    size: [
      [5, 13],
      [10, 17],
      [15, 21],
    ],
    maxWidth: 14,
    padding: 2,
    color: palette.text,
    haloWidth: 2.8,
    opacity: 1,
  },
  food: {
    minZoom: 14,
    size: poiSizes,
    maxWidth: 12,
    padding: 1,
    color: palette.poiFood,
    haloWidth: 2.4,
    opacity: 1,
  },
  service: {
    minZoom: 14,
    size: poiSizes,
    maxWidth: 12,
    padding: 1,
    color: palette.poiService,
    haloWidth: 2.4,
    opacity: 1,
  },
  civic: {
    minZoom: 14,
    size: [
      [14, 11],
      [16, 13],
      [18, 15.5],
    ],
    maxWidth: 12,
    padding: 1,
    color: palette.poiCivic,
    haloWidth: 2.3,
    opacity: 0.98,
  },
} satisfies Record<string, LabelLook>;

const settlements = ['city', 'town', 'village', 'neighbourhood'];
const foodWords = ['poi_food_label', 'restaurant', 'cafe', 'fast_food', 'food'];
const serviceWords = ['poi_service', 'fuel', 'gas', 'charging', 'bank', 'atm', 'pharmacy'];
const civicWords = ['poi', 'shop', 'market', 'hotel', 'education', 'medical', 'sport', 'attraction', 'transport'];

/** The first that fits counts. */
function lookOf(layer: StyleLayer): LabelLook | null {
  const id = idOf(layer);
  const sourceLayer = sourceLayerOf(layer);
  const key = `${id} ${sourceLayer}`;
  if (id === 'housenumber' || sourceLayer === 'housenumber') return looks.houseNumber;
  if (key.includes('building_name')) return looks.buildingName;
  if (containsAny(key, ['road_major_label', 'transportation_name'])) {
    return id.includes('minor') ? looks.minorRoad : looks.majorRoad;
  }
  if (!id.includes('country') && (id.includes('place_label') || containsAny(key, settlements))) return looks.place;
  if (containsAny(key, foodWords)) return looks.food;
  if (containsAny(key, serviceWords)) return looks.service;
  return containsAny(key, civicWords) ? looks.civic : null;
}

function tuneSymbolLayout(layer: StyleLayer, look: LabelLook): void {
  if (look.minZoom !== undefined) {
    const own = typeof layer.minzoom === 'number' ? layer.minzoom : look.minZoom;
    layer.minzoom = Math.min(own, look.minZoom);
  }
  const layout = partOf(layer, 'layout');
  layout['text-size'] = byZoom(look.size);
  layout['text-max-width'] = look.maxWidth;
  layout['text-padding'] = look.padding;
  if (!Array.isArray(layout['text-font'])) layout['text-font'] = ['Noto Sans Regular'];
  layout['text-optional'] = false;
}

function tuneSymbolPaint(layer: StyleLayer, look: LabelLook): void {
  const paint = partOf(layer, 'paint');
  const iconOpacity = paint['icon-opacity'];
  Object.assign(paint, {
    'text-color': look.color,
    'text-halo-color': palette.textHalo,
    'text-halo-width': look.haloWidth,
    'text-halo-blur': 0,
    'text-opacity': look.opacity,
    'icon-opacity': Math.max(0.82, typeof iconOpacity === 'number' ? iconOpacity : 0),
  });
}

function applyLook(layer: StyleLayer, look: LabelLook): void {
  tuneSymbolLayout(layer, look);
  tuneSymbolPaint(layer, look);
}

/** Makes the labels of a layer larger and easier to read; leaves a layer that it doesn't know alone. */
export function tunePassengerReadableSymbolLayer(layer: StyleLayer): void {
  const look = lookOf(layer);
  if (look) applyLook(layer, look);
}

export const tuneFoodLabel = (layer: StyleLayer): void => applyLook(layer, looks.food);
