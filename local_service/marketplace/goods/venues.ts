/*
 * Lays out the same five venues in each shopping town and gives their public form. VENUES crosses
 * SHOPPING_TOWNS with PLANS once, when the module loads; `stock.ts` then walks the stalls and
 * shoppers of each venue to fill it with goods. Ids are built from the parts above them, from town
 * to venue to point, so a renamed plan changes the ids all the way down. Being a market decides
 * whether a venue has shoppers, finds and a photo.
 */
import { PACKAGED_PHOTO_URL } from '../../../src/marketplace/discovery/places/packaged_photo';
import { placeInTown, TOWN_CENTER, TOWN_COUNTRIES } from '../../town/countries';
import type { World } from '../../world';
import type { SourceVenue } from '../baskets/sources';
import { CATEGORIES, idOf, type Names, namesOf, onSigns } from './products';

/** A seller and the shelves of `products.ts` that they fill. */
type Stall = [seller: string, label: string, shelves: number[]];
/**
 * The names are one text with `|` between the languages. North and east are added to the latitude
 * and longitude of TOWN_CENTER before placeInTown moves the point to its town.
 */
type Plan = [names: string, kind: string, north: number, east: number, stalls: Stall[]];

const EVERYTHING = [0, 1, 2, 3, 4];

const PLANS: Plan[] = [
  [
    'Green Bazaar|Зелёный базар|Бозори Сабз|Bazar Verde|Yashil bozor',
    'MARKET',
    0.002,
    -0.002,
    [
      ['Bahor', 'A-1', [0, 1]],
      ['Dehqon', 'A-4', [0, 1]],
      ['Zarina', 'B-2', [2, 4]],
      ['Tandur', 'C-1', [3]],
      ['Bahor', 'B-5', [0, 2]],
    ],
  ],
  [
    'Riverside Centre|ТЦ «Набережный»|Маркази «Соҳил»|Centro Ribera|«Sohil» markazi',
    'SHOPPING_CENTER',
    -0.004,
    0.003,
    [
      ['Shirin', '1-12', [2, 3]],
      ['Choykhona', '2-03', [2, 4]],
    ],
  ],
  [
    'Plenty|Супермаркет «Изобилие»|Супермаркети «Фаровон»|Abundancia|«Farovon» supermarketi',
    'SUPERMARKET',
    0.005,
    0.004,
    [['Farovon', '1', EVERYTHING]],
  ],
  [
    'Corner Shop|Магазин на углу|Мағозаи сари кӯча|Tienda de la esquina|Burchakdagi do‘kon',
    'STORE',
    -0.002,
    -0.004,
    [['Hamsoya', '1', [3, 4]]],
  ],
  ['Orchard|Лавка «Сад»|Дӯкони «Боғ»|El Huerto|«Bog‘» do‘koni', 'STORE', 0.001, 0.006, [['Boghbon', '1', [0, 2]]]],
];

/**
 * A country needs a street here for its towns to have venues. A new one also needs entries in
 * PER_SOMONI and ORIGINS in `stock.ts`, or its prices stay in somoni amounts and the origin is
 * undefined.
 */
const STREETS: Record<string, string> = { TJ: 'хиёбони Рӯдакӣ', RU: 'Садовая улица' };

export type Venue = SourceVenue & { names: Names; stalls: Stall[] };

export const SHOPPING_TOWNS = TOWN_COUNTRIES.filter((town) => town.countryCode in STREETS);

/**
 * House numbers follow the place in PLANS: 12, 29, 46, 63, 80. The whole names row goes into the
 * id, so correcting one translation gives the venue a new id.
 */
export const VENUES: readonly Venue[] = SHOPPING_TOWNS.flatMap((town) =>
  PLANS.map(([row, kind, north, east, stalls], at) => ({
    id: idOf('venue', town.cityCode, row),
    revision: 1,
    name: onSigns(namesOf(row), town),
    names: namesOf(row),
    address: `${STREETS[town.countryCode]}, ${12 + at * 17}`,
    kind,
    position: placeInTown(town, { lat: TOWN_CENTER.lat + north, lon: TOWN_CENTER.lon + east }),
    town,
    stalls,
  })),
);

/**
 * The label makes the point and the seller makes the business: Bahor's stalls A-1 and B-5 are two
 * points of one business. Labels must differ within a venue, or two stalls would share a point and
 * their common goods one source.
 */
export const sellingPoint = (venue: Venue, [sellerName, label]: Stall) => ({
  id: idOf('point', venue.id, label),
  label,
  businessId: idOf('business', venue.id, sellerName),
  sellerName,
});

export const isMarket = (venue: SourceVenue): boolean => venue.kind === 'MARKET';

/** Open round the clock, so that an order can be tried at any hour. */
const HOURS = [1, 2, 3, 4, 5, 6, 7].map((day) => ({ day, opens: '00:00', closes: '24:00' }));

export function publicVenue(world: World, venue: Venue) {
  const { id, revision, name, names, address, kind, position, town } = venue;
  return {
    id,
    venue_id: id,
    revision,
    venue_revision: revision,
    name,
    display_names: names,
    venue_kind: kind,
    address,
    position,
    country_code: town.countryCode,
    city_id: town.cityId,
    city_code: town.cityCode,
    city_name: town.cityName,
    preparation_mode: 'SELLER_PREPARED',
    availability: { state: 'OPEN', server_time: world.clock.iso(), closing_soon: false, blockers: [] },
    venue_facts: {
      kind,
      physical_location: { latitude: Number(position.lat.toFixed(6)), longitude: Number(position.lon.toFixed(6)) },
      operating_hours: HOURS,
      operating_timezone: town.timezone,
      presentation_photo: isMarket(venue)
        ? { image_url: PACKAGED_PHOTO_URL, attribution: 'ORVA', license: 'CC0' }
        : null,
      source_types: ['REGISTERED_SELLER', ...(isMarket(venue) ? ['ZEMRA_OBSERVED', 'FIND_FOR_ME'] : [])],
    },
  };
}

/**
 * The order has a meaning: the place in the list picks the specialization here and the shelf in
 * `stock.ts`. The counts run 214, 147, 80, 13, so a fifth name would come out below zero.
 */
export const shoppersOf = (venue: SourceVenue) =>
  (isMarket(venue) ? ['Farrukh', 'Madina', 'Rustam', 'Zarina'] : []).map((name, at) => ({
    id: idOf('shopper', venue.id, name),
    venue_id: venue.id,
    public_name: name,
    specialization: CATEGORIES[at] && onSigns(CATEGORIES[at].names, venue.town),
    completed_collection_count: 214 - at * 67,
    available: true,
  }));
