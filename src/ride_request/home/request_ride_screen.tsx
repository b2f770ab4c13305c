import { useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { useLanguagePreference } from '../../localisation/language_preference';
import { useOfflineVectorMapPackStyleUrl } from '../../map_clients/style/use_offline_map_style';
import { isUnderRideScreen } from '../../navigation/navigation_state';
import { replaceScreen } from '../../navigation/replace_screen';
import type { HomeRouteParams, PassengerScreenProps } from '../../navigation/routes';
import type { MapStyle } from '../../platform/map.types';
import { StartupUpdatePrompt } from '../../startup_update/startup_update';
import { useSplashCover } from '../../toolkit/screen/splash_cover';
import { BehindKeyboard } from '../../visual_kit/above_keyboard';
import { orvaTheme } from '../../visual_kit/theme';
import { NoMapState } from '../overlays/no_map_state';
import type { HomeNavigation } from './home';
import { createHomeAtPhone, runHome } from './run_home';
import { updatePromptAllowed } from './selectors';
import { RenameDialog, VerificationDialog } from './view/dialogs';
import { CurrentHome, useHomeValue } from './view/home_context';
import { HomeMap } from './view/home_map';
import { HomeSheet } from './view/home_sheet';
import { LoadingCover, MapOverlays, Notice } from './view/map_overlays';
import { SearchPanel } from './view/search_panel';

type Props = PassengerScreenProps<'Home'>;

const NO_PARAMS: HomeRouteParams = {};
const ASK_AGAIN_MS = 4000;

/** The home screen: waits for the country's map, and starts over for another country or passenger. */
export function RequestRideScreen({ route, navigation }: Props) {
  const { context } = useMobileAppContext();
  const { ready, styleURL } = useOfflineVectorMapPackStyleUrl();
  const passengerId = usePassengerId({ route, navigation });
  const countryCode = context?.country_code ?? '';
  const isWaiting = !ready || !passengerId;
  useSplashCover(isWaiting);
  if (isWaiting) return <LoadingCover />;
  if (!styleURL) return <NoMapState onPressDownload={() => navigation.navigate('OfflineMapPackGateScreen')} />;
  return (
    <RequestRideScreenImpl
      key={`request-ride:${countryCode || 'unknown'}:${passengerId}`}
      route={route}
      navigation={navigation}
      passengerId={passengerId}
      screenCountryCode={countryCode}
      mapStyle={styleURL}
    />
  );
}

/** A route that was opened without the passenger's id gets that of whoever is signed in. */
function usePassengerId({ route, navigation }: Props): string {
  const passengerId = route.params?.passengerId?.trim() ?? '';
  useEffect(() => {
    if (passengerId) return;
    let live = true;
    const ask = () =>
      usersAPI.getMe().then(
        (user) => live && navigation.setParams({ passengerId: String(user.id ?? '') }),
        () => undefined,
      );
    const timer = setInterval(ask, ASK_AGAIN_MS);
    void ask();
    return () => {
      live = false;
      clearInterval(timer);
    };
  }, [passengerId, navigation]);
  return passengerId;
}

const homeNavigation = ({ navigation, route }: Props): HomeNavigation => ({
  navigate: (name, params) => navigation.dispatch({ type: 'NAVIGATE', payload: { name, params } }),
  replace: (name, params) => replaceScreen({ navigation, route }, name, params),
  setParams: (params) => navigation.setParams(params),
  isFocused: () => navigation.isFocused(),
  isUnderRide: () => isUnderRideScreen(navigation.getState(), route.key),
  onFocusChange(listener) {
    const endings = [
      navigation.addListener('focus', () => listener(true)),
      navigation.addListener('blur', () => listener(false)),
    ];
    return () => {
      for (const end of endings) end();
    };
  },
});

function RequestRideScreenImpl({
  route,
  navigation,
  mapStyle,
  ...owner
}: Props & { passengerId: string; screenCountryCode: string; mapStyle: MapStyle | string }) {
  const { context } = useMobileAppContext();
  const { language } = useLanguagePreference();
  const { top: topInset } = useSafeAreaInsets();
  const params = route.params ?? NO_PARAMS;
  const [home] = useState(() =>
    createHomeAtPhone({ ...owner, context, language, params, topInset }, homeNavigation({ route, navigation })),
  );
  useLayoutEffect(() => home.set({ context, language, params, topInset }), [home, context, language, params, topInset]);
  useEffect(() => runHome(home), [home]);
  return (
    <CurrentHome value={home}>
      <View style={styles.screen} testID="request-ride">
        <UpdatePrompt />
        <BehindKeyboard>
          <HomeMap mapStyle={mapStyle} />
          <MapOverlays />
        </BehindKeyboard>
        <SearchPanel />
        <BehindKeyboard style={styles.sheet}>
          <HomeSheet />
        </BehindKeyboard>
        <Notice />
        <RenameDialog />
        <VerificationDialog />
      </View>
    </CurrentHome>
  );
}

function UpdatePrompt() {
  const { language } = useLanguagePreference();
  // biome-ignore lint/a11y/useValidAriaRole: the edition's role, not a screen reader's.
  return <StartupUpdatePrompt role="passenger" language={language} allowed={useHomeValue(updatePromptAllowed)} />;
}

const styles = StyleSheet.create({
  screen: { flex: 1, overflow: 'hidden', backgroundColor: orvaTheme.canvas },
  // Below the search and its results.
  sheet: { zIndex: 1300 },
});
