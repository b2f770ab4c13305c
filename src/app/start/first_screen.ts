import type { PassengerNavigationState } from '../../navigation/navigation_state';

export type StartFacts = {
  session: 'signed_in' | 'signed_out' | 'failed';
  /** Shows the ride that runs on the server. */
  runningRide: PassengerNavigationState | null;
  savedStack: PassengerNavigationState | null;
};

export type FirstScreen = {
  /** Null opens "Login", which knows where a signed-in passenger goes. */
  state: PassengerNavigationState | null;
  forgetSavedStack: boolean;
};

export function chooseFirstScreen({ session, runningRide, savedStack }: StartFacts): FirstScreen {
  // Nobody knows yet whose stack it is: the next start may open it.
  if (session === 'failed') return { state: null, forgetSavedStack: false };
  if (session === 'signed_out') return { state: null, forgetSavedStack: true };
  return { state: runningRide ?? savedStack, forgetSavedStack: runningRide !== null };
}
