import type { MapViewProps } from '../map.types';

/** A screen often hands over an equal style as a new object, which must not load the map anew; texts compare equal. */
export const mapStyleText = (style: MapViewProps['mapStyle']): string =>
  typeof style === 'string' ? style : JSON.stringify(style);
