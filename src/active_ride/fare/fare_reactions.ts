/*
 * Ties changes in the ride state to the work that settles fare records left open by an earlier
 * step. Each reaction pairs the values it watches with a function that reads the state afresh and
 * may return a cleanup. A preparing record takes precedence: settlePending stands back while one
 * exists, and settlePreparing deals with both records when they are held together. Both poll
 * through keepAsking, while a change of ride scope clears the fare state and withdraws the open
 * card.
 */
import { type ActiveRide, type RideReaction, whenever } from '../active_ride';
import { cancellationReactions, cancellationScopeReset } from '../cancellation/cancellation_recovery';
import type { RideState } from '../ride_state';
import { routeEditReactions } from '../route_edit/route_edit_reactions';
import { rideScope } from '../selectors';
import { continuationProjection } from '../truth/continuation';
import { farePromptExpiry, withdrawFarePrompt } from './fare_prompt';
import { initialFareState } from './fare_state';
import { reconcilePassengerFareReconsentPending } from './recovery/reconcile_pending';
import {
  type PassResult,
  type RecoveryPass,
  reconcileDualEvidence,
  reconcilePrepare,
} from './recovery/reconcile_preparing';
import { hydratePassengerFareReconsentFiles, recoverUnreadablePassengerFareStorage } from './recovery/restore';
import { currentFareIntent, isPassengerFareReconsentIntentCurrent } from './step_scope';

/**
 * The wait starts when a pass has ended, so a slow pass is not overlapped by the next one of the
 * same loop.
 */
const PASS_INTERVAL_MS = 5000;

/** Every running step drops its result. The records stay on the phone and are loaded again for the new scope. */
function resetFareScope(ride: ActiveRide): void {
  ride.work.fareIntentEpoch++;
  ride.work.fareAttemptEpoch = null;
  ride.work.shownFarePromptKeys.clear();
  // The card goes while its resolver is still in the state; overwriting the slot first would leave
  // the awaiting step without an answer.
  withdrawFarePrompt(ride);
  ride.set(initialFareState());
}

/** Asks about the held records at once and then every few seconds, in the foreground, until they are settled. */
function keepAsking(ride: ActiveRide, ask: (pass: RecoveryPass) => Promise<PassResult>) {
  // These two records are the ones the loop was started for. isWanted compares them by identity,
  // so a replaced record makes the running pass unwanted even if its contents are equal.
  const { appActive, farePreparing, farePending } = ride.get();
  if (!appActive) return;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isStopped = false;

  async function run(): Promise<void> {
    const intent = currentFareIntent(ride);
    if (!intent) return;
    // A pass that has begun ends in the background too: else a record could reach the disk and not its slot.
    const isWanted = () =>
      isPassengerFareReconsentIntentCurrent(ride, intent) &&
      ride.get().farePreparing === farePreparing &&
      ride.get().farePending === farePending;
    // A rejected pass counts as unsettled, so a failed request is tried again after the interval
    // instead of ending the loop.
    const result = await ask({ intent, isWanted }).catch(() => 'again');
    // The cleanup may run while the pass is awaited, when there is no timer to clear yet; the flag
    // keeps that pass from starting another.
    if (result === 'again' && !isStopped) timer = setTimeout(run, PASS_INTERVAL_MS);
  }

  void run();
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}

function settlePreparing(ride: ActiveRide) {
  const { farePreparing: preparing, farePending: pending, farePrepareKeyInFlight } = ride.get();
  // While its key is in flight, the record still belongs to the step that is sending it, and a
  // lookup here would compete with that step.
  if (!preparing || preparing.prepare_idempotency_key === farePrepareKeyInFlight) return;
  return keepAsking(ride, (pass) =>
    pending ? reconcileDualEvidence(ride, preparing, pending, pass) : reconcilePrepare(ride, preparing, pass),
  );
}

function settlePending(ride: ActiveRide) {
  const { farePreparing, farePending: pending } = ride.get();
  if (!pending || farePreparing) return;
  return keepAsking(ride, async ({ intent }) => {
    await reconcilePassengerFareReconsentPending(ride, pending, intent);
    // Even a successful pass asks for another, so this loop ends through its cleanup or when there
    // is no current intent.
    return 'again';
  });
}

const heldRecords = (s: RideState) => [s.farePreparing, s.farePending, s.appActive];

/** These run before anything that binds to the scope. */
export const fareScopeReactions: RideReaction[] = [whenever(rideScope, resetFareScope), cancellationScopeReset];

/**
 * The key in flight is watched so that settlePreparing gets another turn once the key is released.
 * settlePending does not read the cancellation flag or the projection itself; watching them gives
 * a fresh pass when they change, without waiting out the interval.
 */
export const fareReactions: RideReaction[] = [
  farePromptExpiry,
  ...cancellationReactions,
  whenever(rideScope, hydratePassengerFareReconsentFiles),
  whenever((s) => [...heldRecords(s), s.farePrepareKeyInFlight], settlePreparing),
  whenever((s) => [...heldRecords(s), s.cancellationBlocking, continuationProjection(s)], settlePending),
  whenever(
    (s) => [s.fareIntentUnreadable, s.cancellationIntentUnreadable, s.serverVerifiedAtMs, continuationProjection(s)],
    recoverUnreadablePassengerFareStorage,
  ),
  ...routeEditReactions,
];
