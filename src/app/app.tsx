import { NavigationContainer } from '@react-navigation/native';
import { type ComponentProps, type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { StatusBar, StyleSheet, View } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider, useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { MobileAppContextProvider } from '../app_context/mobile_app_context_provider';
import { getAccessToken, subscribeAuthGeneration } from '../core_api/core_client';
import { isKelvoBuyer } from '../core_api/edition_profile';
import { CountryCheckAhead } from '../gates/country_check_ahead';
import { CommerceRegionProvider } from '../localisation/commerce_region';
import { LanguagePreferenceProvider, useLanguagePreference } from '../localisation/language_preference';
import { LocationPipelineProvider } from '../location/location_pipeline_provider';
import type { PassengerNavigationState } from '../navigation/navigation_state';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import { onBackButton } from '../platform/back_button';
import { DialogHost } from '../platform/dialogs';
import { TapGuard } from '../platform/tap_guard';
import { StartupUpdateSuppressed, useStartupUpdateCheck } from '../startup_update/startup_update';
import { keepSplash } from '../toolkit/screen/splash_cover';
import { AboveKeyboard } from '../visual_kit/above_keyboard';
import { orvaNavigationTheme, orvaTheme } from '../visual_kit/theme';
import { loadedLater } from './loaded_later';
import { PassengerAndroidBackExitGuard } from './owners/back_exit_guard';
import { PassengerStack } from './passenger_stack';
import { loadScreens } from './route_screens';
import { StartLoading } from './screen_loading';
import type { BenefitsCheck } from './start/benefits_check';
import { Shell } from './start/shell';

keepSplash();

const BackgroundOwners = loadedLater(async () => ({
  default: (await import('./owners/background_owners')).BackgroundOwners,
}));

const OrvaFontsBoundary = loadedLater(async () => ({
  default: (await import('../visual_kit/shop/fonts_boundary')).OrvaFontsBoundary,
}));

const BUYER_CANVAS = '#F6F6F6';

function leaveTopScreen(): boolean {
  if (!passengerNavigationRef.isReady() || !passengerNavigationRef.canGoBack()) return false;
  passengerNavigationRef.goBack();
  return true;
}

/** Only the marketplace edition waits for the shop's faces; the passenger's start loads nothing of them. */
function BuyerFontPresentation({ children }: { children: ReactNode }) {
  const { language } = useLanguagePreference();
  if (!isKelvoBuyer()) return children;
  return <OrvaFontsBoundary language={language}>{children}</OrvaFontsBoundary>;
}

/**
 * Android draws the clock and its signs right on the screens, in white, and ignores a colour for their bar. The shop's
 * pages are light, and have them in black.
 */
function StatusBarGround() {
  const { top } = useSafeAreaInsets();
  return <View aria-hidden style={[styles.statusBar, { height: top }]} />;
}

const isSignedIn = () => getAccessToken() !== null;

/** Without a session there is nobody to watch over. The owners outlive a sign-out, which each of them hears. */
function OwnersOfSession({ benefits }: { benefits: BenefitsCheck }) {
  const signedIn = useSyncExternalStore(subscribeAuthGeneration, isSignedIn);
  const [begun, setBegun] = useState(signedIn);
  if (signedIn && !begun) setBegun(true);
  return begun && <BackgroundOwners benefits={benefits} />;
}

/** What the screens ask for their country, language and place. It works with the session that the start has settled. */
function Providers({ children }: { children: ReactNode }) {
  return (
    <CommerceRegionProvider>
      <LanguagePreferenceProvider>
        <BuyerFontPresentation>
          <MobileAppContextProvider>
            <LocationPipelineProvider>{children}</LocationPipelineProvider>
          </MobileAppContextProvider>
        </BuyerFontPresentation>
      </LanguagePreferenceProvider>
    </CommerceRegionProvider>
  );
}

/**
 * Before the first screen is known the splash picture covers the app, for a while. Country and maps are asked for
 * meanwhile, as the home screen waits for them.
 */
export function App() {
  const [shell] = useState(() => new Shell(loadScreens));
  const { begun, finished, initialState } = useStore(shell.start);
  const isBenefitsPopupOpen = useStore(shell.benefits.popup, ({ visible }) => visible);
  useStartupUpdateCheck('passenger');
  useEffect(() => shell.run(), [shell]);
  // The navigator listens to the phone's back button by itself, but not to the browser's.
  useEffect(() => onBackButton(leaveTopScreen), []);

  const isBuyer = isKelvoBuyer();
  return (
    <TapGuard>
      <SafeAreaProvider initialMetrics={initialWindowMetrics}>
        <StatusBar barStyle={isBuyer ? 'dark-content' : 'light-content'} />
        <StartLoading />
        {begun && (
          <Providers>
            {finished ? (
              <>
                <PassengerAndroidBackExitGuard enabled />
                <OwnersOfSession benefits={shell.benefits} />
                <StartupUpdateSuppressed value={isBenefitsPopupOpen}>
                  <AboveKeyboard>
                    <NavigationContainer
                      ref={passengerNavigationRef}
                      theme={orvaNavigationTheme}
                      initialState={(initialState ?? undefined) as InitialState}
                      onReady={() => shell.handleNavigationReady()}
                      onStateChange={(state) => shell.handleNavigation(state as PassengerNavigationState | undefined)}
                    >
                      <PassengerStack canvas={isBuyer ? BUYER_CANVAS : orvaTheme.canvas} />
                    </NavigationContainer>
                  </AboveKeyboard>
                </StartupUpdateSuppressed>
                {!isBuyer && <StatusBarGround />}
                <DialogHost />
              </>
            ) : (
              !isBuyer && isSignedIn() && <CountryCheckAhead />
            )}
          </Providers>
        )}
      </SafeAreaProvider>
    </TapGuard>
  );
}

type InitialState = ComponentProps<typeof NavigationContainer>['initialState'];

const styles = StyleSheet.create({
  statusBar: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    backgroundColor: orvaTheme.canvas,
    pointerEvents: 'none',
  },
});
