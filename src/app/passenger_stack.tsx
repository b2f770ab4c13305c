import { CardStyleInterpolators, createStackNavigator, type StackNavigationOptions } from '@react-navigation/stack';
import { type ReactElement, Suspense, useEffect } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import {
  type PassengerRouteName,
  type PassengerRoutes,
  type PassengerScreenProps,
  routeFacts,
} from '../navigation/routes';
import { splash } from '../platform/splash';
import { orvaTheme } from '../visual_kit/theme';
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
    <Suspense fallback={<ScreenLoading />}>
      <ScreenGuard place={place}>{children}</ScreenGuard>
      <SplashEnd />
    </Suspense>
  );
}

/** Stands beside a screen, and so is drawn only once that has been loaded. */
function SplashEnd() {
  useEffect(splash.hide, []);
  return null;
}

function ScreenLoading() {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.loading}>
      <ActivityIndicator color={orvaTheme.accent} aria-label={t('menu.loading')} />
    </View>
  );
}

/** The one stack that holds every screen. `canvas` is the colour behind them. */
export function PassengerStack({ canvas }: { canvas: string }) {
  return (
    <Stack.Navigator
      initialRouteName="Login"
      screenLayout={(props) => <ScreenLayout {...(props as LayoutProps)} />}
      screenOptions={{
        headerShown: false,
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

const styles = StyleSheet.create({
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
