import type { MapInsets, MapPoint } from '../platform/map.types';
import { radians } from '../toolkit/points';

export type NavigationCameraInsets = {
  paddingTop: number;
  paddingRight: number;
  paddingBottom: number;
  paddingLeft: number;
};

export const toMapInsets = (padding: NavigationCameraInsets): MapInsets => ({
  top: padding.paddingTop,
  right: padding.paddingRight,
  bottom: padding.paddingBottom,
  left: padding.paddingLeft,
});

/** To the right and ahead, in widths of the whole world. */
export type PlaneOffset = [x: number, y: number];

export type CameraLens = {
  pitchDeg: number;
  width: number;
  height: number;
  padding: NavigationCameraInsets;
  paddingScale?: number;
};

const WORLD_AT_ZOOM_0_PX = 512;
/** The map's camera stands this many screen heights from the point that it looks at. */
const CAMERA_DISTANCE = 1.5;

const mercatorY = (latitude: number) => (1 - Math.log(Math.tan(Math.PI / 4 + radians(latitude) / 2)) / Math.PI) / 2;

/** Where a point lies from the centre of a map that is turned so that `bearing` points up. */
export function planeOffset(point: MapPoint, center: MapPoint, bearing: number): PlaneOffset {
  const east = (((point[0] - center[0]) / 360 + 1.5) % 1) - 0.5;
  const north = mercatorY(center[1]) - mercatorY(point[1]);
  const [sin, cos] = [Math.sin(radians(bearing)), Math.cos(radians(bearing))];
  return [east * cos - north * sin, east * sin + north * cos];
}

/** The place on the screen at which the camera's centre shows. */
export const focalPoint = ({ width, height, padding, paddingScale = 1 }: Omit<CameraLens, 'pitchDeg'>) => ({
  x: (width + (padding.paddingLeft - padding.paddingRight) * paddingScale) / 2,
  y: (height + (padding.paddingTop - padding.paddingBottom) * paddingScale) / 2,
});

/**
 * Gives the place on the screen, or null for a point behind the camera. The search for a zoom asks some hundred times
 * for each position of the car, so what stays the same for a lens is worked out before.
 */
export function projectionOf(lens: CameraLens): (offset: PlaneOffset, zoomLevel: number) => [number, number] | null {
  const focus = focalPoint(lens);
  const pitch = radians(lens.pitchDeg);
  const upward = Math.cos(pitch);
  const recession = Math.sin(pitch) / (CAMERA_DISTANCE * lens.height);
  return (offset, zoomLevel) => {
    const world = WORLD_AT_ZOOM_0_PX * 2 ** zoomLevel;
    const ahead = offset[1] * world;
    const depth = 1 + ahead * recession;
    return depth <= 0 ? null : [focus.x + (offset[0] * world) / depth, focus.y - (ahead * upward) / depth];
  };
}

export const projectNavigationCameraPoint = (
  view: CameraLens & { coordinate: MapPoint; center: MapPoint; bearing: number; zoomLevel: number },
): [number, number] | null =>
  projectionOf(view)(planeOffset(view.coordinate, view.center, view.bearing), view.zoomLevel);
