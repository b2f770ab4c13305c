import { haptics } from '../../../platform/haptics';
import { keyboard } from '../../../platform/keyboard';
import { isSamePoint } from '../../../toolkit/points';
import { type Home, raise, setHomeState, whenever } from '../home';
import { noSearch, noStop, noStopEditing } from '../home_state';
import { type ChosenPlace, formatPointFallbackAddress, readChosenPlace } from '../rules/points';
import { isDestinationChosen, isPreview } from '../selectors';
import { handedInName, stopName, translateWithParams } from '../texts';
import { centerMapOn, placeMapCenter } from './camera';
import { clearPreRideQuote } from './held_quote';
import { endMapEditing } from './map_gestures';
import { notify, requireCapability, requireConfirmedPickup, showHint } from './notices';
import { openRoutePreview } from './route_preview';

const backAtDestination = {
  ...noStopEditing,
  ...noSearch,
  adjustMode: 'destination',
  searchQueryFromChoice: true,
  activeKey: null,
} as const;

export function startAddStop(home: Home): void {
  if (!requireCapability(home, 'route_changes')) return;
  raise(home, 'routeEditGeneration');
  const pickup = requireConfirmedPickup(home);
  if (!pickup) return;
  const s = home.get();
  const stop = s.stop ?? { lat: (pickup.lat + s.destination.lat) / 2, lon: (pickup.lon + s.destination.lon) / 2 };
  if (isPreview(s)) clearPreRideQuote(home);
  keyboard.dismiss();
  const { stopLabel, stopAddressLabel } = s;
  home.set({
    stopBefore: s.stopBefore ?? { stop: s.stop, stopLabel, stopAddressLabel },
    stopOpenedFromRoutePreview: isPreview(s),
    destinationBeforeStop: s.destination,
    dropoffLabelBeforeStop: s.dropoffAddressLabel.trim(),
    ...(!s.stop && { stop, stopLabel: translateWithParams(s, 'home.passengerStop'), stopAddressLabel: '' }),
    stage: 'destination',
    adjustMode: 'stop',
    activeKey: null,
    ...noSearch,
    destinationQuery: '',
    searchQueryFromChoice: false,
    searchFocused: false,
    showSoftInputOnFocus: false,
    mapCenter: stop,
  });
  setHomeState(home, 'ADJUST_LOCATION', 'add_stop');
  centerMapOn(home, stop, 350);
  showHint(home, 'home.choosePassengerStopHint');
}

export function chooseStop(home: Home, place: ChosenPlace, { focusMap = true } = {}): boolean {
  if (!requireCapability(home, 'route_changes')) return false;
  const chosen = readChosenPlace(place, translateWithParams(home.get(), 'home.passengerStop'));
  if (!chosen) {
    notify(home, 'home.stopUnavailable');
    return false;
  }
  keyboard.dismiss();
  home.set({
    ...noSearch,
    searchFocused: false,
    destinationQuery: chosen.label,
    searchQueryFromChoice: true,
    stop: chosen.point,
    stopLabel: chosen.label,
    stopAddressLabel: chosen.address,
    stage: 'destination',
    adjustMode: 'stop',
  });
  placeMapCenter(home, chosen.point, focusMap ? 450 : undefined);
  showHint(home, 'savedPlaces.stopSelectedConfirm');
  return true;
}

export function confirmStop(home: Home): void {
  const s = home.get();
  const point = s.stop ?? s.mapCenter;
  const address = s.stopAddressLabel.trim() || formatPointFallbackAddress(point);
  if (chooseStop(home, { ...point, label: stopName(s), address }, { focusMap: false })) {
    finishStopSelection(home, 'confirm_stop');
  }
}

/** A stop that was neither confirmed nor cancelled was never chosen: the trip has what it had before. */
function forgetUnconfirmedStop(home: Home): void {
  const { adjustMode, stopBefore } = home.get();
  if (adjustMode !== 'stop' && stopBefore) home.set({ ...stopBefore, ...noStopEditing, previewRoute: null });
}

/** Back to where the stop was asked for: the route preview, or the drop-off on the map. */
export function finishStopSelection(home: Home, reason: string): void {
  haptics.selection();
  if (!requireConfirmedPickup(home)) return;
  const s = home.get();
  const isChosen = isDestinationChosen(s);
  const destination = isChosen ? s.destination : (s.stop ?? s.mapCenter);
  const dropoffAddressLabel = isChosen ? s.dropoffLabelBeforeStop || s.dropoffAddressLabel.trim() : '';
  const name = dropoffAddressLabel || handedInName(s) || formatPointFallbackAddress(destination);
  home.set({
    ...backAtDestination,
    destination,
    dropoffFromStop: isChosen ? null : destination,
    destinationPinRevealed: isChosen,
    dropoffAddressLabel,
    destinationQuery: isChosen ? name : '',
  });
  placeMapCenter(home, destination, 350);
  if (s.stopOpenedFromRoutePreview) void openRoutePreview(home, reason);
  else showHint(home, isChosen ? 'savedPlaces.stopAddedConfirmDropoff' : 'home.destinationMoveMapHint');
}

export function cancelStop(home: Home): void {
  if (!requireCapability(home, 'route_changes')) return;
  raise(home, 'routeEditGeneration');
  if (!requireConfirmedPickup(home)) return;
  const s = home.get();
  const labelBefore = isSamePoint(s.destinationBeforeStop, s.destination) ? s.dropoffLabelBeforeStop : '';
  home.set({
    ...backAtDestination,
    ...noStop,
    stage: 'destination',
    destinationPinRevealed: isDestinationChosen(s),
    destinationQuery: '',
    dropoffAddressLabel: labelBefore || s.dropoffAddressLabel,
    previewRoute: null,
  });
  endMapEditing(home);
  clearPreRideQuote(home);
  placeMapCenter(home, s.destination, 350);
  showHint(home, 'savedPlaces.stopRemovedRouteUpdated');
  if (!isDestinationChosen(s)) return;
  setHomeState(home, 'ROUTE_PREVIEW', 'cancel_stop');
  void openRoutePreview(home, 'cancel_stop', { restoreExact: true });
}

export const stopReactions = [whenever((s) => [s.adjustMode], forgetUnconfirmedStop)];
