/*
 * Settles a prepare that is still on file by asking the server what became of its key. With the
 * preparing record alone, the answer keeps it, turns it into a pending entry, or clears it; with a
 * pending entry beside it, the answer decides whether the two belong together. State is changed
 * only if the pass is still wanted after the lookup. Errors from the lookup are not caught here,
 * so the caller has to handle a rejection.
 */
import type { PassengerFarePrepareLookup } from '../../../core_api/fare/fare_change_api';
import type { ActiveRide } from '../../active_ride';
import { preparedFromStatus, readPrepareStatus } from '../fare_calls';
import {
  passengerFareDualPrepareLookupDisposition,
  passengerFareDualReceiptReconciliationDisposition,
  passengerFareLookupMatchesPending,
  passengerFarePrepareRecoveryDisposition,
} from '../fare_rules';
import { clearCurrentPassengerFarePreparing, firstPendingEntry, setFarePending } from '../held_records';
import { noEffectNotice, STORAGE_UNAVAILABLE, STORAGE_UNREADABLE, showNotice } from '../notices';
import {
  type PassengerFareReconsentPending,
  type PassengerFareReconsentPreparing,
  pendingKindOf,
} from '../records/fare_records';
import { savePassengerFareReconsentPending } from '../records/pending_history';
import type { PassengerFareReconsentIntent } from '../step_scope';
import { refreshPassengerRideTruthAfterFareChange } from './prove_change';

/**
 * The two flags are set as a pair, so that a ride never counts as recovered while its records
 * can't be relied on.
 */
export const LOCKED = { fareIntentUnreadable: true, fareRecoveryHydrated: false };
export const UNLOCKED = { fareIntentUnreadable: false, fareRecoveryHydrated: true };

/** One question to the server. `isWanted` holds while the records that it is about are the held ones. */
export type RecoveryPass = { intent: PassengerFareReconsentIntent; isWanted: () => boolean };
/**
 * "again" means that the question is still open and needs another pass; "done" also covers a pass
 * whose records are no longer the held ones.
 */
export type PassResult = 'done' | 'again';

/** Writes the entry that the prepare's reply would have led to; nobody has its consent in hand. */
async function promote(
  ride: ActiveRide,
  preparing: PassengerFareReconsentPreparing,
  lookup: PassengerFarePrepareLookup,
  { intent, isWanted }: RecoveryPass,
): Promise<PassResult> {
  const prepared = preparedFromStatus(lookup, pendingKindOf(preparing.kind));
  if (!prepared) return 'again';
  const pending = firstPendingEntry(intent, prepared, pendingKindOf(preparing.kind));
  // The pending entry is written before the preparing record is deleted. If the app stops in
  // between, both are on file and reconcileDualEvidence can settle them; the other order could
  // lose the change.
  const isSaved = await savePassengerFareReconsentPending(pending);
  if (!isWanted()) return 'done';
  if (!isSaved) {
    // LOCKED sets this flag just below, so repeated failures on later passes stay silent.
    if (!ride.get().fareIntentUnreadable) showNotice(ride, 'fare-reconsent-recovery-storage', STORAGE_UNAVAILABLE);
    ride.set(LOCKED);
    return 'again';
  }
  ride.set(UNLOCKED);
  setFarePending(ride, pending);
  // The result is not needed: a preparing record that stays behind is matched against the new
  // entry later.
  await clearCurrentPassengerFarePreparing(ride, preparing);
  return 'done';
}

/** What became of a prepare whose reply was never recorded? */
export async function reconcilePrepare(
  ride: ActiveRide,
  preparing: PassengerFareReconsentPreparing,
  pass: RecoveryPass,
): Promise<PassResult> {
  const lookup = await readPrepareStatus(preparing);
  if (!pass.isWanted()) return 'done';
  const disposition = passengerFarePrepareRecoveryDisposition(lookup.status);
  if (disposition === 'KEEP_PREPARING') return 'again';
  if (disposition === 'PROMOTE_TO_PENDING') return promote(ride, preparing, lookup, pass);
  if (disposition === 'REFRESH_RIDE_TRUTH') {
    const isProved =
      'resulting_version' in lookup && (await refreshPassengerRideTruthAfterFareChange(ride, lookup, pass.intent));
    if (!isProved) return 'again';
  }
  // Unlocking waits for the delete. If it fails, the record is still there and the next pass asks
  // again.
  if (!(await clearCurrentPassengerFarePreparing(ride, preparing))) return 'again';
  ride.set(UNLOCKED);
  // Until now the passenger was told that it is being checked.
  const wasSent = preparing.prepare_idempotency_key !== ride.work.unsentPrepareKey;
  // A failed prepare is always reported. A plain clear is reported unless the key is the one noted
  // as unsent, as then nothing had reached the server.
  if (disposition === 'CLEAR_PREPARING_FAILED' || (disposition === 'CLEAR_PREPARING' && wasSent)) {
    showNotice(ride, 'fare-reconsent-prepare-failed', noEffectNotice(lookup.status));
  }
  return 'done';
}

/** Both records are on file: the preparing one goes once the server says that its key led to the pending receipt. */
export async function reconcileDualEvidence(
  ride: ActiveRide,
  preparing: PassengerFareReconsentPreparing,
  pending: PassengerFareReconsentPending,
  { isWanted }: RecoveryPass,
): Promise<PassResult> {
  const lookup = await readPrepareStatus(preparing);
  if (!isWanted()) return 'done';
  const lookupDisposition = passengerFareDualPrepareLookupDisposition(lookup);
  // Stays false for lookups that carry no receipt to compare; the disposition below weighs both
  // values.
  let receiptMatchesPending = false;
  if (lookupDisposition === 'EVALUATE_DURABLE_RECEIPT') {
    const prepared = preparedFromStatus(lookup, pendingKindOf(preparing.kind));
    if (!prepared) return 'again';
    receiptMatchesPending = passengerFareLookupMatchesPending(prepared, pending);
  }
  switch (passengerFareDualReceiptReconciliationDisposition({ lookupDisposition, receiptMatchesPending })) {
    case 'RETRY_LOOKUP':
      return 'again';
    case 'CLEAR_PREPARING_TO_RECONCILE_PENDING':
      return (await clearCurrentPassengerFarePreparing(ride, preparing)) ? 'done' : 'again';
    case 'LOCK_RECEIPT_CONFLICT':
      // Neither record is deleted here. The pass is done because asking again would not settle two
      // receipts that disagree.
      ride.set(LOCKED);
      showNotice(ride, 'fare-reconsent-prepare-receipt-conflict', STORAGE_UNREADABLE);
      return 'done';
  }
}
