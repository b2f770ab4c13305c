/*
 * Shows the search view in fixed states with no search behind it: each scene lays part of the
 * state over common defaults, puts it in a store and hands that to the view.
 */
import { createStore } from 'zustand/vanilla';
import type { DestinationSearchState, SearchRow } from './destination_search';
import { DestinationSearchView } from './search_screen';

/**
 * The subtitle doubles as the id, so rows in one list need different subtitles.
 */
const row = (title: string, subtitle: string): SearchRow => ({
  id: subtitle,
  title,
  subtitle,
  label: subtitle,
  lat: 0,
  lon: 0,
});
const rows = [
  row('River Street 14', 'River Street 14, Three Rivers'),
  row(
    'Городская клиническая больница скорой медицинской помощи № 4',
    'Городская клиническая больница скорой медицинской помощи № 4, проспект Космонавтов, 118, Три Реки',
  ),
  row('Central Station', 'Central Station, Station Square 1, Three Rivers'),
];
const nothing = () => undefined;

const view = (shown: Partial<DestinationSearchState>) => {
  const state = createStore<DestinationSearchState>(() => ({
    query: 'river',
    status: 'idle',
    results: [],
    attribution: null,
    recent: [],
    ...shown,
  }));
  // Typing changes the text in the field; status and rows stay as the scene set them.
  const search = { state, type: (query: string) => state.setState({ query }) };
  return () => <DestinationSearchView search={search} onBack={nothing} onChoose={nothing} />;
};

/**
 * `recent` leaves the status at `idle`, without which its rows would not be listed. `results`
 * repeats the rows under ids ending in ' 2', since list keys must differ.
 */
export const scenes = {
  opened: view({ query: '' }),
  recent: view({ query: '', recent: rows }),
  searching: view({ status: 'searching' }),
  offline: view({ status: 'offline' }),
  unavailable: view({ status: 'unavailable' }),
  empty: view({ status: 'empty' }),
  results: view({
    query: 'Городская клиническая больница скорой помощи',
    status: 'results',
    results: [...rows, ...rows.map((entry) => ({ ...entry, id: `${entry.id} 2` }))],
    attribution: 'Map data © OpenStreetMap contributors, ODbL 1.0',
  }),
};
