/*
 * Joins one ride object to React and to the navigator. The outer component keys the inner one by
 * ride id, and the inner one makes the ride on its first render, runs it while mounted and gives
 * it to the view through `CurrentRide`. Data flows one way: hooks are read here and copied into
 * the ride's store, so that the flows, which are plain functions, can see language, insets, window
 * and focus. The layout effects do this before `runActiveRide` starts in a later effect.
 */
import { CommonActions, useIsFocused } from '@react-navigation/native';
import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../localisation/language_preference';
import { replaceScreen } from '../navigation/replace_screen';
import type { PassengerScreenProps } from '../navigation/routes';
import { clipping } from '../platform/clipping';
import { trimmed } from '../toolkit/lenient_values';
import { orvaTheme } from '../visual_kit/theme';
import { type ActiveMapHandoffResult, createActiveRide, type RideNavigation } from './active_ride';
import { reportRootLayout } from './layout';
import { exactInitialSearchRide } from './record/initial_ride';
import { CurrentRide } from './ride_context';
import { runActiveRide } from './run_active_ride';
import { RideView } from './view/ride_view';

type Props = PassengerScreenProps<'ActiveRide'> & {
  onActiveMapHandoffResolved?: (result: ActiveMapHandoffResult) => void;
};

/** The passenger follows one ride, from the search for a driver to its end. Another ride starts over. */
export function ActiveRideScreen(props: Props) {
  // The trimmed id is also the key: " 42" and "42" are the same ride and keep their store, while
  // another id unmounts the old screen and builds a new one.
  const screenRideId = trimmed(props.route.params?.rideId);
  return <ActiveRideScreenImpl key={screenRideId} {...props} screenRideId={screenRideId} />;
}

const rideNavigation = ({ navigation, route, onActiveMapHandoffResolved }: Props): RideNavigation => ({
  // Dispatched as a plain action because name and parameters are generic here.
  navigate: (name, params) => navigation.dispatch({ type: 'NAVIGATE', payload: { name, params } }),
  replace: (name, params) => replaceScreen({ navigation, route }, name, params),
  // The stack is left with this single route, so there is no way back to the ride.
  reset: (name, params) => navigation.dispatch(CommonActions.reset({ index: 0, routes: [{ name, params }] })),
  // The callback is optional, and without one the result is dropped.
  onActiveMapHandoffResolved: (result) => onActiveMapHandoffResolved?.(result),
});

function ActiveRideScreenImpl(props: Props & { screenRideId: string }) {
  const { screenRideId, navigation } = props;
  const handedOver = props.route.params?.initialRide;
  const initialRide = useMemo(() => exactInitialSearchRide(screenRideId, handedOver), [screenRideId, handedOver]);
  const { context } = useMobileAppContext();
  const { language } = useLanguagePreference();
  const { top: topInset, bottom: bottomInset } = useSafeAreaInsets();
  const { height: windowHeight, fontScale } = useWindowDimensions();
  const screenFocused = useIsFocused();
  const surroundings = { context, language, topInset, bottomInset, windowHeight, fontScale };
  // Runs on the first render alone. The ride keeps the navigation and the initial record it was
  // given then; later surroundings reach it through the effects below.
  const [ride] = useState(() =>
    createActiveRide({ screenRideId, initialRide, ...surroundings }, rideNavigation(props)),
  );
  // Without a dependency list this runs after every render, so the store follows any change of
  // language, insets, window or focus before the frame is painted.
  useLayoutEffect(() => ride.set({ ...surroundings, screenFocused }));
  const unreadOffer = props.route.params?.unreadOffer ?? null;
  // Written when the parameter changes and not on every render; as part of the effect above it
  // would put an offer back that the ride had cleared in the meantime.
  useLayoutEffect(() => ride.set({ unreadOffer }), [ride, unreadOffer]);
  // What `runActiveRide` returns is the cleanup, so leaving the screen or changing the ride stops
  // what it started.
  useEffect(() => runActiveRide(ride), [ride]);
  // The stack is saved with its parameters: after a restart this record would pass for a search that has just begun.
  useEffect(() => {
    // The ride took the record on the first render, so the parameter can go without loss.
    if (initialRide) navigation.setParams({ initialRide: undefined });
  }, [initialRide, navigation]);
  return (
    <CurrentRide value={ride}>
      <View
        style={styles.screen}
        testID="active-ride"
        onLayout={(event) => reportRootLayout(ride, event.nativeEvent.layout)}
      >
        <RideView />
      </View>
    </CurrentRide>
  );
}

const styles = StyleSheet.create({
  screen: { ...clipping, flex: 1, backgroundColor: orvaTheme.canvas },
});
