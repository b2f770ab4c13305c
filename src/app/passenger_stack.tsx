import { CardStyleInterpolators, createStackNavigator, type StackNavigationOptions } from '@react-navigation/stack';
import type { ReactElement } from 'react';
import {
  type PassengerRouteName,
  type PassengerRoutes,
  type PassengerScreenProps,
  routeFacts,
} from '../navigation/routes';
import { useIsSplashUp, useSplashEnd } from '../toolkit/screen/splash_cover';
import { routeScreens } from './route_screens';
import { ScreenGuard } from './screen_guard';

const Stack = createStackNavigator<PassengerRoutes>();
const routeNames = Object.keys(routeScreens) as PassengerRouteName[];

const routeOptions: Partial<Record<PassengerRouteName, StackNavigationOptions>> = {
  ActiveRide: { animation: 'none' },
  TrustedDriverFlowScreen: {
    presentation: 'transparentModal',
    cardStyle: { flex: 1, backgroundColor: 'transparent' },
    cardStyleInterpolator: CardStyleInterpolators.forVerticalIOS,
  },
};

type LayoutProps = PassengerScreenProps<PassengerRouteName> & { children: ReactElement };

function ScreenLayout({ children, ...place }: LayoutProps) {
  return (
    <>
      <ScreenGuard place={place}>{children}</ScreenGuard>
      <SplashEnd isOneOfMany={place.navigation.getState().routes.length > 1} />
    </>
  );
}

/** Stands beside a screen. The first one is loaded before the navigator is drawn. */
function SplashEnd({ isOneOfMany }: { isOneOfMany: boolean }) {
  useSplashEnd(isOneOfMany);
  return null;
}

/** The one stack that holds every screen. `canvas` is the colour behind them. */
export function PassengerStack({ canvas }: { canvas: string }) {
  const isSplashUp = useIsSplashUp();
  return (
    <Stack.Navigator
      initialRouteName="Login"
      screenLayout={(props) => <ScreenLayout {...(props as LayoutProps)} />}
      screenOptions={{
        headerShown: false,
        // Nobody would see it, and the page that leaves would stay for as long.
        animation: isSplashUp ? 'none' : undefined,
        // Without `flex` the browser's card grows with its content, and what stands at a screen's foot leaves the window.
        cardStyle: { flex: 1, backgroundColor: canvas },
        cardStyleInterpolator: CardStyleInterpolators.forFadeFromBottomAndroid,
      }}
    >
      {routeNames.map((name) => (
        <Stack.Screen
          key={name}
          name={name}
          component={routeScreens[name]}
          options={{ title: routeFacts[name].title, ...routeOptions[name] }}
          initialParams={name === 'AccountSecurity' ? { mode: 'manage' } : undefined}
        />
      ))}
    </Stack.Navigator>
  );
}
