/*
 * Takes the passenger off the ride screen once the ride has ended: to the rating after a
 * completion, home after a cancellation. Both ways share exitNavigated, which is set before the
 * navigation so that a second exit doesn't follow the first. A cancelled ride is settled before it
 * is left, and a 15-second timer bounds the wait when nobody has taken charge of the exit.
 */
import { showAlert } from '../../platform/dialogs';
import { type ActiveRide, whenever } from '../active_ride';
import { settleByCancelledRide, tellCancellationFee } from '../cancellation/cancellation_outcome';
import { passengerGenericCancellationExitAllowed } from '../cancellation/cancellation_rules';
import type { PassengerRideRecord } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { rideCancelled } from '../selectors';
import { formatText } from '../texts';
import { homeParams } from './missing_ride';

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
  // Drops null and undefined but keeps 0 and false, so a price of 0 or a cash acknowledgement of
  // false still reaches the rating screen.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null));
}

function exitPassengerRideOnCompletion(ride: ActiveRide): void {
  const s = ride.get();
  const record = s.rideRecord;
  const rideId = record?.id || s.screenRideId;
  // The phase alone doesn't tell a completion, because a cancelled ride can stand in 'completed'
  // too. It is ruled out here and left to the cancellation's own reactions.
  if (s.phase !== 'completed' || !record || !rideId || rideCancelled(s) || s.exitNavigated) return;
  ride.set({ exitNavigated: true });
  ride.navigation.reset('PassengerRatingScreen', {
    rideId,
    ...(record.passenger_id ? { passengerId: record.passenger_id } : null),
    openedFromCompletedRide: true,
    initialRideSnapshot: initialRideSnapshot(rideId, record),
  });
}

/** A cancellation of the passenger's own leaves by itself, with its fee. One that can't be settled doesn't hold them. */
function mayLeaveCancelledRide(s: RideState): boolean {
  const { cancellationExitOwner: owner, recoveryState } = s;
  // Being overdue isn't enough while an owner holds the exit or a cancellation is still being
  // sent. The passenger leaves when that ends.
  const isGivenUp = s.cancelledExitOverdue && !owner && !s.cancellationSending && recoveryState !== 'SENDING';
  return rideCancelled(s) && (passengerGenericCancellationExitAllowed({ owner, recoveryState }) || isGivenUp);
}

function leaveCancelledRide(ride: ActiveRide): void {
  const s = ride.get();
  const isOwn = s.rideRecord?.last_cancellation?.cancelled_by_actor_type === 'passenger';
  // Set before the fee is told, since the reset waits in the callback and a change in the meantime
  // must not start another exit.
  ride.set({ exitNavigated: true });
  tellCancellationFee(ride, s.rideRecord, () => {
    ride.navigation.reset('Home', homeParams(s));
    if (!isOwn) {
      showAlert(formatText(s, 'rides.rating.rideCancelled'), formatText(s, 'rides.rating.cancelledSubtitle'));
    }
  });
}

async function exitCancelledRide(ride: ActiveRide): Promise<void> {
  if (!mayLeaveCancelledRide(ride.get()) || ride.get().exitNavigated) return;
  await settleByCancelledRide(ride);
  // Asked again after the await: the screen may have gone, or another exit may have come first,
  // while the cancellation was being settled.
  if (ride.work.screenMounted && !ride.get().exitNavigated) leaveCancelledRide(ride);
}

function limitCancelledWait(ride: ActiveRide) {
  if (!rideCancelled(ride.get())) return;
  const timer = setTimeout(() => ride.set({ cancelledExitOverdue: true }), CANCELLED_EXIT_OVERDUE_MS);
  return () => clearTimeout(timer);
}

export const exitReactions = [
  whenever((s) => [s.phase, s.rideRecord], exitPassengerRideOnCompletion),
  whenever((s) => [rideCancelled(s)], limitCancelledWait),
  whenever((s) => [mayLeaveCancelledRide(s)], exitCancelledRide),
];
