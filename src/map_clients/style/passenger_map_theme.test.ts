/*
 * Checks the colours, zooms and filters that the theme and the clean-up of place labels write into
 * style layers. Both work on the objects they are given, so the tests look at the same layer or
 * style after the call.
 */
import { orvaSoftNavigationMapTheme as palette } from './map_palette';
import { applyPassengerSoftNavigationMapTheme } from './passenger_map_theme';
import { dedupePoiLabelLayers } from './poi_label_layers';

function themed(layer: Record<string, unknown>) {
  // The null beside the layer shows that entries which aren't objects are skipped.
  applyPassengerSoftNavigationMapTheme({ layers: [null, layer] });
  return layer;
}

test.each([
  ['fill', 'lake_park', { 'fill-color': palette.water }],
  ['fill', 'farmland', { 'fill-color': palette.land, 'fill-opacity': 1 }],
  [
    'line',
    'highway_minor',
    { 'line-color': palette.roadMajor, 'line-width': ['interpolate', ['linear'], ['zoom'], 10, 1.2, 14, 3.4, 18, 10] },
  ],
  ['line', 'road_path_casing', { 'line-color': palette.roadCasing, 'line-opacity': 0.7, 'line-blur': 0.1 }],
  ['line', 'river_admin', { 'line-color': palette.water, 'line-opacity': 0.92 }],
  ['symbol', 'poi_food_label', { 'text-color': palette.poiFood, 'icon-opacity': 0.82 }],
  ['symbol', 'place_country', { 'text-color': palette.text, 'text-halo-width': 2 }],
  ['symbol', 'ferry', { 'text-color': palette.textMuted, 'text-opacity': 0.9 }],
])('a %s layer named "%s" gets its colours', (type, id, paint) => {
  // Several names match more than one word list, which pins the order of the checks: `lake_park`
  // is water before it is green, `river_admin` is water before it is a boundary, and
  // `highway_minor` takes the major widths.
  expect(themed({ id, type })).toMatchObject({ paint });
});

test('a label never starts later than before, keeps its font and, unknown, its own colour', () => {
  expect(themed({ id: 'housenumber', type: 'symbol', minzoom: 17 })).toMatchObject({ minzoom: 15 });
  const layout = { 'text-font': ['Own'] };
  expect(themed({ id: 'building_name', type: 'symbol', minzoom: 12, layout })).toMatchObject({ minzoom: 12, layout });
  const paint = { 'text-color': 'red' };
  // The fallback colours apply only while `text-color` is empty, so red stays.
  expect(themed({ id: 'place_country', type: 'symbol', paint })).toMatchObject({ paint: { 'text-color': 'red' } });
});

test('food gets one layer of its own beside the general places, which lose what others show', () => {
  const style = {
    layers: [
      { id: 'poi_label', type: 'symbol', layout: { 'text-field': '{name}' } },
      { id: 'poi_label_all', type: 'symbol' },
      { id: 'poi_hotel_label', minzoom: 16 },
      { id: 'poi_sport_label', minzoom: 12 },
      { id: 'poi_medical_label' },
    ] as Record<string, unknown>[],
  };
  dedupePoiLabelLayers(style);
  // The second run must change nothing: the food layer is found by its id and isn't added again.
  dedupePoiLabelLayers(style);
  expect(style.layers.map(({ id, minzoom }) => [id, minzoom])).toEqual([
    ['poi_label', undefined],
    ['poi_food_label', 14],
    ['poi_hotel_label', 14],
    ['poi_sport_label', 12],
    ['poi_medical_label', 14],
  ]);
  expect(style.layers[1]).toMatchObject({ layout: { 'text-field': '{name}' } });
  expect(JSON.stringify(style.layers[0]?.filter)).toContain('["!in","subclass"');

  // Without `poi_market_label` or `poi_label` there is no template to copy, so no food layer
  // appears.
  const without = { layers: [{ id: 'water' }] };
  dedupePoiLabelLayers(without);
  expect(without.layers).toEqual([{ id: 'water' }]);
});
