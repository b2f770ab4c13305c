// A bazaar's ground plan: three rows of stalls between two aisles, a gate in the south and steps to one in the north.
import type { GeoPoint } from '../../../src/toolkit/points';
import { idOf, namesOf, onSigns } from '../goods/products';

/**
 * The part of a venue that the plan needs. The stalls decide which trading points are drawn, and
 * the position is where all offsets start.
 */
export type Market = {
  id: string;
  name: string;
  address: string;
  position: GeoPoint;
  town: { countryCode: string };
  /** A stall's label is its row and its number, as "B-2". */
  stalls: readonly (readonly [seller: string, label: string, ...rest: unknown[]])[];
};

/** Metres from the market's middle. */
type Spot = [east: number, north: number];

const METRES_IN_DEGREE = 111_320;
/**
 * Metres north of the middle for each row. The key is also the first letter of its stalls' labels,
 * so a stall with another letter isn't drawn.
 */
const ROWS: Record<string, number> = { A: -20, B: 0, C: 20 };
/**
 * The two ends of every row. Stalls stand 12 metres apart from the western end, so numbers 1 to 5
 * fall between them.
 */
const [WEST, EAST] = [-36, 36];

/**
 * The names are one text per language in the fixed order that namesOf expects. The key goes into
 * the ids and is what join refers to below.
 */
const FACILITIES: Record<string, [kind: string, names: string, spot: Spot]> = {
  gate: ['ENTRANCE', 'Main entrance|Главный вход|Даромадгоҳи асосӣ|Entrada principal|Asosiy kirish', [WEST, -40]],
  north: ['ENTRANCE', 'North entrance|Северный вход|Даромадгоҳи шимолӣ|Entrada norte|Shimoliy kirish', [EAST, 40]],
  parking: ['PARKING_ZONE', 'Car park|Парковка|Таваққуфгоҳ|Estacionamiento|Avtoturargoh', [WEST, -56]],
  scales: [
    'SCALES',
    'Public scales|Контрольные весы|Тарозуи назоратӣ|Báscula pública|Nazorat tarozisi',
    [WEST - 10, 0],
  ],
  tea: ['CAFE', 'Tea house|Чайхана|Чойхона|Casa de té|Choyxona', [EAST + 10, 0]],
};

export function bazaarOf(market: Market) {
  const { lat, lon } = market.position;
  // Turns metres into degrees, longitude first as GeoJSON wants it. A degree of longitude shrinks
  // with the cosine of the latitude: at 60° the cosine is 0.5, so 36 metres east make about
  // 0.00065° while 36 metres north make about 0.00032°.
  const at = ([east, north]: Spot): [number, number] => [
    lon + east / METRES_IN_DEGREE / Math.cos((lat * Math.PI) / 180),
    lat + north / METRES_IN_DEGREE,
  ];
  // The id comes from the market's id and the key, so a key may be used once per market. The label
  // is in the language of the town's signs, and display_names holds all of them.
  const feature = (key: string, kind: string, names: string, geometry: object) => ({
    id: idOf('feature', market.id, key),
    kind,
    label: onSigns(namesOf(names), market.town),
    display_names: namesOf(names),
    address_text: market.address,
    geometry,
    source: { field_verified: true, attribution: market.name },
  });
  const point = (spot: Spot) => ({ type: 'Point', coordinates: at(spot) });
  // The first corner is repeated at the end because a GeoJSON ring must be closed.
  const corners: Spot[] = [
    [-52, -40],
    [52, -40],
    [52, 40],
    [-52, 40],
    [-52, -40],
  ];
  const features = [
    feature(
      'boundary',
      'MARKET_BOUNDARY',
      'Market grounds|Территория рынка|Ҳудуди бозор|Terreno del mercado|Bozor hududi',
      {
        type: 'Polygon',
        coordinates: [corners.map(at)],
      },
    ),
  ];
  const nodes: Array<{ id: string; label: string; feature_id: string; position: [number, number] }> = [];
  const edges: Array<{ id: string; from_node: string; to_node: string; width_m: number; steps: boolean }> = [];
  const nodeId = (key: string) => idOf('node', market.id, key);
  // The feature_id ties a node to the feature whose closing takes it out of the walks. Both ends
  // of a row carry the row's own feature, so closing a row removes them together.
  const addNode = (key: string, label: string, feature_id: string, spot: Spot) =>
    nodes.push({ id: nodeId(key), label, feature_id, position: at(spot) });
  const addPlace = (key: string, kind: string, names: string, spot: Spot) => {
    const place = feature(key, kind, names, point(spot));
    features.push(place);
    addNode(key, place.label, place.id, spot);
  };
  // Joins neighbours in the list. Since slice(1) shifts the positions by one, keys[place] is the
  // key before to: parking, gate, A west gives parking–gate and gate–A west.
  const join = (keys: string[], width_m: number, steps = false) =>
    keys.slice(1).forEach((to, place) => {
      const from = keys[place] ?? '';
      edges.push({
        id: idOf('edge', market.id, from, to),
        from_node: nodeId(from),
        to_node: nodeId(to),
        width_m,
        steps,
      });
    });

  for (const [key, [kind, names, spot]] of Object.entries(FACILITIES)) addPlace(key, kind, names, spot);
  for (const [row, north] of Object.entries(ROWS)) {
    const ends: Spot[] = [
      [WEST, north],
      [EAST, north],
    ];
    const line = feature(row, 'ROW', `Row ${row}|Ряд ${row}|Қатори ${row}|Pasillo ${row}|${row} qator`, {
      type: 'LineString',
      coordinates: ends.map(at),
    });
    features.push(line);
    addNode(`${row} west`, `${row}-0`, line.id, [WEST, north]);
    addNode(`${row} east`, `${row}-6`, line.id, [EAST, north]);
    // Sorted by label so that join links each stall to the one beside it. The filter has already
    // made a copy, so the market's own list keeps its order.
    const stalls = market.stalls.filter(([, label]) => label.startsWith(row)).sort((a, b) => a[1].localeCompare(b[1]));
    for (const [seller, label] of stalls) {
      // "B-2" gives 2, and -36 + 24 puts the stall 12 metres west of the middle.
      const spot: Spot = [WEST + 12 * Number(label.slice(2)), north];
      // A stall's sign reads the same in all five languages.
      addPlace(label, 'TRADING_POINT', Array(5).fill(`${label} · ${seller}`).join('|'), spot);
    }
    // The way along a row runs through its stalls, so a closed stall cuts the row at that place. A
    // row without stalls is joined straight from end to end.
    join([`${row} west`, ...stalls.map(([, label]) => label), `${row} east`], 1.5);
  }
  join(['parking', 'gate', 'A west', 'B west', 'C west'], 3);
  join(['A east', 'B east', 'C east'], 3);
  join(['B west', 'scales'], 2);
  join(['B east', 'tea'], 2);
  // The only edge with steps, and the only one that reaches the north entrance.
  join(['C east', 'north'], 2, true);
  return { features, nodes, edges };
}

export type Bazaar = ReturnType<typeof bazaarOf>;
