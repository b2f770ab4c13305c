import { useRideChatUnreadStore } from '../../communication/chat/ride_chat_unread_store';
import { trimmed } from '../../toolkit/lenient_values';
import type { ActiveRide } from '../active_ride';
import type { RideState } from '../ride_state';
import { passengerId } from '../selectors';
import { dropReadsInFlight } from './snapshot';

export function homeParams(s: RideState) {
  const id = trimmed(s.rideRecord?.passenger_id) || passengerId(s);
  return id ? { passengerId: id } : undefined;
}

/** The server no longer knows the ride. */
export function exitMissingRide(ride: ActiveRide): void {
  const s = ride.get();
  if (s.exitNavigated) return;
  dropReadsInFlight(ride);
  ride.set({
    exitNavigated: true,
    rideRecordCleared: true,
    rideRecord: null,
    rideHydrated: false,
    rideTruthFresh: false,
    phase: 'completed',
    passengerRoomLocation: null,
  });
  useRideChatUnreadStore.getState().clearRide(s.screenRideId);
  // Sockets, files and an open edit are put away by their own reactions, which must run before the screen goes.
  ride.react();
  ride.navigation.reset('Home', homeParams(s));
}
