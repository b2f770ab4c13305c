/*
 * Decides which continuation projection belongs to the ride on screen and keeps the last good one
 * through replies that say nothing usable. A ride reply is first turned into a decision of SET,
 * CLEAR or KEEP, and replacePassengerContinuationScopedReadModel then applies it to the stored
 * model. From that model the last function derives the running search to show. All of these are
 * pure functions, so the caller has to store the returned model.
 */
import {
  assertPassengerDispatchContinuationProjection,
  type DispatchContinuationProjection,
} from '../../core_api/fare/dispatch_continuation_projection';
import { getPassengerFareRideVersion } from '../../core_api/fare/fare_forms';
import { trimmed } from '../../toolkit/lenient_values';

export type PassengerContinuationDecision =
  { action: 'KEEP' | 'CLEAR'; projection: null } | { action: 'SET'; projection: DispatchContinuationProjection };

/** The projection last accepted for a version of the ride; null when none applies to that version. */
export type PassengerContinuationReadModel = {
  rideId: string;
  expectedVersion: number;
  projection: DispatchContinuationProjection | null;
};

type OnScreen = { screenRideId: string; currentVersion: number | null };

const KEEP: PassengerContinuationDecision = { action: 'KEEP', projection: null };
const CLEAR: PassengerContinuationDecision = { action: 'CLEAR', projection: null };

/** Only a projection of the very ride and version on screen replaces or clears the last good one. */
export function decidePassengerContinuationLkg({
  screenRideId,
  currentVersion,
  incomingRideId,
  incomingVersion,
  projection,
}: OnScreen & {
  incomingRideId: string;
  incomingVersion: number | null;
  projection: DispatchContinuationProjection;
}): PassengerContinuationDecision {
  // The ride and version must match both on the reply and inside the projection. The explicit null
  // check matters: a null screen version would otherwise equal a null incoming one.
  const isOfScreen =
    screenRideId !== '' &&
    currentVersion !== null &&
    [incomingRideId, projection.ride_id].every((id) => id === screenRideId) &&
    [incomingVersion, projection.expected_version].every((version) => version === currentVersion);
  if (!isOfScreen) return KEEP;
  // A projection that offers nothing still counts while a search is running with a window. Any
  // other one of this version clears what was shown.
  const isShown =
    projection.available ||
    projection.rechoice_required ||
    (projection.reason === 'SEARCH_IN_PROGRESS' && !!projection.search_window);
  return isShown ? { action: 'SET', projection } : CLEAR;
}

export function passengerContinuationDecisionFromRide({
  ride,
  screenRideId,
  currentVersion,
}: OnScreen & {
  ride: { id?: unknown; version?: unknown; dispatch_continuation?: unknown } | null;
}): PassengerContinuationDecision {
  // A ride reply without a projection is no sign that the choices ended, so it doesn't clear them.
  if (!ride?.dispatch_continuation) return KEEP;
  // A reply that throws while being checked is dropped with KEEP, leaving the last good projection
  // in place. The -1 only fills the number that the assertion asks for; a null screen version
  // leads to KEEP in any case.
  try {
    return decidePassengerContinuationLkg({
      screenRideId,
      currentVersion,
      incomingRideId: trimmed(ride.id),
      incomingVersion: getPassengerFareRideVersion(ride.version),
      projection: assertPassengerDispatchContinuationProjection(ride.dispatch_continuation, {
        rideId: screenRideId,
        expectedVersion: currentVersion ?? -1,
      }),
    });
  } catch {
    return KEEP;
  }
}

export function replacePassengerContinuationScopedReadModel({
  current,
  screenRideId,
  currentVersion,
  decision,
}: OnScreen & {
  current: PassengerContinuationReadModel | null;
  decision: PassengerContinuationDecision;
}): PassengerContinuationReadModel | null {
  // KEEP hands back the same object, so its identity is unchanged. CLEAR stores a record with a
  // null projection for the current version.
  if (decision.action === 'KEEP' || currentVersion === null) return current;
  return { rideId: screenRideId, expectedVersion: currentVersion, projection: decision.projection };
}

export type PassengerDispatchSearchOwner = { projection: DispatchContinuationProjection; projectionVersion: number };

/** The running search to show. That of an older version goes on showing until a newer decision replaces it. */
export function passengerDispatchSearchProjectionOwner({
  scoped,
  rideId,
  rideVersion,
  rideType,
  isSearching,
}: {
  scoped: PassengerContinuationReadModel | null;
  rideId: string;
  rideVersion: number | null;
  rideType: string;
  isSearching: boolean;
}): PassengerDispatchSearchOwner | null {
  const projection = scoped?.projection;
  if (!isSearching || !projection || !rideId || rideVersion === null) return null;
  // A model of version 4 still serves a ride at version 5, but one of version 6 doesn't serve a
  // ride at 5. The projection must also agree with the version it was stored under.
  const isOfRide =
    scoped.rideId === rideId &&
    scoped.expectedVersion <= rideVersion &&
    projection.ride_id === rideId &&
    projection.expected_version === scoped.expectedVersion;
  // Ride, projection and window must name the same class, so a window for the former class isn't
  // shown after a class change.
  const isRunning =
    projection.reason === 'SEARCH_IN_PROGRESS' &&
    !projection.rechoice_required &&
    projection.vehicle_class === rideType &&
    projection.search_window?.vehicle_class === rideType;
  return isOfRide && isRunning ? { projection, projectionVersion: scoped.expectedVersion } : null;
}
