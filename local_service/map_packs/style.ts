import type {
  ExpressionSpecification,
  LayerSpecification,
  LineLayerSpecification,
  StyleSpecification,
  SymbolLayerSpecification,
} from 'maplibre-gl';
import { type Box, MAX_TILE_ZOOM } from './tiles';
import type { Town } from './town';

type Filter = ExpressionSpecification;
/** A value for each of some whole zoom levels. */
type Stops = Readonly<Record<number, number>>;
type LinePaint = NonNullable<LineLayerSpecification['paint']>;
type Labels = Partial<Pick<SymbolLayerSpecification, 'filter' | 'minzoom' | 'maxzoom' | 'layout' | 'paint'>>;

const REGULAR = ['Noto Sans Regular'];
const BOLD = ['Noto Sans Bold'];
const ITALIC = ['Noto Sans Italic'];
const INK = '#26313c';
const PAPER = '#ffffff';

/** Widths grow faster the closer the view, as things on the ground do. */
const byZoom = (stops: Stops) =>
  [
    'interpolate',
    ['exponential', 1.4],
    ['zoom'],
    ...Object.entries(stops).flatMap(([zoom, value]) => [Number(zoom), value]),
  ] as ExpressionSpecification;
const fromZoom = (zoom: number): Filter => ['>=', ['zoom'], zoom];
const classIn = (...classes: string[]): Filter => ['in', ['get', 'class'], ['literal', classes]];

/** Each theme of places: its classes, and the icons of those that have another one than their name says. */
const PLACES: Record<string, Record<string, string>> = {
  education: { school: 'school', university: 'school', college: 'school', kindergarten: 'school', library: 'library' },
  medical: { hospital: 'hospital', clinic: 'hospital', doctors: 'hospital' },
  market: { shop: 'shop', grocery: 'grocery', marketplace: 'shop', office: 'suitcase' },
  food: { restaurant: 'restaurant', cafe: 'cafe', fast_food: 'fast-food', bar: 'bar', pub: 'bar' },
  hotel: { lodging: 'lodging', hotel: 'lodging' },
  sport: { fitness_centre: 'fitness-centre', playground: 'playground' },
  attraction: { museum: 'museum', theatre: 'theatre', zoo: 'zoo', art_gallery: 'art-gallery', attraction: 'museum' },
  transport: { bus: 'bus', airfield: 'airfield' },
  service: {
    bank: 'bank',
    fuel: 'fuel',
    pharmacy: 'pharmacy',
    post: 'post',
    toilets: 'toilet',
    car_repair: 'car-repair',
    police: 'police',
  },
};
const GENERAL_PLACES = { town_hall: 'town-hall', fire_station: 'fire-station' };

/** A plain style for any use; the apps put their own colours on it by the names of its layers. */
export function packStyle(town: Town, bounds: Box, edition: string): StyleSpecification {
  return {
    version: 8,
    name: 'Town',
    metadata: { about: town.about, edition },
    center: town.center,
    zoom: 14,
    sources: {
      openmaptiles: {
        type: 'vector',
        tiles: ['tiles/{z}/{x}/{y}.pbf'],
        bounds,
        minzoom: 0,
        maxzoom: MAX_TILE_ZOOM,
        attribution: '© OpenStreetMap contributors',
      },
    },
    glyphs: 'glyphs/{fontstack}/{range}.pbf',
    sprite: 'sprites/sprite',
    layers: [
      { id: 'background', type: 'background', paint: { 'background-color': '#f2f1ec' } },
      ...areas(),
      ...roads(),
      // Where labels collide the later one wins, and a passenger looks for a street before a shop.
      ...detailLabels(),
      ...placeLabels(),
      ...landscapeLabels(),
      ...streetLabels(),
    ],
  };
}

function areas(): LayerSpecification[] {
  const fill = (id: string, sourceLayer: string, color: string, filter?: Filter, outline?: string) =>
    ({
      id,
      type: 'fill',
      source: 'openmaptiles',
      'source-layer': sourceLayer,
      ...(filter && { filter }),
      paint: { 'fill-color': color, ...(outline && { 'fill-outline-color': outline }) },
    }) as LayerSpecification;
  // Only the widest river has banks in the data. The others are lines, drawn twice to be as opaque as it in any theme.
  const river = (id: string): LayerSpecification => ({
    id,
    type: 'line',
    source: 'openmaptiles',
    'source-layer': 'waterway',
    layout: { 'line-cap': 'round', 'line-join': 'round' },
    paint: { 'line-color': '#a5cfe6', 'line-width': byZoom({ 9: 0.8, 12: 2, 14: 5, 16: 16, 17: 30, 18: 60, 20: 240 }) },
  });
  return [
    fill('landuse_built', 'landuse', '#eceae4', classIn('residential', 'commercial', 'industrial', 'retail')),
    fill('aeroway_area', 'aeroway', '#e6e4ea'),
    fill('landcover_farmland', 'landcover', '#eef0dc', classIn('farmland')),
    fill('landcover_grass', 'landcover', '#d5e8c8', classIn('grass', 'wetland')),
    fill('landcover_wood', 'landcover', '#bcdcae', classIn('wood')),
    fill('landuse_green', 'landuse', '#cfe5c3', classIn('cemetery', 'pitch', 'track', 'playground')),
    fill('park', 'park', '#c4e3b6', ['has', 'class']),
    fill('water', 'water', '#a5cfe6'),
    river('waterway_bed'),
    river('waterway'),
    fill('building', 'building', '#dcd8d0', undefined, '#c6c1b7'),
    {
      id: 'boundary_town',
      type: 'line',
      source: 'openmaptiles',
      'source-layer': 'boundary',
      paint: { 'line-color': '#a79cb3', 'line-width': 1.2, 'line-dasharray': [4, 2] },
    },
  ];
}

type RoadKind = { id: string; filter: Filter; width: Stops; edge: Stops };

/** Not called "major", "minor" or "service": to those the apps' themes give widths that suit a whole country. */
const ROAD_KINDS: RoadKind[] = [
  {
    id: 'road_yard',
    filter: ['all', classIn('service', 'track'), fromZoom(14)],
    width: { 14: 0.6, 16: 2.8, 18: 9, 20: 30 },
    edge: { 14: 0.5, 16: 0.8, 20: 1.1 },
  },
  {
    id: 'road_local',
    filter: classIn('minor'),
    width: { 12: 0.3, 13: 1.2, 14: 2.6, 16: 7.5, 18: 21, 20: 64 },
    edge: { 12: 0.55, 13: 0.8, 14: 1, 16: 1.2, 20: 1.5 },
  },
  {
    id: 'road_through',
    filter: classIn('tertiary'),
    width: { 10: 0.6, 12: 1.6, 14: 4, 16: 10, 18: 26, 20: 76 },
    edge: { 10: 0.6, 14: 1.1, 20: 1.6 },
  },
  {
    id: 'road_main',
    filter: classIn('primary', 'secondary'),
    width: { 8: 0.6, 12: 2.6, 14: 5.6, 16: 13, 18: 33, 20: 96 },
    edge: { 8: 0.6, 12: 1.1, 14: 1.3, 20: 1.8 },
  },
];

function roads(): LayerSpecification[] {
  const line = (id: string, filter: Filter, color: string, width: Stops, more: LinePaint = {}) =>
    ({
      id,
      type: 'line',
      source: 'openmaptiles',
      'source-layer': 'transportation',
      filter,
      layout: { 'line-cap': more['line-dasharray'] ? 'butt' : 'round', 'line-join': 'round' },
      paint: { 'line-color': color, 'line-width': byZoom(width), ...more },
    }) as LayerSpecification;
  const casing = ({ id, filter, width, edge }: RoadKind) =>
    line(`${id}_casing`, filter, '#cfcabf', edge, { 'line-gap-width': byZoom(width) });
  const surface = (suffix: string) => (kind: RoadKind) =>
    line(kind.id + suffix, kind.filter, kind.id === 'road_main' ? '#fbe3a4' : PAPER, kind.width);
  const paths: Filter = ['all', classIn('path'), fromZoom(15)];
  // Themes draw all roads white and a little transparent. Drawn twice, the surface covers the edges that cross it at a
  // junction, and the edge of a wide road gets dark enough to tell it from the others.
  return [
    line('footpath_casing', paths, '#c9c2b4', { 15: 0.7, 18: 1.6 }, { 'line-dasharray': [2, 1.5] }),
    ...ROAD_KINDS.map(casing),
    ...ROAD_KINDS.slice(2).map((kind) => casing({ ...kind, id: `${kind.id}_strong` })),
    ...ROAD_KINDS.map(surface('_bed')),
    ...ROAD_KINDS.map(surface('')),
    line('rail_casing', classIn('rail'), '#a9a9ad', { 11: 1, 14: 2.2, 18: 5 }),
    line('rail', classIn('rail'), PAPER, { 12: 0, 14: 1, 18: 3 }, { 'line-dasharray': [5, 5] }),
  ];
}

function labels(id: string, sourceLayer: string, size: Stops, { layout, paint, ...rest }: Labels): LayerSpecification {
  return {
    id,
    type: 'symbol',
    source: 'openmaptiles',
    'source-layer': sourceLayer,
    ...rest,
    layout: { 'text-field': ['get', 'name'], 'text-font': REGULAR, 'text-size': byZoom(size), ...layout },
    paint: { 'text-color': INK, 'text-halo-color': PAPER, 'text-halo-width': 1.6, ...paint },
  };
}

/** Themes lower a layer's first zoom, so what only clutters the wider view is held back by its filter. */
function detailLabels(): LayerSpecification[] {
  return [
    labels(
      'housenumber',
      'housenumber',
      { 17: 10, 19: 13 },
      {
        filter: fromZoom(17),
        layout: { 'text-field': ['get', 'housenumber'] },
      },
    ),
    labels(
      'poi_parking',
      'poi',
      { 17: 10, 19: 13 },
      {
        filter: ['all', classIn('parking'), fromZoom(17)],
        layout: { 'text-field': '', 'icon-image': 'parking', 'icon-size': 0.8, 'icon-padding': 16 },
      },
    ),
  ];
}

function placeLabels(): LayerSpecification[] {
  // Public buildings come first, shops and offices as there is room for them, what has no name last.
  const isShown: Filter = ['>=', ['zoom'], ['step', ['get', 'rank'], 13, 3, 15, 5, 16, 20, 17]];
  const beside = (icons: Record<string, string>) => ({
    filter: ['all', classIn(...Object.keys(icons)), isShown] as Filter,
    layout: {
      'icon-image': ['match', ['get', 'class'], ...Object.entries(icons).flat(), 'shop'] as unknown as Filter,
      'icon-padding': 6,
      'text-variable-anchor': ['top', 'left', 'right', 'bottom'],
      'text-radial-offset': 0.85,
      'text-justify': 'auto',
      'text-line-height': 1.1,
      'text-max-width': 9,
      'symbol-sort-key': ['get', 'rank'],
    } as Labels['layout'],
  });
  const size = { 14: 10, 18: 14 };
  return [
    ...Object.entries(PLACES).map(([theme, icons]) =>
      labels(`poi_${theme}_label`, 'poi', size, { minzoom: 14, ...beside(icons) }),
    ),
    labels('poi_label', 'poi', size, { minzoom: 14, ...beside(GENERAL_PLACES) }),
  ];
}

/** Water and green are named in italics and in a dark tone of their own colour. */
function landscapeLabels(): LayerSpecification[] {
  const italic = { 'text-font': ITALIC, 'text-max-width': 6, 'text-line-height': 1.1 };
  const onWater = { 'text-color': '#1d5f8a', 'text-halo-color': '#e3f3fc', 'text-halo-width': 1.2 };
  return [
    labels(
      'island_label',
      'place',
      { 15: 11, 17: 14 },
      {
        minzoom: 15,
        filter: ['!', classIn('city', 'town')],
        layout: italic,
      },
    ),
    labels(
      'park_label',
      'park',
      { 13: 10.5, 18: 15 },
      {
        minzoom: 13.5,
        filter: ['!', ['has', 'class']],
        layout: italic,
        paint: { 'text-color': '#23693c', 'text-halo-color': '#f0faf3', 'text-halo-width': 1.4 },
      },
    ),
    labels('water_name', 'water_name', { 13: 11, 17: 15 }, { minzoom: 13, layout: italic, paint: onWater }),
    labels(
      'waterway_name',
      'waterway',
      { 13: 11, 17: 15 },
      {
        minzoom: 13,
        layout: { 'text-font': ITALIC, 'symbol-placement': 'line', 'symbol-spacing': 400, 'text-letter-spacing': 0.1 },
        paint: onWater,
      },
    ),
  ];
}

function streetLabels(): LayerSpecification[] {
  const along = { 'symbol-placement': 'line', 'symbol-spacing': 260, 'text-max-angle': 30 } as const;
  return [
    labels(
      'road_minor_label',
      'transportation_name',
      { 14: 10, 18: 14 },
      {
        filter: ['any', ['all', classIn('minor'), fromZoom(14)], ['all', classIn('service', 'path'), fromZoom(16)]],
        layout: along,
      },
    ),
    labels(
      'road_major_label',
      'transportation_name',
      { 13: 10, 18: 16 },
      {
        filter: ['all', classIn('primary', 'secondary', 'tertiary'), fromZoom(13)],
        layout: along,
      },
    ),
    labels(
      'place_label_town',
      'place',
      { 4: 12, 13: 22 },
      {
        maxzoom: 13.5,
        filter: classIn('city', 'town'),
        layout: { 'text-font': BOLD },
      },
    ),
  ];
}
