import { useEffect } from 'react';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import type { TextKey } from '../../../localisation/text_keys';
import type { FoundPlace } from '../../../map_clients/geocoding';
import { onBackButton } from '../../../platform/back_button';
import { keyboard } from '../../../platform/keyboard';
import { mapColors, orvaTheme, rideColors } from '../../../visual_kit/theme';
import { reportHeight, routeEditPanelTopPx } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import type { RideState } from '../../ride_state';
import { confirmPassengerRouteEdit } from '../../route_edit/change_route';
import { closePassengerRouteEdit } from '../../route_edit/edit_mode';
import { choosePassengerRouteEditPlace, typeRouteEditQuery } from '../../route_edit/place_search';
import { usesLargeText } from '../../selectors';
import { onCard, RideButton } from '../ride_button';
import { layer, rideLook } from '../ride_look';

const TEXTS = {
  dropoff: { title: 'activeRide.chooseNewDropoff', field: 'home.whereToGo', confirm: 'home.confirmDropoff' },
  stop: { title: 'activeRide.chooseStop', field: 'home.searchStop', confirm: 'home.confirmStop' },
} as const;

const SECONDARY_INK = '#4B5563';

const isLocked = (s: RideState) => s.routeMutationBusy || !s.fareRecoveryHydrated;

/** Where the passenger names another drop-off or a stop, by moving the map under it or by searching. */
export function RouteEditPanel({ mode }: { mode: keyof typeof TEXTS }) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const { query, locked, isSaving, hasPoint, top, isFocused, hasLargeText } = useRideValue((s) => ({
    query: s.placeSearchQuery,
    locked: isLocked(s),
    isSaving: s.routeMutationBusy,
    hasPoint: s.routeEditPoint !== null,
    top: routeEditPanelTopPx(s),
    isFocused: s.screenFocused,
    hasLargeText: usesLargeText(s),
  }));
  useEffect(() => {
    if (!isFocused) return;
    return onBackButton(() => {
      if (!isLocked(ride.get())) closePassengerRouteEdit(ride);
      return true;
    });
  }, [ride, isFocused]);

  const texts = TEXTS[mode];
  const button = { feel: onCard(0.55), style: hasLargeText ? styles.wide : rideLook.share };
  const confirm = () => {
    keyboard.dismiss();
    return confirmPassengerRouteEdit(ride);
  };
  return (
    <View
      style={[styles.place, { top }]}
      onLayout={({ nativeEvent }) => reportHeight(ride, 'routeEditPanelHeightPx', nativeEvent.layout.height)}
    >
      <View style={styles.card}>
        <View>
          <Text role="heading" style={[rideLook.title, styles.ink]}>
            {t(texts.title)}
          </Text>
          <Text style={styles.secondary}>{t('activeRide.moveMapThenConfirmPoint')}</Text>
        </View>
        <TextInput
          aria-label={t(texts.field)}
          placeholder={t(texts.field)}
          placeholderTextColor={SECONDARY_INK}
          enterKeyHint="search"
          autoCapitalize="sentences"
          autoCorrect
          editable={!locked}
          value={query}
          onChangeText={(text) => typeRouteEditQuery(ride, text)}
          style={[rideLook.field, styles.ink]}
        />
        <SearchAnswer />
        <View style={hasLargeText ? rideLook.wrappingRow : rideLook.row}>
          <RideButton
            {...button}
            tone="light"
            label={t('home.cancel')}
            name={t('activeRide.cancelRouteChange')}
            disabled={locked}
            onPress={() => closePassengerRouteEdit(ride)}
          />
          <RideButton
            {...button}
            tone="dark"
            label={t(isSaving ? 'language.gate.saving' : texts.confirm)}
            name={t(texts.confirm)}
            disabled={locked || !hasPoint}
            onPress={confirm}
          />
        </View>
      </View>
    </View>
  );
}

/** Every new search and every edit of the field takes the last answer's number away. */
function searchStatusKey(s: RideState): TextKey | null {
  if (s.placeSearchLoading) return 'home.searching';
  if (s.placeSearchResultSequence === null) return null;
  if (s.placeSearchOffline) return 'home.searchUnavailableOffline';
  if (s.placeSearchUnavailable) return 'home.searchTemporarilyUnavailable';
  return s.placeSearchQuery.trim().length >= 2 && s.placeSearchResults.length === 0 ? 'search.noResults' : null;
}

function SearchAnswer() {
  const { t } = useLanguagePreference();
  const { status, isLoading, places } = useRideValue((s) => ({
    status: searchStatusKey(s),
    isLoading: s.placeSearchLoading,
    places: s.placeSearchResults,
  }));
  if (status) {
    return (
      <View aria-live="polite" collapsable={false} style={rideLook.row}>
        {isLoading && <ActivityIndicator size="small" color={SECONDARY_INK} aria-hidden />}
        <Text style={[styles.secondary, rideLook.share]}>{t(status)}</Text>
      </View>
    );
  }
  if (places.length === 0) return null;
  const attribution = places.find((place) => place.attribution)?.attribution;
  return (
    <ScrollView style={styles.results} nestedScrollEnabled keyboardShouldPersistTaps="handled">
      {places.map((place) => (
        <PlaceRow key={`${place.lat.toFixed(6)}:${place.lon.toFixed(6)}:${place.displayName}`} place={place} />
      ))}
      {attribution ? <Text style={styles.attribution}>{attribution}</Text> : null}
    </ScrollView>
  );
}

function PlaceRow({ place }: { place: FoundPlace }) {
  const ride = useActiveRide();
  const { displayName, shortAddress } = place;
  const choose = () => {
    keyboard.dismiss();
    choosePassengerRouteEditPlace(ride, place);
  };
  return (
    <Pressable
      role="button"
      aria-label={displayName}
      onPress={choose}
      style={({ pressed }) => [styles.result, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} style={styles.resultName}>
        {shortAddress || displayName}
      </Text>
      {shortAddress && shortAddress !== displayName ? (
        <Text numberOfLines={2} style={styles.secondary}>
          {displayName}
        </Text>
      ) : null}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  place: { ...layer(950), left: 16, right: 16 },
  card: {
    gap: 8,
    padding: 12,
    borderRadius: orvaTheme.radius.md,
    backgroundColor: mapColors.panel,
    ...orvaTheme.shadow.card,
  },
  ink: { color: rideColors.surface },
  secondary: { color: SECONDARY_INK, fontSize: 13, lineHeight: 18 },
  results: { maxHeight: 154 },
  result: {
    minHeight: 48,
    justifyContent: 'center',
    paddingVertical: 5,
    borderBottomWidth: 1,
    borderColor: rideColors.light,
  },
  resultName: { color: rideColors.surface, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  wide: { flexGrow: 1, flexShrink: 1 },
  attribution: { paddingTop: 6, color: SECONDARY_INK, fontSize: 11, lineHeight: 15 },
  pressed: { opacity: 0.84 },
});
