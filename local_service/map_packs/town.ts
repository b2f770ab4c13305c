/*
 * Turns the one stored town into a country's copy of it, with points moved to that country and
 * names replaced by local ones. The data file is read and parsed anew on each call, so no two
 * copies share objects.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type CountryCode, placeInTown, type TownCountry } from '../town/countries';
import { localName } from './local_names';

/** Longitude first. */
export type TownPoint = [lon: number, lat: number];
export type TownTags = Record<string, string>;
export type TownWay = { nodes: number[]; tags: TownTags };

/** The streets, buildings and places of one country's copy of the town; ways name their points by index. */
export type Town = {
  countryCode: CountryCode;
  /** The licence line, which goes wherever the data goes. */
  about: string;
  center: TownPoint;
  nodes: TownPoint[];
  ways: TownWay[];
  places: Array<{ at: TownPoint; tags: TownTags }>;
  relations: Array<{ members: Array<{ way: number; role: string }>; tags: TownTags }>;
};

const DATA_FILE = join(__dirname, '..', 'town', 'three_rivers.json');

export function placeTown(country: TownCountry): Town {
  const town = JSON.parse(readFileSync(DATA_FILE, 'utf8')) as Omit<Town, 'countryCode' | 'center'>;
  const { center, countryCode } = country;
  // The stored pairs put longitude first, while placeInTown takes and returns named fields.
  const place = ([lon, lat]: TownPoint): TownPoint => {
    const placed = placeInTown(country, { lat, lon });
    return [round(placed.lon), round(placed.lat)];
  };
  // The local fields are spread last and so replace the stored ones of the same key; tags without
  // a name pass through unchanged.
  const rename = (tags: TownTags) => (tags.name ? { ...tags, ...localName(tags.name, countryCode) } : tags);
  // Points keep their order and number, because the ways refer to them by index.
  return {
    countryCode,
    about: town.about,
    center: [center.lon, center.lat],
    nodes: town.nodes.map(place),
    ways: town.ways.map(({ nodes, tags }) => ({ nodes, tags: rename(tags) })),
    places: town.places.map(({ at, tags }) => ({ at: place(at), tags: rename(tags) })),
    relations: town.relations.map(({ members, tags }) => ({ members, tags: rename(tags) })),
  };
}

function round(degrees: number): number {
  // Six decimals, about 0.1 m on the ground: 38.1234567 becomes 38.123457.
  return Math.round(degrees * 1e6) / 1e6;
}
