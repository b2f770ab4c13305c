import { toUsableLatLon } from '../../ride_request/home/rules/points';
import { type Fields, fieldsOf, numberOrNull } from '../../toolkit/lenient_values';
import { computeBearingDegrees, toMapPoint } from '../../toolkit/points';
import { isAcceptedOrActivePhase, type PassengerActiveRidePhase } from '../record/phases';
import type { PassengerRideRecord } from '../record/ride_record';
import type { PassengerDriverLocationFrame, RemoteDriverPresentation } from './room_state';

/** A sender's clock that is further off than this is wrong. */
export const CLOCK_TOLERANCE_S = 30;
const BEARING_SMOOTHING = 0.22;

type Frame = PassengerDriverLocationFrame;

export const canRetainDriverMarkerForPhase = (phase: PassengerActiveRidePhase): boolean =>
  phase === 'driver_assigned' || isAcceptedOrActivePhase(phase);

export const isDriverLocationForAssignment = (driverId: string | null, actorId: string | null): boolean =>
  Boolean(driverId) && driverId === actorId;

/** An unchanged ride may still bring a newer position of the driver on screen. */
export const canHydratePassengerSameVersionDriverLocation = (of: {
  currentDriverId: string | null;
  incomingDriverId: string | null;
  markerPhaseEligible: boolean;
}): boolean => of.markerPhaseEligible && isDriverLocationForAssignment(of.currentDriverId, of.incomingDriverId);

/** A position that has gone stale is hidden, except at the drop-off, where the car stands anyway. */
export const shouldShowPassengerDriverMarker = (of: {
  phase: PassengerActiveRidePhase;
  locationBelongsToAssignedDriver: boolean;
  hasConfirmedLocation: boolean;
  locationLive: boolean;
  dropoffReached: boolean;
}): boolean =>
  canRetainDriverMarkerForPhase(of.phase) &&
  of.locationBelongsToAssignedDriver &&
  of.hasConfirmedLocation &&
  (of.locationLive || (of.phase === 'in_progress' && of.dropoffReached));

const isOnTime = (ts: number, nowSec: number) => Math.abs(ts - nowSec) <= CLOCK_TOLERANCE_S;

/** The capture time that a new frame must beat. One from the future would shut out every good frame after it. */
export function captureTimeToBeat(previous: { ts: number } | null, incomingTs: number, nowSec: number): number | null {
  if (!previous) return null;
  return previous.ts - nowSec > CLOCK_TOLERANCE_S && isOnTime(incomingTs, nowSec) ? null : previous.ts;
}

export function shouldAcceptPassengerRideLocationFrame(of: {
  connectionRideId: string;
  eventRideId: string;
  expectedActorId: string | null;
  eventActorId: string;
  previousCaptureTs: number | null;
  incomingCaptureTs: number;
}): boolean {
  const isOfRide = of.connectionRideId !== '' && of.connectionRideId === of.eventRideId;
  const isOfActor = Boolean(of.expectedActorId) && of.expectedActorId === of.eventActorId;
  return isOfRide && isOfActor && of.incomingCaptureTs > Math.max(0, of.previousCaptureTs ?? 0);
}

/** The record repeats what the room has told already; only a clearly newer position counts. */
export const shouldUseRideDriverLocation = (previousCaptureTs: number | null, next: Frame): boolean =>
  previousCaptureTs === null || next.ts - previousCaptureTs > 1;

export const resolvePassengerLocationFreshnessEpoch = (frame: { ts: number; receivedAtSec: number }): number =>
  isOnTime(frame.ts, frame.receivedAtSec) ? frame.ts : frame.receivedAtSec;

const numberOnly = (value: unknown) => (typeof value === 'number' ? value : undefined);

export const motionOf = ({ speed_mps, accuracy_m }: Fields) => ({
  speed_mps: numberOnly(speed_mps),
  accuracy_m: numberOnly(accuracy_m),
});

/** A position without a capture time is never used. */
export function driverLocationFromRide(ride: PassengerRideRecord): Frame | null {
  const stated = ride.driver_location ?? ride.driverLocation ?? ride.driver_snapshot?.location ?? ride.driver?.location;
  const source = fieldsOf(stated);
  const point = stated
    ? toUsableLatLon(source.lat ?? source.latitude, source.lon ?? source.lng ?? source.longitude)
    : toUsableLatLon(
        ride.driver_current_lat ?? ride.driverCurrentLat,
        ride.driver_current_lon ?? ride.driverCurrentLon ?? ride.driver_current_lng ?? ride.driverCurrentLng,
      );
  const ownTime = source.ts ?? source.timestamp ?? source.last_location_ts ?? source.lastLocationTs;
  const ts = numberOrNull(ownTime ?? ride.driver_location_ts ?? ride.driverLocationTs) ?? 0;
  return point && ts > 0 ? { ...point, ts, ...motionOf(source) } : null;
}

export const shouldRenderPassengerDriverLocation = (previous: Frame | null, next: Frame): boolean =>
  (['lat', 'lon', 'speed_mps', 'accuracy_m'] as const).some((name) => previous?.[name] !== next[name]);

/** The car turns only part of the way towards each move, so that one stray fix doesn't spin it. */
export function advancePassengerRemoteDriverPresentation(
  current: RemoteDriverPresentation,
  next: Frame | null,
): RemoteDriverPresentation {
  const { location: previous, bearing } = current;
  if (!next) return previous || bearing !== 0 ? { location: null, bearing: 0 } : current;
  if (!shouldRenderPassengerDriverLocation(previous, next)) return current;
  if (!previous || (previous.lat === next.lat && previous.lon === next.lon)) return { location: next, bearing };
  const heading = computeBearingDegrees(toMapPoint(previous), toMapPoint(next)) ?? bearing;
  const turn = ((heading - bearing + 540) % 360) - 180;
  return { location: next, bearing: (bearing + turn * BEARING_SMOOTHING + 360) % 360 };
}
