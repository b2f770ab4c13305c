import { type ActiveMapHandoffResult, type ActiveRide, whenever } from './active_ride';
import { activeMapPassengerActorFromRide, getRideIdForComparison } from './record/ride_record';
import type { RideState } from './ride_state';
import { selectLineIdentity, selectRouteSourceRevision } from './route/shown_route';
import { passengerId } from './selectors';
import {
  activeMapAssignmentGenerationFromRide,
  activeMapRouteRevisionFromRide,
  buildPassengerActiveMapHandoffCandidateKey,
  canReleasePassengerActiveMapHandoff,
} from './truth/handoff_keys';

function handoffCandidateKey(s: RideState): string | null {
  if (!s.activeMapHandoffArmed) return null;
  return buildPassengerActiveMapHandoffCandidateKey({
    rideId: getRideIdForComparison(s.rideRecord),
    actorId: activeMapPassengerActorFromRide(s.rideRecord, passengerId(s)),
    authGeneration: s.authGeneration,
    requestEpoch: s.lifecycleGeneration,
    assignmentGeneration: activeMapAssignmentGenerationFromRide(s.rideRecord),
    phase: s.phase,
    routeRevision: activeMapRouteRevisionFromRide(s.rideRecord),
    routeSourceRevision: selectRouteSourceRevision(s),
    routeSourceIdentity: selectLineIdentity(s),
    mapViewEpoch: s.mapViewEpoch,
    mapStyleEpoch: s.mapStyleEpoch,
    handoffEpoch: 1,
  });
}

function release(ride: ActiveRide, result: ActiveMapHandoffResult): void {
  if (!ride.get().activeMapHandoffArmed || !ride.work.screenMounted) return;
  ride.set({ activeMapHandoffArmed: false });
  ride.navigation.onActiveMapHandoffResolved(result);
}

export function onMapFrameRendered(ride: ActiveRide): void {
  // A frame shows what had been committed before it.
  const { committedHandoffCandidateKey: committed } = ride.work;
  const isReady = canReleasePassengerActiveMapHandoff({
    latestCandidateKey: handoffCandidateKey(ride.get()),
    committedCandidateKey: committed,
    postSourceRenderAcknowledgementKey: committed,
    alreadyReleased: !ride.get().activeMapHandoffArmed,
  });
  if (isReady) release(ride, 'ready');
}

export const handoffReactions = [
  whenever(
    (s) => [handoffCandidateKey(s)],
    (ride) => {
      ride.work.committedHandoffCandidateKey = handoffCandidateKey(ride.get());
    },
  ),
  whenever(
    (s) => [s.phase === 'completed'],
    (ride) => ride.get().phase === 'completed' && release(ride, 'unavailable'),
  ),
];
