/*
 * Finds out what became of a recorded cancellation, once for a new ride scope and then by polling
 * while the state is 'UNKNOWN' and the app is active. Each pass loads the intent if none is held,
 * reads its receipt and the ride, and hands the outcome on to be applied. The scope is checked
 * after the load, so a late file read can't write into a newer scope.
 */
import { type ActiveRide, type RideReaction, whenever } from '../active_ride';
import { type Notice, showNotice } from '../fare/notices';
import { capturePassengerRideCancellationScope, isPassengerRideCancellationScopeCurrent } from '../fare/step_scope';
import { rideScope } from '../selectors';
import { loadPassengerRideCancellationIntent } from './cancellation_intent_file';
import { applyPassengerRideCancellationOutcome, outcomeReaders } from './cancellation_outcome';
import { type PassengerRideCancellationScope, readPassengerRideCancellationOutcome } from './cancellation_rules';
import { initialCancellationState, NO_CANCELLATION } from './cancellation_state';

const ACTIVE_RIDE_CANCELLATION_OUTCOME_POLL_MS = 5000;

const INTENT_UNREADABLE: Notice = {
  title: 'activeRide.cancelRecoveryTitle',
  body: 'activeRide.fareReconsent.storageUnreadable',
};

async function hydratePassengerRideCancellationIntent(ride: ActiveRide, scope: PassengerRideCancellationScope) {
  const found = await loadPassengerRideCancellationIntent(scope);
  if (!isPassengerRideCancellationScopeCurrent(ride, scope)) return;
  if (found.status === 'ABSENT') ride.set(NO_CANCELLATION);
  else if (found.status === 'PENDING') {
    ride.set({ cancellationIntent: found.intent, cancellationIntentUnreadable: null });
  } else {
    // Polling comes back here while no intent is held, so the notice is shown only when no reason
    // was held before.
    if (!ride.get().cancellationIntentUnreadable) showNotice(ride, 'passenger-cancel-storage', INTENT_UNREADABLE);
    ride.set({ cancellationIntentUnreadable: found.reason, recoveryState: 'UNKNOWN' });
  }
}

/** Loads the intent unless one is held, and reads what became of it. The request itself is never sent from here. */
async function proveStoredIntent(ride: ActiveRide): Promise<void> {
  const scope = capturePassengerRideCancellationScope(ride);
  if (!scope) return;
  if (!ride.get().cancellationIntent) await hydratePassengerRideCancellationIntent(ride, scope);
  const intent = ride.get().cancellationIntent;
  if (!intent || !isPassengerRideCancellationScopeCurrent(ride, scope)) return;
  const outcome = await readPassengerRideCancellationOutcome({ intent, scope, ...outcomeReaders });
  await applyPassengerRideCancellationOutcome(ride, { intent, scope }, outcome);
}

function pollPassengerRideCancellationRecovery(ride: ActiveRide) {
  const { recoveryState, appActive } = ride.get();
  if (recoveryState !== 'UNKNOWN' || !appActive) return;

  async function read(): Promise<void> {
    // A new scope would take the exit from its owner.
    if (ride.work.cancellationOutcomePollInFlight || ride.get().cancellationExitOwner) return;
    // The flag lives on the ride, not in this closure, so a poll started anew respects it too. If
    // a read takes 12 seconds, the ticks at 5 and 10 seconds do nothing.
    ride.work.cancellationOutcomePollInFlight = true;
    await proveStoredIntent(ride).finally(() => {
      ride.work.cancellationOutcomePollInFlight = false;
    });
  }

  void read();
  const timer = setInterval(read, ACTIVE_RIDE_CANCELLATION_OUTCOME_POLL_MS);
  // Stops further ticks, but not a read already under way.
  return () => clearInterval(timer);
}

/** Until the file has been read for the new scope, nothing can be cancelled or changed. */
export const cancellationScopeReset = whenever(rideScope, (ride) => {
  ride.work.cancellationScopeEpoch++;
  ride.work.shownCancellationAlertKeys.clear();
  // Has to come before proveStoredIntent for the same change, which would otherwise find the
  // former scope's intent still held and skip the file.
  ride.set(initialCancellationState());
});

export const cancellationReactions: RideReaction[] = [
  whenever(rideScope, proveStoredIntent),
  whenever((s) => [s.recoveryState === 'UNKNOWN', s.appActive], pollPassengerRideCancellationRecovery),
];
