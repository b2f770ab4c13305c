/*
 * Puts the home back to an unplanned trip, with pickup and destination on one point.
 * resetHomeRequest first gives up the create operation, the draft and the route parameters, then
 * hands over to beginTripAnew, which resets the trip itself.
 */
import { keyboard } from '../../../platform/keyboard';
import { type Home, setHomeState } from '../home';
import { noBonus, noSearch, noStop } from '../home_state';
import { centerMapOn } from './camera';
import { readLocation } from './location';
import { endMapEditing } from './map_gestures';
import { clearDraft } from './order/create_send';
import { resetPaymentSelection } from './order/payment';
import { followLivePickup } from './pickup';
import { abandonCreateOperation } from './route_preview';

/** Starts the request over at the phone's place. */
export function resetHomeRequest(home: Home): void {
  // While a ride request holds the screen this is false, and nothing at all is reset.
  if (!abandonCreateOperation(home)) return;
  void clearDraft(home);
  // A draft that is being read belongs to the request that ends here.
  home.set({ draftRestoreFinished: true });
  // A prefill still waiting for a location would otherwise be applied to the new trip.
  home.navigation.setParams({
    prefillDestination: undefined,
    prefillNonce: undefined,
    openRoutePreview: undefined,
    startReservation: undefined,
    trustedReservation: undefined,
  });
  beginTripAnew(home);
}

export function beginTripAnew(home: Home): void {
  keyboard.dismiss();
  const proved = readLocation(home);
  const point = proved ?? home.get().mapCenter;
  followLivePickup(home, point, 'reset_requires_pickup_confirmation');
  resetPaymentSelection(home, { preserveRestoredSelection: !home.get().restoredPaymentSelection?.isOfTrip });
  endMapEditing(home);
  // The destination equals the pickup, so movePickup carries it along. Without a proved place
  // livePickupSeeded is false, and adoptFirstFix takes the first fix that comes.
  home.set({
    ...noSearch,
    ...noStop,
    ...noBonus,
    livePickupSeeded: proved !== null,
    destination: point,
    dropoffFromStop: null,
    dropoffAddressLabel: '',
    destinationQuery: '',
    searchQueryFromChoice: false,
    activeKey: null,
    precisionMode: false,
    previewRoute: null,
    routeErrorCode: null,
    rideType: 'ECONOMY',
    reservationMode: 'now',
    trustedDriverSelected: false,
    pilotChoice: null,
  });
  // Has to follow followLivePickup, which sets ADJUST_LOCATION.
  if (!proved) setHomeState(home, 'PICKUP', 'reset_waiting_gps');
  centerMapOn(home, point, 350);
}
