import { type ActiveRide, type RideReaction, whenever } from '../active_ride';
import { isAcceptedOrActivePhase } from '../record/phases';
import type { RideState } from '../ride_state';
import { countryCode } from '../selectors';
import { confirmRestedRouteEdit } from './change_route';
import { closePassengerRouteEdit, dropRouteEditMove } from './edit_mode';
import { searchPassengerRouteEditPlaces } from './place_search';
import { notifyPassengerRouteMutation } from './route_mutation_notice';

/**
 * Under a lock the panel's own Cancel is off, and the panel hides the sheet with SOS. Once the driver has left, the card
 * of the new search lies over the panel.
 */
const hasOutlivedEdit = (s: RideState) => !isAcceptedOrActivePhase(s.phase) || s.fareIntentUnreadable;

function watchRoute(ride: ActiveRide): void {
  if (ride.get().rideStopsLoaded) notifyPassengerRouteMutation(ride);
  else {
    ride.work.lastRouteMutationSnapshot = null;
    ride.work.pendingRouteMutationToast = null;
  }
}

export const routeEditReactions: RideReaction[] = [
  whenever(
    (s) => [hasOutlivedEdit(s)],
    (ride) => hasOutlivedEdit(ride.get()) && closePassengerRouteEdit(ride),
  ),
  whenever((s) => [s.screenFocused, s.appActive], dropRouteEditMove),
  whenever((s) => [s.routeEditConfirmsAtRest, s.routeEditPointMoves], confirmRestedRouteEdit),
  whenever((s) => [s.routeEditMode, s.placeSearchQuery, countryCode(s)], searchPassengerRouteEditPlaces),
  whenever((s) => [s.rideRecord, s.rideStops, s.rideStopsLoaded], watchRoute),
];
