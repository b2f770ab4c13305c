import { useRideChatUnreadStore } from '../../communication/chat/ride_chat_unread_store';
import { trimmed } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { passengerGenericCancellationExitAllowed } from '../cancellation/cancellation_rules';
import type { PassengerRideRecord } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { passengerId, rideCancelled } from '../selectors';
import { dropReadsInFlight } from './snapshot';

const CANCELLED_EXIT_OVERDUE_MS = 15_000;

/** What the rating screen starts from until its own read arrives. */
function initialRideSnapshot(rideId: string, ride: PassengerRideRecord) {
  const payment = ride.payment_state;
  const fields = {
    id: rideId,
    status: 'completed',
    passenger_id: ride.passenger_id || null,
    payment_method: ride.payment_method,
    payment_status: ride.payment_status,
    passenger_cash_acknowledged: ride.passenger_cash_acknowledged,
    payment_state: payment,
    country_code: ride.country_code ?? payment?.country_code,
    currency_code: ride.currency_code ?? payment?.currency_code ?? payment?.currency,
    price: ride.price,
    fare: ride.fare,
    currency: ride.currency,
  };
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null));
}

function exitPassengerRideOnCompletion(ride: ActiveRide): void {
  const s = ride.get();
  const record = s.rideRecord;
  const rideId = record?.id || s.screenRideId;
  if (s.phase !== 'completed' || !record || !rideId || rideCancelled(s) || s.exitNavigated) return;
  ride.set({ exitNavigated: true });
  ride.navigation.reset('PassengerRatingScreen', {
    rideId,
    ...(record.passenger_id ? { passengerId: record.passenger_id } : null),
    openedFromCompletedRide: true,
    initialRideSnapshot: initialRideSnapshot(rideId, record),
  });
}

function homeParams(s: RideState) {
  const id = trimmed(s.rideRecord?.passenger_id) || passengerId(s);
  return id ? { passengerId: id } : undefined;
}

/** A cancellation of the passenger's own leaves by itself, with its fee. One that can't be settled doesn't hold them. */
function mayLeaveCancelledRide(s: RideState): boolean {
  const { cancellationExitOwner: owner, recoveryState } = s;
  const isGivenUp = s.cancelledExitOverdue && !owner && !s.cancellationSending && recoveryState !== 'SENDING';
  return rideCancelled(s) && (passengerGenericCancellationExitAllowed({ owner, recoveryState }) || isGivenUp);
}

function exitCancelledRide(ride: ActiveRide): void {
  const s = ride.get();
  if (!mayLeaveCancelledRide(s) || s.exitNavigated) return;
  ride.set({ exitNavigated: true });
  ride.navigation.reset('Home', homeParams(s));
}

function limitCancelledWait(ride: ActiveRide) {
  if (!rideCancelled(ride.get())) return;
  const timer = setTimeout(() => ride.set({ cancelledExitOverdue: true }), CANCELLED_EXIT_OVERDUE_MS);
  return () => clearTimeout(timer);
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

export const exitReactions = [
  whenever((s) => [s.phase, s.rideRecord], exitPassengerRideOnCompletion),
  whenever((s) => [rideCancelled(s)], limitCancelledWait),
  whenever((s) => [mayLeaveCancelledRide(s)], exitCancelledRide),
];
