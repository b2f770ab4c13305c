import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useRef } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import type { TextKey } from '../../../localisation/text_keys';
import type { FoundPlace } from '../../../map_clients/geocoding';
import { orvaTheme } from '../../../visual_kit/theme';
import { formatPassengerDistanceMeters } from '../../distance_units';
import { PassengerQuickActions } from '../../overlays/passenger_quick_actions';
import { SheetButton } from '../../sheets/sheet_controls';
import { clearDestinationOrCancelStop } from '../flows/destination';
import { chooseQuickPlace, promptQuickPlaceEdit } from '../flows/quick_places';
import { changeSearchText, hasQuery, recordSearchFocus, selectDestinationSearchResult } from '../flows/search';
import { startAddStop } from '../flows/stop';
import type { HomeState } from '../home_state';
import { searchPanelTop } from '../rules/layout';
import { searchPanelVisible } from '../selectors';
import { distanceUnit } from '../texts';
import { useHome, useHomeValue } from './home_context';

export function SearchPanel() {
  return useHomeValue(searchPanelVisible) ? <SearchBox /> : null;
}

function SearchBox() {
  const home = useHome();
  const top = useHomeValue((s) => searchPanelTop(s.topInset));
  // A mouse takes the focus away when its button goes down; the rows have to stay until it comes up.
  const press = useRef({ isDown: false, tookFocus: false }).current;
  function release(): void {
    if (press.tookFocus) recordSearchFocus(home, false);
    Object.assign(press, { isDown: false, tookFocus: false });
  }
  function handleFocus(isFocused: boolean): void {
    press.tookFocus = !isFocused && press.isDown;
    if (!press.tookFocus) recordSearchFocus(home, isFocused);
  }
  return (
    <View style={[styles.place, { top }]}>
      <View
        style={styles.box}
        onPointerDown={({ nativeEvent }) => {
          press.isDown = nativeEvent.pointerType === 'mouse';
        }}
        onPointerUp={release}
        onPointerLeave={release}
      >
        <SearchField onFocusChange={handleFocus} />
        <ScrollView keyboardShouldPersistTaps="handled" style={styles.below}>
          <SearchStatus />
          <Shortcuts />
          <Results />
        </ScrollView>
      </View>
    </View>
  );
}

function SearchField({ onFocusChange }: { onFocusChange: (isFocused: boolean) => void }) {
  const home = useHome();
  const { t } = useLanguagePreference();
  const input = useRef<TextInput>(null);
  const { query, isStop, showSoftInputOnFocus } = useHomeValue((s) => ({
    query: s.destinationQuery,
    isStop: s.adjustMode === 'stop',
    showSoftInputOnFocus: s.showSoftInputOnFocus,
  }));
  const placeholder = t(isStop ? 'home.searchStop' : 'home.whereToGo');
  /** While a stop is placed the keyboard comes only when the field itself is pressed. */
  function prepareSearchInputPress(): void {
    if (home.get().showSoftInputOnFocus) return;
    home.set({ showSoftInputOnFocus: true });
    requestAnimationFrame(() => input.current?.focus());
  }
  return (
    <View style={styles.field}>
      <MaterialIcons name="search" size={22} color={orvaTheme.accent} aria-hidden />
      <TextInput
        ref={input}
        value={query}
        placeholder={placeholder}
        aria-label={placeholder}
        placeholderTextColor={orvaTheme.textSoft}
        autoCorrect={false}
        autoCapitalize="none"
        returnKeyType="search"
        selectTextOnFocus
        showSoftInputOnFocus={showSoftInputOnFocus}
        onPressIn={prepareSearchInputPress}
        onFocus={() => {
          prepareSearchInputPress();
          onFocusChange(true);
        }}
        onBlur={() => onFocusChange(false)}
        onChangeText={(text) => changeSearchText(home, text)}
        style={styles.input}
      />
      <Pressable
        role="button"
        aria-label={t(isStop ? 'home.cancel' : 'home.clearDestination')}
        onPress={() => clearDestinationOrCancelStop(home)}
        style={({ pressed }) => [styles.clear, pressed && styles.pressed]}
      >
        <MaterialIcons name="close" size={21} color={orvaTheme.textSoft} aria-hidden />
      </Pressable>
    </View>
  );
}

function statusKey(s: HomeState): TextKey | null {
  if (s.searchOffline) return 'home.searchUnavailableOffline';
  if (s.searchUnavailable) return 'home.searchTemporarilyUnavailable';
  if (s.searchLoading) return 'home.searching';
  return s.searchAnswered && s.searchResults.length === 0 ? 'search.noResults' : null;
}

function SearchStatus() {
  const { t } = useLanguagePreference();
  const key = useHomeValue(statusKey);
  if (!key) return null;
  return (
    <Text accessibilityLiveRegion="polite" style={[styles.section, styles.status]}>
      {t(key)}
    </Text>
  );
}

function Shortcuts() {
  const home = useHome();
  const { t } = useLanguagePreference();
  const { isShown, isStop, activeKey, labels } = useHomeValue((s) => ({
    isShown: s.searchFocused && !hasQuery(s),
    isStop: s.adjustMode === 'stop',
    activeKey: s.activeKey,
    labels: s.quickPlaceLabels,
  }));
  if (!isShown) return null;
  return (
    <View style={[styles.section, styles.shortcuts]}>
      <PassengerQuickActions
        variant="search_list"
        activeKey={activeKey}
        attention={isStop}
        labels={labels}
        onHomePress={() => chooseQuickPlace(home, 'home')}
        onWorkPress={() => chooseQuickPlace(home, 'work')}
        onAirportPress={() => chooseQuickPlace(home, 'airport')}
        onRecentPress={() => chooseQuickPlace(home, 'recent')}
        onPlace1Press={() => chooseQuickPlace(home, 'place1')}
        onPlace2Press={() => chooseQuickPlace(home, 'place2')}
        onHomeLongPress={() => promptQuickPlaceEdit(home, 'home')}
        onWorkLongPress={() => promptQuickPlaceEdit(home, 'work')}
        onAirportLongPress={() => promptQuickPlaceEdit(home, 'airport')}
        onPlace1LongPress={() => promptQuickPlaceEdit(home, 'place1')}
        onPlace2LongPress={() => promptQuickPlaceEdit(home, 'place2')}
      />
      {!isStop && <SheetButton icon="add-location-alt" label={t('home.addStop')} onPress={() => startAddStop(home)} />}
    </View>
  );
}

function Results() {
  const results = useHomeValue((s) => s.searchResults);
  const attribution = results.find((place) => place.attribution)?.attribution;
  return (
    <>
      {results.map((place) => (
        <ResultRow key={`${place.lat}:${place.lon}:${place.displayName}`} place={place} />
      ))}
      {attribution && <Text style={styles.attribution}>{attribution}</Text>}
    </>
  );
}

function ResultRow({ place }: { place: FoundPlace }) {
  const home = useHome();
  const distance = formatPassengerDistanceMeters(place.distanceMeters ?? undefined, useHomeValue(distanceUnit));
  return (
    <Pressable
      role="button"
      aria-label={place.displayName}
      onPress={() => selectDestinationSearchResult(home, place)}
      style={({ pressed }) => [styles.section, styles.result, pressed && styles.pressed]}
    >
      <View style={styles.resultTexts}>
        <Text numberOfLines={2} style={styles.name}>
          {place.displayName}
        </Text>
        {!place.displayName.startsWith(place.shortAddress) && (
          <Text numberOfLines={1} style={styles.detail}>
            {place.shortAddress}
          </Text>
        )}
      </View>
      {distance && <Text style={styles.detail}>{distance}</Text>}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 24, right: 24, bottom: 12, zIndex: 1800, pointerEvents: 'box-none' },
  box: {
    flexShrink: 1,
    overflow: 'hidden',
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: orvaTheme.canvasElevated,
    ...orvaTheme.shadow.card,
  },
  below: { flexGrow: 0 },
  field: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingLeft: 14 },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 46,
    padding: 0,
    color: orvaTheme.text,
    fontSize: 16,
    fontWeight: '600',
    outlineWidth: 0,
    outlineStyle: 'solid',
  },
  clear: { width: 46, height: 46, alignItems: 'center', justifyContent: 'center' },
  pressed: { backgroundColor: orvaTheme.surfacePressed },
  section: { paddingHorizontal: 14, paddingVertical: 10, borderTopWidth: 1, borderColor: orvaTheme.border },
  status: { color: orvaTheme.textSoft, fontSize: 14, lineHeight: 20 },
  shortcuts: { gap: 8 },
  result: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 10 },
  resultTexts: { flex: 1, gap: 1 },
  name: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  detail: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 17 },
  attribution: {
    paddingHorizontal: 14,
    paddingBottom: 8,
    color: orvaTheme.textSecondary,
    fontSize: 11,
    lineHeight: 15,
  },
});
