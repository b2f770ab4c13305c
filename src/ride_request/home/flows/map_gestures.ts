/*
 * Turns the map's region events into new points for the pickup, the stop or the drop-off. The
 * start of a passenger's move marks a gesture in progress and cancels the fare that was settling.
 * Its end takes the map centre and passes it to one of three drag functions, chosen by stage and
 * adjustMode. Both handlers share gestureInProgress, which the sheet's button consults through
 * heldPin. Two timers run beside them: one ends the editing state, the other brings an idle map
 * back to the pickup.
 */
import { clock } from '../../../platform/clock';
import { keyboard } from '../../../platform/keyboard';
import type { MapRegion } from '../../../platform/map.types';
import type { GeoPoint } from '../../../toolkit/points';
import { fromMapPoint, isSamePoint } from '../../../toolkit/points';
import { type Home, raise } from '../home';
import { type HomeState, noSearch } from '../home_state';
import { heldPin } from '../selectors';
import { translateWithParams } from '../texts';
import { centerMapOn, forgetPressInMove } from './camera';
import { cancelSettledFare, dropQuoteOfPickup } from './held_quote';
import { scheduleLiveStopRoute } from './live_stop_route';
import { showThrottledNotice } from './notices';
import { movePickup } from './pickup';

const MAP_EDITING_SETTLE_MS = 900;
const RECENTER_AFTER_MS = 7000;
const PRECISION_ZOOM = 16;
const PRECISION_EDITING_MS = 1500;

/** A point set on the map has no name. */
const unnamed = { ...noSearch, destinationQuery: '', searchQueryFromChoice: false, activeKey: null };

/**
 * Both handlers return before touching any state when this is false, so a region event without the
 * user flag can't move a point.
 */
const isPassengersMove = (s: HomeState, region: MapRegion) =>
  region.isUserInteraction && s.cameraCommandsEnabled && s.screenVisible;

/**
 * True for a stop as well as for the drop-off, because adjustMode isn't looked at.
 */
const placesDestination = (s: HomeState) => s.homeState === 'ADJUST_LOCATION' && s.stage === 'destination';

export function handleMapRegionWillChange(home: Home, region: MapRegion): void {
  const s = home.get();
  if (!isPassengersMove(s, region)) return;
  home.set({ gestureInProgress: true, followSelf: false });
  if (s.searchFocused) keyboard.dismiss();
  if (!placesDestination(s)) return;
  // Done at the start of the move and not at its end, so that no price settles for a point that is
  // being left.
  raise(home, 'routeEditGeneration');
  cancelSettledFare(home);
}

/** A screen that was left doesn't hear the end of a move. The map goes back under the pin, which stayed at its point. */
export function dropMapMove(home: Home): void {
  const s = home.get();
  // The pin has to be checked before the next line clears gestureInProgress, on which the held
  // state depends.
  if (heldPin(s)) centerMapOn(home, s.mapCenter, 0);
  home.set({ gestureInProgress: false });
}

/**
 * Also cancels the timer, so that an early call isn't followed by a second end. The start time
 * goes back to null and the next move counts its editing time from zero; precisionMode keeps its
 * value.
 */
export function endMapEditing(home: Home): void {
  home.timers.cancel('mapEditingEnd');
  home.set({ mapEditing: false, mapEditingStartedAtMs: null });
}

export function handleMapRegionChange(home: Home, region: MapRegion): void {
  const s = home.get();
  if (!isPassengersMove(s, region)) return;
  home.set({ gestureInProgress: false, followSelf: false });
  // Also for a move that is ignored below: its start cancelled the price.
  if (placesDestination(s)) raise(home, 'mapRegionChangeCount');
  const nowMs = clock.monotonic();
  // An ignored move still ends the gesture above, but it sets no point. A press made during it is
  // forgotten too, or it would confirm a place that was not taken over.
  if (!s.initialPickupAdopted || s.homeState !== 'ADJUST_LOCATION' || nowMs < s.ignoreRegionChangesUntilMs) {
    forgetPressInMove(home);
    return;
  }

  const mapZoom = Number.isFinite(region.zoom) ? region.zoom : s.mapZoom;
  const mapEditingStartedAtMs = s.mapEditingStartedAtMs ?? nowMs;
  // Precision comes from a close zoom or from long editing. Zoom 16 is enough at once; at zoom 14
  // the first change has 0 ms behind it and stays coarse, while one 1600 ms after the recorded
  // start is precise. An unknown zoom counts as 0.
  const precisionMode = (mapZoom ?? 0) >= PRECISION_ZOOM || nowMs - mapEditingStartedAtMs >= PRECISION_EDITING_MS;
  home.set({ mapZoom, mapEditing: true, mapEditingStartedAtMs, precisionMode });
  home.timers.start('mapEditingEnd', MAP_EDITING_SETTLE_MS, () => endMapEditing(home));

  // A centre that isn't a number moves no point, though the zoom and editing state above are
  // already recorded.
  if (!region.center.every(Number.isFinite)) return;
  const center = fromMapPoint(region.center);
  if (!isSamePoint(center, s.mapCenter)) home.set({ mapCenter: center });
  if (s.stage === 'pickup') dragPickup(home, center);
  else if (s.adjustMode === 'stop') dragStop(home, center);
  else dragDestination(home, center);
}

/**
 * A moved pickup loses its confirmation, so requireConfirmedPickup refuses an order until the
 * passenger confirms again.
 */
function dragPickup(home: Home, center: GeoPoint): void {
  if (isSamePoint(home.get().pickup, center)) return;
  movePickup(home, center);
  home.set({ pickupFollowsLiveLocation: false, confirmedPickup: null, explicitConfirmationAtMs: null });
  dropQuoteOfPickup(home);
}

function dragStop(home: Home, stop: GeoPoint): void {
  const s = home.get();
  if (isSamePoint(s.stop, stop)) return;
  home.set({ ...unnamed, stop, stopLabel: translateWithParams(s, 'home.passengerStop'), stopAddressLabel: '' });
  // The window of 0 lets every real move show the hint: the time since the last one is at least 0,
  // and that is not below 0.
  showThrottledNotice(home, 'stop_marker_moved', translateWithParams(s, 'home.stopMovedHint'), 0);
  scheduleLiveStopRoute(home, stop);
}

function dragDestination(home: Home, destination: GeoPoint): void {
  if (isSamePoint(home.get().destination, destination)) return;
  home.set({ ...unnamed, destination, dropoffAddressLabel: '', destinationPinRevealed: true });
}

export const cancelRecenterTimer = (home: Home): void => home.timers.cancel('recenter');

const awaitsPickup = (s: HomeState) =>
  s.screenVisible && s.stage === 'pickup' && s.homeState !== 'ROUTE_PREVIEW' && !s.confirmedPickup;

/**
 * The old timer is cancelled before the check, so none is left running when no pickup is awaited
 * any more.
 */
export function scheduleRecenterOnPickup(home: Home): void {
  cancelRecenterTimer(home);
  if (!awaitsPickup(home.get())) return;
  home.timers.start('recenter', RECENTER_AFTER_MS, () => {
    // Seven seconds have passed, so the state is read again. A map that is being moved at that
    // moment is left alone, and this timer doesn't try again.
    const s = home.get();
    if (awaitsPickup(s) && !s.gestureInProgress) centerMapOn(home, s.pickup);
  });
}
