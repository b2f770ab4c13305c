import { getActiveMobileAppContextCountryCode } from '../../app_context/active_context';
import { refreshInbox } from '../../communication/inbox/inbox_unread_store';
import { initializeAuth, subscribeAuthGeneration, subscribeSignInGeneration } from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { readUntilAnswered } from '../../core_api/read_until_answered';
import { useLocationPipelineStore } from '../../location/location_store';
import { appState } from '../../platform/app_state';
import { onBackButton } from '../../platform/back_button';
import { keyboard } from '../../platform/keyboard';
import { startReactions } from '../../toolkit/screen/reactions';
import { retryPassengerRequestRideDraft } from '../create/request_ride_draft_file';
import { cameraReactions, releaseMapCamera } from './flows/camera';
import { draftReactions, saveRequestRideDraft } from './flows/draft';
import { liveStopRouteReactions } from './flows/live_stop_route';
import { askForFix, readLocation } from './flows/location';
import { cancelRecenterTimer, dropMapMove } from './flows/map_gestures';
import { bonusReactions } from './flows/order/bonus';
import { restedPinReaction } from './flows/order/create';
import { leaveRoutePreview, recoveryReactions } from './flows/order/create_recovery';
import { optionReactions } from './flows/order/options';
import { paymentReactions } from './flows/order/payment';
import { summaryReactions } from './flows/order/summary';
import { adoptFirstFix, pickupReactions } from './flows/pickup';
import { quickPlaceReactions } from './flows/quick_places';
import { quoteReactions } from './flows/quote';
import { modeReactions, previewQuoteReactions } from './flows/route_preview';
import { searchReactions } from './flows/search';
import { cancelStop, stopReactions } from './flows/stop';
import { createHome, currentSession, type Home, raise, whenever } from './home';
import { readAirportZones } from './rules/airport_zones';
import { isPreview } from './selectors';

/** Who has just landed needs them, often on a network that has only begun to work. */
const loadAirportZones = (home: Home, isCurrent: () => boolean) =>
  readUntilAnswered(async () => {
    await initializeAuth();
    const country = getActiveMobileAppContextCountryCode() ?? undefined;
    const reply = await ridesAPI.getPassengerAirportZones({ country });
    if (isCurrent()) home.set(readAirportZones(reply));
    return true;
  });

/** Everything that the screen does by itself. A reaction sees what those before it have done. */
const reactions = [
  ...modeReactions,
  ...stopReactions,
  ...pickupReactions,
  ...cameraReactions,
  ...quoteReactions,
  ...previewQuoteReactions,
  ...liveStopRouteReactions,
  ...searchReactions,
  ...quickPlaceReactions,
  ...summaryReactions,
  ...paymentReactions,
  ...optionReactions,
  ...bonusReactions,
  ...recoveryReactions,
  ...draftReactions,
  whenever((s) => [s.returnCount], refreshInbox),
  whenever(() => [], loadAirportZones),
  // After the price of the place before has been dropped.
  restedPinReaction,
];

function readVisibility(home: Home): void {
  home.work.lastFollow = null;
  cancelRecenterTimer(home);
  dropMapMove(home);
  home.set({ screenVisible: home.navigation.isFocused() && appState.current() === 'active' });
  readLocation(home);
}

function handleFocusChange(home: Home, isFocused: boolean): void {
  // The navigator also reports the focus that the screen was opened with.
  if (isFocused && home.get().screenVisible) return;
  readVisibility(home);
  if (!isFocused) return;
  raise(home, 'focusCount');
  raise(home, 'returnCount');
}

function handleAppState(home: Home, isActive: boolean): void {
  readVisibility(home);
  if (!isActive) {
    saveRequestRideDraft(home);
    return;
  }
  // The gate takes the screen away now, and who left to make room on a full phone had none for the draft.
  void retryPassengerRequestRideDraft(home.get().passengerId);
  raise(home, 'returnCount');
  if (home.get().awaitingLocationSettingsReturn) void askForFix(home);
}

function handleBackButton(home: Home): boolean {
  if (!home.navigation.isFocused()) return false;
  if (isPreview(home.get())) void leaveRoutePreview(home);
  // The first press hides the keyboard and leaves the field its focus, and with it the list below.
  else if (home.get().searchFocused) keyboard.dismiss();
  else if (home.get().adjustMode === 'stop') cancelStop(home);
  else return false;
  return true;
}

/** With the pickup at the phone, or else the first picture would say that there is none. */
export function createHomeAtPhone(...given: Parameters<typeof createHome>): Home {
  const home = createHome(...given);
  readLocation(home);
  adoptFirstFix(home);
  return home;
}

/** Lets the screen listen and react until the returned function is called. */
export function runHome(home: Home): () => void {
  home.work.isRunning = true;
  home.set({ ...currentSession(), cameraCommandsEnabled: true });
  readVisibility(home);
  const endings = [
    subscribeSignInGeneration(() => home.set(currentSession())),
    subscribeAuthGeneration(() => home.set(currentSession())),
    useLocationPipelineStore.subscribe(() => readLocation(home)),
    home.navigation.onFocusChange((isFocused) => handleFocusChange(home, isFocused)),
    appState.subscribe((state) => handleAppState(home, state === 'active')),
    onBackButton(() => handleBackButton(home)),
    startReactions(home, reactions),
  ];
  return () => {
    home.work.isRunning = false;
    for (const end of endings) end();
    home.set({ screenVisible: false });
    releaseMapCamera(home);
    home.timers.cancelAll();
    home.work.summaryLoadEpoch += 1;
    home.work.paymentCatalogEpoch += 1;
    home.mapFareController.cancel();
    home.mapFareClient.reset();
  };
}
