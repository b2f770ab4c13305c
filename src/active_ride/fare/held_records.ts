import { uuidv4 } from '../../core_api/core_client';
import type { PassengerPreparedFareReceipt } from '../../core_api/fare/fare_identity';
import { clock } from '../../platform/clock';
import type { ActiveRide } from '../active_ride';
import { withdrawFarePrompt } from './fare_prompt';
import { receiptOf } from './fare_rules';
import {
  type PassengerFareDecision,
  type PassengerFarePreparingKind,
  type PassengerFareReconsentKind,
  type PassengerFareReconsentPending,
  type PassengerFareReconsentPreparing,
  passengerFareReconsentPromptSnapshotKey,
} from './records/fare_records';
import {
  appendPassengerFareReconsentDecision,
  clearPassengerFareReconsentPending,
  isSamePassengerFareReconsentPendingSnapshot,
  loadPassengerFareReconsentPending,
  savePassengerFareReconsentPending,
} from './records/pending_history';
import {
  clearPassengerFareReconsentPreparing,
  isSamePassengerFareReconsentPreparing,
  savePassengerFareReconsentPreparing,
} from './records/preparing_file';
import { isPassengerFareReconsentIntentCurrent, type PassengerFareReconsentIntent } from './step_scope';

type Preparing = PassengerFareReconsentPreparing;
type Pending = PassengerFareReconsentPending;

export const holdsPreparing = (ride: ActiveRide, record: Preparing) =>
  isSamePassengerFareReconsentPreparing(ride.get().farePreparing, record);
export const holdsPending = (ride: ActiveRide, entry: Pending) =>
  isSamePassengerFareReconsentPendingSnapshot(ride.get().farePending, entry);

/** Whether a step on this entry may still act. */
export const ownsPending = (ride: ActiveRide, entry: Pending, intent: PassengerFareReconsentIntent): boolean =>
  isPassengerFareReconsentIntentCurrent(ride, intent) && holdsPending(ride, entry);

/** The controls of a family stay busy while one of its records is held, or its step is still running. */
export function markPassengerFareBusy(ride: ActiveRide): void {
  if (ride.work.fareAttemptEpoch !== null) return;
  const { farePreparing, farePending } = ride.get();
  const types = [farePreparing, farePending].flatMap((record) => (record ? [record.kind.type] : []));
  ride.set({
    classChangeBusy: types.some((type) => type !== 'ROUTE_QUOTE'),
    routeMutationBusy: types.includes('ROUTE_QUOTE'),
  });
}

export function setFarePreparing(ride: ActiveRide, farePreparing: Preparing | null): void {
  ride.set({ farePreparing });
  markPassengerFareBusy(ride);
}

export function setFarePending(ride: ActiveRide, farePending: Pending | null): void {
  ride.set({ farePending });
  markPassengerFareBusy(ride);
  if (!farePending) withdrawFarePrompt(ride);
}

/** No other step asks about this entry or sends its decision, until `leaveToNextPass`. */
export function takeInHand(ride: ActiveRide, entry: Pending): void {
  ride.work.shownFarePromptKeys.add(passengerFareReconsentPromptSnapshotKey(entry));
}

export const isInHand = (ride: ActiveRide, entry: Pending): boolean =>
  ride.work.shownFarePromptKeys.has(passengerFareReconsentPromptSnapshotKey(entry));

export function leaveToNextPass(ride: ActiveRide, entry: Pending): void {
  ride.work.shownFarePromptKeys.delete(passengerFareReconsentPromptSnapshotKey(entry));
}

/** The fields that every record made under this intent begins with. */
export const recordStamp = (intent: Omit<PassengerFareReconsentIntent, 'epoch'>) => ({
  ride_id: intent.rideId,
  owner_passenger_id: intent.passengerId,
  country_code: intent.countryCode,
  auth_generation: intent.authGeneration,
  recorded_at: new Date(clock.now()).toISOString(),
});

export const firstPendingEntry = (
  intent: PassengerFareReconsentIntent,
  prepared: PassengerPreparedFareReceipt,
  kind: PassengerFareReconsentKind,
): Pending => ({
  ...recordStamp(intent),
  local_sequence: 0,
  decision: 'AWAITING_DECISION',
  kind,
  prepared: receiptOf(prepared),
});

export function releasePassengerFarePrepareRequest(
  ride: ActiveRide,
  { prepare_idempotency_key: key }: Preparing,
): void {
  if (ride.get().farePrepareKeyInFlight === key) ride.set({ farePrepareKeyInFlight: null });
}

/**
 * The key under which the server may be asked for a price; null when it isn't on file. It is held even then: the
 * recovery learns that nobody knows it, and clears whatever reached the disk.
 */
export async function beginPassengerFarePrepare(
  ride: ActiveRide,
  intent: PassengerFareReconsentIntent,
  expectedVersion: number,
  kind: PassengerFarePreparingKind,
): Promise<Preparing | null> {
  const key = uuidv4();
  const preparing = { ...recordStamp(intent), expected_version: expectedVersion, prepare_idempotency_key: key, kind };
  ride.set({ farePrepareKeyInFlight: key });
  setFarePreparing(ride, preparing);
  const isSaved = await savePassengerFareReconsentPreparing(preparing);
  if (!isSaved) ride.work.unsentPrepareKey = key;
  if (isSaved && isPassengerFareReconsentIntentCurrent(ride, intent)) return preparing;
  releasePassengerFarePrepareRequest(ride, preparing);
  return null;
}

/** The first entry of the priced change's history, whose consent the caller takes in hand. */
export async function recordPassengerFarePrepared(
  ride: ActiveRide,
  intent: PassengerFareReconsentIntent,
  prepared: PassengerPreparedFareReceipt,
  kind: PassengerFareReconsentKind,
): Promise<Pending | null> {
  const pending = firstPendingEntry(intent, prepared, kind);
  const isSaved = await savePassengerFareReconsentPending(pending);
  if (!isSaved || !isPassengerFareReconsentIntentCurrent(ride, intent)) return null;
  takeInHand(ride, pending);
  setFarePending(ride, pending);
  return pending;
}

export async function clearCurrentPassengerFarePreparing(ride: ActiveRide, record: Preparing): Promise<boolean> {
  const isCleared = holdsPreparing(ride, record) && (await clearPassengerFareReconsentPreparing(record));
  if (!isCleared || !holdsPreparing(ride, record)) return false;
  setFarePreparing(ride, null);
  return true;
}

/** The new last entry. No decision is sent without it. */
export async function recordPassengerFareDecision(
  ride: ActiveRide,
  pending: Pending,
  decision: PassengerFareDecision,
  intent: PassengerFareReconsentIntent,
): Promise<Pending | null> {
  if (!ownsPending(ride, pending, intent)) return null;
  const entry = await appendPassengerFareReconsentDecision({
    pending: { ...pending, auth_generation: intent.authGeneration },
    decision,
  });
  if (!entry || !ownsPending(ride, pending, intent)) return null;
  takeInHand(ride, entry);
  setFarePending(ride, entry);
  return entry;
}

/** True for the one step that has cleared it. What can't be deleted stays held, and the next pass tries again. */
export async function clearCurrentPassengerFarePending(ride: ActiveRide, entry: Pending): Promise<boolean> {
  const isCleared = holdsPending(ride, entry) && (await clearPassengerFareReconsentPending(entry));
  if (!holdsPending(ride, entry)) return false;
  if (!isCleared) {
    await holdWhatIsLeft(ride, entry);
    return false;
  }
  ride.set({ fareContradictionReceiptId: null });
  setFarePending(ride, null);
  return true;
}

/** A deletion that broke off has left a shorter history, which only its own last entry can clear. */
async function holdWhatIsLeft(ride: ActiveRide, entry: Pending): Promise<void> {
  const { ride_id: rideId, owner_passenger_id: passengerId, country_code: countryCode } = entry;
  const left = await loadPassengerFareReconsentPending({ rideId, passengerId, countryCode });
  const isShorter = left.status === 'PENDING' && left.pending.local_sequence < entry.local_sequence;
  if (isShorter && holdsPending(ride, entry)) setFarePending(ride, left.pending);
}
