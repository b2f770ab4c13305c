import type { MapInsets } from '../../../platform/map.types';
import type { RouteBounds } from '../../../route_guidance/stored_route';
import { clamp } from '../../../toolkit/numbers';
import { type GeoPoint, toMapPoint } from '../../../toolkit/points';
import { type ActiveRide, whenever } from '../../active_ride';
import { mapBottomInsetPx } from '../../layout';
import { dropoffPoint, navigationTarget, pickupPoint, stopRendezvousActive } from '../../places';
import { derived, type RideState } from '../../ride_state';
import { passengerLivePoint, visibleDriverPoint } from '../../room/presence';
import { selectPhaseFitBounds } from '../../route/shown_route';
import { cameraPhaseGroup, navigationPhaseActive } from '../../selectors';
import { inProgressTargetKey } from '../map_selectors';
import { boundsOfPair, buildPassengerRendezvousCameraFrame, searchFrameBounds } from '../rules/framing';
import { cameraMoveMs, commandCamera, endRouteOverview, setCameraMode } from './modes';

const FOLLOW_AFTER_FIT_MS = 900;
const UNMEASURED_SEARCH_CARD_PX = 324;
const PICKUP_ALONE_ZOOM = 14.6;
const DRIVING_INSETS: MapInsets = { top: 80, right: 40, bottom: 200, left: 40 };
/** Where the cards leave less, the frame reaches under them: else the map would zoom out to the whole world. */
const SMALLEST_FRAME_PX = 96;
/** The pin stands on its point, and would reach under the banner. */
const PASSENGER_PIN_PX = 44;
const FLAT_NORTH_UP = { heading: 0, pitch: 0 };

const meetingInsets = derived(
  (s) => [
    Math.round(Math.max(80, s.topInset + s.navigationBannerHeightPx + 16)) + PASSENGER_PIN_PX,
    mapBottomInsetPx(s),
    s.rootLayout?.height ?? s.windowHeight,
  ],
  (top, bottom, height): MapInsets => ({
    ...DRIVING_INSETS,
    top,
    bottom: clamp(height - top - SMALLEST_FRAME_PX, 0, bottom),
  }),
);

function searchInsets(s: RideState): MapInsets {
  const card = s.searchWindowCardHeightPx || UNMEASURED_SEARCH_CARD_PX;
  const top = Math.round(s.topInset + Math.max(12 + s.navigationBannerHeightPx, 24 + card) + 16);
  return { top, right: 16, bottom: Math.round(32 + s.bottomInset + s.searchFootHeightPx), left: 16 };
}

/** The car with whom or what it drives to. */
function drivingBounds(s: RideState): RouteBounds | null {
  const driver = s.latestDriverPosition;
  if (s.phase !== 'in_progress') {
    const goal = passengerLivePoint(s) ?? pickupPoint(s);
    return driver && goal && boundsOfPair(driver, goal);
  }
  const goal = (stopRendezvousActive(s) ? passengerLivePoint(s) : null) ?? navigationTarget(s)?.point;
  return driver && goal ? boundsOfPair(driver, goal) : selectPhaseFitBounds(s);
}

const frameBounds = (ride: ActiveRide, bounds: RouteBounds, insets: MapInsets, durationMs: number) =>
  commandCamera(ride, (camera) =>
    camera.fitBounds(bounds.northeast, bounds.southwest, insets, cameraMoveMs(ride, durationMs), FLAT_NORTH_UP),
  );

function fitSearch(ride: ActiveRide, pickup: GeoPoint): boolean {
  const s = ride.get();
  const bounds = selectPhaseFitBounds(s);
  if (bounds) return frameBounds(ride, searchFrameBounds(bounds), searchInsets(s), 900);
  const stop = { center: toMapPoint(pickup), zoom: PICKUP_ALONE_ZOOM, durationMs: cameraMoveMs(ride, 700) };
  return commandCamera(ride, (camera) => camera.setCamera(stop));
}

function fitDrive(ride: ActiveRide): boolean {
  const s = ride.get();
  const bounds = drivingBounds(s);
  const insets = s.phase === 'waiting' || stopRendezvousActive(s) ? meetingInsets(s) : DRIVING_INSETS;
  return bounds !== null && frameBounds(ride, bounds, insets, 1000);
}

function applyInitialActiveRideCamera(ride: ActiveRide): void {
  const s = ride.get();
  const { work, timers } = ride;
  const pickup = pickupPoint(s);
  if (s.cameraMode !== 'initial' || !s.cameraReady || !pickup || !dropoffPoint(s)) return;
  if (s.phase === 'searching') work.initialFitDone ||= fitSearch(ride, pickup);
  if (!navigationPhaseActive(s)) return;
  work.initialFitDone ||= fitDrive(ride);
  // Armed anew with each position, it would never fire.
  if (!timers.isPending('followAfterFit')) {
    timers.start('followAfterFit', FOLLOW_AFTER_FIT_MS, () => setCameraMode(ride, 'follow'));
  }
}

/** While a place is being chosen it lies under the map's centre, so nothing else may move the camera. */
function resetCamera(ride: ActiveRide): void {
  ride.work.initialFitDone = false;
  if (ride.get().routeEditMode) return;
  endRouteOverview(ride);
  setCameraMode(ride, 'initial');
}

const searchFitKey = derived(
  (s) => [s.phase === 'searching' ? selectPhaseFitBounds(s) : null, s.searchWindowCardHeightPx, s.searchFootHeightPx],
  (bounds, ...cardHeights) =>
    bounds && [...bounds.northeast, ...bounds.southwest, ...cardHeights].map((part) => part.toFixed(6)).join(),
);

/** What the camera frames afresh when it changes. */
const scene = (s: RideState) => [
  cameraPhaseGroup(s),
  s.phase === 'in_progress' ? inProgressTargetKey(s) : searchFitKey(s),
];

const rendezvousFrame = derived(
  (s) => [s.phase, s.screenRideId, passengerLivePoint(s), s.routeEditMode ? null : visibleDriverPoint(s)],
  (phase, rideId, passenger, driver) => buildPassengerRendezvousCameraFrame({ phase, rideId, passenger, driver }),
);

function frameRendezvousCamera(ride: ActiveRide): void {
  const s = ride.get();
  const frame = rendezvousFrame(s);
  if (!frame || !s.cameraReady) return;
  endRouteOverview(ride);
  setCameraMode(ride, 'free');
  ride.work.initialFitDone = true;
  frameBounds(ride, frame, meetingInsets(s), 800);
}

export const fitReactions = [
  whenever(scene, resetCamera),
  whenever((s) => [rendezvousFrame(s)?.key, meetingInsets(s), s.cameraReady], frameRendezvousCamera),
  whenever(
    (s) => [...scene(s), s.cameraMode, s.cameraReady, pickupPoint(s), dropoffPoint(s), s.latestDriverPosition !== null],
    applyInitialActiveRideCamera,
  ),
];
