import { NavigationContainer } from '@react-navigation/native';
import { StatusBar } from 'expo-status-bar';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import { orvaNavigationTheme, orvaTheme } from '../visual_kit/theme';
import { PassengerStack } from './passenger_stack';

export function App() {
  return (
    <SafeAreaProvider>
      <StatusBar style="light" />
      <NavigationContainer ref={passengerNavigationRef} theme={orvaNavigationTheme}>
        <PassengerStack canvas={orvaTheme.canvas} />
      </NavigationContainer>
    </SafeAreaProvider>
  );
}
