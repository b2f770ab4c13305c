import type { MapCameraHandle } from '../../../platform/map.types';
import { type GeoPoint, toMapPoint } from '../../../toolkit/points';
import type { ActiveRide } from '../../active_ride';
import { NO_POINT_MOVE } from '../../route_edit/route_edit_state';
import { cameraPhaseGroup, isMapSeen } from '../../selectors';
import type { MapState } from '../map_state';

const EDIT_ZOOM = 15;
const EDIT_MOVE_MS = 350;

export function attachCamera(ride: ActiveRide, camera: MapCameraHandle | null): void {
  ride.work.mapCamera = camera;
  ride.set({ cameraReady: camera !== null });
  const { routeEditPoint } = ride.get();
  // Whoever was quicker than the map chooses a place under its centre, too.
  if (camera && routeEditPoint) centerCameraOnEditPoint(ride, routeEditPoint);
}

/** False when there is no camera or it refused. */
export function commandCamera(ride: ActiveRide, give: (camera: MapCameraHandle) => void): boolean {
  try {
    if (ride.work.mapCamera) give(ride.work.mapCamera);
    return ride.work.mapCamera !== null;
  } catch {
    return false;
  }
}

/** A move that nobody sees takes no time, so that the map stands right when it shows again. */
export const cameraMoveMs = (ride: ActiveRide, ms: number): number => (isMapSeen(ride.get()) ? ms : 0);

/** Whatever the old mode still had in mind is dropped. */
export function setCameraMode(ride: ActiveRide, cameraMode: MapState['cameraMode']): void {
  ride.timers.cancel('cameraReturn');
  ride.timers.cancel('followAfterFit');
  ride.work.lastFollow = null;
  ride.set({ cameraMode });
}

export function endRouteOverview(ride: ActiveRide): void {
  ride.set({ routeOverviewActive: false, overviewRouteCoordinates: null, compassMode: 'follow_heading' });
}

/** During the search there is no car to follow. */
export function resumeCamera(ride: ActiveRide): void {
  setCameraMode(ride, cameraPhaseGroup(ride.get()) === 'searching' ? 'initial' : 'follow');
}

export function centerCameraOnEditPoint(ride: ActiveRide, point: GeoPoint): void {
  ride.set(NO_POINT_MOVE);
  const zoom = Math.max(EDIT_ZOOM, ride.get().zoomLevel ?? 0);
  commandCamera(ride, (camera) =>
    camera.setCamera({ center: toMapPoint(point), zoom, durationMs: cameraMoveMs(ride, EDIT_MOVE_MS) }),
  );
}

export function freeCameraForRouteEdit(ride: ActiveRide, point: GeoPoint): void {
  endRouteOverview(ride);
  setCameraMode(ride, 'free');
  centerCameraOnEditPoint(ride, point);
}
