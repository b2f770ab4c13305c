import { isRefusal } from '../../core_api/api_failure';
import type { PassengerFareTerminalReply } from '../../core_api/fare/fare_identity';
import type { ActiveRide } from '../active_ride';
import { isRouteQuote, type PreparedFareChange, readPrepareStatus, sendDecision, sendPrepare } from './fare_calls';
import { promptPassengerFareReconsent } from './fare_prompt';
import {
  beginPassengerFarePrepare,
  clearCurrentPassengerFarePending,
  clearCurrentPassengerFarePreparing,
  holdsPending,
  leaveToNextPass,
  markPassengerFareBusy,
  recordPassengerFareDecision,
  recordPassengerFarePrepared,
  releasePassengerFarePrepareRequest,
} from './held_records';
import { type Notice, PREPARE_RECOVERY, RECONCILING, STORAGE_UNAVAILABLE, TRUTH_REFRESHING } from './notices';
import {
  type PassengerFareDecision,
  type PassengerFarePreparingKind,
  type PassengerFareReconsentPending,
  type PassengerFareReconsentPreparing,
  pendingKindOf,
} from './records/fare_records';
import { oneTapAnswer } from './recovery/one_tap';
import { refreshPassengerRideTruthAfterFareChange } from './recovery/prove_change';
import { reconcilePassengerFareReconsentPending } from './recovery/reconcile_pending';
import {
  beginPassengerFareReconsentIntent,
  isPassengerFareReconsentIntentCurrent,
  type PassengerFareReconsentIntent,
} from './step_scope';

type Intent = PassengerFareReconsentIntent;
type Priced = { pending: PassengerFareReconsentPending; prepared: PreparedFareChange };

export type FareChangeEnding =
  /** Another sign-in or a cancellation has taken over; the records carry the change on. */
  | { end: 'DROPPED' }
  /** A record did not reach the disk, so nothing further was sent. */
  | { end: 'NOT_STORED'; notice: Notice }
  /** The outcome isn't known yet; the recovery goes on asking. */
  | { end: 'OPEN'; notice: Notice }
  /** The price went away before it was decided on. */
  | { end: 'WITHDRAWN' }
  | { end: 'DECLINED' }
  /** Proved against the ride on screen. `reply` is absent when only a later question told of it. */
  | { end: 'APPLIED'; reply?: PassengerFareTerminalReply }
  | { end: 'FAILED'; failure: unknown };

const DROPPED: FareChangeEnding = { end: 'DROPPED' };
const NOT_STORED: FareChangeEnding = { end: 'NOT_STORED', notice: STORAGE_UNAVAILABLE };

/** Whether a new change may begin: the files are read, and no other one is under way. */
export function isReadyForFareChange(ride: ActiveRide): boolean {
  const s = ride.get();
  return s.fareRecoveryHydrated && !s.farePreparing && !s.farePending && ride.work.fareAttemptEpoch === null;
}

/** Runs a change under an intent of its own, with its family's controls busy from the press on. */
export async function attemptFareChange(
  ride: ActiveRide,
  busy: 'classChangeBusy' | 'routeMutationBusy',
  run: (intent: Intent) => Promise<void>,
): Promise<void> {
  const intent = beginPassengerFareReconsentIntent(ride);
  if (!intent) return;
  ride.work.fareAttemptEpoch = intent.epoch;
  ride.set({ [busy]: true });
  try {
    await run(intent);
  } finally {
    if (ride.work.fareAttemptEpoch === intent.epoch) {
      ride.work.fareAttemptEpoch = null;
      markPassengerFareBusy(ride);
    }
  }
}

/** True when the server has refused the change for good, and its record is gone. Any other failure may have arrived. */
async function clearRefused(
  ride: ActiveRide,
  preparing: PassengerFareReconsentPreparing,
  failure: unknown,
): Promise<boolean> {
  if (!isRefusal(failure)) return false;
  const lookup = await readPrepareStatus(preparing).catch(() => null);
  const hasNoEffect = ['ABSENT', 'PREPARE_FAILED', 'FAILED'].includes(lookup?.status ?? '');
  return hasNoEffect && clearCurrentPassengerFarePreparing(ride, preparing);
}

/** From the key on file to the priced receipt on file. */
async function price(
  ride: ActiveRide,
  intent: Intent,
  expectedVersion: number,
  kind: PassengerFarePreparingKind,
): Promise<Priced | FareChangeEnding> {
  const isCurrent = () => isPassengerFareReconsentIntentCurrent(ride, intent);
  const preparing = await beginPassengerFarePrepare(ride, intent, expectedVersion, kind);
  if (!preparing) return isCurrent() ? NOT_STORED : DROPPED;
  const sent = await sendPrepare(preparing).then(
    (prepared) => ({ prepared }),
    (failure: unknown) => ({ failure }),
  );
  // Before the recovery may ask about the key: it would clear the record and lose the reason.
  const isRefused = 'failure' in sent && (await clearRefused(ride, preparing, sent.failure));
  releasePassengerFarePrepareRequest(ride, preparing);
  if (!isCurrent()) return DROPPED;
  if ('failure' in sent) {
    return isRefused ? { end: 'FAILED', failure: sent.failure } : { end: 'OPEN', notice: PREPARE_RECOVERY };
  }

  const { prepared } = sent;
  const pending = await recordPassengerFarePrepared(ride, intent, prepared, pendingKindOf(kind));
  if (!pending) return isCurrent() ? NOT_STORED : DROPPED;
  await clearCurrentPassengerFarePreparing(ride, preparing);
  return { pending, prepared };
}

/** The call failed, but it may have arrived: only the receipt can tell. */
async function afterFailedCall(
  ride: ActiveRide,
  intent: Intent,
  decided: PassengerFareReconsentPending,
  failure: unknown,
): Promise<FareChangeEnding> {
  const receipt = await reconcilePassengerFareReconsentPending(ride, decided, intent);
  if (!isPassengerFareReconsentIntentCurrent(ride, intent)) return DROPPED;
  leaveToNextPass(ride, decided);
  switch (receipt?.status) {
    case 'EXECUTED':
    case 'ACCEPTED':
      return ride.get().farePending ? { end: 'OPEN', notice: TRUTH_REFRESHING } : { end: 'APPLIED' };
    case 'DECLINED':
      return { end: decided.decision === 'DECLINE' ? 'DECLINED' : 'WITHDRAWN' };
    case 'FAILED':
    case 'EXPIRED':
      return { end: 'FAILED', failure };
    default:
      return { end: 'OPEN', notice: RECONCILING };
  }
}

/** From the decision on file to its proof. */
async function decide(
  ride: ActiveRide,
  intent: Intent,
  { pending, prepared }: Priced,
  decision: PassengerFareDecision,
): Promise<FareChangeEnding> {
  const isCurrent = () => isPassengerFareReconsentIntentCurrent(ride, intent);
  const decided = await recordPassengerFareDecision(ride, pending, decision, intent);
  if (!isCurrent()) return DROPPED;
  if (!decided) {
    // Nothing was sent, so the price may be asked about again.
    leaveToNextPass(ride, pending);
    return holdsPending(ride, pending) ? NOT_STORED : { end: 'WITHDRAWN' };
  }

  let reply: PassengerFareTerminalReply;
  try {
    reply = await sendDecision(decided.kind, prepared, decision);
  } catch (failure) {
    return isCurrent() ? afterFailedCall(ride, intent, decided, failure) : DROPPED;
  }
  const isProved =
    decision === 'DECLINE' || (isCurrent() && (await refreshPassengerRideTruthAfterFareChange(ride, reply, intent)));
  if (!isCurrent()) return DROPPED;
  if (!isProved) return { end: 'OPEN', notice: TRUTH_REFRESHING };
  await clearCurrentPassengerFarePending(ride, decided);
  return decision === 'DECLINE' ? { end: 'DECLINED' } : { end: 'APPLIED', reply };
}

/**
 * The one road of every change that needs consent to a price. Each record lies on the phone before the call that it
 * stands for is sent, and goes only when the outcome is proved, so the road may stop anywhere.
 */
export async function carryOutFareChange(
  ride: ActiveRide,
  intent: Intent,
  expectedVersion: number,
  kind: PassengerFarePreparingKind,
): Promise<FareChangeEnding> {
  const isOvertaken = () => !isPassengerFareReconsentIntentCurrent(ride, intent) || ride.get().cancellationBlocking;
  if (isOvertaken()) return DROPPED;
  const priced = await price(ride, intent, expectedVersion, kind);
  if ('end' in priced) return priced;
  if (isOvertaken()) return DROPPED;

  const { pending, prepared } = priced;
  if (!holdsPending(ride, pending)) return { end: 'WITHDRAWN' };
  const answer = isRouteQuote(prepared)
    ? await promptPassengerFareReconsent(ride, prepared)
    : oneTapAnswer(ride, pending);
  if (isOvertaken()) return DROPPED;
  if (answer !== 'RECONCILE') return decide(ride, intent, priced, answer);
  await reconcilePassengerFareReconsentPending(ride, pending, intent);
  return { end: 'WITHDRAWN' };
}
