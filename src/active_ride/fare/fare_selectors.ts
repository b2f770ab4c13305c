import type { RideState } from '../ride_state';
import { fareRideVersion, rideType } from '../selectors';
import { continuationDecision, continuationProjection } from '../truth/continuation';
import { type PassengerDispatchSearchOwner, passengerDispatchSearchProjectionOwner } from './continuation_read_model';
import { CONTRADICTION, type Notice, PREPARE_RECOVERY, restoredNotice, STORAGE_UNREADABLE } from './notices';

/** A change of class or a new search is on file; the search that it leads to isn't known yet. */
const holdsSearchChange = (s: RideState): boolean =>
  [s.farePreparing, s.farePending].some((record) => record && record.kind.type !== 'ROUTE_QUOTE');

/** What the sheet says for as long as a fare change is unsettled. */
export function standingFareNotice(s: RideState): Notice | null {
  if (s.phase === 'searching' && holdsSearchChange(s)) return null;
  if (s.fareContradictionReceiptId) return CONTRADICTION;
  if (s.fareIntentUnreadable) return STORAGE_UNREADABLE;
  if (s.farePending) return restoredNotice(s.farePending);
  return s.farePreparing && PREPARE_RECOVERY;
}

export const continuationPanelBusy = (s: RideState): boolean =>
  s.classChangeBusy || !s.fareRecoveryHydrated || s.cancellationBlocking;

/** The search whose window the card counts down; null when the card has nothing to show. */
export function searchWindowOwner(s: RideState): PassengerDispatchSearchOwner | null {
  if (!s.rideHydrated || !s.rideTruthFresh || holdsSearchChange(s)) return null;
  const { screenRideId: rideId } = s;
  const [rideVersion, projection] = [fareRideVersion(s), continuationProjection(s)];
  const lastGood = continuationDecision(s).action === 'CLEAR' ? null : s.continuationReadModel;
  return passengerDispatchSearchProjectionOwner({
    scoped: projection && rideVersion !== null ? { rideId, expectedVersion: rideVersion, projection } : lastGood,
    rideId,
    rideVersion,
    rideType: rideType(s),
    isSearching: s.phase === 'searching',
  });
}
