import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { showAlert } from '../../platform/dialogs';
import { type Fields, fieldsOf } from '../../toolkit/lenient_values';
import type { ActiveRide } from '../active_ride';
import { leaveToNextPass, setFarePending, setFarePreparing } from '../fare/held_records';
import { CANCELLATION_UNRESOLVED, type Notice, showNotice } from '../fare/notices';
import { clearPassengerFareReconsentPending } from '../fare/records/pending_history';
import { clearPassengerFareReconsentPreparing } from '../fare/records/preparing_file';
import { loadFareRecords } from '../fare/recovery/restore';
import { capturePassengerRideCancellationScope, isPassengerRideCancellationScopeCurrent } from '../fare/step_scope';
import { clearActiveRideSnapshot } from '../files/ride_snapshot_file';
import type { RideState } from '../ride_state';
import { formatText } from '../texts';
import { retractToast } from '../toast';
import { applyPassengerRideSnapshot, nextTruthRequest } from '../truth/snapshot';
import { clearPassengerRideCancellationIntent } from './cancellation_intent_file';
import {
  beginPassengerRideCancellationFinalization,
  type CancellationStep,
  claimPassengerRideCancellationExitOwner,
  completePassengerRideCancellationNavigation,
  isPassengerFareCancellationCleanupAuthorized,
  type PassengerRideCancellationOutcome,
} from './cancellation_rules';
import { NO_CANCELLATION } from './cancellation_state';
import { waitCompensationMessage } from './wait_compensation';

export const NO_LONGER_PERMITTED: Notice = {
  title: 'activeRide.cancelNoLongerPermittedTitle',
  body: 'activeRide.cancelNoLongerPermittedBody',
};
export const INTENT_NOT_STORED: Notice = {
  title: 'activeRide.cancelRecoveryTitle',
  body: 'activeRide.fareReconsent.storageUnavailable',
};
const UNABLE_TO_CANCEL: Notice = { title: 'reservations.unableToCancelTitle', body: 'settings.tryAgain' };

const DOUBT_NOTICE = 'passenger-cancel-unknown';

/** What became of a cancellation is being told. */
export const tellsOfCancellation = ({ toast }: RideState): boolean => toast?.id.startsWith(DOUBT_NOTICE) ?? false;

/** The two reads that prove what became of an intent. */
export const outcomeReaders = {
  readCancellationResult: ridesAPI.getRideCancellationResult,
  readRide: ridesAPI.getRide,
};

export function showCancellationAlert(ride: ActiveRide, { title, body }: Notice): void {
  showAlert(formatText(ride.get(), title), formatText(ride.get(), body));
}

function isFirstTime(ride: ActiveRide, key: string): boolean {
  const shown = ride.work.shownCancellationAlertKeys;
  const isFirst = !shown.has(key);
  shown.add(key);
  return isFirst;
}

/** True when the intent's file is gone. */
async function releasePassengerRideCancellationIntent(ride: ActiveRide, step: CancellationStep): Promise<boolean> {
  const { intent, scope } = step;
  const isCurrent = () => isPassengerRideCancellationScopeCurrent(ride, scope);
  const isHeld = ride.get().cancellationIntent?.cancellation_idempotency_key === intent.cancellation_idempotency_key;
  if (!isCurrent() || !isHeld) return false;
  if (!(await clearPassengerRideCancellationIntent(intent, scope))) return false;
  if (!isCurrent()) return true;
  ride.set(NO_CANCELLATION);
  const { farePending } = ride.get();
  if (farePending?.decision === 'AWAITING_DECISION') leaveToNextPass(ride, farePending);
  return true;
}

/** By what lies on the phone, not by what is held: a change that was under way may have written more. */
async function clearPassengerFareFilesAfterCancellation(
  ride: ActiveRide,
  { scope }: CancellationStep,
  candidate: Fields,
): Promise<boolean> {
  if (!isPassengerFareCancellationCleanupAuthorized({ ...scope, candidate })) return false;
  ride.work.fareIntentEpoch++;
  const found = await loadFareRecords(scope);
  if (!found) return false;
  const [isPreparingGone, isPendingGone] = await Promise.all([
    !found.preparing || clearPassengerFareReconsentPreparing(found.preparing),
    !found.pending || clearPassengerFareReconsentPending(found.pending),
  ]);
  if (!isPassengerRideCancellationScopeCurrent(ride, scope)) return false;
  if (isPreparingGone) setFarePreparing(ride, null);
  if (isPendingGone) setFarePending(ride, null);
  return isPreparingGone && isPendingGone;
}

/** Leaves once the passenger has read what the cancellation cost; at once when it was free. */
export function tellCancellationFee(ride: ActiveRide, cancelled: Fields | null, leave: () => void): void {
  const message = waitCompensationMessage(cancelled?.paid_wait_cancel_bonus_compensation);
  if (!message) {
    leave();
    return;
  }
  const s = ride.get();
  const ok = { text: formatText(s, 'activeRide.alertOk'), onPress: leave };
  // Its button is the only way off the cancelled ride.
  showAlert(formatText(s, message.title), formatText(s, message.body, message.values), [ok], { cancelable: false });
}

async function finalizePassengerRideCancellationExit(
  ride: ActiveRide,
  step: CancellationStep,
  candidate: Fields,
): Promise<void> {
  const finalizing = beginPassengerRideCancellationFinalization({
    ...step,
    owner: ride.get().cancellationExitOwner,
  });
  if (!finalizing) return;
  ride.set({ cancellationExitOwner: finalizing });
  const areFareFilesGone = await clearPassengerFareFilesAfterCancellation(ride, step, candidate);
  const isReleased = await releasePassengerRideCancellationIntent(ride, step);
  // A new scope proves the intent again. Once its file is gone, only this step can still tell the fee.
  const mayLeave = isReleased ? ride.work.screenMounted : isPassengerRideCancellationScopeCurrent(ride, step.scope);
  const navigated = mayLeave && completePassengerRideCancellationNavigation({ ...step, owner: finalizing });
  if (!navigated || ride.get().exitNavigated) return;
  if (!areFareFilesGone || !isReleased) showNotice(ride, 'passenger-cancel-cleanup', INTENT_NOT_STORED);
  ride.set({ cancellationExitOwner: navigated, exitNavigated: true });
  void clearActiveRideSnapshot(step.scope.rideId);
  const { passengerId } = step.scope;
  tellCancellationFee(ride, candidate, () => ride.navigation.replace('Home', { passengerId }));
}

export async function applyPassengerRideCancellationOutcome(
  ride: ActiveRide,
  step: CancellationStep,
  { disposition, candidate, hasNotArrived }: PassengerRideCancellationOutcome,
): Promise<void> {
  const isCurrent = () => isPassengerRideCancellationScopeCurrent(ride, step.scope);
  const key = step.intent.cancellation_idempotency_key;
  if (!isCurrent()) return;

  if (disposition === 'CANCELLED' && candidate) {
    const currentOwner = ride.get().cancellationExitOwner;
    const owner = claimPassengerRideCancellationExitOwner({ ...step, currentOwner, candidate });
    if (!owner) return ride.set({ recoveryState: 'UNKNOWN' });
    // Before the ride shows as cancelled, or the plain exit would leave without a word of the fee.
    ride.set({ cancellationExitOwner: owner });
    retractToast(ride, DOUBT_NOTICE);
    applyPassengerRideSnapshot(ride, candidate, nextTruthRequest(ride));
    await finalizePassengerRideCancellationExit(ride, step, candidate);
  } else if (disposition === 'NO_LONGER_PERMITTED') {
    retractToast(ride, DOUBT_NOTICE);
    applyPassengerRideSnapshot(ride, candidate, nextTruthRequest(ride));
    const isReleased = await releasePassengerRideCancellationIntent(ride, step);
    if (!isCurrent()) return;
    if (!isReleased) ride.set({ recoveryState: 'UNKNOWN' });
    if (isFirstTime(ride, `no-longer:${key}`)) showCancellationAlert(ride, NO_LONGER_PERMITTED);
  } else {
    ride.set({ recoveryState: 'UNKNOWN' });
    const { toast, screenFocused } = ride.get();
    if (isFirstTime(ride, `unknown:${key}`)) showNotice(ride, DOUBT_NOTICE, CANCELLATION_UNRESOLVED);
    // Only once that notice has gone: until then the request may still be on its way. And only where it is read.
    else if (hasNotArrived && !toast && screenFocused) {
      showNotice(ride, DOUBT_NOTICE, UNABLE_TO_CANCEL);
      // Whoever keeps the ride can change it again, and the next press is a new one.
      await releasePassengerRideCancellationIntent(ride, step);
    }
  }
}

/** For an intent whose receipt can't be read: the ride has been, and it is cancelled. It also names the fee. */
export async function settleByCancelledRide(ride: ActiveRide): Promise<void> {
  const { cancellationIntent: intent, rideRecord } = ride.get();
  const scope = intent && capturePassengerRideCancellationScope(ride);
  if (!scope) return;
  const outcome = { disposition: 'CANCELLED', candidate: fieldsOf(rideRecord), source: 'UNREADABLE' } as const;
  await applyPassengerRideCancellationOutcome(ride, { intent, scope }, outcome);
}
