/*
 * Stamps asynchronous work on a ride with its owner and its turn, so that a late result can be
 * recognised and dropped. Beginning a step raises a counter in `ride.work`, and the fare check
 * rebuilds the present stamp and compares it with the one the step holds. Fare steps and
 * cancellations have separate counters, so neither outdates the other.
 */
import { getAuthGeneration } from '../../core_api/core_client';
import type { ActiveRide } from '../active_ride';
import type { PassengerRideCancellationScope } from '../cancellation/cancellation_rules';
import { countryCode, passengerId } from '../selectors';
import { isSameRecord, type RideOwner } from './records/ride_files';

/** Whose step this is. Every new one makes the older ones drop their results. */
export type PassengerFareReconsentIntent = RideOwner & { epoch: number; authGeneration: number };

/**
 * Null while the ride or passenger is unknown, the country is not two capital letters, or the
 * screen is not mounted.
 */
function identityOf(ride: ActiveRide): (RideOwner & { authGeneration: number }) | null {
  const s = ride.get();
  const owner = { rideId: s.screenRideId, passengerId: passengerId(s), countryCode: countryCode(s) };
  const isKnown = owner.rideId && owner.passengerId && /^[A-Z]{2}$/.test(owner.countryCode);
  return isKnown && ride.work.screenMounted ? { ...owner, authGeneration: getAuthGeneration() } : null;
}

/** For work beside the running step, which it leaves current. */
export function currentFareIntent(ride: ActiveRide): PassengerFareReconsentIntent | null {
  const identity = identityOf(ride);
  return identity && { ...identity, epoch: ride.work.fareIntentEpoch };
}

/**
 * The counter rises only when there is an identity. If it stands at 4, the new intent gets 5 and
 * the holder of 4 is no longer current.
 */
export function beginPassengerFareReconsentIntent(ride: ActiveRide): PassengerFareReconsentIntent | null {
  const identity = identityOf(ride);
  return identity && { ...identity, epoch: ++ride.work.fareIntentEpoch };
}

export const isPassengerFareReconsentIntentCurrent = (ride: ActiveRide, intent: PassengerFareReconsentIntent) =>
  isSameRecord(intent, currentFareIntent(ride));

export function capturePassengerRideCancellationScope(ride: ActiveRide): PassengerRideCancellationScope | null {
  const identity = identityOf(ride);
  return identity && { ...identity, screenEpoch: ++ride.work.cancellationScopeEpoch };
}

export const isPassengerRideCancellationScopeCurrent = (ride: ActiveRide, scope: PassengerRideCancellationScope) =>
  isSameRecord(scope, { ...identityOf(ride), screenEpoch: ride.work.cancellationScopeEpoch });
