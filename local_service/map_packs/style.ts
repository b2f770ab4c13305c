import type {
  ExpressionSpecification,
  LayerSpecification,
  StyleSpecification,
  SymbolLayerSpecification,
} from 'maplibre-gl';
import { type Box, MAX_TILE_ZOOM } from './tiles';
import type { Town } from './town';

type Filter = ExpressionSpecification;
type Stops = ReadonlyArray<readonly [zoom: number, value: number]>;
type Labels = Partial<Pick<SymbolLayerSpecification, 'filter' | 'minzoom' | 'maxzoom' | 'layout' | 'paint'>>;

const REGULAR = ['Noto Sans Regular'];
const BOLD = ['Noto Sans Bold'];
const ITALIC = ['Noto Sans Italic'];
const INK = '#26313c';
const PAPER = '#ffffff';

const byZoom = (stops: Stops) => ['interpolate', ['linear'], ['zoom'], ...stops.flat()] as ExpressionSpecification;
const classIn = (...classes: string[]): Filter => ['in', ['get', 'class'], ['literal', classes]];

/** Each theme of places: its classes, and the icons of those that have another one than their name says. */
const PLACES: Record<string, Record<string, string>> = {
  education: { school: 'school', university: 'school', college: 'school', kindergarten: 'school', library: 'library' },
  medical: { hospital: 'hospital', clinic: 'hospital', doctors: 'hospital' },
  market: { shop: 'shop', grocery: 'grocery', marketplace: 'shop', car_repair: 'car-repair' },
  food: { restaurant: 'restaurant', cafe: 'cafe', fast_food: 'fast-food', bar: 'bar', pub: 'bar' },
  hotel: { lodging: 'lodging', hotel: 'lodging' },
  sport: { fitness_centre: 'fitness-centre', playground: 'playground' },
  attraction: { museum: 'museum', theatre: 'theatre', zoo: 'zoo', art_gallery: 'art-gallery', attraction: 'museum' },
  transport: { parking: 'parking', bus: 'bus', airfield: 'airfield' },
  service: { bank: 'bank', fuel: 'fuel', pharmacy: 'pharmacy', post: 'post', toilets: 'toilet', office: 'suitcase' },
};
const GENERAL_PLACES = {
  park: 'park',
  cemetery: 'cemetery',
  town_hall: 'town-hall',
  fire_station: 'fire-station',
  police: 'police',
};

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
      ...streetLabels(),
      ...placeLabels(),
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
  return [
    fill('landuse_built', 'landuse', '#eceae4', classIn('residential', 'commercial', 'industrial', 'retail')),
    fill('landcover_farmland', 'landcover', '#eef0dc', classIn('farmland')),
    fill('landcover_grass', 'landcover', '#d5e8c8', classIn('grass', 'wetland')),
    fill('landcover_wood', 'landcover', '#bcdcae', classIn('wood')),
    fill('landuse_green', 'landuse', '#cfe5c3', classIn('cemetery', 'pitch', 'track', 'playground')),
    fill('park', 'park', '#c4e3b6'),
    fill('water', 'water', '#a5cfe6'),
    {
      id: 'waterway',
      type: 'line',
      source: 'openmaptiles',
      'source-layer': 'waterway',
      filter: ['!=', ['get', 'class'], 'river'],
      paint: {
        'line-color': '#a5cfe6',
        'line-width': byZoom([
          [10, 0.6],
          [16, 3],
        ]),
      },
    },
    fill('aeroway_area', 'aeroway', '#e6e4ea'),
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

function roads(): LayerSpecification[] {
  const road = (id: string, filter: Filter, color: string, width: Stops, dashes?: number[]) =>
    ({
      id,
      type: 'line',
      source: 'openmaptiles',
      'source-layer': 'transportation',
      filter,
      layout: { 'line-cap': dashes ? 'butt' : 'round', 'line-join': 'round' },
      paint: { 'line-color': color, 'line-width': byZoom(width), ...(dashes && { 'line-dasharray': dashes }) },
    }) as LayerSpecification;
  // The apps' themes give roads that say "major", "minor" or "service" widths for a whole country; a town needs its own.
  const kinds: Array<[id: string, filter: Filter, width: Stops]> = [
    [
      'road_yard',
      classIn('service', 'track'),
      [
        [13, 0.6],
        [15, 1.8],
        [18, 7],
      ],
    ],
    [
      'road_local',
      classIn('minor'),
      [
        [12, 0.8],
        [14, 2.2],
        [16, 5.5],
        [18, 13],
      ],
    ],
    [
      'road_through',
      classIn('tertiary'),
      [
        [10, 0.9],
        [14, 3.2],
        [16, 7],
        [18, 15],
      ],
    ],
    [
      'road_main',
      classIn('primary', 'secondary'),
      [
        [8, 0.8],
        [12, 2.4],
        [14, 4.6],
        [16, 9],
        [18, 18],
      ],
    ],
  ];
  const wider = (width: Stops): Stops => width.map(([zoom, value]) => [zoom, value + (zoom < 14 ? 1 : 2)]);
  const narrow: Stops = [
    [13, 0.8],
    [18, 3],
  ];
  return [
    road('road_path_casing', classIn('path'), '#c9c2b4', narrow),
    road('road_path', classIn('path'), PAPER, narrow, [2, 1.5]),
    ...kinds.map(([id, filter, width]) => road(`${id}_casing`, filter, '#cfcabf', wider(width))),
    // Themes draw roads a little transparent, which would show wherever two meet; a second layer covers that.
    ...['_bed', ''].flatMap((layer) =>
      kinds.map(([id, filter, width]) => road(id + layer, filter, id === 'road_main' ? '#fbe3a4' : PAPER, width)),
    ),
    road('rail_casing', classIn('rail'), '#a9a9ad', [
      [11, 0.8],
      [18, 4],
    ]),
    road(
      'rail',
      classIn('rail'),
      PAPER,
      [
        [11, 0.3],
        [18, 2.4],
      ],
      [4, 4],
    ),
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

function streetLabels(): LayerSpecification[] {
  const along = { 'symbol-placement': 'line', 'symbol-spacing': 320 } as const;
  return [
    labels(
      'housenumber',
      'housenumber',
      [
        [16, 10],
        [19, 13],
      ],
      { minzoom: 16, layout: { 'text-field': ['get', 'housenumber'] } },
    ),
    labels(
      'water_name',
      'waterway',
      [
        [12, 11],
        [16, 15],
      ],
      {
        minzoom: 12,
        layout: { ...along, 'text-font': ITALIC, 'text-letter-spacing': 0.12 },
        paint: { 'text-color': '#2d6f96' },
      },
    ),
    labels(
      'road_minor_label',
      'transportation_name',
      [
        [14, 10],
        [18, 14],
      ],
      { minzoom: 14, filter: classIn('minor', 'service', 'path'), layout: along },
    ),
    labels(
      'road_major_label',
      'transportation_name',
      [
        [12, 10],
        [18, 16],
      ],
      { minzoom: 12, filter: classIn('primary', 'secondary', 'tertiary'), layout: along },
    ),
  ];
}

function placeLabels(): LayerSpecification[] {
  // Car parks and the like have no name, and only clutter the wider view.
  const isShown: Filter = ['any', ['has', 'name'], ['>=', ['zoom'], 16]];
  const beside = (icons: Record<string, string>) => ({
    filter: ['all', classIn(...Object.keys(icons)), isShown] as Filter,
    layout: {
      'icon-image': [
        'match',
        ['get', 'class'],
        ...Object.entries(icons).flat(),
        'shop',
      ] as unknown as ExpressionSpecification,
      'icon-size': 0.9,
      'text-anchor': 'top',
      'text-offset': [0, 0.9],
      'text-max-width': 9,
      'text-optional': true,
      'symbol-sort-key': ['get', 'rank'],
    } as Labels['layout'],
  });
  const size: Stops = [
    [14, 10],
    [18, 14],
  ];
  return [
    ...Object.entries(PLACES).map(([theme, icons]) =>
      labels(`poi_${theme}_label`, 'poi', size, { minzoom: 15, ...beside(icons) }),
    ),
    labels('poi_label', 'poi', size, { minzoom: 13, ...beside(GENERAL_PLACES) }),
    labels(
      'place_label_town',
      'place',
      [
        [4, 12],
        [13, 22],
      ],
      { maxzoom: 14.5, filter: classIn('city', 'town'), layout: { 'text-font': BOLD } },
    ),
    labels(
      'island_label',
      'place',
      [
        [14, 11],
        [17, 14],
      ],
      { minzoom: 14, filter: ['!', classIn('city', 'town')], layout: { 'text-font': ITALIC } },
    ),
  ];
}
