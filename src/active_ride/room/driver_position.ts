/*
 * Keeps the driver's position in the ride's state in step with the ride record and the assigned
 * driver. A position from the record must belong to the accepted driver, beat the last capture
 * time and still be live before it is stored. When the driver or phase no longer fits, everything
 * known of the old position is dropped. The reactions at the end run these steps in a fixed order.
 */
import { serverNow } from '../../core_api/server_clock';
import { notePassengerReactDriverCommit, notePassengerRemoteDriverFrame } from '../../route_guidance/navigation_timing';
import { type ActiveRide, whenever } from '../active_ride';
import { acceptedDriverIdFromRide, type PassengerRideRecord } from '../record/ride_record';
import { acceptedDriverId } from '../selectors';
import {
  advancePassengerRemoteDriverPresentation,
  canHydratePassengerSameVersionDriverLocation,
  canRetainDriverMarkerForPhase,
  captureTimeToBeat,
  driverLocationFromRide,
  isDriverLocationForAssignment,
  shouldUseRideDriverLocation,
} from './frame_rules';
import { dropoffNavigationClosed } from './presence';
import type { PassengerDriverLocationFrame } from './room_state';

export function adoptDriverFrame(ride: ActiveRide, actorId: string, frame: PassengerDriverLocationFrame): void {
  const before = ride.get().remoteDriverPresentation;
  const remoteDriverPresentation = advancePassengerRemoteDriverPresentation(before, frame);
  notePassengerRemoteDriverFrame(frame.ts * 1000);
  ride.set({
    driverLocationActorId: actorId,
    lastDriverFrame: frame,
    latestDriverPosition: { lat: frame.lat, lon: frame.lon },
    remoteDriverPresentation,
  });
  // The presentation stays the same object when neither place, speed nor accuracy changed, so a
  // frame that merely has a newer time isn't noted as a commit.
  if (remoteDriverPresentation !== before) notePassengerReactDriverCommit(frame.ts * 1000);
}

/** Takes the position that a read of the ride carries, when it is the present driver's, new, and still live. */
export function adoptDriverFromRecord(ride: ActiveRide, record: PassengerRideRecord | null): void {
  const s = ride.get();
  const driverId = acceptedDriverIdFromRide(record);
  const frame = record && driverLocationFromRide(record);
  const isOfDriver = canHydratePassengerSameVersionDriverLocation({
    currentDriverId: acceptedDriverId(s),
    incomingDriverId: driverId,
    markerPhaseEligible: canRetainDriverMarkerForPhase(s.phase),
  });
  if (!frame || !driverId || !isOfDriver) return;
  // While frames arrive they are newer than any record, whatever their clock says.
  const previous = s.lastDriverFrame;
  // Without live frames, a last time from the future is set aside: with the clock at 1000, a
  // previous 1100 and an incoming 1005 give null, and the new position is taken.
  const toBeat = previous && s.locationLive ? previous.ts : captureTimeToBeat(previous, frame.ts, serverNow() / 1000);
  // The refresh must come second, since it extends the live period and may only do so for a
  // position that is going to be adopted.
  if (shouldUseRideDriverLocation(toBeat, frame) && ride.driverLocationLiveness.refresh(frame.ts))
    adoptDriverFrame(ride, driverId, frame);
}

function forgetFormerDriver(ride: ActiveRide): void {
  const s = ride.get();
  const isPresent = isDriverLocationForAssignment(acceptedDriverId(s), s.driverLocationActorId);
  if (isPresent && canRetainDriverMarkerForPhase(s.phase)) return;
  // Clearing stops the pending timer and reports the position as no longer live; with
  // lastDriverFrame null as well, the next driver has no capture time to beat.
  ride.driverLocationLiveness.clear();
  ride.set({
    driverLocationActorId: null,
    lastDriverFrame: null,
    latestDriverPosition: null,
    remoteDriverPresentation: advancePassengerRemoteDriverPresentation(s.remoteDriverPresentation, null),
  });
}

/** Forgetting comes first, so that a new driver's position needn't be newer than the old one's. */
export const driverPositionReactions = [
  whenever((s) => [acceptedDriverId(s), s.phase], forgetFormerDriver),
  whenever(
    (s) => [s.rideRecord, s.phase],
    (ride) => adoptDriverFromRecord(ride, ride.get().rideRecord),
  ),
  whenever(
    (s) => [dropoffNavigationClosed(s)],
    (ride) => {
      // The stored id is read back by dropoffNavigationClosed as alreadyClosed, so the outcome
      // feeds its next evaluation.
      const s = ride.get();
      ride.set({ dropoffNavigationClosedRideId: dropoffNavigationClosed(s) ? s.screenRideId : null });
    },
  ),
];
