import { whileSamePerson } from '../../../core_api/core_client';
import { haptics } from '../../../platform/haptics';
import { keyboard } from '../../../platform/keyboard';
import { isSamePoint } from '../../../toolkit/points';
import { isPlaceholderName } from '../../places/placeholder_name';
import { getSavedPlaces, makeCustomPlaceId, upsertSavedPlace } from '../../places/saved_places';
import { type Home, raise, setHomeState } from '../home';
import { noSearch } from '../home_state';
import { type ChosenPlace, readChosenPlace } from '../rules/points';
import { isRememberedPlace } from '../rules/quick_places';
import { isDestinationChosen } from '../selectors';
import { destinationAddress, destinationName, translator } from '../texts';
import { centerMapOn, placeMapCenter } from './camera';
import { clearPreRideQuote } from './held_quote';
import { notify, requireCapability, requireConfirmedPickup, showHint } from './notices';
import { openRoutePreview } from './route_preview';
import { cancelStop } from './stop';

const atDestination = { ...noSearch, stage: 'destination', adjustMode: 'destination', activeKey: null } as const;

export function chooseDestination(home: Home, place: ChosenPlace): boolean {
  const chosen = readChosenPlace(place, translator(home.get())('home.destination'));
  if (!chosen) {
    notify(home, 'home.destinationUnavailable');
    return false;
  }
  keyboard.dismiss();
  raise(home, 'routeEditGeneration');
  home.set({
    ...atDestination,
    searchFocused: false,
    searchQueryFromChoice: true,
    destinationQuery: chosen.label,
    dropoffAddressLabel: chosen.address,
    destinationPinRevealed: true,
    destination: chosen.point,
    dropoffFromStop: null,
  });
  placeMapCenter(home, chosen.point, 450);
  return true;
}

/** It becomes the "Recent" shortcut. */
export function rememberPlace({ label, lat, lon, address }: ChosenPlace & { label: string }): void {
  const id = makeCustomPlaceId(label, lat, lon);
  upsertSavedPlace({ id, kind: 'custom', label, lat, lon, address }).catch(() => undefined);
}

async function rememberRecentDropoff(home: Home): Promise<void> {
  const s = home.get();
  const t = translator(s);
  const name = destinationName(s);
  const isName = name !== '' && !isPlaceholderName(name, t);
  const isSamePerson = whileSamePerson();
  // The route preview takes the name away; confirmed again, the place keeps the one that it was remembered by.
  const known = isName
    ? undefined
    : (await getSavedPlaces()).find((place) => isRememberedPlace(place) && isSamePoint(place, s.destination));
  if (!isSamePerson()) return;
  const label = isName ? name : (known?.label ?? t('savedPlaces.recentDestination'));
  rememberPlace({ ...s.destination, label, address: known?.address ?? destinationAddress(s) });
}

export function confirmDropoff(home: Home): void {
  if (!requireConfirmedPickup(home)) return;
  if (!isDestinationChosen(home.get())) {
    notify(home, 'payments.dropoffRequired');
    return;
  }
  haptics.selection();
  void rememberRecentDropoff(home);
  void openRoutePreview(home, 'confirm_destination');
}

export function clearDestinationOrCancelStop(home: Home): void {
  const { adjustMode, confirmedPickup } = home.get();
  if (adjustMode === 'stop') {
    cancelStop(home);
    return;
  }
  if (!confirmedPickup) return;
  keyboard.dismiss();
  raise(home, 'routeEditGeneration');
  clearPreRideQuote(home);
  home.set({
    ...atDestination,
    searchQueryFromChoice: false,
    destinationQuery: '',
    dropoffAddressLabel: '',
    destinationPinRevealed: false,
    destination: confirmedPickup,
    mapCenter: confirmedPickup,
  });
  setHomeState(home, 'ADJUST_LOCATION', 'destination_cleared');
  centerMapOn(home, confirmedPickup, 300);
}

export function changePreviewDestination(home: Home): void {
  if (!requireCapability(home, 'route_changes')) return;
  raise(home, 'routeEditGeneration');
  clearPreRideQuote(home);
  home.set({ ...atDestination, searchQueryFromChoice: true });
  setHomeState(home, 'ADJUST_LOCATION', 'change_preview_destination');
  placeMapCenter(home, home.get().destination, 350);
  showHint(home, 'home.destinationMoveMapHint');
}
