import { StackActions } from '@react-navigation/native';
import type { PassengerRouteName, PassengerScreenProps } from './routes';

/**
 * Puts another screen in the place of this one. The action alone would replace whatever lies on top, and a tapped push or
 * the passenger may have opened something above this screen while it waited for the server.
 */
export function replaceScreen(
  { navigation, route }: PassengerScreenProps<PassengerRouteName>,
  name: string,
  params?: object,
): void {
  navigation.dispatch(({ key }) => ({ ...StackActions.replace(name, params), source: route.key, target: key }));
}
