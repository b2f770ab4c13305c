import { resolvePassengerActiveRideInitialNavigationState } from '../../navigation/active_ride_lookup';
import { isPassengerActiveRideAlreadyFocused } from '../../navigation/navigation_state';
import {
  passengerNavigationRef,
  resetPassengerStack,
  shownPassengerRoute,
} from '../../navigation/passenger_navigation';

/** Opens a ride that a push or an event names. The server says which ride runs now; the news may be old. */
export async function openRunningRide(rideId: string, isStopped: () => boolean): Promise<void> {
  const state = await resolvePassengerActiveRideInitialNavigationState();
  const route = state?.routes[0];
  if (isStopped() || !route || !passengerNavigationRef.isReady()) return;
  // A reset would end the ride's chat or call.
  if (isPassengerActiveRideAlreadyFocused(shownPassengerRoute(), rideId)) return;
  if (isPassengerActiveRideAlreadyFocused(route, rideId)) resetPassengerStack(route);
}
