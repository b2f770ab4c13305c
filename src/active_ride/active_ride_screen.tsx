import { CommonActions, useIsFocused } from '@react-navigation/native';
import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../localisation/language_preference';
import { useOfflineVectorMapPackStyleUrl } from '../map_clients/style/use_offline_map_style';
import { replaceScreen } from '../navigation/replace_screen';
import type { PassengerScreenProps } from '../navigation/routes';
import { clipping } from '../platform/clipping';
import type { MapStyle } from '../platform/map.types';
import { PassengerDriverSearchWindowCard } from '../ride_request/cards/driver_search_window_card';
import { NoMapState } from '../ride_request/overlays/no_map_state';
import { trimmed } from '../toolkit/lenient_values';
import { orvaTheme } from '../visual_kit/theme';
import { type ActiveMapHandoffResult, createActiveRide, type RideNavigation } from './active_ride';
import { reportRootLayout } from './layout';
import { exactInitialSearchRide } from './record/initial_ride';
import type { PassengerRideRecord } from './record/ride_record';
import { CurrentRide } from './ride_context';
import type { RideIdentity } from './ride_state';
import { runActiveRide } from './run_active_ride';
import { RideView } from './view/ride_view';

type Props = PassengerScreenProps<'ActiveRide'> & {
  onActiveMapHandoffResolved?: (result: ActiveMapHandoffResult) => void;
};

/** The passenger follows one ride, from the search for a driver to its end. Another ride starts over. */
export function ActiveRideScreen(props: Props) {
  const screenRideId = trimmed(props.route.params?.rideId);
  return <ActiveRideEntry key={screenRideId} {...props} screenRideId={screenRideId} />;
}

function ActiveRideEntry(props: Props & { screenRideId: string }) {
  const { route, screenRideId, onActiveMapHandoffResolved } = props;
  const handedOver = route.params?.initialRide;
  const initialRide = useMemo(() => exactInitialSearchRide(screenRideId, handedOver), [screenRideId, handedOver]);
  const { ready, styleURL } = useOfflineVectorMapPackStyleUrl();
  useEffect(() => {
    if (ready && !styleURL) onActiveMapHandoffResolved?.('unavailable');
  }, [ready, styleURL, onActiveMapHandoffResolved]);
  if (!ready) return <ActiveRideMapLoadingState initialRide={initialRide} />;
  if (!styleURL) return <NoMapState />;
  return <ActiveRideScreenImpl {...props} initialRide={initialRide} mapStyle={styleURL} />;
}

/** The countdown of a ride that was just ordered stays on view while the map loads. */
function ActiveRideMapLoadingState({ initialRide }: { initialRide: PassengerRideRecord | null }) {
  const { ready, t } = useLanguagePreference();
  if (initialRide) {
    return (
      <View style={styles.screen}>
        <PassengerDriverSearchWindowCard ride={initialRide} />
      </View>
    );
  }
  return (
    <View style={[styles.screen, styles.loading]}>
      <ActivityIndicator size="large" color={orvaTheme.accent} aria-label={t('map.loadingHome')} />
      {ready && <Text style={styles.loadingText}>{t('map.loadingHome')}</Text>}
    </View>
  );
}

const rideNavigation = ({ navigation, route, onActiveMapHandoffResolved }: Props): RideNavigation => ({
  navigate: (name, params) => navigation.dispatch({ type: 'NAVIGATE', payload: { name, params } }),
  replace: (name, params) => replaceScreen({ navigation, route }, name, params),
  reset: (name, params) => navigation.dispatch(CommonActions.reset({ index: 0, routes: [{ name, params }] })),
  onActiveMapHandoffResolved: (result) => onActiveMapHandoffResolved?.(result),
});

function ActiveRideScreenImpl(props: Props & RideIdentity & { mapStyle: MapStyle | string }) {
  const { screenRideId, initialRide, mapStyle, navigation } = props;
  const { context } = useMobileAppContext();
  const { language } = useLanguagePreference();
  const { top: topInset, bottom: bottomInset } = useSafeAreaInsets();
  const { height: windowHeight, fontScale } = useWindowDimensions();
  const screenFocused = useIsFocused();
  const surroundings = { context, language, topInset, bottomInset, windowHeight, fontScale };
  const [ride] = useState(() =>
    createActiveRide({ screenRideId, initialRide, ...surroundings }, rideNavigation(props)),
  );
  useLayoutEffect(() => ride.set({ ...surroundings, screenFocused }));
  useEffect(() => runActiveRide(ride), [ride]);
  // The stack is saved with its parameters: after a restart this record would pass for a search that has just begun.
  useEffect(() => {
    if (initialRide) navigation.setParams({ initialRide: undefined });
  }, [initialRide, navigation]);
  return (
    <CurrentRide value={ride}>
      <View
        style={styles.screen}
        testID="active-ride"
        onLayout={(event) => reportRootLayout(ride, event.nativeEvent.layout)}
      >
        <RideView mapStyle={mapStyle} />
      </View>
    </CurrentRide>
  );
}

const styles = StyleSheet.create({
  screen: { ...clipping, flex: 1, backgroundColor: orvaTheme.canvas },
  loading: { alignItems: 'center', justifyContent: 'center', gap: 14, padding: 24 },
  loadingText: { color: orvaTheme.text, fontSize: 16, lineHeight: 22, fontWeight: '600', textAlign: 'center' },
});
