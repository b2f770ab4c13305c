import { clock } from '../../../platform/clock';
import { haptics } from '../../../platform/haptics';
import type { GeoPoint } from '../../../toolkit/points';
import { haversineMeters, isSamePoint } from '../../../toolkit/points';
import { type Home, raise, setHomeState, whenever } from '../home';
import type { HomeState } from '../home_state';
import { shouldAdoptLiveLocationAsEditablePickup } from '../rules/home_map_follow';
import { LIVE_MOVE_DEGREES, toUsableLatLon } from '../rules/points';
import { hasLeftPickup } from '../rules/request_draft';
import { isDestinationChosen, isPreview } from '../selectors';
import { centerMapOn, placeMapCenter, recordFollow } from './camera';
import { clearPreRideQuote, dropQuoteOfPickup } from './held_quote';
import { requireProvedLocation } from './location';
import { notify } from './notices';

const IGNORE_AFTER_PLACEMENT_MS = 1500;
const SAME_ADDRESS_M = 10;

const unconfirmed = {
  confirmedPickup: null,
  explicitConfirmationAtMs: null,
  stage: 'pickup',
  adjustMode: 'pickup',
} as const;

/**
 * A destination that lies exactly on the pickup was never chosen and goes along. Left behind, it would turn into a trip
 * that nobody asked for; one that was chosen nearby stays.
 */
export function movePickup(
  home: Home,
  pickup: GeoPoint,
  address = { pickupAddressPoint: pickup, pickupAddressLabel: '' },
): void {
  const { pickup: before, destination } = home.get();
  const carried = isSamePoint(destination, before, 0) ? { destination: pickup } : {};
  home.set({ pickup, mapCenter: pickup, ...address, ...carried });
}

/** A phone that lies still reports a slightly other place every second: without this no address would ever be found. */
function followPhone(home: Home, pickup: GeoPoint): void {
  const { pickupAddressPoint, pickupAddressLabel } = home.get();
  const isStillThere = haversineMeters(pickupAddressPoint, pickup) < SAME_ADDRESS_M;
  movePickup(home, pickup, isStillThere ? { pickupAddressPoint, pickupAddressLabel } : undefined);
}

/** The pickup is where the phone is, moves with it, and waits to be confirmed. */
export function followLivePickup(home: Home, point: GeoPoint, reason: string): void {
  movePickup(home, point);
  dropQuoteOfPickup(home);
  home.set({ ...unconfirmed, pickupFollowsLiveLocation: true, followSelf: true, gestureInProgress: false });
  setHomeState(home, 'ADJUST_LOCATION', reason);
}

export function confirmPickup(home: Home): void {
  const phone = requireProvedLocation(home);
  if (!phone) return;
  const { pickup } = home.get();
  const point = toUsableLatLon(pickup.lat, pickup.lon);
  if (!point) return;
  takeConfirmedPickup(home, point, haversineMeters(phone, point));
  haptics.selection();
}

export function takeConfirmedPickup(home: Home, confirmedPickup: GeoPoint, confirmedFromM: number): void {
  const s = home.get();
  const destination = isDestinationChosen(s) ? s.destination : confirmedPickup;
  dropQuoteOfPickup(home);
  home.set({
    confirmedPickup,
    explicitConfirmationAtMs: clock.now(),
    confirmedFromM,
    pickupFollowsLiveLocation: false,
    followSelf: false,
    destination,
    stage: 'destination',
    adjustMode: 'destination',
  });
  setHomeState(home, 'ADJUST_LOCATION', 'pickup_explicitly_confirmed');
  placeMapCenter(home, destination, 300);
}

export function reopenPickup(home: Home): void {
  const pickup = home.get().confirmedPickup;
  if (!pickup) return;
  dropQuoteOfPickup(home);
  home.set({ ...unconfirmed, pickup, pickupFollowsLiveLocation: false, followSelf: false });
  setHomeState(home, 'ADJUST_LOCATION', 'confirmed_pickup_reopened');
  placeMapCenter(home, pickup, 300);
}

export function returnPickupToFreshGps(home: Home): boolean {
  const point = requireProvedLocation(home);
  if (!point) return false;
  followLivePickup(home, point, 'pickup_returned_to_fresh_gps_requires_confirmation');
  centerMapOn(home, point, 300);
  return true;
}

/** A reservation's pickup may be where the passenger was hours ago. A car that is to come now would go there, too. */
export function reopenLeftPickup(home: Home): void {
  const { provedLocation, visualLocation } = home.get();
  const phone = provedLocation ?? visualLocation;
  if (!phone || !hasLeftPickup(home.get(), phone)) return;
  followLivePickup(home, phone, 'left_pickup_requires_confirmation');
  centerMapOn(home, phone, 300);
}

/** The server won't send a car to a pickup this far from the phone. */
export function handleRemotePickupBlocked(home: Home): void {
  if (isPreview(home.get())) {
    clearPreRideQuote(home);
    raise(home, 'routeEditGeneration');
    home.set({ stage: 'destination', adjustMode: 'destination' });
    setHomeState(home, 'ADJUST_LOCATION', 'remote_pickup_blocked');
    placeMapCenter(home, home.get().destination, 300);
  }
  returnPickupToFreshGps(home);
  notify(home, 'home.locationProofUnavailable');
}

export function adoptFirstFix(home: Home): void {
  const { provedLocation, livePickupSeeded } = home.get();
  if (!provedLocation || livePickupSeeded) return;
  home.set({ livePickupSeeded: true, ...(!isDestinationChosen(home.get()) && { destination: provedLocation }) });
  followLivePickup(home, provedLocation, 'pickup_confirmation_ready');
}

/** Another screen handed a destination in; the pickup still needs the passenger's word. */
function applyPrefill(home: Home): void {
  const { params, provedLocation, appliedPrefillNonce, persistedIntent } = home.get();
  // It comes once the request before it is settled.
  if (persistedIntent) return;
  const destination = toUsableLatLon(params.prefillDestination?.lat, params.prefillDestination?.lon);
  if (!params.prefillNonce || params.prefillNonce === appliedPrefillNonce || !destination || !provedLocation) return;
  followLivePickup(home, provedLocation, 'prefill_destination_requires_pickup_confirmation');
  home.set({
    appliedPrefillNonce: params.prefillNonce,
    destination,
    dropoffFromStop: null,
    dropoffAddressLabel: '',
    activeKey: null,
  });
  centerMapOn(home, provedLocation, 300);
}

const mayFollow = (s: HomeState) =>
  shouldAdoptLiveLocationAsEditablePickup({ ...s, hasConfirmedPickup: s.confirmedPickup !== null });

function adoptLiveLocation(home: Home): void {
  const s = home.get();
  if (!s.provedLocation || s.gestureInProgress || !mayFollow(s)) return;
  if (!isSamePoint(s.pickup, s.provedLocation, LIVE_MOVE_DEGREES)) followPhone(home, s.provedLocation);
}

/** Until this has run, a move of the map moves no pin. */
function placeInitially(home: Home): void {
  const s = home.get();
  const isMapReady = s.screenVisible && s.mapLoaded && s.cameraReady && s.cameraCommandsEnabled;
  if (s.initialPickupAdopted || !s.provedLocation || !s.visualLocation || !isMapReady) return;
  if (mayFollow(s)) {
    if (!centerMapOn(home, s.visualLocation, 0)) return;
    recordFollow(home, s.visualLocation);
    home.set({ ignoreRegionChangesUntilMs: clock.monotonic() + IGNORE_AFTER_PLACEMENT_MS });
  } else if (!isPreview(s)) {
    centerMapOn(home, s.mapCenter, 0);
  }
  home.set({ initialPickupAdopted: true });
}

export const pickupReactions = [
  whenever((s) => [s.provedLocation, s.livePickupSeeded], adoptFirstFix),
  whenever(
    (s) => [s.params.prefillNonce, s.params.prefillDestination, s.provedLocation !== null, s.persistedIntent !== null],
    applyPrefill,
  ),
  whenever((s) => [s.provedLocation, s.stage], adoptLiveLocation),
  whenever(
    (s) => [s.provedLocation, s.visualLocation, s.screenVisible, s.mapLoaded, s.cameraReady, s.stage],
    placeInitially,
  ),
];
