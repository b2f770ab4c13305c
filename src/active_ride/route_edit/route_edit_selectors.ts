/*
 * Decides from the ride's state which route actions the passenger is offered and which are locked
 * for now. The offer depends on the phase, the stop and how near the end is; the locks depend on
 * work in progress and on whether the ride's data is fresh.
 */
import { activePassengerStop, hasPassengerStop, stopRendezvousActive } from '../places';
import { isAcceptedOrActivePhase } from '../record/phases';
import type { RideState } from '../ride_state';
import { selectDropoffArrival, selectDropoffProximityMeters, selectStopRemovalLocked } from '../route/proximity';
import { capabilityAllowed } from '../selectors';
import { readPassengerRouteMutationProgressRatio } from './route_edit_limits';

const LATE_DISTANCE_M = 1000;
const LATE_PROGRESS_RATIO = 0.8;

export const routeChangesAuthorized = (s: RideState): boolean => capabilityAllowed(s, 'route_changes');

/** The ride is too near its end, or stands at its stop, for another route. */
export function routeChangeLateLock(s: RideState): boolean {
  // Checked first, so these lock the route even when the distance to the drop-off is unknown.
  if (s.phase === 'completed' || stopRendezvousActive(s) || selectDropoffArrival(s)) return true;
  const leftM = selectDropoffProximityMeters(s);
  // An unknown distance alone doesn't lock the route.
  if (leftM === null) return false;
  const progress = readPassengerRouteMutationProgressRatio(s.rideRecord, leftM) ?? 0;
  // Either limit is enough. With 1500 m left of 10000 the progress is 0.85, so it is late although
  // more than 1000 m remain. Unknown progress counts as 0 and leaves the distance to decide.
  return leftM <= LATE_DISTANCE_M || progress >= LATE_PROGRESS_RATIO;
}

export const routeActionsLocked = (s: RideState): boolean =>
  s.routeMutationBusy || !s.rideTruthFresh || !s.fareRecoveryHydrated || s.cancellationBlocking;

/**
 * With stale data the removal is locked too, as the driver may be nearer than the phone knows.
 */
export const stopRemovalLocked = (s: RideState): boolean => selectStopRemovalLocked(s) || !s.rideTruthFresh;

/** An unverified passenger is offered the stop in every phase, and learns at the press what it takes. */
export function routeActionsOffered(s: RideState) {
  const hasDriver = isAcceptedOrActivePhase(s.phase);
  const isInTime = !routeChangeLateLock(s);
  return {
    changeDestination: hasDriver && isInTime && s.rideTruthFresh,
    addStop: !hasPassengerStop(s) && isInTime && (hasDriver || !routeChangesAuthorized(s)),
    removeStop: hasDriver && activePassengerStop(s) !== null,
  };
}
