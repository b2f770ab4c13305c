import { readRideRecord } from '../../core_api/endpoints/ride';
import { serverNow } from '../../core_api/server_clock';
import type { ActiveRide } from '../active_ride';
import { statusToPhase } from '../record/phases';
import { getPassengerActiveRideForPassengerScreen } from '../record/ride_read';
import type { PassengerRideRecord } from '../record/ride_record';
import { adoptDriverFromRecord } from '../room/driver_position';
import { passengerId } from '../selectors';
import { applyContinuationDecision } from './continuation';
import { decidePassengerRideSnapshot, type PassengerRideTruthRequest } from './truth_rules';

export const nextTruthRequest = (ride: ActiveRide): PassengerRideTruthRequest => ({
  sequence: ++ride.work.truthRequestSequence,
  lifecycleGeneration: ride.get().lifecycleGeneration,
});

/** The one way by which a read of the ride reaches the screen. True when it became the screen's record. */
export function applyPassengerRideSnapshot(
  ride: ActiveRide,
  read: unknown,
  request: PassengerRideTruthRequest,
): boolean {
  const s = ride.get();
  if (request.lifecycleGeneration !== s.lifecycleGeneration) return false;
  const incoming = readRideRecord(read);
  // A ride that is shown from its file has no say.
  const isFromFile = !s.rideHydrated && s.phase !== 'completed';
  const { apply, reason } = decidePassengerRideSnapshot({
    screenRideId: s.screenRideId,
    current: isFromFile ? null : s.rideRecord,
    incoming,
    lastAppliedRequestSequence: ride.work.lastAppliedRequestSequence,
    incomingRequestSequence: request.sequence,
  });
  if (!apply && reason !== 'same_version') return false;
  ride.work.lastAppliedRequestSequence = Math.max(ride.work.lastAppliedRequestSequence, request.sequence);
  const verified = {
    serverVerifiedAtMs: serverNow(),
    truthReadFailed: false,
    rideHydrated: true,
    rideTruthFresh: true,
  };
  if (apply) {
    ride.set({ ...verified, rideRecord: incoming, phase: statusToPhase(incoming?.status, s.phase, incoming) });
  } else {
    ride.set(verified);
    applyContinuationDecision(ride, incoming);
    adoptDriverFromRecord(ride, incoming);
  }
  return apply;
}

/** Whether the record was replaced; null after a failed read, whose news the poll brings. */
export async function readRideAgain(ride: ActiveRide, isCurrent = () => true): Promise<boolean | null> {
  const s = ride.get();
  const request = nextTruthRequest(ride);
  const record = await getPassengerActiveRideForPassengerScreen(s.screenRideId, passengerId(s)).catch(() => null);
  return record && isCurrent() ? applyPassengerRideSnapshot(ride, record, request) : null;
}

/** No answer to a read that was sent before this can change the screen any more. */
export function dropReadsInFlight(ride: ActiveRide): void {
  ride.work.lastAppliedRequestSequence = ++ride.work.truthRequestSequence;
  ride.work.rideStopsRequestSequence += 1;
  ride.set({ lifecycleGeneration: ride.get().lifecycleGeneration + 1 });
}

/** The ride room's word is enough for the end of a ride. */
export function completeRideLocally(ride: ActiveRide, status: string): void {
  dropReadsInFlight(ride);
  const { rideRecord, screenRideId } = ride.get();
  const completed: PassengerRideRecord = { ...(rideRecord ?? { id: screenRideId }), status };
  ride.set({ rideRecord: completed, phase: 'completed' });
}
