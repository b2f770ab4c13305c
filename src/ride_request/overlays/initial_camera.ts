import type { MapPoint } from '../../platform/map.types';

/** Where a map opens while nothing better is known. */
export const INITIAL_CAMERA: { center: MapPoint; zoom: number } = { center: [68.787, 38.5598], zoom: 16 };
