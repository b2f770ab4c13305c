import type { MapCameraHandle, MapPoint } from '../../../platform/map.types';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { isOnEarth } from '../../../toolkit/points';

export const MOST_FEATURES = 500;
const DEEPEST_LIST = 4;

export type MapBox = { southwest: MapPoint; northeast: MapPoint; center: MapPoint };

export function boxAround(points: readonly MapPoint[]): MapBox | null {
  const [first] = points;
  if (!first) return null;
  const corner = (pick: (a: number, b: number) => number) =>
    points.reduce((a, b): MapPoint => [pick(a[0], b[0]), pick(a[1], b[1])], first);
  const [southwest, northeast] = [corner(Math.min), corner(Math.max)];
  return { southwest, northeast, center: [(southwest[0] + northeast[0]) / 2, (southwest[1] + northeast[1]) / 2] };
}

function positionsIn(coordinates: unknown, depth: number): MapPoint[] {
  const list = listOf(coordinates);
  const [lon, lat] = list;
  if (list.length === 2 && typeof lon === 'number' && typeof lat === 'number') {
    return isOnEarth(lat, lon) ? [[lon, lat]] : [];
  }
  return depth < DEEPEST_LIST ? list.flatMap((inner) => positionsIn(inner, depth + 1)) : [];
}

export const marketFeatureBounds = (features: readonly { geometry?: unknown }[]): MapBox | null =>
  boxAround(features.slice(0, MOST_FEATURES).flatMap(({ geometry }) => positionsIn(fieldsOf(geometry).coordinates, 0)));

/** Fits a box, or centres on it when it is a single position. */
export function frameBox(camera: MapCameraHandle, box: MapBox, { edge, zoom }: { edge: number; zoom: number }): void {
  if (String(box.southwest) === String(box.northeast)) camera.setCamera({ center: box.center, zoom });
  else camera.fitBounds(box.northeast, box.southwest, { top: edge, right: edge, bottom: edge, left: edge }, 0);
}
