/*
 * Splits the labels of places between a general layer and themed ones, so that a place isn't named
 * twice. `dedupePoiLabelLayers` first adds a food layer if there is none, then drops
 * `poi_label_all`, and finally rewrites the general filter and the themed start zooms. The food
 * layer has to come first, because the last step goes over it too.
 */
import { tuneFoodLabel } from './label_tuning';
import { isRecord, type StyleLayer } from './style_layers';

/**
 * A class added here enters the food layer and, through `sharedKinds`, leaves the general one.
 */
const foodClasses = ['restaurant', 'cafe', 'fast_food', 'bar', 'pub', 'food_court'];

// Each of these has a layer of its own, or would crowd the general one.
const sharedKinds = [
  ...['school', 'university', 'college', 'kindergarten', 'hospital', 'clinic', 'doctors', 'pharmacy'],
  ...['supermarket', 'mall', 'department_store', 'marketplace', ...foodClasses],
  ...['hotel', 'guest_house', 'hostel', 'motel', 'stadium', 'sports_centre', 'fitness_centre', 'swimming_pool'],
  ...['attraction', 'museum', 'theme_park', 'monument', 'memorial', 'viewpoint', 'zoo', 'taxi', 'parking'],
  ...['station', 'subway', 'fuel', 'bank', 'atm', 'police', 'post', 'post_office'],
];
/**
 * The general filter tests `class` and `subclass` separately; a kind in `sharedKinds` is excluded
 * by either.
 */
export const classesWithOwnLayer = [
  ...sharedKinds,
  ...['shop', 'grocery', 'lodging', 'bus', 'railway', 'tram', 'ferry_terminal'],
];
export const subclassesWithOwnLayer = [
  ...sharedKinds,
  ...['convenience', 'ice_cream', 'bus_stop', 'bus_station', 'platform', 'tram_stop', 'gas', 'charging_station'],
];

const themedLayers = new Set(
  ['education', 'medical', 'market', 'food', 'hotel', 'sport', 'attraction', 'transport', 'service'].map(
    (theme) => `poi_${theme}_label`,
  ),
);
const themedFrom = 14;

function makePassengerFoodPoiLayer(template: StyleLayer): StyleLayer {
  // The deep copy keeps `tuneFoodLabel` from changing the layout or paint of the template.
  const layer: StyleLayer = {
    ...structuredClone(template),
    id: 'poi_food_label',
    minzoom: themedFrom,
    filter: [
      'all',
      ['==', '$type', 'Point'],
      ['has', 'name'],
      ['any', ['in', 'class', ...foodClasses], ['in', 'subclass', ...foodClasses, 'ice_cream']],
    ],
  };
  tuneFoodLabel(layer);
  return layer;
}

function ensurePassengerFoodPoiLayer(layers: unknown[]): void {
  const indexOf = (id: string) => layers.findIndex((layer) => isRecord(layer) && layer.id === id);
  if (indexOf('poi_food_label') >= 0) return;
  const market = indexOf('poi_market_label');
  const place = market >= 0 ? market : indexOf('poi_label');
  const template = layers[place];
  // Goes right after its template, and so is drawn above it.
  if (isRecord(template)) layers.splice(place + 1, 0, makePassengerFoodPoiLayer(template));
}

/** Gives food its own labels and keeps the general layer of places to what no other layer shows. In place. */
export function dedupePoiLabelLayers(style: { layers?: unknown }): void {
  if (!Array.isArray(style.layers)) return;
  ensurePassengerFoodPoiLayer(style.layers);
  // This makes a new array, so callers must read `style.layers` again after the call.
  style.layers = style.layers.filter((layer) => !isRecord(layer) || layer.id !== 'poi_label_all');
  for (const layer of (style.layers as unknown[]).filter(isRecord)) {
    if (layer.id === 'poi_label') {
      layer.filter = [
        'all',
        ['==', '$type', 'Point'],
        ['==', 'rank', 1],
        ['!in', 'class', ...classesWithOwnLayer],
        ['!in', 'subclass', ...subclassesWithOwnLayer],
      ];
    }
    if (themedLayers.has(String(layer.id))) {
      // A missing or zero `minzoom` counts as unset and becomes 14; 16 is lowered to 14, and 12
      // stays.
      const own = typeof layer.minzoom === 'number' && layer.minzoom !== 0 ? layer.minzoom : themedFrom;
      layer.minzoom = Math.min(own, themedFrom);
    }
  }
}
