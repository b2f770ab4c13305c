/*
 * Opens, moves and closes the edit in which the passenger places a stop or a new destination under
 * the map's centre. An opening has to pass authorization, phase, the busy check and then the
 * limits before beginEdit sets the mode and the starting point. Closing and moving do nothing
 * while no mode is set. The camera goes along with the state: it is freed when an edit begins and
 * resumed when it closes.
 */
import type { PassengerTextKey } from '../../localisation/text_keys';
import { type GeoPoint, getDistanceMeters } from '../../toolkit/points';
import type { ActiveRide } from '../active_ride';
import { type Notice, showNotice } from '../fare/notices';
import { centerCameraOnEditPoint, endRouteOverview, freeCameraForRouteEdit, resumeCamera } from '../map/camera/modes';
import { dropoffPoint, hasPassengerStop, navigationTarget, pickupPoint } from '../places';
import { isAcceptedOrActivePhase } from '../record/phases';
import type { RideState } from '../ride_state';
import { showVerificationRequiredToast } from '../toast';
import { passengerRouteMutationRemaining } from './route_edit_limits';
import { routeActionsOffered, routeChangeLateLock, routeChangesAuthorized } from './route_edit_selectors';
import { initialRouteEditState, NO_CHOSEN_PLACE, type RouteEditMode } from './route_edit_state';

/**
 * In metres: a centre 0.4 m from the point keeps the chosen place, while one a full metre away
 * replaces it.
 */
const SAME_PLACE_M = 1;

export const rideUpdate = (body: PassengerTextKey): Notice => ({ title: 'activeRide.rideUpdate', body });
const limitReached = (body: PassengerTextKey): Notice => ({ title: 'activeRide.limitReached', body });

export const TOO_LATE = rideUpdate('activeRide.routeChangeTooLate');

/**
 * The order decides which reason is told. The late lock outranks the limits, and a used-up stop
 * limit comes before the stop already there, because removing that stop wouldn't help when no
 * additions remain. Only a remainder of exactly 0 counts as used up.
 */
function refusalOf(s: RideState, mode: RouteEditMode): Notice | null {
  if (routeChangeLateLock(s)) return TOO_LATE;
  if (mode === 'dropoff') {
    const isUsedUp = passengerRouteMutationRemaining(s.rideRecord, 'destination_changes') === 0;
    return isUsedUp ? limitReached('activeRide.destinationChangeLimit') : null;
  }
  if (passengerRouteMutationRemaining(s.rideRecord, 'stop_additions') === 0) {
    return limitReached('activeRide.stopAddLimit');
  }
  return hasPassengerStop(s) ? rideUpdate('activeRide.removeCurrentStopFirst') : null;
}

/**
 * A destination edit starts at the present dropoff. A stop starts at the driver's latest position,
 * or failing that at the navigation target, then at the pickup.
 */
const startPointOf = (s: RideState, mode: RouteEditMode): GeoPoint | null =>
  mode === 'dropoff' ? dropoffPoint(s) : (s.latestDriverPosition ?? navigationTarget(s)?.point ?? pickupPoint(s));

function beginEdit(ride: ActiveRide, mode: RouteEditMode): void {
  const refusal = refusalOf(ride.get(), mode);
  const point = startPointOf(ride.get(), mode);
  if (refusal || !point) {
    showNotice(ride, 'route-edit-refused', refusal ?? rideUpdate('activeRide.mapPointNotReady'));
    return;
  }
  // The initial state is spread first to wipe what an earlier edit left; mode and point must come
  // after it or they would be overwritten.
  ride.set({ ...initialRouteEditState(), routeEditMode: mode, routeEditPoint: point });
  freeCameraForRouteEdit(ride, point);
}

export function openPassengerRouteEdit(ride: ActiveRide, mode: RouteEditMode): void {
  const s = ride.get();
  // A busy ride ignores the press without a notice, and so does one whose fare recovery isn't
  // hydrated yet.
  const isBusy = !s.fareRecoveryHydrated || s.routeMutationBusy || s.farePreparing || s.farePending;
  if (!routeChangesAuthorized(s)) showVerificationRequiredToast(ride);
  else if (!isAcceptedOrActivePhase(s.phase)) {
    showNotice(ride, 'route-edit-phase', rideUpdate('activeRide.routeChangeUnavailable'));
  } else if (!isBusy) beginEdit(ride, mode);
}

/**
 * Authorization is tested before the offer, so an unauthorized passenger gets the toast even when
 * adding a stop isn't offered.
 */
export function requestPassengerStopAdd(ride: ActiveRide): void {
  const s = ride.get();
  if (!routeChangesAuthorized(s)) showVerificationRequiredToast(ride);
  else if (routeActionsOffered(s).addStop) openPassengerRouteEdit(ride, 'stop');
}

export function closePassengerRouteEdit(ride: ActiveRide): void {
  // Without an open edit the camera must be left as it is, so repeated calls do no harm.
  if (!ride.get().routeEditMode) return;
  ride.set(initialRouteEditState());
  endRouteOverview(ride);
  resumeCamera(ride);
}

/** The point follows the map's centre. Off a chosen place, it no longer has that place's address. */
export function moveRouteEditPoint(ride: ActiveRide, center: GeoPoint): void {
  const { routeEditMode, routeEditPoint } = ride.get();
  if (!routeEditMode) return;
  const isSamePlace = routeEditPoint && getDistanceMeters(routeEditPoint, center) < SAME_PLACE_M;
  // The end of a move clears routeEditPointMoves even when the point stays put, since a
  // confirmation noted during the move waits for that.
  ride.set({ routeEditPointMoves: false, ...(!isSamePlace && { ...NO_CHOSEN_PLACE, routeEditPoint: center }) });
}

/** A screen that was left doesn't hear the end of a move. The map goes back under the point. */
export function dropRouteEditMove(ride: ActiveRide): void {
  const { screenFocused, appActive, routeEditPoint, routeEditPointMoves } = ride.get();
  // Acts only when the screen has lost focus or the app is inactive, and a move is still
  // unfinished.
  if ((screenFocused && appActive) || !routeEditPoint || !routeEditPointMoves) return;
  centerCameraOnEditPoint(ride, routeEditPoint);
}
