import type { DispatchContinuationProjection } from '../../core_api/fare/dispatch_continuation_projection';
import { trimmed } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import {
  passengerContinuationDecisionFromRide,
  replacePassengerContinuationScopedReadModel,
} from '../fare/continuation_read_model';
import type { PassengerRideRecord } from '../record/ride_record';
import { derived, type RideState } from '../ride_state';
import { driverCancelled, fareRideVersion, rideScope } from '../selectors';
import { formatText } from '../texts';
import { showToast } from '../toast';

export const continuationDecision = derived(
  (s) => [s.rideRecord, s.screenRideId, fareRideVersion(s)],
  (ride, screenRideId, currentVersion) => passengerContinuationDecisionFromRide({ ride, screenRideId, currentVersion }),
);

const hasCurrentReadModel = (s: RideState) =>
  s.continuationReadModel?.rideId === s.screenRideId && s.continuationReadModel.expectedVersion === fareRideVersion(s);

/** A later read of the same version can know more than the record: a search ends without a new version. */
export const continuationProjection = (s: RideState): DispatchContinuationProjection | null =>
  (hasCurrentReadModel(s) ? s.continuationReadModel : continuationDecision(s))?.projection ?? null;

/** The search has ended without a driver, and the passenger is asked how to go on. */
export function fallbackDispatchTimeoutShown(s: RideState): boolean {
  const projection = continuationProjection(s);
  return projection !== null && projection.reason !== 'SEARCH_IN_PROGRESS';
}

/** Takes what a read says of the search, when it speaks of the version on screen. */
export function applyContinuationDecision(ride: ActiveRide, record: PassengerRideRecord | null): void {
  const s = ride.get();
  const onScreen = { screenRideId: s.screenRideId, currentVersion: fareRideVersion(s) };
  const decision = passengerContinuationDecisionFromRide({ ride: record, ...onScreen });
  const current = s.continuationReadModel;
  ride.set({ continuationReadModel: replacePassengerContinuationScopedReadModel({ current, decision, ...onScreen }) });
}

function announceDriverCancellation(ride: ActiveRide): void {
  const s = ride.get();
  if (!driverCancelled(s) || s.phase !== 'searching' || fallbackDispatchTimeoutShown(s)) return;
  const { cancelled_at, cancelled_by_actor_id, cancel_reason } = s.rideRecord?.last_cancellation ?? {};
  const key = [s.screenRideId, cancelled_at, cancelled_by_actor_id, cancel_reason]
    .map(trimmed)
    .filter(Boolean)
    .join(':');
  if (key === ride.work.lastDriverCancelToastKey) return;
  ride.work.lastDriverCancelToastKey = key;
  const body = formatText(s, 'activeRide.driverCancelShortBody');
  showToast(ride, { id: `driver-cancel-${key}`, kind: 'system', body });
}

export const continuationReactions = [
  // A new scope has emptied the read model by now; the record fills it again.
  whenever(
    (s) => [continuationDecision(s), ...rideScope(s)],
    (ride) => !hasCurrentReadModel(ride.get()) && applyContinuationDecision(ride, ride.get().rideRecord),
  ),
  whenever(
    (s) => [s.rideRecord?.last_cancellation, s.phase, fallbackDispatchTimeoutShown(s)],
    announceDriverCancellation,
  ),
];
