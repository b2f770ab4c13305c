/*
 * Finds places by typed text and names the place at a point, both from the town's address book. A
 * search breaks query and addresses into the same plain words, keeps what matches in one of the
 * reader's languages, then sorts by rank and distance. The reverse lookup leaves the choice of
 * house or street to `addressAt`. Nothing here keeps state between requests.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../refusal';
import { type Address, addressAt, addressesOf, answerLanguages } from './addresses';
import { metresBetween, type Point, townAt, townIn } from './countries';

type SearchQuery = { q?: string; limit?: string; country_code?: string; near_lat?: string; near_lon?: string };
type ReverseQuery = { lat?: string; lon?: string; country_code?: string };

const ATTRIBUTION = 'Map data © OpenStreetMap contributors, ODbL 1.0';
const MOST_RESULTS = 10;

export function registerGeocoding(app: FastifyInstance): void {
  app.get<{ Querystring: SearchQuery }>('/api/geocode/search', async ({ query, headers }) => {
    const town = townIn(query.country_code ?? '');
    if (!town) throw new Refusal(422, 'country_code_required');
    if (!query.q?.trim()) throw new Refusal(422, 'query_required');
    const words = wordsOf(query.q);
    // Without a usable point the distances count from the town's center.
    const near = readPoint(query.near_lat, query.near_lon) ?? town.center;
    const languages = answerLanguages(town, headers['accept-language']);
    // A text without a letter or a number names no place.
    const known = words.length > 0 ? addressesOf(town) : [];
    const found = known.flatMap((address) => {
      // The first language that matches is also the one used for ranking and for the answer, so a
      // person who types Russian reads Russian. The full text holds the city, so a city's name
      // alone matches every address.
      const language = languages.find((candidate) => matches(address.full[candidate], words));
      return language ? [{ address, language, rank: rankOf(address.title[language], words) }] : [];
    });
    // Distance decides only between equal ranks.
    found.sort((a, b) => a.rank - b.rank || metresBetween(near, a.address.at) - metresBetween(near, b.address.at));
    // "50" gives 10 and "-3" gives 1; "0", like a missing limit or one that is no number, gives
    // 10.
    const limit = Math.min(MOST_RESULTS, Math.max(1, Number(query.limit) || MOST_RESULTS));
    return {
      results: found.slice(0, limit).map(({ address, language }) => placeRecord(address, language)),
      attribution: ATTRIBUTION,
    };
  });

  app.get<{ Querystring: ReverseQuery }>('/api/geocode/reverse', async ({ query, headers }) => {
    const point = readPoint(query.lat, query.lon);
    if (!point) throw new Refusal(422, 'location_required');
    // A country code that is given but unknown is not replaced by a guess from the point: it leads
    // to the empty address below.
    const town = query.country_code ? townIn(query.country_code) : townAt(point);
    const address = town && addressAt(town, point);
    if (!address) return { address: '', full_address: '', attribution: ATTRIBUTION };
    const language = answerLanguages(town, headers['accept-language'])[0] ?? 'en';
    return { address: address.title[language], full_address: address.full[language], attribution: ATTRIBUTION };
  });
}

const placeRecord = ({ at, title, full }: Address, language: keyof Address['title']) => ({
  ...at,
  title: title[language],
  full: full[language],
});

/** Every word begins one of the text's words, whatever the case, the accents and the kind of apostrophe. */
function matches(text: string, words: readonly string[]): boolean {
  const own = wordsOf(text);
  // The order of the words does not matter. An empty list would match every text, which is why the
  // search checks for words first.
  return words.every((word) => own.some((candidate) => candidate.startsWith(word)));
}

/** Names that begin with what was typed come first, then names that hold it, then places that only lie there. */
function rankOf(title: string, words: readonly string[]): number {
  if (!matches(title, words)) return 2;
  // For "park", the title "Park Street" ranks 0 and "Old Park" ranks 1.
  return wordsOf(title)[0]?.startsWith(words[0] ?? '') ? 0 : 1;
}

/**
 * NFKD parts a letter from its accent, so "é" becomes "e" once marks are removed. Apostrophes
 * vanish without splitting the word.
 */
const wordsOf = (text: string): string[] =>
  text
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[\p{M}'ʻʼ‘’`]/gu, '')
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);

function readPoint(lat: string | undefined, lon: string | undefined): Point | null {
  // `||` also turns an empty text into NaN, where `Number('')` would give 0.
  const point = { lat: Number(lat || Number.NaN), lon: Number(lon || Number.NaN) };
  // Comparisons with NaN are false, so one bad coordinate makes the whole point null.
  return Math.abs(point.lat) <= 90 && Math.abs(point.lon) <= 180 ? point : null;
}
