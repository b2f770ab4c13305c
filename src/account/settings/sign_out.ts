import { logout } from '../../core_api/session/mobile_session';
import { resetPassengerStack } from '../../navigation/passenger_navigation';
import { clearSavedPlaces } from '../../ride_request/places/saved_places';

/** Rejects when something of the passenger stays on the phone; it can then be tried again. */
export async function signOut(): Promise<void> {
  try {
    await logout();
  } finally {
    // The places belong to the phone, not to an account: whoever signs in next would read where this person lives.
    await clearSavedPlaces();
  }
  resetPassengerStack({ name: 'Login' });
}
