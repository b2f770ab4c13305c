import { isRefusal } from '../../../core_api/api_failure';
import type { PassengerFareTerminalReply } from '../../../core_api/fare/fare_identity';
import type { ActiveRide } from '../../active_ride';
import { isRouteQuote, type PreparedFareChange, preparedFromStatus, readStatus, sendDecision } from '../fare_calls';
import { promptPassengerFareReconsent } from '../fare_prompt';
import {
  isPassengerRouteProposalSupersededByDriverArrival,
  passengerFareReconsentErrorKey,
  passengerFareReconsentStatusDisposition,
} from '../fare_rules';
import type { FarePromptDecision } from '../fare_state';
import {
  clearCurrentPassengerFarePending,
  holdsPending,
  isInHand,
  leaveToNextPass,
  ownsPending,
  recordPassengerFareDecision,
  takeInHand,
} from '../held_records';
import {
  AWAITING_DECISION,
  CONTRADICTION,
  noEffectNotice,
  pendingNotice,
  RECONCILED,
  RECONCILING,
  retractPendingNotice,
  STORAGE_UNAVAILABLE,
  showNotice,
  TRUTH_REFRESHING,
} from '../notices';
import type { PassengerFareReconsentPending } from '../records/fare_records';
import { isPassengerFareReconsentIntentCurrent, type PassengerFareReconsentIntent } from '../step_scope';
import { oneTapAnswer, tellPriceMoved } from './one_tap';
import { refreshPassengerRideTruthAfterFareChange } from './prove_change';

type Pending = PassengerFareReconsentPending;
type Intent = PassengerFareReconsentIntent;

/** A route is asked about again, whatever was decided before: the car has moved on since. */
async function answerAgain(ride: ActiveRide, pending: Pending, prepared: PreparedFareChange) {
  if (!isRouteQuote(prepared)) return oneTapAnswer(ride, pending);
  showNotice(ride, 'fare-reconsent-review', AWAITING_DECISION);
  return promptPassengerFareReconsent(ride, prepared);
}

/** Finishes a change that the server still holds open and that no running step has in hand. */
async function resumePassengerFarePreparedReceipt(
  ride: ActiveRide,
  pending: Pending,
  status: PassengerFareTerminalReply,
  intent: Intent,
): Promise<void> {
  if (ride.get().cancellationBlocking || isInHand(ride, pending)) return;
  const prepared = preparedFromStatus(status, pending.kind);
  if (!prepared) return;
  const isRoute = isRouteQuote(prepared);

  takeInHand(ride, pending);
  const answer: FarePromptDecision = await answerAgain(ride, pending, prepared);
  if (!ownsPending(ride, pending, intent)) return;
  if (answer === 'RECONCILE' || ride.get().cancellationBlocking) {
    // A card that ran out is not shown again; a tap waits for its price.
    if (!isRoute) leaveToNextPass(ride, pending);
    return;
  }

  const isOnFile = !isRoute && pending.decision === answer;
  const decided = isOnFile ? pending : await recordPassengerFareDecision(ride, pending, answer, intent);
  if (!decided) {
    leaveToNextPass(ride, pending);
    if (ownsPending(ride, pending, intent)) showNotice(ride, 'fare-reconsent-review-storage', STORAGE_UNAVAILABLE);
    return;
  }

  try {
    const reply = await sendDecision(decided.kind, prepared, answer);
    if (!ownsPending(ride, decided, intent)) return;
    if (answer === 'ACCEPT' && !(await refreshPassengerRideTruthAfterFareChange(ride, reply, intent))) return;
    await clearCurrentPassengerFarePending(ride, decided);
    if (answer === 'ACCEPT') showNotice(ride, 'fare-reconsent-review-applied', RECONCILED);
    else if (!isRoute) tellPriceMoved(ride);
  } catch (failure) {
    if (!ownsPending(ride, decided, intent)) return;
    leaveToNextPass(ride, decided);
    // Any other failure leaves open whether the ride was changed.
    const notice = isRefusal(failure) ? pendingNotice(passengerFareReconsentErrorKey(failure)) : RECONCILING;
    showNotice(ride, 'fare-reconsent-review-error', notice);
  }
}

/** The record stays as evidence; only support can say which side is right. */
async function markContradiction(
  ride: ActiveRide,
  pending: Pending,
  status: PassengerFareTerminalReply,
  intent: Intent,
): Promise<void> {
  const proved = await refreshPassengerRideTruthAfterFareChange(ride, status, intent);
  if (!ownsPending(ride, pending, intent)) return;
  if (!proved) return showNotice(ride, 'fare-reconsent-truth-refresh', TRUTH_REFRESHING);
  if (ride.get().fareContradictionReceiptId === status.prepared_receipt_id) return;
  ride.set({ fareContradictionReceiptId: status.prepared_receipt_id });
  showNotice(ride, 'fare-reconsent-contradiction', CONTRADICTION);
}

/** Asks the server about the held entry and acts on it. Null when that told nothing to rely on. Never rejects. */
export async function reconcilePassengerFareReconsentPending(
  ride: ActiveRide,
  pending: Pending,
  intent: Intent,
): Promise<PassengerFareTerminalReply | null> {
  // A "PREPARED" that was read while the decision was on its way may be out of date when it arrives.
  const wasInHand = isInHand(ride, pending);
  try {
    const reply = await readStatus(pending);
    if (!isPassengerFareReconsentIntentCurrent(ride, intent)) return null;
    // Another pass was quicker and has done what there was to do.
    if (!holdsPending(ride, pending)) return reply;
    const { status } = reply;
    switch (passengerFareReconsentStatusDisposition({ decision: pending.decision, kind: pending.kind.type, status })) {
      case 'REFRESH_RIDE_TRUTH':
        if (await refreshPassengerRideTruthAfterFareChange(ride, reply, intent)) {
          await clearCurrentPassengerFarePending(ride, pending);
          retractPendingNotice(ride);
        }
        return reply;
      case 'CLEAR_NO_EFFECT': {
        // Other passes may have asked about the same record.
        const isOurs = await clearCurrentPassengerFarePending(ride, pending);
        const wasWanted = status === 'DECLINED' && pending.decision === 'DECLINE';
        if (isOurs && !wasWanted && !isPassengerRouteProposalSupersededByDriverArrival(reply)) {
          showNotice(ride, 'fare-reconsent-no-effect', noEffectNotice(status));
        }
        return reply;
      }
      case 'KEEP_PENDING':
        if (status === 'PREPARED' && !wasInHand) await resumePassengerFarePreparedReceipt(ride, pending, reply, intent);
        return reply;
      default:
        await markContradiction(ride, pending, reply, intent);
        return null;
    }
  } catch {
    return null;
  }
}
