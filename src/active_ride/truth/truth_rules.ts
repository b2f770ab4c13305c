import { numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { isAcceptedOrActivePhase, type PassengerActiveRidePhase } from '../record/phases';
import { isPassengerRideTerminal, type PassengerRideRecord } from '../record/ride_record';

export const ACTIVE_RIDE_TRUTH_FRESH_MS = 30_000;
export const PASSENGER_RIDE_TRUTH_HEALTHY_POLL_MS = 20_000;
export const PASSENGER_RIDE_TRUTH_DEGRADED_POLL_MS = 5000;
export const PASSENGER_SEARCH_PROJECTION_CATCHUP_POLL_MS = 1000;
export const PASSENGER_SEARCH_PROJECTION_CATCHUP_MAX_POLLS = 12;

export function getPassengerRideTruthPollIntervalMs(of: {
  rideRoomHealthy: boolean;
  searchProjectionCatchupActive?: boolean;
}): number {
  if (of.searchProjectionCatchupActive) return PASSENGER_SEARCH_PROJECTION_CATCHUP_POLL_MS;
  return of.rideRoomHealthy ? PASSENGER_RIDE_TRUTH_HEALTHY_POLL_MS : PASSENGER_RIDE_TRUTH_DEGRADED_POLL_MS;
}

export const getPassengerRideStopsPollIntervalMs = getPassengerRideTruthPollIntervalMs;

/** Only a ride that the server doesn't know is an answer; any other failure says nothing of the ride. */
export const getPassengerRidePollErrorDisposition = (replyStatus: unknown): 'authoritative_missing' | 'retry' =>
  Number(replyStatus) === 404 ? 'authoritative_missing' : 'retry';

type Connection = { rideId: string; phase: PassengerActiveRidePhase };

/** Each socket lives while its identity is there, and anew with another one. */
export const getPassengerRideRoomConnectionIdentity = ({ rideId, phase }: Connection): string | null =>
  phase === 'completed' ? null : rideId.trim() || null;

/** The ride while it has a driver; none while the chat's own screen holds the socket. */
export function getPassengerRideChatConnectionIdentity(of: Connection & { chatOpenRideId: string | null }) {
  const hasDriver = of.phase === 'driver_assigned' || isAcceptedOrActivePhase(of.phase);
  const identity = hasDriver ? getPassengerRideRoomConnectionIdentity(of) : null;
  return identity === of.chatOpenRideId?.trim() ? null : identity;
}

/** Taken before a ride is read; it gives the answer its place among the others. */
export type PassengerRideTruthRequest = { sequence: number; lifecycleGeneration: number };

export type PassengerRideSnapshotDecision =
  | { apply: true; reason: 'initial' | 'newer_request' | 'newer_version' }
  | {
      apply: false;
      reason:
        | 'missing_snapshot'
        | 'wrong_ride'
        | 'terminal_regression'
        | 'missing_version'
        | 'older_request'
        | 'older_version'
        | 'same_version';
    };

const versionOf = ({ version }: PassengerRideRecord) => (version == null ? null : numberOrNull(Number(version)));

/** The version decides; only where it can't, the order in which the reads were sent. */
export function decidePassengerRideSnapshot(of: {
  screenRideId: string;
  current: PassengerRideRecord | null;
  incoming: PassengerRideRecord | null;
  lastAppliedRequestSequence: number;
  incomingRequestSequence: number;
}): PassengerRideSnapshotDecision {
  const { current, incoming } = of;
  const rideId = of.screenRideId.trim();
  if (!incoming) return { apply: false, reason: 'missing_snapshot' };
  if (!rideId || rideId !== trimmed(incoming.id)) return { apply: false, reason: 'wrong_ride' };
  if (!current) return { apply: true, reason: 'initial' };
  if (isPassengerRideTerminal(current.status) && !isPassengerRideTerminal(incoming.status)) {
    return { apply: false, reason: 'terminal_regression' };
  }
  const [held, arrived] = [versionOf(current), versionOf(incoming)];
  if (held !== null) {
    if (arrived === null) return { apply: false, reason: 'missing_version' };
    if (arrived < held) return { apply: false, reason: 'older_version' };
    if (arrived > held) return { apply: true, reason: 'newer_version' };
  }
  if (of.incomingRequestSequence < of.lastAppliedRequestSequence) return { apply: false, reason: 'older_request' };
  return held === null ? { apply: true, reason: 'newer_request' } : { apply: false, reason: 'same_version' };
}
