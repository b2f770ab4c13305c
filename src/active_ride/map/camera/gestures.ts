import type { MapRegion } from '../../../platform/map.types';
import { fromMapPoint } from '../../../toolkit/points';
import type { ActiveRide } from '../../active_ride';
import { moveRouteEditPoint } from '../../route_edit/edit_mode';
import { resumeCamera, setCameraMode } from './modes';

const ACTIVE_RIDE_CAMERA_RETURN_MS = 5000;

function scheduleCameraReturn(ride: ActiveRide): void {
  const { routeEditMode, routeOverviewActive } = ride.get();
  if (routeEditMode || routeOverviewActive) return;
  ride.timers.start('cameraReturn', ACTIVE_RIDE_CAMERA_RETURN_MS, () => resumeCamera(ride));
}

export const onMapTouchStart = (ride: ActiveRide): void => ride.timers.cancel('cameraReturn');

export function onMapTouchEnd(ride: ActiveRide): void {
  if (ride.get().cameraMode === 'free') scheduleCameraReturn(ride);
}

export function onMapRegionWillChange(ride: ActiveRide, region: MapRegion): void {
  if (!region.isUserInteraction) return;
  setCameraMode(ride, 'free');
  if (ride.get().routeEditMode) ride.set({ routeEditPointMoves: true });
}

/** A place that is being chosen follows only a finger: the overview moves the map by itself as the car drives on. */
export function onMapRegionDidChange(ride: ActiveRide, { zoom, center, isUserInteraction }: MapRegion): void {
  if (Number.isFinite(zoom)) ride.set({ zoomLevel: zoom });
  if (ride.get().routeEditPointMoves) moveRouteEditPoint(ride, fromMapPoint(center));
  else if (isUserInteraction) scheduleCameraReturn(ride);
}
