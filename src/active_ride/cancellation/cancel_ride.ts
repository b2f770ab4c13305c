/*
 * Takes a passenger's press on cancel from the check of the held state to the request and its
 * outcome. A press is refused with an alert, or it reuses the held intent or records a new one on
 * the phone; the request goes out only once there is an intent, under that intent's key. While
 * this runs, recoveryState 'SENDING' holds off further presses. The scope captured at the press is
 * checked again after the file work and after the request, so an overtaken step stops writing to
 * the ride.
 */
import { uuidv4 } from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { serverNow } from '../../core_api/server_clock';
import type { ActiveRide } from '../active_ride';
import { recordStamp } from '../fare/held_records';
import { CANCELLATION_UNRESOLVED, type Notice } from '../fare/notices';
import { isStartedOrFinishedStatus } from '../fare/ride_facts';
import { capturePassengerRideCancellationScope, isPassengerRideCancellationScopeCurrent } from '../fare/step_scope';
import type { RideState } from '../ride_state';
import { rideServerFresh } from '../selectors';
import {
  discardPassengerRideCancellationIntents,
  savePassengerRideCancellationIntent,
} from './cancellation_intent_file';
import {
  applyPassengerRideCancellationOutcome,
  INTENT_NOT_STORED,
  NO_LONGER_PERMITTED,
  outcomeReaders,
  showCancellationAlert,
} from './cancellation_outcome';
import {
  type CancellationStep,
  executePassengerRideCancellationAttempt,
  isPassengerFareCancellationAvailable,
  type PassengerRideCancellationScope,
} from './cancellation_rules';
import { NO_CANCELLATION } from './cancellation_state';

const IN_PROGRESS: Notice = { title: 'activeRide.cancelRecoveryTitle', body: 'activeRide.cancelInProgressBody' };
const REFRESHING: Notice = { title: 'activeRide.cancelRecoveryTitle', body: 'activeRide.rideRefreshingTryAgain' };

const hasDamagedIntent = ({ cancellationIntentUnreadable: reason }: RideState) =>
  reason === 'INVALID_INTENT' || reason === 'MULTIPLE_INTENTS';

/** A request that never arrived, or a damaged file, must not hold the passenger in the ride. */
const takesPress = (s: RideState) =>
  s.recoveryState === 'NONE' || (s.recoveryState === 'UNKNOWN' && (!!s.cancellationIntent || hasDamagedIntent(s)));

/**
 * 'UNKNOWN' with a held intent still counts as available, so the same cancellation can be sent
 * again, while 'HYDRATING' and 'SENDING' count as busy.
 */
export const cancelRideAvailable = (s: RideState): boolean =>
  isPassengerFareCancellationAvailable({
    rideServerFresh: rideServerFresh(s, serverNow()),
    cancelRideBusy: !takesPress(s),
    rideStatus: s.rideRecord?.status,
  });

function refusalOf(s: RideState): Notice | null {
  if (cancelRideAvailable(s)) return null;
  // Sending is asked first: recordIntent has set cancellationBlocking before the request goes out,
  // so the other order would call a running request unresolved.
  if (s.cancellationSending) return IN_PROGRESS;
  if (s.cancellationBlocking) return CANCELLATION_UNRESOLVED;
  return isStartedOrFinishedStatus(s.rideRecord?.status) ? NO_LONGER_PERMITTED : REFRESHING;
}

/** The intent once it lies on the phone; else null, and nothing may be sent. */
async function recordIntent(ride: ActiveRide, scope: PassengerRideCancellationScope) {
  const intent = { ...recordStamp(scope), cancellation_idempotency_key: uuidv4() };
  // Read before the next line clears it, so that a failed discard can put it back.
  const damage = ride.get().cancellationIntentUnreadable;
  // Set before the first await: a second press then finds 'SENDING' and is refused instead of
  // making a second key.
  ride.set({ cancellationBlocking: true, cancellationIntentUnreadable: null, recoveryState: 'SENDING' });
  // No request stands behind what lies there: it is damaged, or left by a press that couldn't be proved on the disk.
  const isClean = await discardPassengerRideCancellationIntents(scope.rideId);
  const isCurrent = () => isPassengerRideCancellationScopeCurrent(ride, scope);
  const isSaved = isClean && isCurrent() && (await savePassengerRideCancellationIntent(intent));
  if (!isCurrent()) return null;
  if (isSaved) return intent;
  // With 'INVALID_INTENT' held and a failed discard, the reason returns with 'UNKNOWN', which
  // takesPress accepts, so the passenger can try again.
  ride.set(isClean || !damage ? NO_CANCELLATION : { cancellationIntentUnreadable: damage, recoveryState: 'UNKNOWN' });
  showCancellationAlert(ride, INTENT_NOT_STORED);
  return null;
}

async function startPassengerRideCancellationAttempt(ride: ActiveRide, step: CancellationStep): Promise<void> {
  // Every press that stays unproved is told so.
  ride.work.shownCancellationAlertKeys.delete(`unknown:${step.intent.cancellation_idempotency_key}`);
  ride.set({
    cancellationIntent: step.intent,
    cancellationSending: true,
    recoveryState: 'SENDING',
  });
  // A rejected request doesn't throw here but leads to a read of receipt and ride, so the sending
  // flag below needs no finally.
  const outcome = await executePassengerRideCancellationAttempt({
    ...step,
    ...outcomeReaders,
    cancelRide: ridesAPI.cancelRide,
  });
  if (!isPassengerRideCancellationScopeCurrent(ride, step.scope)) return;
  ride.set({ cancellationSending: false });
  await applyPassengerRideCancellationOutcome(ride, step, outcome);
}

/** Only a press ever sends the request. A second press for an unproved one sends it under the same key. */
export async function requestPassengerRideCancellation(ride: ActiveRide): Promise<void> {
  const refusal = refusalOf(ride.get());
  if (refusal) return showCancellationAlert(ride, refusal);
  // Captured only after the refusal check, since a new scope replaces the one before it and a
  // refused press must not overtake a running step.
  const scope = capturePassengerRideCancellationScope(ride);
  if (!scope) return showCancellationAlert(ride, REFRESHING);
  const intent = ride.get().cancellationIntent ?? (await recordIntent(ride, scope));
  if (intent) await startPassengerRideCancellationAttempt(ride, { intent, scope });
}
