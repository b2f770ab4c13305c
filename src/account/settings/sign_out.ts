import { logout } from '../../core_api/session/mobile_session';
import { resetPassengerStack } from '../../navigation/passenger_navigation';

/** Rejects when a credential stays on the phone; it can then be tried again. Saved places stay, for their owner alone. */
export async function signOut(): Promise<void> {
  await logout();
  resetPassengerStack({ name: 'Login' });
}
