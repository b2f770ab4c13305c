import type { MapCameraHandle } from '../../platform/map.types';

export type MapState = {
  cameraMode: 'initial' | 'follow' | 'free';
  zoomLevel: number | null;
  routeOverviewActive: boolean;
  compassMode: 'follow_heading' | 'north_up';
  routeOverviewRevision: number;
  guidanceMetrics: { etaText: string | null; distanceText: string | null; key: string; updatedAtMs: number };
};

export const initialMapState = (): MapState => ({
  cameraMode: 'initial',
  zoomLevel: null,
  routeOverviewActive: false,
  compassMode: 'follow_heading',
  routeOverviewRevision: 0,
  guidanceMetrics: { etaText: null, distanceText: null, key: 'initial', updatedAtMs: 0 },
});

export type MapWork = { mapCamera: MapCameraHandle | null };

export const initialMapWork = (): MapWork => ({ mapCamera: null });

export type MapTimer = 'cameraReturn' | 'followAfterFit';
