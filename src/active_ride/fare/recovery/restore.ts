/*
 * Brings the fare records on the phone back into the ride's state, and clears away unreadable ones
 * when that is permitted. Hydration loads both records, holds them, and locks or unlocks the fare
 * flow by whether they can be read and agree. Recovery deletes fare and cancellation files
 * separately, each under its own scope. Since every file operation is awaited, the scope taken at
 * the start is checked again before state is changed.
 */
import { serverNow } from '../../../core_api/server_clock';
import type { ActiveRide } from '../../active_ride';
import { discardUnreadablePassengerRideCancellationIntentAfterChoices } from '../../cancellation/cancellation_intent_file';
import { NO_CANCELLATION } from '../../cancellation/cancellation_state';
import { closePassengerRouteEdit } from '../../route_edit/edit_mode';
import { fareRideVersion, rideServerFresh } from '../../selectors';
import { continuationProjection } from '../../truth/continuation';
import { isPassengerUnreadableChoiceRecoveryAuthorized, passengerFarePreparingMatchesPending } from '../fare_rules';
import { setFarePending, setFarePreparing } from '../held_records';
import { PREPARE_RECOVERY, restoredNotice, STORAGE_UNREADABLE, showNotice } from '../notices';
import {
  discardUnreadablePassengerFareReconsentPendingAfterChoices,
  loadPassengerFareReconsentPending,
} from '../records/pending_history';
import {
  discardUnreadablePassengerFareReconsentPreparingAfterChoices,
  loadPassengerFareReconsentPreparing,
} from '../records/preparing_file';
import type { RideOwner } from '../records/ride_files';
import {
  beginPassengerFareReconsentIntent,
  capturePassengerRideCancellationScope,
  isPassengerFareReconsentIntentCurrent,
  isPassengerRideCancellationScopeCurrent,
} from '../step_scope';
import { LOCKED, UNLOCKED } from './reconcile_preparing';

/** The ride's two fare records as they lie on the phone; null when either can't be read. */
export async function loadFareRecords(owner: RideOwner) {
  const [preparing, pending] = await Promise.all([
    loadPassengerFareReconsentPreparing(owner),
    loadPassengerFareReconsentPending(owner),
  ]);
  // One unreadable record voids the other as well: acting on half of the evidence could miss a
  // change that is under way.
  if (preparing.status === 'UNREADABLE' || pending.status === 'UNREADABLE') return null;
  return {
    preparing: preparing.status === 'PREPARING' ? preparing.preparing : null,
    pending: pending.status === 'PENDING' ? pending.pending : null,
  };
}

/** Takes up what an earlier run or an earlier token has left, whatever auth generation it was written under. */
export async function hydratePassengerFareReconsentFiles(ride: ActiveRide): Promise<void> {
  const intent = beginPassengerFareReconsentIntent(ride);
  if (!intent) return;
  const found = await loadFareRecords(intent);
  // The ride or token may have changed during the read; what was found would then belong to
  // another scope.
  if (!isPassengerFareReconsentIntentCurrent(ride, intent)) return;
  if (!found) {
    // The held records are left as they are here. Besides the lock, both busy flags go up, which
    // marks class and route changes as taken.
    ride.set({ ...LOCKED, classChangeBusy: true, routeMutationBusy: true });
    return showNotice(ride, 'fare-reconsent-storage-unreadable', STORAGE_UNREADABLE);
  }
  const { preparing, pending } = found;
  // A conflict takes two records that don't match. One alone, or none, unlocks.
  const isConflict = preparing && pending && !passengerFarePreparingMatchesPending(preparing, pending);
  // The step that the panel was waiting for is gone with the old token; the records carry the change on.
  if (preparing || pending) closePassengerRouteEdit(ride);
  // Nulls are set too, so that a record held earlier doesn't outlive its file. In a conflict both
  // are held, but locked.
  setFarePreparing(ride, preparing);
  setFarePending(ride, pending);
  ride.set(isConflict ? LOCKED : UNLOCKED);
  if (isConflict) showNotice(ride, 'fare-reconsent-storage-conflict', STORAGE_UNREADABLE);
  else if (pending) showNotice(ride, 'fare-reconsent-restored', restoredNotice(pending));
  else if (preparing) showNotice(ride, 'fare-reconsent-prepare-restored', PREPARE_RECOVERY);
}

async function discardFareFiles(ride: ActiveRide, expectedVersion: number): Promise<void> {
  const intent = beginPassengerFareReconsentIntent(ride);
  if (!intent) return;
  // The spread brings the ride, passenger and country that the discard validates along with the
  // version and the reason.
  const request = { ...intent, expectedVersion, reason: 'CHOICES_AVAILABLE' } as const;
  const discarded = await Promise.all([
    discardUnreadablePassengerFareReconsentPreparingAfterChoices(request),
    discardUnreadablePassengerFareReconsentPendingAfterChoices(request),
  ]);
  // If either discard fails, state stays locked even though the other's files may be gone. Trying
  // again works for the preparing record, because a ride without files counts as discarded.
  if (discarded.includes(false) || !isPassengerFareReconsentIntentCurrent(ride, intent)) return;
  setFarePreparing(ride, null);
  setFarePending(ride, null);
  ride.set({ ...UNLOCKED, fareContradictionReceiptId: null });
}

/**
 * Uses the cancellation's own scope, so a fare step that begins or ends meanwhile doesn't decide
 * whether this result counts.
 */
async function discardCancellationFiles(ride: ActiveRide, expectedVersion: number): Promise<void> {
  const scope = capturePassengerRideCancellationScope(ride);
  if (!scope) return;
  const request = { ...scope, expectedVersion, reason: 'CHOICES_AVAILABLE' } as const;
  const isDiscarded = await discardUnreadablePassengerRideCancellationIntentAfterChoices(request);
  if (isDiscarded && isPassengerRideCancellationScopeCurrent(ride, scope)) ride.set(NO_CANCELLATION);
}

/** Deletes what can't be read, but only once the server shows that nothing in it can still take effect. */
export async function recoverUnreadablePassengerFareStorage(ride: ActiveRide): Promise<void> {
  // One reading of the state serves the permission, the version and the flags below, so they all
  // describe the same moment.
  const s = ride.get();
  const rideVersion = fareRideVersion(s);
  const isAuthorized = isPassengerUnreadableChoiceRecoveryAuthorized({
    rideServerFresh: rideServerFresh(s, serverNow()),
    rideStatus: s.rideRecord?.status,
    rideId: s.screenRideId,
    rideVersion,
    projection: continuationProjection(s),
  });
  // Only null is refused as a version; a version of 0 would pass this test.
  if (!isAuthorized || rideVersion === null) return;
  // A flag that isn't set puts a plain false into the list, so readable records are never deleted.
  // The two discards don't wait for each other.
  await Promise.all([
    s.fareIntentUnreadable && discardFareFiles(ride, rideVersion),
    s.cancellationIntentUnreadable && discardCancellationFiles(ride, rideVersion),
  ]);
}
