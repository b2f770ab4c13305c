import type { MapCameraStop, MapInsets } from '../map.types';

type CameraOptions = {
  center?: [number, number];
  zoom?: number;
  bearing?: number;
  pitch?: number;
  padding?: MapInsets;
};

const noInsets: MapInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** A stop in the words of the map libraries, which take an option that is present but undefined for a value. */
export function cameraOptions({ center, zoom, heading, pitch, padding }: MapCameraStop): CameraOptions {
  return {
    ...(center && { center }),
    ...(zoom !== undefined && { zoom }),
    ...(heading !== undefined && { bearing: heading }),
    ...(pitch !== undefined && { pitch }),
    // A new centre without insets stands in the middle of the whole map.
    ...((padding || center) && { padding: padding ?? noInsets }),
  };
}
