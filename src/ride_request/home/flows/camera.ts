import { clock } from '../../../platform/clock';
import type { MapCameraHandle } from '../../../platform/map.types';
import { type GeoPoint, haversineMeters, toMapPoint } from '../../../toolkit/points';
import type { Home } from '../home';
import { whenever } from '../home';
import type { HomeState } from '../home_state';
import { shouldFollowPassengerHome } from '../rules/home_map_follow';
import { routeFrameInsets } from '../rules/layout';
import { extractRouteFromRouteResult } from '../rules/route_geometry';
import { isPreview } from '../selectors';

export const HOME_FOLLOW_ZOOM = 17.5;
const HOME_FOLLOW_MIN_MOVE_M = 2;
const HOME_FOLLOW_MIN_INTERVAL_MS = 300;
/** A drag that ends this soon after a choice was meant for the view before it. */
const IGNORE_AFTER_CHOICE_MS = 900;
/** The insets of a framed route would stay on the phone's map and shift its centre. */
const NO_PADDING = { top: 0, right: 0, bottom: 0, left: 0 };

/** False when there is no camera or it refused. */
function command(home: Home, give: (camera: MapCameraHandle) => void): boolean {
  const { camera } = home.work;
  if (!camera || !home.get().cameraCommandsEnabled) return false;
  try {
    give(camera);
    return true;
  } catch {
    return false;
  }
}

export function attachCamera(home: Home, camera: MapCameraHandle | null): void {
  home.work.camera = home.get().cameraCommandsEnabled ? camera : null;
  if (home.work.camera) home.set({ cameraReady: true });
}

export function releaseMapCamera(home: Home): void {
  home.work.camera = null;
  home.set({ cameraCommandsEnabled: false });
}

/** The button was pressed for the place to which the passenger's finger took the pin, and the pin doesn't stay there. */
export function forgetPressInMove(home: Home): void {
  home.timers.cancel('restedPin');
  home.work.pressedInMove = null;
}

export function centerMapOn(home: Home, point: GeoPoint, durationMs = 450): boolean {
  forgetPressInMove(home);
  // The command ends a fling, whose end the map then doesn't report as the passenger's.
  home.set({ gestureInProgress: false });
  const stop = { center: toMapPoint(point), zoom: HOME_FOLLOW_ZOOM, heading: 0, padding: NO_PADDING, durationMs };
  return command(home, (camera) => camera.setCamera(stop));
}

/** Puts the point under the pin. Without a duration the camera stays where it is. */
export function placeMapCenter(home: Home, mapCenter: GeoPoint, durationMs?: number): void {
  home.set({ mapCenter, ignoreRegionChangesUntilMs: clock.monotonic() + IGNORE_AFTER_CHOICE_MS });
  if (durationMs !== undefined) centerMapOn(home, mapCenter, durationMs);
}

function fitRouteInView(home: Home, durationMs: number): void {
  const s = home.get();
  const bounds = isPreview(s) && extractRouteFromRouteResult(s.previewRoute)?.bounds;
  if (!bounds) return;
  const insets = routeFrameInsets(s.sheetHeight, s.topInset);
  command(home, (camera) => camera.fitBounds(bounds.northeast, bounds.southwest, insets, durationMs));
}

export const recordSheetHeight = (home: Home, sheetHeight: number): void => home.set({ sheetHeight });

export function recordSheetSnapStart(home: Home, sheetHeight: number): void {
  recordSheetHeight(home, sheetHeight);
  fitRouteInView(home, 320);
}

const follows = (s: HomeState) =>
  shouldFollowPassengerHome({
    ...s,
    mapReady: s.cameraReady && s.mapLoaded,
    commandsEnabled: s.cameraCommandsEnabled && s.screenVisible,
  });

/** A fix that comes too soon after the last move is followed when its time has come. */
function applyHomeFollowCamera(home: Home) {
  const { visualLocation: point } = home.get();
  const { lastFollow, followZoomApplied } = home.work;
  if (!point || !follows(home.get())) return;
  if (lastFollow && haversineMeters(lastFollow.point, point) < HOME_FOLLOW_MIN_MOVE_M) return;
  const follow = () => {
    const stop = { center: toMapPoint(point), durationMs: 350, ...(!followZoomApplied && { zoom: HOME_FOLLOW_ZOOM }) };
    if (command(home, (camera) => camera.setCamera(stop))) recordFollow(home, point);
  };
  const waitMs = lastFollow ? lastFollow.atMs + HOME_FOLLOW_MIN_INTERVAL_MS - clock.monotonic() : 0;
  if (waitMs <= 0) return follow();
  const timer = setTimeout(follow, waitMs);
  return () => clearTimeout(timer);
}

export function recordFollow(home: Home, point: GeoPoint): void {
  home.work.lastFollow = { point, atMs: clock.monotonic() };
  home.work.followZoomApplied = true;
}

export const cameraReactions = [
  whenever((s) => [s.visualLocation, follows(s)], applyHomeFollowCamera),
  whenever(
    (s) => [isPreview(s), s.previewRoute, s.cameraReady, s.mapLoaded],
    (home) => fitRouteInView(home, 700),
  ),
];
