import { StackActions } from '@react-navigation/native';
import type { PassengerStackRoute } from '../../navigation/navigation_state';
import { passengerNavigationRef, shownPassengerRoute } from '../../navigation/passenger_navigation';

export const showsThread = (route: PassengerStackRoute | undefined, threadId: string): boolean =>
  route?.name === 'PassengerInboxThreadScreen' && route.params?.threadId === threadId;

/** Above another thread that is open: a half-written reply waits there, behind the back button. */
export function openThreadScreen(threadId: string): void {
  if (showsThread(shownPassengerRoute(), threadId)) return;
  passengerNavigationRef.dispatch(StackActions.push('PassengerInboxThreadScreen', { threadId }));
}
