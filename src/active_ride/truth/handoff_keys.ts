import { trimmed } from '../../toolkit/lenient_values';
import type { PassengerActiveRidePhase } from '../record/phases';
import {
  acceptedDriverIdFromRide,
  isTrustedDispatch,
  type PassengerRideRecord,
  statedAssignmentGeneration,
} from '../record/ride_record';

const REVISION_PREFIX = 'ride-route:';

/** An ordinary dispatch has no generation of the server's, so one is made of the driver and the acceptance. */
export function activeMapAssignmentGenerationFromRide(ride: PassengerRideRecord | null): string | null {
  if (!ride) return null;
  const stated = trimmed(statedAssignmentGeneration(ride));
  if (stated || isTrustedDispatch(ride)) return stated || null;
  const driverId = acceptedDriverIdFromRide(ride);
  const mark = trimmed(ride.accepted_at ?? ride.driver_accepted_at ?? ride.version);
  return driverId && mark ? `ordinary:${driverId}:${mark}` : null;
}

export function activeMapRouteRevisionFromRide(ride: PassengerRideRecord | null): string | null {
  const ofRoute = ride?.route?.route_version ?? ride?.route?.event_version;
  const version = trimmed(ride?.route_version ?? ride?.trusted_route_version ?? ofRoute ?? ride?.route_event_version);
  if (!version) return null;
  return version.startsWith(REVISION_PREFIX) ? version : REVISION_PREFIX + version;
}

export type HandoffParts = {
  rideId: string;
  actorId: string | null;
  authGeneration: number;
  requestEpoch: number;
  assignmentGeneration: string | null;
  phase: PassengerActiveRidePhase;
  routeRevision: string | null;
  routeSourceRevision: string | null;
  routeSourceIdentity: string | null;
  mapViewEpoch: number;
  mapStyleEpoch: number;
  handoffEpoch: number;
};

/** A waiting car needs no line; a driving one needs that of the ride's present route. */
export function getPassengerActiveMapRouteRequirement(
  phase: PassengerActiveRidePhase,
): 'required' | 'not_required' | null {
  if (phase === 'waiting') return 'not_required';
  return phase === 'driver_arriving' || phase === 'in_progress' ? 'required' : null;
}

function routePartOf({ phase, routeRevision, routeSourceRevision, routeSourceIdentity }: HandoffParts): string | null {
  const requirement = getPassengerActiveMapRouteRequirement(phase);
  if (requirement === 'not_required') return `route-not-required:${phase}`;
  return requirement && routeSourceRevision === routeRevision ? routeSourceIdentity : null;
}

/** Names everything that the map must show to count as ready; null while any of it is missing. */
export function buildPassengerActiveMapHandoffCandidateKey(of: HandoffParts): string | null {
  const { rideId, actorId, authGeneration, requestEpoch, assignmentGeneration, routeRevision } = of;
  const routePart = routePartOf(of);
  const epochs = [of.mapViewEpoch, of.mapStyleEpoch, of.handoffEpoch];
  if (!rideId || !actorId || !assignmentGeneration || !routeRevision || !routePart) return null;
  if (authGeneration < 0 || Math.min(requestEpoch, ...epochs) <= 0) return null;
  return [rideId, actorId, authGeneration, requestEpoch, assignmentGeneration, routeRevision, routePart, ...epochs]
    .map(encodeURIComponent)
    .join('|');
}

/** The map is ready once it has drawn a frame after it was given all that it must still show. */
export const canReleasePassengerActiveMapHandoff = (of: {
  latestCandidateKey: string | null;
  committedCandidateKey: string | null;
  postSourceRenderAcknowledgementKey: string | null;
  alreadyReleased: boolean;
}): boolean =>
  !of.alreadyReleased &&
  of.latestCandidateKey !== null &&
  of.latestCandidateKey === of.committedCandidateKey &&
  of.latestCandidateKey === of.postSourceRenderAcknowledgementKey;
