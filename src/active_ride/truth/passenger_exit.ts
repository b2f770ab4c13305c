/*
 * Lets the passenger report that they have left the car, and holds the server's claim about it.
 * The claim is read when the ride is in progress, so a restarted screen knows of it again, and it
 * is emptied in other phases. While a report is being sent passengerExitSubmitting keeps a second
 * one back. A failure shows a toast, and a later success retracts it.
 */
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { recordIn } from '../../core_api/reply';
import { settleWrite } from '../../core_api/settle_write';
import { clock } from '../../platform/clock';
import { trimmed } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import type { RideState } from '../ride_state';
import { formatText } from '../texts';
import { retractToast, showToast } from '../toast';

const FAILURE_TOAST = 'passenger-exit-error';

/** The car stands at the drop-off, and the driver hasn't ended the ride. */
export function passengerExitEligible(s: RideState): boolean {
  const arrival = s.rideRecord?.dropoff_completion;
  const hasArrived = trimmed(arrival?.id) !== '' && trimmed(arrival?.arrived_at) !== '';
  return s.phase === 'in_progress' && s.rideHydrated && s.rideTruthFresh && hasArrived;
}

/** The passenger says that they have left the car. */
export async function submitPassengerExit(ride: ActiveRide): Promise<void> {
  const s = ride.get();
  if (s.phase !== 'in_progress' || s.passengerExitSubmitting) return;
  ride.set({ passengerExitSubmitting: true });
  // When the report fails, the claim is read back, so a report that arrived and lost just its
  // answer still counts as done.
  const outcome = await settleWrite(
    async () => recordIn(await ridesAPI.reportPassengerExit({ rideId: s.screenRideId }), 'claim'),
    () => ridesAPI.getPassengerExitClaim(s.screenRideId),
  );
  ride.set({ passengerExitSubmitting: false });
  if (outcome.isDone) {
    // The ride may have ended during the sending. The claim is then not stored, as it is held as
    // null outside this phase.
    if (ride.get().phase === 'in_progress') ride.set({ passengerExitClaim: outcome.result });
    // The button goes with this answer, and the failure before it would seem to be the last word.
    return retractToast(ride, FAILURE_TOAST);
  }
  showToast(ride, {
    id: `${FAILURE_TOAST}-${clock.now()}`,
    kind: 'system',
    title: formatText(s, 'activeRide.passengerExit.couldNotSendTitle'),
    body: formatText(s, 'activeRide.passengerExit.couldNotSendBody'),
  });
}

async function readPassengerExitClaim(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const { phase, screenRideId } = ride.get();
  if (phase !== 'in_progress') return ride.set({ passengerExitClaim: null });
  const claim = await ridesAPI.getPassengerExitClaim(screenRideId).catch(() => null);
  // A report sent during this read may have stored its claim already. The read may be older, or
  // null after a failure, so it fills an empty place and replaces nothing.
  if (isCurrent() && !ride.get().passengerExitClaim) ride.set({ passengerExitClaim: claim });
}

export const passengerExitReaction = whenever((s) => [s.phase === 'in_progress'], readPassengerExitClaim);
