/*
 * Ties one search to the life of the screen: country and pickup go in, its state is drawn, and a
 * chosen row leaves as params for the home screen. The drawing is a component of its own that
 * needs just a store and a way to type, so it also works without a real search. It reads a single
 * `status` to pick between a notice, the rows and the message that nothing was found.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, type TextInput, View } from 'react-native';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../../localisation/language_preference';
import { isPassengerHomeRoute } from '../../navigation/navigation_state';
import type { PassengerScreenProps } from '../../navigation/routes';
import { clock } from '../../platform/clock';
import { PageArea } from '../../visual_kit/above_keyboard';
import { OrvaBackgroundLayer } from '../../visual_kit/background_layer';
import { orvaTheme } from '../../visual_kit/theme';
import { createDestinationSearch, type DestinationSearch, listedRows, type SearchRow } from './destination_search';
import { SearchHeader } from './search_header';
import { SearchInput } from './search_input';
import { ResultsList, searchMessage } from './search_results';

export function SearchScreen({ navigation, route }: PassengerScreenProps<'SearchScreen'>) {
  const { context } = useMobileAppContext();
  // Passed uncalled, so React makes the search once, on the first render, and keeps it.
  const [search] = useState(createDestinationSearch);
  const { passengerId, pickup } = route.params ?? {};
  // Taken apart into numbers for the effect below: a new `pickup` object with the same coordinates
  // does not restart the search.
  const [lat, lon] = [pickup?.lat, pickup?.lon];
  const countryCode = context?.country_code;

  // Runs on opening as well, with an empty query that stays `idle`. A country that arrives later
  // repeats what has been typed by then. Comparing with `undefined` keeps 0 as a valid coordinate.
  useEffect(() => {
    search.setPlace(countryCode, lat === undefined || lon === undefined ? null : { lat, lon });
  }, [search, countryCode, lat, lon]);
  // Returns `close` as the cleanup, so a pending request ends with the screen.
  useEffect(() => search.close, [search]);

  const choose = (row: SearchRow) => {
    // Ends a search still pending, so that no answer changes the list after the choice.
    search.choose(row);
    // A home route already in the stack is returned to, whatever its name; otherwise 'Home' is
    // opened.
    const home = navigation.getState().routes.find(isPassengerHomeRoute);
    // `pop` goes back to that route instead of adding a second, and `merge` keeps the params not
    // named here. The time in the nonce makes the params differ even when the same place is chosen
    // again.
    navigation.navigate(
      home?.name ?? 'Home',
      {
        // Left out where unknown, so that the home screen keeps its own.
        ...(passengerId && { passengerId }),
        ...(pickup && { prefillPickup: { lat: pickup.lat, lon: pickup.lon, label: 'Pickup' } }),
        prefillDestination: { lat: row.lat, lon: row.lon, label: row.label },
        openRoutePreview: true,
        prefillNonce: `${clock.now()}_${row.id}`,
      },
      { pop: true, merge: true },
    );
  };
  // A restored stack may hold this screen alone.
  const goBack = () => (navigation.canGoBack() ? navigation.goBack() : navigation.navigate('Home'));
  return <DestinationSearchView search={search} onBack={goBack} onChoose={choose} />;
}

/**
 * The other statuses need no text here: `idle` and `results` show rows, and `empty` has its
 * message in the list.
 */
const statusTexts = {
  searching: 'home.searching',
  offline: 'home.searchUnavailableOffline',
  unavailable: 'home.searchTemporarilyUnavailable',
} as const;

export function DestinationSearchView({
  search,
  onBack,
  onChoose,
}: {
  search: Pick<DestinationSearch, 'state' | 'type'>;
  onBack: () => void;
  onChoose: (row: SearchRow) => void;
}) {
  const { t } = useLanguagePreference();
  const state = useStore(search.state);
  const field = useRef<TextInput>(null);
  // The ref is filled before effects run, and the empty dependency list keeps later renders from
  // pulling the focus back.
  useEffect(() => field.current?.focus(), []);
  const { status, attribution } = state;
  // Also narrows `status` to the keys of `statusTexts`, so a status added here without a text
  // there fails the type check.
  const isWaiting = status === 'searching' || status === 'offline' || status === 'unavailable';
  return (
    <View style={styles.screen}>
      <OrvaBackgroundLayer />
      <PageArea style={styles.screen}>
        <View style={styles.content}>
          <SearchHeader onBack={onBack} />
          <SearchInput value={state.query} onChangeText={search.type} inputRef={field} />
          <Text accessibilityLiveRegion="polite" style={isWaiting ? searchMessage : styles.silent}>
            {isWaiting ? t(statusTexts[status]) : ''}
          </Text>
          <ResultsList results={listedRows(state)} showEmpty={status === 'empty'} onPressItem={onChoose} />
          {status === 'results' && attribution && <Text style={styles.attribution}>{attribution}</Text>}
        </View>
      </PageArea>
    </View>
  );
}

/**
 * The negative margin of `silent` takes back one gap of 12, so the empty notice leaves no space
 * between field and rows.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center', gap: 12, padding: 14 },
  // Stays in the tree: a screen reader speaks what changes in it.
  silent: { height: 0, marginTop: -12 },
  attribution: { color: orvaTheme.textSecondary, fontSize: 12, lineHeight: 16 },
});
