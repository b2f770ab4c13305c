/*
 * Keeps the ride record in step with the server by reading it again and again. Each poll takes a
 * ticket from the coordinator and a request number, and its answer is applied only while the
 * ticket is current. A ride that the server doesn't know ends the polling and the screen; other
 * failures leave the ride on show and mark it stale once the last verified answer is too old.
 * Reactions bind the poll to the sign-in and ask for a read out of turn when the passenger, the
 * token or the app's return calls for one.
 */
import { failureStatus } from '../../core_api/api_failure';
import { getPassengerFareRideVersion } from '../../core_api/fare/fare_forms';
import { serverNow } from '../../core_api/server_clock';
import { type ActiveRide, whenever } from '../active_ride';
import { passengerContinuationDecisionFromRide } from '../fare/continuation_read_model';
import { showSavedRide } from '../files/saved_ride';
import { statusToPhase } from '../record/phases';
import { getPassengerActiveRideForPassengerScreen } from '../record/ride_read';
import type { PassengerRideRecord } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { passengerId, rideScope } from '../selectors';
import { exitMissingRide } from './missing_ride';
import { applyPassengerRideSnapshot, dropReadsInFlight, nextTruthRequest } from './snapshot';
import {
  ACTIVE_RIDE_TRUTH_FRESH_MS,
  getPassengerRidePollErrorDisposition,
  PASSENGER_SEARCH_PROJECTION_CATCHUP_MAX_POLLS,
} from './truth_rules';

/** A ride that searches, but doesn't say yet how its search stands, is worth asking every second. */
export function awaitsSearchProjection({ phase, screenRideId }: RideState, read: PassengerRideRecord): boolean {
  const currentVersion = getPassengerFareRideVersion(read.version);
  return (
    statusToPhase(read.status, phase, read) === 'searching' &&
    passengerContinuationDecisionFromRide({ ride: read, screenRideId, currentVersion }).action !== 'SET'
  );
}

function leaveMissingRide(ride: ActiveRide): void {
  // Polling ends before the exit clears the ride, so this binding can't start another read for it.
  ride.truthPollCoordinator.terminate();
  exitMissingRide(ride);
}

function handlePollFailure(ride: ActiveRide, error: unknown): void {
  ride.set({ truthReadFailed: true });
  if (getPassengerRidePollErrorDisposition(failureStatus(error)) === 'authoritative_missing') {
    leaveMissingRide(ride);
  } else if (serverNow() - ride.get().serverVerifiedAtMs > ACTIVE_RIDE_TRUTH_FRESH_MS) {
    ride.set({ rideTruthFresh: false });
    void showSavedRide(ride);
  }
}

async function pollOnce(ride: ActiveRide, bindingId: number): Promise<void> {
  const { truthPollCoordinator: coordinator, work } = ride;
  const ticket = coordinator.begin(bindingId);
  // There is no ticket when the binding has been replaced or a read is still under way.
  if (!ticket) return;
  const s = ride.get();
  // Noted before the read, because a catch-up poll is charged only if it began as one. With 3
  // left, a poll that still finds no projection leaves 2; one that finds it has set the count to 0
  // and takes nothing off.
  const wasCatchingUp = work.searchCatchupPollsLeft > 0;
  const request = nextTruthRequest(ride);
  try {
    const read = await getPassengerActiveRideForPassengerScreen(s.screenRideId, passengerId(s));
    if (!coordinator.isCurrent(ticket)) return;
    if (!read) return leaveMissingRide(ride);
    if (!awaitsSearchProjection(ride.get(), read)) work.searchCatchupPollsLeft = 0;
    applyPassengerRideSnapshot(ride, read, request);
  } catch (error) {
    if (coordinator.isCurrent(ticket)) handlePollFailure(ride, error);
  } finally {
    if (wasCatchingUp && work.searchCatchupPollsLeft > 0) work.searchCatchupPollsLeft -= 1;
    // Runs on the early returns and failures as well. A ticket never finished would count as a
    // read under way, and every later begin would be refused.
    coordinator.finish(ticket);
  }
}

function pollPassengerRideTruth(ride: ActiveRide) {
  const { screenRideId, rideRecordCleared } = ride.get();
  if (!screenRideId || rideRecordCleared) return;
  const { truthPollCoordinator: coordinator, work } = ride;
  // The runner reads bindingId when it is called, not when it is made. That holds because bind
  // stores the runner without calling it, and start comes after the assignment.
  const bindingId = coordinator.bind(() => void pollOnce(ride, bindingId));
  work.truthPollBinding = bindingId;
  coordinator.start(bindingId);
  return () => coordinator.unbind(bindingId);
}

/** Now, or right after the read under way. */
export function pollPassengerRideTruthNow(ride: ActiveRide): void {
  ride.truthPollCoordinator.start(ride.work.truthPollBinding);
}

function enterRide(ride: ActiveRide) {
  const { initialRide, lifecycleGeneration } = ride.get();
  // With 0 the very first failure already counts as too old, while a ride handed over at the
  // opening passes as verified now.
  ride.set({ lifecycleGeneration: lifecycleGeneration + 1, serverVerifiedAtMs: initialRide ? serverNow() : 0 });
  return () => dropReadsInFlight(ride);
}

export const pollReactions = [
  whenever(() => [], enterRide),
  whenever(rideScope, ({ work }) => {
    work.searchCatchupPollsLeft = PASSENGER_SEARCH_PROJECTION_CATCHUP_MAX_POLLS;
  }),
  whenever((s) => [s.signInGeneration], pollPassengerRideTruth),
  // Neither makes it another ride or another person's, so the read under way still counts.
  whenever(
    (s) => [passengerId(s), s.authGeneration],
    (ride) => {
      if (passengerId(ride.get())) pollPassengerRideTruthNow(ride);
    },
  ),
  // News has often called the passenger back, and what the screen shows is as old as their absence.
  whenever(
    (s) => [s.appActive],
    (ride) => (ride.get().appActive ? undefined : () => pollPassengerRideTruthNow(ride)),
  ),
];
