import { readUntilAnswered } from '../../../core_api/read_until_answered';
import {
  type FoundPlace,
  resolveAddressLabelAfterReverse,
  reverseGeocodeNominatimTJ,
} from '../../../map_clients/geocoding';
import type { GeoPoint } from '../../../toolkit/points';
import { createLatestSearch } from '../../search/latest_search';
import type { Home } from '../home';
import { whenever } from '../home';
import { type HomeState, noSearch } from '../home_state';
import { isDestinationChosen, searchPanelVisible } from '../selectors';
import { translateWithParams } from '../texts';
import { chooseDestination, rememberPlace } from './destination';
import { chooseStop, finishStopSelection } from './stop';

const SHORTEST_QUERY = 2;
const RESULTS = 5;
/** A tap on a row takes the focus away and must still find the row. */
const BLUR_DELAY_MS = 160;
const ADDRESS_DELAY_MS = 500;

export function changeSearchText(home: Home, destinationQuery: string): void {
  if (destinationQuery === home.get().destinationQuery) return;
  home.set({ ...noSearch, destinationQuery, searchQueryFromChoice: false, activeKey: null });
}

export function recordSearchFocus(home: Home, isFocused: boolean): void {
  home.timers.cancel('searchBlur');
  if (isFocused) home.set({ searchFocused: true });
  else home.timers.start('searchBlur', BLUR_DELAY_MS, () => home.set({ searchFocused: false }));
}

/** Whether the field holds a text to search for. The name of a chosen place is none. */
export const hasQuery = (s: HomeState): boolean =>
  !s.searchQueryFromChoice && s.destinationQuery.trim().length >= SHORTEST_QUERY;

function runDestinationSearch(home: Home) {
  const s = home.get();
  const text = s.destinationQuery.trim();
  const isWanted = searchPanelVisible(s) && hasQuery(s);
  home.set({ ...noSearch, searchLoading: isWanted });
  if (!isWanted) return;
  const search = createLatestSearch();
  search.start({ text, countryCode: s.screenCountryCode, origin: s.confirmedPickup, limit: RESULTS }, (answer) =>
    home.set({
      searchLoading: false,
      searchAnswered: true,
      searchOffline: answer.status === 'offline',
      searchUnavailable: answer.status === 'unavailable',
      searchResults: answer.status === 'ok' ? answer.results : [],
    }),
  );
  return search.cancel;
}

function resetSearchPanelWhenHidden(home: Home): void {
  const s = home.get();
  if (!searchPanelVisible(s)) home.set({ destinationQuery: '', searchFocused: false });
  if (!searchPanelVisible(s) || s.adjustMode !== 'stop') home.set({ showSoftInputOnFocus: true });
}

export function selectDestinationSearchResult(home: Home, { lat, lon, displayName, shortAddress }: FoundPlace): void {
  const s = home.get();
  const address = displayName.trim() || shortAddress.trim();
  const place = { lat, lon, address, label: address || translateWithParams(s, 'home.destination') };
  if (s.adjustMode !== 'stop') {
    if (chooseDestination(home, place)) rememberPlace(place);
  } else if (chooseStop(home, place, { focusMap: false })) {
    finishStopSelection(home, 'select_stop_search');
  }
}

type AddressLabel = 'pickupAddressLabel' | 'dropoffAddressLabel' | 'stopAddressLabel';

/** Fills an empty address once its point has rested. Whoever moves a point empties it; a new stage asks again. */
const lookUpAddress = (label: AddressLabel, pointOf: (s: HomeState) => GeoPoint | null) =>
  whenever(
    (s) => [pointOf(s)?.lat, pointOf(s)?.lon, s[label] === '', s.stage, s.confirmedPickup],
    (home, isCurrent) => {
      const point = pointOf(home.get());
      if (!point || home.get()[label] !== '') return;
      const abort = new AbortController();
      let stopAsking = () => {};
      const ask = async () => {
        const response = await reverseGeocodeNominatimTJ(point.lat, point.lon, { signal: abort.signal });
        if (!isCurrent()) return true;
        const s = home.get();
        const answered = { currentLabel: s[label], currentPoint: pointOf(s), responsePoint: point, response };
        home.set({ [label]: resolveAddressLabelAfterReverse(answered) });
        return response.status === 'ok';
      };
      const timer = setTimeout(() => {
        stopAsking = readUntilAnswered(ask);
      }, ADDRESS_DELAY_MS);
      return () => {
        clearTimeout(timer);
        stopAsking();
        abort.abort();
      };
    },
  );

export const searchReactions = [
  whenever((s) => [searchPanelVisible(s), s.adjustMode], resetSearchPanelWhenHidden),
  whenever((s) => [searchPanelVisible(s), s.destinationQuery, s.searchQueryFromChoice], runDestinationSearch),
  lookUpAddress('pickupAddressLabel', (s) => (s.livePickupSeeded ? s.pickupAddressPoint : null)),
  lookUpAddress('dropoffAddressLabel', (s) =>
    s.adjustMode === 'destination' && isDestinationChosen(s) ? s.destination : null,
  ),
  lookUpAddress('stopAddressLabel', (s) => (s.stage === 'destination' ? s.stop : null)),
];
