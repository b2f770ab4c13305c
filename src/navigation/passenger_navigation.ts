import { createNavigationContainerRef } from '@react-navigation/native';
import { getDeepestPassengerRoute, type PassengerNavigationState, type PassengerStackRoute } from './navigation_state';
import type { PassengerRoutes } from './routes';

/** The one handle of the navigation container. It isn't ready before the first screen is drawn: ask it first. */
export const passengerNavigationRef = createNavigationContainerRef<PassengerRoutes>();

/** The screen that the passenger looks at. */
export function shownPassengerRoute(): PassengerStackRoute | undefined {
  if (!passengerNavigationRef.isReady()) return undefined;
  return getDeepestPassengerRoute(passengerNavigationRef.getRootState() as PassengerNavigationState);
}

/** Replaces the whole stack by one route. */
export function resetPassengerStack(route: PassengerStackRoute): void {
  passengerNavigationRef.reset({ index: 0, routes: [route] } as Parameters<typeof passengerNavigationRef.reset>[0]);
}

const NAVIGATION_RETRY_MS = 250;

/** For windows that close themselves as they open a route: the container may need a moment, and gets one. */
export function navigateSoon(open: () => void): void {
  if (passengerNavigationRef.isReady()) open();
  else
    setTimeout(() => {
      if (passengerNavigationRef.isReady()) open();
    }, NAVIGATION_RETRY_MS);
}
