import { isPassengerFareNonnegativeInteger } from '../../core_api/fare/fare_forms';
import { type Fields, fieldsOf } from '../../toolkit/lenient_values';
import { isOwnedBy, type OwnedRecord, type RideOwner } from '../fare/records/ride_files';
import { isPreStartStatus, isRideOf, isStartedOrFinishedStatus } from '../fare/ride_facts';
import { isCancelledStatus } from '../record/ride_record';

export type PassengerRideCancellationIntent = OwnedRecord & {
  auth_generation: number;
  recorded_at: string;
  cancellation_idempotency_key: string;
};

/** Whose step this is. Only the scope that was captured last is current. */
export type PassengerRideCancellationScope = RideOwner & { screenEpoch: number; authGeneration: number };

export type PassengerRideCancellationRecoveryState = 'HYDRATING' | 'NONE' | 'SENDING' | 'UNKNOWN';

export type PassengerRideCancellationOutcome = {
  disposition: 'CANCELLED' | 'NO_LONGER_PERMITTED' | 'UNKNOWN';
  /** The ride as it was read for the proof. */
  candidate: Fields | null;
  source: 'PATCH' | 'RECEIPT' | 'UNREADABLE';
  /** The server knows of no such cancellation, and the ride still waits for its start. */
  hasNotArrived?: boolean;
};

/** The claim of a proved cancellation on the screen's exit. */
export type PassengerRideCancellationExitOwner = PassengerRideCancellationScope & {
  cancellationIdempotencyKey: string;
  phase: 'CLAIMED' | 'FINALIZING' | 'NAVIGATED';
};

type TruthDisposition = PassengerRideCancellationOutcome['disposition'] | 'PRESTART_UNRESOLVED';
type ExitOwner = PassengerRideCancellationExitOwner;
export type CancellationStep = { intent: PassengerRideCancellationIntent; scope: PassengerRideCancellationScope };
type Readers = {
  readCancellationResult: (rideId: string, key: string) => Promise<unknown>;
  readRide: (rideId: string) => Promise<unknown>;
};

export const isPassengerRideCancellationIntentCurrent = ({
  intent,
  scope,
}: {
  intent: PassengerRideCancellationIntent;
  scope: RideOwner & { authGeneration: number };
}): boolean => isOwnedBy(intent, scope) && intent.auth_generation === scope.authGeneration;

/** What a read of the ride says of its cancellation. */
export function passengerRideCancellationTruthDisposition({
  candidate,
  scope,
}: {
  candidate: unknown;
  scope: RideOwner;
}): TruthDisposition {
  if (!isRideOf(candidate, scope)) return 'UNKNOWN';
  const { status } = fieldsOf(candidate);
  if (isCancelledStatus(status)) return 'CANCELLED';
  if (isPreStartStatus(status)) return 'PRESTART_UNRESOLVED';
  return isStartedOrFinishedStatus(status) ? 'NO_LONGER_PERMITTED' : 'UNKNOWN';
}

/** The same for a step, whose intent must be of the scope's sign-in. */
export const passengerRideCancellationDisposition = (
  step: CancellationStep & { candidate: unknown },
): TruthDisposition =>
  isPassengerRideCancellationIntentCurrent(step) ? passengerRideCancellationTruthDisposition(step) : 'UNKNOWN';

function verdictOf(receipt: Fields): 'committed' | 'rejected' | null {
  if (receipt.reconciliation_status !== 'COMPLETED') return null;
  if (receipt.receipt_status === 'NOT_FOUND' && receipt.result === 'REJECTED') return 'rejected';
  const isCommitted =
    receipt.receipt_status === 'COMMITTED' &&
    receipt.result === 'CANCELLED' &&
    typeof receipt.event_id === 'string' &&
    isPassengerFareNonnegativeInteger(receipt.event_version);
  return isCommitted ? 'committed' : null;
}

const UNREADABLE: PassengerRideCancellationOutcome = { disposition: 'UNKNOWN', candidate: null, source: 'UNREADABLE' };

/** What became of the intent, by its receipt and the ride. Sends nothing and never rejects. */
export async function readPassengerRideCancellationOutcome(
  step: CancellationStep & Readers,
): Promise<PassengerRideCancellationOutcome> {
  const { intent, scope } = step;
  try {
    const receipt = fieldsOf(await step.readCancellationResult(intent.ride_id, intent.cancellation_idempotency_key));
    const isOfIntent =
      isPassengerRideCancellationIntentCurrent(step) &&
      receipt.ride_id === scope.rideId &&
      receipt.passenger_id === scope.passengerId &&
      receipt.country_code === scope.countryCode &&
      receipt.mutation_replayed === false;
    if (!isOfIntent) return UNREADABLE;
    const verdict = verdictOf(receipt);
    if (!verdict) return { disposition: 'UNKNOWN', candidate: null, source: 'RECEIPT' };

    const candidate = fieldsOf(await step.readRide(intent.ride_id));
    const truth = passengerRideCancellationDisposition({ ...step, candidate });
    // A ride that somebody else cancelled first is cancelled all the same.
    const isProved = truth === 'CANCELLED' || (truth === 'NO_LONGER_PERMITTED' && verdict === 'rejected');
    const hasNotArrived = truth === 'PRESTART_UNRESOLVED' && verdict === 'rejected';
    return { disposition: isProved ? truth : 'UNKNOWN', candidate, source: 'RECEIPT', hasNotArrived };
  } catch {
    return UNREADABLE;
  }
}

/** Sends the request once. Any reply but this ride, cancelled, proves nothing: then the receipt decides. */
export async function executePassengerRideCancellationAttempt(
  step: CancellationStep & Readers & { cancelRide: (rideId: string, key: string) => Promise<unknown> },
): Promise<PassengerRideCancellationOutcome> {
  const { ride_id, cancellation_idempotency_key } = step.intent;
  const candidate = await step.cancelRide(ride_id, cancellation_idempotency_key).catch(() => null);
  return passengerRideCancellationDisposition({ ...step, candidate }) === 'CANCELLED'
    ? { disposition: 'CANCELLED', candidate: fieldsOf(candidate), source: 'PATCH' }
    : readPassengerRideCancellationOutcome(step);
}

export const isPassengerRideCancellationExitOwnerCurrent = ({
  owner,
  intent,
  scope,
}: CancellationStep & { owner: ExitOwner | null }): boolean =>
  owner?.cancellationIdempotencyKey === intent.cancellation_idempotency_key &&
  owner.screenEpoch === scope.screenEpoch &&
  isPassengerRideCancellationIntentCurrent({ intent, scope: owner }) &&
  isPassengerRideCancellationIntentCurrent({ intent, scope });

export function claimPassengerRideCancellationExitOwner({
  currentOwner: owner,
  ...step
}: CancellationStep & { currentOwner: ExitOwner | null; candidate: unknown }): ExitOwner | null {
  if (passengerRideCancellationDisposition(step) !== 'CANCELLED') return null;
  if (owner) return isPassengerRideCancellationExitOwnerCurrent({ ...step, owner }) ? owner : null;
  return { ...step.scope, cancellationIdempotencyKey: step.intent.cancellation_idempotency_key, phase: 'CLAIMED' };
}

const advance =
  (from: ExitOwner['phase'], phase: ExitOwner['phase']) =>
  (step: CancellationStep & { owner: ExitOwner | null }): ExitOwner | null =>
    step.owner?.phase === from && isPassengerRideCancellationExitOwnerCurrent(step) ? { ...step.owner, phase } : null;

export const beginPassengerRideCancellationFinalization = advance('CLAIMED', 'FINALIZING');
export const completePassengerRideCancellationNavigation = advance('FINALIZING', 'NAVIGATED');

/** Whether a cancelled ride may simply leave for home: no cancellation of the passenger's has anything to tell. */
export const passengerGenericCancellationExitAllowed = ({
  owner,
  recoveryState,
}: {
  owner: object | null;
  recoveryState: PassengerRideCancellationRecoveryState;
}): boolean => owner === null && recoveryState === 'NONE';

/** No fare record has a say in this: a passenger can always get out of a ride that hasn't started. */
export const isPassengerFareCancellationAvailable = (now: {
  rideServerFresh: boolean;
  cancelRideBusy: boolean;
  rideStatus: unknown;
}): boolean => now.rideServerFresh && !now.cancelRideBusy && isPreStartStatus(now.rideStatus);

export const isPassengerFareCancellationCleanupAuthorized = ({
  candidate,
  ...scope
}: RideOwner & { candidate: unknown }): boolean =>
  /^[A-Z]{2}$/.test(scope.countryCode) &&
  passengerRideCancellationTruthDisposition({ candidate, scope }) === 'CANCELLED';
