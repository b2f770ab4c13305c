import { NavigationContainer } from '@react-navigation/native';
import { type ComponentProps, lazy, type ReactNode, Suspense, useEffect, useState, useSyncExternalStore } from 'react';
import { StatusBar } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { MobileAppContextProvider } from '../app_context/mobile_app_context_provider';
import { getAccessToken, subscribeAuthGeneration } from '../core_api/core_client';
import { isKelvoBuyer } from '../core_api/edition_profile';
import { CommerceRegionProvider } from '../localisation/commerce_region';
import { LanguagePreferenceProvider, useLanguagePreference } from '../localisation/language_preference';
import { LocationPipelineProvider } from '../location/location_pipeline_provider';
import type { PassengerNavigationState } from '../navigation/navigation_state';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import { onBackButton } from '../platform/back_button';
import { DialogHost } from '../platform/dialogs';
import { splash } from '../platform/splash';
import { StartupUpdateSuppressed, useStartupUpdateCheck } from '../startup_update/startup_update';
import { AboveKeyboard } from '../visual_kit/above_keyboard';
import { orvaNavigationTheme, orvaTheme } from '../visual_kit/theme';
import { PassengerAndroidBackExitGuard } from './owners/back_exit_guard';
import { PassengerStack } from './passenger_stack';
import type { BenefitsCheck } from './start/benefits_check';
import { Shell } from './start/shell';

splash.keep();

const BackgroundOwners = lazy(async () => ({ default: (await import('./owners/background_owners')).BackgroundOwners }));

const OrvaFontsBoundary = lazy(async () => ({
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
  return (
    <Suspense fallback={null}>
      <OrvaFontsBoundary language={language}>{children}</OrvaFontsBoundary>
    </Suspense>
  );
}

const isSignedIn = () => getAccessToken() !== null;

/** Without a session there is nobody to watch over. The owners outlive a sign-out, which each of them hears. */
function OwnersOfSession({ benefits }: { benefits: BenefitsCheck }) {
  const signedIn = useSyncExternalStore(subscribeAuthGeneration, isSignedIn);
  const [begun, setBegun] = useState(signedIn);
  if (signedIn && !begun) setBegun(true);
  return (
    begun && (
      <Suspense fallback={null}>
        <BackgroundOwners benefits={benefits} />
      </Suspense>
    )
  );
}

/** Draws nothing before the first screen is known: the splash picture stays up. */
export function App() {
  const [shell] = useState(() => new Shell());
  const { finished, initialState } = useStore(shell.start);
  const isBenefitsPopupOpen = useStore(shell.benefits.popup, ({ visible }) => visible);
  useStartupUpdateCheck('passenger');
  useEffect(() => shell.run(), [shell]);
  // The navigator listens to the phone's back button by itself, but not to the browser's.
  useEffect(() => onBackButton(leaveTopScreen), []);

  if (!finished) return null;
  const isBuyer = isKelvoBuyer();
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <StatusBar barStyle={isBuyer ? 'dark-content' : 'light-content'} />
      <CommerceRegionProvider>
        <LanguagePreferenceProvider>
          <BuyerFontPresentation>
            <MobileAppContextProvider>
              <LocationPipelineProvider>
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
                <DialogHost />
              </LocationPipelineProvider>
            </MobileAppContextProvider>
          </BuyerFontPresentation>
        </LanguagePreferenceProvider>
      </CommerceRegionProvider>
    </SafeAreaProvider>
  );
}

type InitialState = ComponentProps<typeof NavigationContainer>['initialState'];
