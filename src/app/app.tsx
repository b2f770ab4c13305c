import { NavigationContainer } from '@react-navigation/native';
import { StatusBar } from 'expo-status-bar';
import { useEffect } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { LanguagePreferenceProvider } from '../localisation/language_preference';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import { onBackButton } from '../platform/back_button';
import { DialogHost } from '../platform/dialogs';
import { orvaNavigationTheme, orvaTheme } from '../visual_kit/theme';
import { PassengerStack } from './passenger_stack';

function leaveTopScreen(): boolean {
  if (!passengerNavigationRef.isReady() || !passengerNavigationRef.canGoBack()) return false;
  passengerNavigationRef.goBack();
  return true;
}

export function App() {
  // The navigator listens to the phone's back button by itself, but not to the browser's.
  useEffect(() => onBackButton(leaveTopScreen), []);

  return (
    <SafeAreaProvider>
      <StatusBar style="light" />
      <LanguagePreferenceProvider>
        <NavigationContainer ref={passengerNavigationRef} theme={orvaNavigationTheme}>
          <PassengerStack canvas={orvaTheme.canvas} />
        </NavigationContainer>
        <DialogHost />
      </LanguagePreferenceProvider>
    </SafeAreaProvider>
  );
}
