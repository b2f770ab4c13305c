/*
 * Holds the state behind one destination search: the text, its status, the rows found and the rows
 * chosen before. Typing and a change of place take the same path, which clears the old results at
 * once and passes a long enough text to the delayed search. The answer comes back as a partial
 * state and is merged into the store. Choosing a row stops whatever is pending and changes the
 * recent rows alone.
 */
import { createStore } from 'zustand/vanilla';
import type { DestinationSearchResult, FoundPlace } from '../../map_clients/geocoding';
import type { GeoPoint } from '../../toolkit/points';
import { createLatestSearch } from './latest_search';

/**
 * Counted after trimming.
 */
const SHORTEST_QUERY = 2;
const MOST_RESULTS = 6;
const MOST_RECENT = 5;

export type SearchRow = { id: string; title: string; subtitle: string; label: string; lat: number; lon: number };

export type DestinationSearchState = {
  query: string;
  status: 'idle' | 'searching' | 'offline' | 'unavailable' | 'results' | 'empty';
  results: SearchRow[];
  attribution: string | null;
  /** What was chosen on this screen, newest first. */
  recent: SearchRow[];
};

const nothingFound = { results: [], attribution: null };

/** The state of one search screen and what happens to it. Close it with the screen. */
export function createDestinationSearch() {
  const state = createStore<DestinationSearchState>(() => ({
    query: '',
    status: 'idle',
    recent: [],
    ...nothingFound,
  }));
  const search = createLatestSearch();
  let countryCode = '';
  let pickup: GeoPoint | null = null;

  function run(query: string): void {
    search.cancel();
    const text = query.trim();
    const canSearch = text.length >= SHORTEST_QUERY;
    // Too short a text comes before a missing country: an empty field is `idle` and lists recent
    // rows even while no country is known, but 'main' is then `unavailable`.
    const status = !canSearch ? 'idle' : countryCode ? 'searching' : 'unavailable';
    // The field shows `query`, so it keeps its spaces; only the request gets the trimmed text.
    state.setState({ query, status, ...nothingFound });
    if (status !== 'searching') return;
    search.start({ text, countryCode, origin: pickup, limit: MOST_RESULTS }, (answer) =>
      state.setState(answeredState(answer)),
    );
  }

  return {
    state,
    type: run,
    /** Where the search takes place; it runs again when that has changed. */
    setPlace(country: string | null | undefined, origin: GeoPoint | null): void {
      // An answer is accepted only while this equals the active country code exactly, hence ' tj'
      // becomes 'TJ'.
      countryCode = (country ?? '').trim().toUpperCase();
      pickup = origin;
      run(state.getState().query);
    },
    choose(row: SearchRow): void {
      search.cancel();
      // Dropped first, so that a repeated choice moves to the front and takes no second place
      // among the five.
      const others = state.getState().recent.filter(({ id }) => id !== row.id);
      state.setState({ recent: [row, ...others].slice(0, MOST_RECENT) });
    },
    close: search.cancel,
  };
}

export type DestinationSearch = ReturnType<typeof createDestinationSearch>;

export const listedRows = ({ status, recent, results }: DestinationSearchState): SearchRow[] =>
  status === 'idle' ? recent : results;

function answeredState(answer: DestinationSearchResult): Partial<DestinationSearchState> {
  // The rows were already cleared when the search began, so a failure changes the status alone; a
  // later repeat may still replace it.
  if (answer.status !== 'ok') return { status: answer.status };
  const results = answer.results.map(searchRow);
  const attribution = answer.results.find((place) => place.attribution)?.attribution ?? null;
  return { status: results.length > 0 ? 'results' : 'empty', results, attribution };
}

/**
 * The id joins position and name, as in '38:68:Main Street', so the same place found by two
 * searches counts as one recent row.
 */
const searchRow = ({ lat, lon, displayName, shortAddress }: FoundPlace): SearchRow => ({
  id: `${lat}:${lon}:${displayName}`,
  title: shortAddress || displayName,
  subtitle: displayName,
  label: displayName,
  lat,
  lon,
});
