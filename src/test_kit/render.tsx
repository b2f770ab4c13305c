import { NavigationContainer, useRoute } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { act, render } from '@testing-library/react-native';
import type { ComponentType, ReactElement } from 'react';
import { Text } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { routeScreens } from '../app/route_screens';
import { LanguagePreferenceProvider } from '../localisation/language_preference';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import type { PassengerRouteName, PassengerRoutes, PassengerScreenProps } from '../navigation/routes';
import { DialogHost } from '../platform/dialogs';

const smallPhone = {
  frame: { x: 0, y: 0, width: 360, height: 740 },
  insets: { top: 24, left: 0, right: 0, bottom: 0 },
};

const realSetTimeout = setTimeout;

/** A card of the stack starts its animation from a timer; fired outside `act`, that would be reported. */
export const settleNavigator = (): Promise<void> => act(() => new Promise<void>((fired) => realSetTimeout(fired, 1)));

/** Draws an element inside the root's providers, in the language kept on the test's phone. */
export async function drawInApp(element: ReactElement) {
  const drawn = render(
    <SafeAreaProvider initialMetrics={smallPhone}>
      <LanguagePreferenceProvider>
        {element}
        <DialogHost />
      </LanguagePreferenceProvider>
    </SafeAreaProvider>,
  );
  // The kept language is read after the first drawing.
  await act(async () => {});
  await settleNavigator();
  return drawn;
}

const Stack = createStackNavigator<PassengerRoutes>();

function OtherRoute() {
  const { name } = useRoute();
  return <Text>{`Route ${name}`}</Text>;
}

/** Draws one route's screen in the stack of all routes. A route that it opens shows as the text "Route <name>". */
export function drawRoute<Name extends PassengerRouteName>(
  name: Name,
  Screen: ComponentType<PassengerScreenProps<Name>>,
  ...[params]: undefined extends PassengerRoutes[Name] ? [PassengerRoutes[Name]?] : [PassengerRoutes[Name]]
) {
  return drawInApp(
    <NavigationContainer ref={passengerNavigationRef}>
      <Stack.Navigator initialRouteName={name} screenOptions={{ headerShown: false, animation: 'none' }}>
        {(Object.keys(routeScreens) as PassengerRouteName[]).map((route) => (
          <Stack.Screen
            key={route}
            name={route}
            component={route === name ? (Screen as ComponentType<object>) : OtherRoute}
            initialParams={route === name ? params : undefined}
          />
        ))}
      </Stack.Navigator>
    </NavigationContainer>,
  );
}
