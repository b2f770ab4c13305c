/*
 * Builds a book of addresses for each country's copy of the town and answers from it by point or
 * as a whole. The first request for a country writes the book from the map's ways and places;
 * later ones share the same array, so callers must not change or reorder it. Texts are written in
 * every listed language at once, and `answerLanguages` gives the order in which a caller should
 * try them.
 */
import { CITIES, localName, type NameLanguage } from '../map_packs/local_names';
import { placeTown, type TownPoint, type TownTags } from '../map_packs/town';
import { type CountryCode, metresBetween, type Point, type TownCountry } from './countries';
import { nearestNamedStreet } from './streets';

type Texts = Record<NameLanguage, string>;
/** A house, a named place or a street, as people in each language call it. */
export type Address = { at: Point; title: Texts; full: Texts; isHouse: boolean };

const LANGUAGES: readonly NameLanguage[] = ['en', 'ru', 'tg', 'uz', 'es'];
const SIGN_LANGUAGE: Record<CountryCode, NameLanguage> = { TJ: 'tg', UZ: 'uz', RU: 'ru', US: 'en' };
const AT_THE_DOOR_M = 25;
const ON_THE_STREET_M = 200;

const books = new Map<CountryCode, Address[]>();

/** Everything in a country's town that has a name or a number. */
export function addressesOf(town: TownCountry): Address[] {
  const held = books.get(town.countryCode) ?? writeBook(town);
  books.set(town.countryCode, held);
  return held;
}

/** The languages in which to answer: those asked for, then that of the country's signs. */
export function answerLanguages(town: TownCountry, accepted = ''): NameLanguage[] {
  // Cut to two letters, so "es-419" counts as "es". The order is that of the header; weights such
  // as ";q=0.8" are not compared.
  const asked = accepted.split(',').map((range) => range.trim().slice(0, 2).toLowerCase());
  const known = asked.filter((code): code is NameLanguage => (LANGUAGES as readonly string[]).includes(code));
  // The set keeps the first of each duplicate, so "ru" in Tajikistan gives ru, tg, en, uz, es. The
  // list is never empty, even without a header.
  return [...new Set([...known, SIGN_LANGUAGE[town.countryCode], ...LANGUAGES])];
}

/** The house at a point, else its street; null far from any. */
export function addressAt(town: TownCountry, point: Point): Pick<Address, 'title' | 'full'> | null {
  // `filter` makes a new array, so sorting by distance leaves the shared book in its order.
  const houses = addressesOf(town)
    .filter(({ isHouse }) => isHouse)
    .map((address) => ({ address, metres: metresBetween(point, address.at) }))
    .sort((a, b) => a.metres - b.metres);
  if (houses[0] && houses[0].metres <= AT_THE_DOOR_M) return houses[0].address;
  const street = nearestNamedStreet(town, point, ON_THE_STREET_M);
  if (!street) return null;
  // The street is known by the name on its signs, so titles are compared in that language. Streets
  // stand first in the book and win over a place of the same name.
  return addressesOf(town).find(({ title }) => title[SIGN_LANGUAGE[town.countryCode]] === street.name) ?? null;
}

function writeBook(town: TownCountry): Address[] {
  const { ways, places, nodes } = placeTown(town);
  // One entry for each street name: of several ways, the one with the most nodes gives the
  // position, and the first wins a tie.
  const streets = new Map<string, Address & { points: number }>();
  const others: Address[] = [];
  for (const { tags, nodes: line } of ways) {
    // A line of five nodes gives index 2. An empty line or an unknown node gives nothing, and the
    // way is skipped.
    const middle = nodes[line[Math.floor(line.length / 2)] as number];
    if (!middle || !tags.name) continue;
    if (!tags.highway) others.push(...entries(tags, middle, town));
    else if ((streets.get(tags.name)?.points ?? 0) < line.length) {
      streets.set(tags.name, { ...entry(namesIn(tags), middle, town), points: line.length });
    }
  }
  others.push(...places.flatMap(({ at, tags }) => entries(tags, at, town)));
  return [...streets.values(), ...others];
}

/** A place with a name and a number is found under both. */
function entries(tags: TownTags, at: TownPoint, town: TownCountry): Address[] {
  const { 'addr:street': street, 'addr:housenumber': number } = tags;
  // A number without a street, or a street without a number, makes no house.
  const house = street && number ? houseIn(localName(street, town.countryCode), number) : null;
  return [
    ...(tags.name ? [entry(namesIn(tags), at, town, house)] : []),
    ...(house ? [{ ...entry(house, at, town), isHouse: true }] : []),
  ];
}

function entry(title: Texts, [lon, lat]: TownPoint, town: TownCountry, house: Texts | null = null): Address {
  // Empty parts are dropped, so a place without a house reads "title, city" with no stray comma.
  const full = inEach((language) =>
    [title[language], house?.[language], CITIES[town.countryCode][language]].filter(Boolean).join(', '),
  );
  return { at: { lat, lon }, title, full, isHouse: false };
}

const houseIn = (street: TownTags, number: string): Texts =>
  inEach((language) => {
    const name = street[`name:${language}`] ?? '';
    // Number 12 is written "12 name" in English, "name, 12-uy" in Uzbek and "name, 12" in the
    // others.
    return language === 'en' ? `${number} ${name}` : language === 'uz' ? `${name}, ${number}-uy` : `${name}, ${number}`;
  });

const namesIn = (tags: TownTags): Texts => inEach((language) => tags[`name:${language}`] ?? tags.name ?? '');

const inEach = (write: (language: NameLanguage) => string): Texts =>
  Object.fromEntries(LANGUAGES.map((language) => [language, write(language)])) as Texts;
