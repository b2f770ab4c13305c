import type { MapCameraHandle, MapPoint } from '../../platform/map.types';
import type { GeoPoint } from '../../toolkit/points';
import type { DriverGlide } from './driver_glide';

export type MapState = {
  /** The map has given its camera. */
  cameraReady: boolean;
  /** It frames the ride once, follows the car, or stays where it was left. */
  cameraMode: 'initial' | 'follow' | 'free';
  zoomLevel: number | null;
  routeOverviewActive: boolean;
  compassMode: 'follow_heading' | 'north_up';
  /** The way that was left when the overview opened, or when the route last changed. */
  overviewRouteCoordinates: readonly MapPoint[] | null;
  /** The sheet's time and distance; they stay through a gap for as long as the key does. */
  guidanceMetrics: { etaText: string | null; distanceText: string | null; key: string };
};

export const initialMapState = (): MapState => ({
  cameraReady: false,
  cameraMode: 'initial',
  zoomLevel: null,
  routeOverviewActive: false,
  compassMode: 'follow_heading',
  overviewRouteCoordinates: null,
  guidanceMetrics: { etaText: null, distanceText: null, key: 'initial' },
});

export type MapWork = {
  mapCamera: MapCameraHandle | null;
  driverGlide: DriverGlide | null;
  initialFitDone: boolean;
  lastFollow: { center: GeoPoint; atMs: number; key: string } | null;
  /** Nobody has seen the map since the camera last followed. */
  followRests: boolean;
};

export const initialMapWork = (): MapWork => ({
  mapCamera: null,
  driverGlide: null,
  initialFitDone: false,
  lastFollow: null,
  followRests: false,
});

export type MapTimer = 'cameraReturn' | 'followAfterFit';
