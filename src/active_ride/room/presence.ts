/*
 * Works out who is where: which points of driver and passenger may be shown, how far apart they
 * are, and which walking hints follow from that. Everything is computed from the ride's state and
 * nothing is stored here. The distances build on the visible points, and the hints on the
 * distances and the phase, so a hidden driver or an unknown passenger position also removes the
 * hints that need it.
 */
import { fieldsOf, trimmed } from '../../toolkit/lenient_values';
import { type GeoPoint, getDistanceMeters } from '../../toolkit/points';
import {
  activePassengerStopStatus,
  airportPassengerOrigin,
  dropoffPoint,
  navigationTarget,
  pickupPoint,
} from '../places';
import type { PassengerActiveRidePhase } from '../record/phases';
import { derived, type RideState } from '../ride_state';
import { DROPOFF_ARRIVAL_RADIUS_M, shouldClosePassengerDropoffNavigation } from '../route/rules/dropoff_arrival';
import { acceptedDriverId } from '../selectors';
import { isDriverLocationForAssignment, shouldShowPassengerDriverMarker } from './frame_rules';
import { shouldPublishPassengerRideLocation } from './publish_rules';

export const ACTIVE_RIDE_RENDEZVOUS_NEAR_M = 20;
const ACTIVE_RIDE_AIRPORT_WALK_MIN_M = 55;

/**
 * Falls back to the last frame when no presented location exists, and takes an earlier closing of
 * this same ride into account.
 */
export const dropoffNavigationClosed = derived(
  (s) => [
    s.phase,
    s.dropoffNavigationClosedRideId === s.screenRideId,
    navigationTarget(s)?.kind,
    dropoffPoint(s),
    s.remoteDriverPresentation.location ?? s.lastDriverFrame,
  ],
  (phase, alreadyClosed, targetKind, targetLocation, driverLocation) =>
    shouldClosePassengerDropoffNavigation({
      phase,
      alreadyClosed,
      targetKind,
      driverLocation,
      targetLocation,
      arrivalRadiusMeters: DROPOFF_ARRIVAL_RADIUS_M,
    }),
);

export const driverMarkerVisible = (s: RideState): boolean =>
  shouldShowPassengerDriverMarker({
    phase: s.phase,
    locationBelongsToAssignedDriver: isDriverLocationForAssignment(acceptedDriverId(s), s.driverLocationActorId),
    hasConfirmedLocation: s.remoteDriverPresentation.location !== null,
    locationLive: s.locationLive,
    dropoffReached: dropoffNavigationClosed(s),
  });

export const visibleDriverPoint = (s: RideState): GeoPoint | null =>
  driverMarkerVisible(s) ? s.remoteDriverPresentation.location : null;

export const passengerPublishAllowed = (s: RideState): boolean =>
  shouldPublishPassengerRideLocation(s.phase, activePassengerStopStatus(s));

/**
 * The phone's own fix wins; the room's copy stands in only while it is fresh.
 */
export const passengerLivePoint = (s: RideState): GeoPoint | null =>
  s.passengerStableLocation ?? (s.passengerRoomLocationFresh ? s.passengerRoomLocation : null);

export const passengerSelfMarkerVisible = (s: RideState): boolean =>
  passengerPublishAllowed(s) && passengerLivePoint(s) !== null;

/**
 * Unlike passengerLivePoint this takes a stale room position too, then planned places, so it suits
 * drawing but not measuring.
 */
export const selfMarkerPoint = (s: RideState): GeoPoint | null =>
  s.passengerStableLocation ?? s.passengerRoomLocation ?? airportPassengerOrigin(s) ?? pickupPoint(s);

const isBeforeArrival = (phase: PassengerActiveRidePhase) =>
  phase === 'searching' || phase === 'driver_assigned' || phase === 'driver_arriving';

/**
 * The airport origin is only an assumed place, so it stops counting once the driver waits or the
 * ride is under way.
 */
export const passengerProximityPoint = (s: RideState): GeoPoint | null =>
  passengerLivePoint(s) ?? (isBeforeArrival(s.phase) ? airportPassengerOrigin(s) : null);

function passengerDistanceTo(s: RideState, point: GeoPoint | null): number | null {
  const passenger = passengerProximityPoint(s);
  return passenger && point && getDistanceMeters(passenger, point);
}

export const passengerPickupDistanceM = (s: RideState): number | null => passengerDistanceTo(s, pickupPoint(s));

/**
 * Null as soon as the driver's marker is hidden, for instance when the position has gone stale.
 */
export const passengerDriverDistanceM = (s: RideState): number | null => passengerDistanceTo(s, visibleDriverPoint(s));

/**
 * An unknown distance counts as infinite and is therefore never near; exactly 20 m still is.
 */
const isAtCar = (s: RideState) =>
  (passengerDriverDistanceM(s) ?? Number.POSITIVE_INFINITY) <= ACTIVE_RIDE_RENDEZVOUS_NEAR_M;

/** The passenger is shown the walk to the waiting car. */
export const vehicleRendezvousVisible = (s: RideState): boolean =>
  s.phase === 'waiting' && passengerDriverDistanceM(s) !== null;

export const vehicleRendezvousNearby = (s: RideState): boolean => s.phase === 'waiting' && isAtCar(s);

/**
 * Needs both the airport dispatch type and a code, which may sit on the ride itself or in either
 * of its contexts.
 */
function isAirportPickup({ rideRecord }: RideState): boolean {
  if (trimmed(rideRecord?.dispatch_type).toLowerCase() !== 'airport_matching') return false;
  const holders = [rideRecord, rideRecord?.airport_order_context, rideRecord?.airport_context];
  return holders.some((holder) => trimmed(fieldsOf(holder).airport_code));
}

/**
 * Gives way to the walk to the car once that is shown, and to a car within reach in any phase. An
 * unknown pickup distance counts as 0 and hides the walk; 55 m hides it as well, 56 m doesn't.
 */
export const airportPickupWalkVisible = (s: RideState): boolean =>
  isAirportPickup(s) &&
  (isBeforeArrival(s.phase) || s.phase === 'waiting') &&
  !vehicleRendezvousVisible(s) &&
  !isAtCar(s) &&
  (passengerPickupDistanceM(s) ?? 0) > ACTIVE_RIDE_AIRPORT_WALK_MIN_M;
