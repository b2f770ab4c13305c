/*
 * Sorts the town's ways, relations and places into the layers of a vector map, giving each feature
 * the zoom from which it counts. Ways become roads, rails, streams or areas; relations become
 * large waters and the town's boundary; places become points. An area may add a second feature, a
 * point for its symbol or name. Street names come last, from a pass of their own that joins the
 * pieces of a street, while the drawn roads stay in their pieces.
 */
import type { Feature, Geometry, Position } from 'geojson';
import type { Town, TownTags, TownWay } from './town';

/** The layers of the OpenMapTiles schema that the town fills. */
export type LayerName =
  | 'water'
  | 'water_name'
  | 'waterway'
  | 'landcover'
  | 'landuse'
  | 'park'
  | 'boundary'
  | 'aeroway'
  | 'transportation'
  | 'building'
  | 'transportation_name'
  | 'place'
  | 'housenumber'
  | 'poi';

/**
 * The zoom lies beside the GeoJSON properties, not among them.
 */
export type MapFeature = Feature & { minZoom: number };
export type MapLayers = Map<LayerName, MapFeature[]>;

type Properties = Record<string, string | number>;
type Add = (layer: LayerName, minZoom: number, geometry: Geometry, properties: Properties) => void;
type Area = { layer: LayerName; minZoom: number; properties: Properties };

/**
 * The table also decides what a road is: a highway value without a row is neither drawn as a road
 * nor given a street label.
 */
const ROADS: Record<string, { class: string; minZoom: number }> = {
  primary: { class: 'primary', minZoom: 7 },
  secondary: { class: 'secondary', minZoom: 9 },
  tertiary: { class: 'tertiary', minZoom: 10 },
  unclassified: { class: 'minor', minZoom: 12 },
  residential: { class: 'minor', minZoom: 12 },
  service: { class: 'service', minZoom: 13 },
  track: { class: 'track', minZoom: 13 },
  footway: { class: 'path', minZoom: 14 },
  path: { class: 'path', minZoom: 14 },
  steps: { class: 'path', minZoom: 14 },
};

/** Tag and value, then the place's class in the schema; the subclass is the value itself. */
const PLACES_OF_INTEREST: Record<string, string> = {
  'amenity=restaurant': 'restaurant',
  'amenity=cafe': 'cafe',
  'amenity=bank': 'bank',
  'amenity=fire_station': 'fire_station',
  'amenity=townhall': 'town_hall',
  'amenity=post_office': 'post',
  'amenity=school': 'school',
  'amenity=library': 'library',
  'amenity=theatre': 'theatre',
  'amenity=toilets': 'toilets',
  'amenity=parking': 'parking',
  'leisure=fitness_centre': 'fitness_centre',
  'leisure=playground': 'playground',
  'tourism=zoo': 'zoo',
  'tourism=artwork': 'art_gallery',
  'shop=car_repair': 'car_repair',
};

/** The order in which places win over each other where labels are crowded. */
const RANKS: Record<string, number> = {
  town_hall: 1,
  fire_station: 1,
  airfield: 1,
  school: 2,
  library: 2,
  post: 3,
  theatre: 3,
  bank: 4,
};

export function mapLayers(town: Town): MapLayers {
  const layers: MapLayers = new Map();
  // A layer comes into being with its first feature, so a layer that the town doesn't fill is
  // absent from the map, not empty.
  const add: Add = (layer, minZoom, geometry, properties) => {
    const features = layers.get(layer) ?? [];
    layers.set(layer, features);
    features.push({ type: 'Feature', geometry, properties, minZoom });
  };
  const line = (way: TownWay): Position[] => way.nodes.map((node) => town.nodes[node] as Position);

  for (const way of town.ways) {
    const { tags } = way;
    const points = line(way);
    // A ring repeats its first node at the end, so even a triangle has four nodes. Fewer would
    // make no valid GeoJSON polygon.
    const closed = way.nodes.length > 3 && way.nodes[0] === way.nodes[way.nodes.length - 1];
    const road = ROADS[tags.highway ?? ''];
    // Roads, rails and streams are tested before closed shapes, so a road that runs in a loop
    // stays a line and isn't filled as an area.
    if (road) {
      add(
        'transportation',
        road.minZoom,
        { type: 'LineString', coordinates: points },
        roadProperties(tags, road.class),
      );
    } else if (tags.railway) {
      const properties = { class: 'rail', subclass: tags.railway };
      add('transportation', 11, { type: 'LineString', coordinates: points }, properties);
    } else if (tags.waterway) {
      add('waterway', 9, { type: 'LineString', coordinates: points }, { class: tags.waterway, ...names(tags) });
    } else if (closed) {
      const geometry: Geometry = { type: 'Polygon', coordinates: [points] };
      const area = areaOf(tags);
      if (area) add(area.layer, area.minZoom, geometry, area.properties);
      addPlaceOfInterest(add, center(points), tags, true);
    }
  }
  for (const { members, tags } of town.relations) {
    const outlines = members.map(({ way }) => line(town.ways[way] as TownWay));
    if (tags.natural === 'water') {
      // Each member way becomes a polygon of its own, without holes, so it has to be a closed ring
      // by itself.
      const geometry: Geometry = { type: 'MultiPolygon', coordinates: outlines.map((outline) => [outline]) };
      add('water', 0, geometry, { class: 'river' });
    } else if (tags.place) {
      for (const outline of outlines) {
        add('boundary', 10, { type: 'LineString', coordinates: outline }, { admin_level: 8 });
      }
      // The town's label stands at its given center, not in the middle of its boundary.
      const crossing = town.center;
      add('place', 4, { type: 'Point', coordinates: crossing }, { class: tags.place, rank: 5, ...names(tags) });
    }
  }
  for (const { at, tags } of town.places) {
    if (tags.place)
      add('place', 14, { type: 'Point', coordinates: at }, { class: tags.place, rank: 9, ...names(tags) });
    addPlaceOfInterest(add, at, tags, false);
    const number = tags['addr:housenumber'];
    if (number) add('housenumber', 14, { type: 'Point', coordinates: at }, { housenumber: number });
  }
  for (const { points, tags } of joinStreets(town)) {
    const road = ROADS[tags.highway ?? ''];
    if (!road) continue;
    const properties = {
      class: road.class,
      ...(tags.ref && { ref: tags.ref, ref_length: tags.ref.length }),
      ...names(tags),
    };
    // Labels wait for zoom 10 even where the road shows earlier: a primary road is drawn from 7
    // and named from 10, a service road has 13 for both.
    add('transportation_name', Math.max(road.minZoom, 10), { type: 'LineString', coordinates: points }, properties);
  }
  return layers;
}

/**
 * Spreading a missing or false value adds nothing, so a property is there only when its tag is.
 * The layer tag is text and becomes a number.
 */
function roadProperties(tags: TownTags, roadClass: string): Properties {
  return {
    class: roadClass,
    ...(roadClass === 'path' && { subclass: tags.highway ?? 'path' }),
    ...(tags.service && { service: tags.service }),
    ...(tags.bridge && { brunnel: 'bridge' }),
    ...(tags.layer && { layer: Number(tags.layer) }),
    ...(tags.oneway === 'yes' && { oneway: 1 }),
    ...(tags.surface && { surface: tags.surface === 'unpaved' ? 'unpaved' : 'paved' }),
  };
}

/** The names of each language in both spellings of the schema, and the local one split by its script. */
function names(tags: TownTags): Properties {
  const { name } = tags;
  if (!name) return {};
  // A single Cyrillic letter makes the name count as not Latin. "кӯчаи Боғ" then goes under
  // "name:nonlatin" and its English "Garden Street" under "name:latin"; "Bogʻ koʻchasi" is itself
  // the Latin name and has no other.
  const isLatin = !/\p{Script=Cyrillic}/u.test(name);
  const english = tags['name:en'] ?? name;
  return {
    name,
    name_en: english,
    'name:latin': isLatin ? name : english,
    ...(!isLatin && { 'name:nonlatin': name }),
    ...Object.fromEntries(Object.entries(tags).filter(([key]) => key.startsWith('name:'))),
  };
}

/**
 * The first match wins, so the order matters. A school's building is drawn as a building, not as
 * school grounds, and the two special uses of land stand before the line that takes any other
 * landuse as its class. Without a match no area is drawn, though the caller may still add a point.
 */
function areaOf(tags: TownTags): Area | undefined {
  const { natural, leisure, landuse, amenity } = tags;
  const grown = (landClass: string, subclass: string): Area => ({
    layer: 'landcover',
    minZoom: 9,
    properties: { class: landClass, subclass },
  });
  const used = (landClass: string): Area => ({ layer: 'landuse', minZoom: 11, properties: { class: landClass } });
  if (tags.building) return { layer: 'building', minZoom: 13, properties: {} };
  if (natural === 'water') return { layer: 'water', minZoom: 8, properties: { class: tags.water ?? 'lake' } };
  if (leisure === 'swimming_pool') return { layer: 'water', minZoom: 14, properties: { class: leisure } };
  if (leisure === 'park') return { layer: 'park', minZoom: 10, properties: { class: 'public_park', ...names(tags) } };
  if (natural === 'wood') return grown('wood', 'wood');
  if (natural === 'wetland') return grown('wetland', 'wetland');
  if (natural === 'scrub') return grown('grass', 'scrub');
  if (landuse === 'farmland') return grown('farmland', 'farmland');
  if (landuse === 'recreation_ground') return grown('grass', 'recreation_ground');
  if (landuse) return used(landuse);
  if (leisure === 'pitch' || leisure === 'track' || leisure === 'playground') return used(leisure);
  if (amenity === 'school') return used('school');
  if (amenity === 'parking') return used('parking');
  // The English name is asked because the plain one changes with the country.
  if (tags['name:en']?.endsWith('Airport'))
    return { layer: 'aeroway', minZoom: 10, properties: { class: 'aerodrome' } };
  return undefined;
}

/** Parks and ponds carry their name at a point of their own, as places do. */
function addPlaceOfInterest(add: Add, at: Position, tags: TownTags, isArea: boolean): void {
  const point: Geometry = { type: 'Point', coordinates: at };
  const named = names(capitalised(tags));
  if (tags.name && (tags.leisure === 'park' || tags.landuse === 'cemetery')) add('park', 13, point, named);
  if (tags.name && tags.natural === 'water') add('water_name', 12, point, { class: 'lake', ...named });
  // The first of these keys that is set decides alone: a cafe that is also an artwork counts as a
  // cafe.
  const key = ['amenity', 'leisure', 'tourism', 'shop', 'office'].find((name) => tags[name]);
  const value = key && tags[key];
  const airport = tags['name:en']?.endsWith('Airport');
  // Shops and offices without a row fall back to their key: shop=books gets the class "shop" and
  // the subclass "books", while shop=car_repair has a class of its own.
  const found = PLACES_OF_INTEREST[`${key}=${value}`] ?? (key === 'shop' || key === 'office' ? key : undefined);
  const placeClass = airport ? 'airfield' : found;
  // Unnamed places show only where they are drawn as areas anyway, such as a car park.
  if (!placeClass || (!tags.name && !isArea && placeClass !== 'toilets')) return;
  // A smaller rank wins. A named town hall has 1 and shows from zoom 13, a named cafe has 6 and
  // shows from 14, and unnamed places come last with 20.
  const rank = tags.name ? (RANKS[placeClass] ?? 6) : 20;
  const properties = { class: placeClass, subclass: value ?? placeClass, rank, ...named };
  add('poi', rank < 3 ? 13 : 14, point, properties);
}

/** Within an address these names begin with a small letter; alone on the map they don't. */
const capitalised = (tags: TownTags): TownTags =>
  tags.name ? { ...tags, name: tags.name.charAt(0).toUpperCase() + tags.name.slice(1) } : tags;

/**
 * This is the middle of the bounding box, so the repeated last point of a ring doesn't shift it.
 * In a bent shape it may lie outside the outline.
 */
function center(outline: Position[]): Position {
  const lons = outline.map(([lon = 0]) => lon);
  const lats = outline.map(([, lat = 0]) => lat);
  return [(Math.min(...lons) + Math.max(...lons)) / 2, (Math.min(...lats) + Math.max(...lats)) / 2];
}

/** A street lies in many short ways; whole, it has room for its name. */
function joinStreets(town: Town): Array<{ points: Position[]; tags: TownTags }> {
  const streets = new Map<string, Array<{ nodes: number[]; tags: TownTags }>>();
  for (const { nodes, tags } of town.ways) {
    if (!tags.highway || !tags.name) continue;
    // Pieces join only if name, kind of road and number agree, since the label's class and ref are
    // taken from one piece for the whole.
    const key = `${tags.name}|${tags.highway}|${tags.ref ?? ''}`;
    const parts = streets.get(key) ?? [];
    streets.set(key, parts);
    let joined = { nodes: [...nodes], tags };
    // Parts kept under one key never share an end, so a new way joins at most one part at each of
    // its ends. With [1,2] and [3,4] kept, [2,3] first makes [1,2,3] and then [1,2,3,4]. A part
    // must leave the list before it is joined, or it would be found again without end.
    for (let other = touching(parts, joined.nodes); other; other = touching(parts, joined.nodes)) {
      parts.splice(parts.indexOf(other), 1);
      joined = { nodes: join(other.nodes, joined.nodes), tags };
    }
    parts.push(joined);
  }
  return [...streets.values()].flat().map(({ nodes, tags }) => ({
    points: nodes.map((node) => town.nodes[node] as Position),
    tags,
  }));
}

/**
 * Looks at end nodes only; streets that cross in the middle of a way don't count as touching.
 */
function touching<Part extends { nodes: number[] }>(parts: Part[], nodes: number[]): Part | undefined {
  const ends = [nodes[0], nodes[nodes.length - 1]];
  return parts.find((part) => ends.includes(part.nodes[0]) || ends.includes(part.nodes[part.nodes.length - 1]));
}

/**
 * Expects two lists that share an end, and drops the shared node once so that it isn't doubled.
 */
function join(one: number[], two: number[]): number[] {
  if (one[one.length - 1] === two[0]) return [...one, ...two.slice(1)];
  if (one[0] === two[two.length - 1]) return [...two, ...one.slice(1)];
  // Both lists start or both end at the shared node, so one has to be turned: [2,1] and [2,3] give
  // [3,2,1], [1,2] and [3,2] give [1,2,3]. The direction of a way can be lost by this, so the
  // result suits labels but not one-way roads.
  const turned = [...two].reverse();
  return one[0] === two[0] ? [...turned, ...one.slice(1)] : [...one, ...turned.slice(1)];
}
