import { CommonActions, StackActions } from '@react-navigation/native';
import { isPassengerHomeRoute } from './navigation_state';
import type { PassengerRouteName, PassengerScreenProps } from './routes';

/**
 * Puts another screen in the place of this one. The action alone would replace whatever lies on top, and a tapped push or
 * the passenger may have opened something above this screen while it waited for the server. There is one home: from a
 * screen that was opened over it, the way leads back to it, with the parameters added to its own.
 */
export function replaceScreen(
  { navigation, route }: PassengerScreenProps<PassengerRouteName>,
  name: PassengerRouteName,
  params?: object,
): void {
  navigation.dispatch((state) => {
    const { routes } = state;
    const own = routes.findIndex(({ key }) => key === route.key);
    const at = isPassengerHomeRoute({ name }) ? routes.findIndex(isPassengerHomeRoute) : -1;
    const home = routes[at];
    if (!home || at >= own) return { ...StackActions.replace(name, params), source: route.key, target: state.key };
    const left = [...routes.slice(0, at), { ...home, params: { ...home.params, ...params } }, ...routes.slice(own + 1)];
    return { ...CommonActions.reset({ ...state, routes: left, index: left.length - 1 }), target: state.key };
  });
}
