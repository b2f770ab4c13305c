import type { MapPoint } from '../platform/map.types';
import { numberOrNull } from './lenient_values';

export type GeoPoint = { lat: number; lon: number };

const EARTH_DIAMETER_M = 12_742_000;
export const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Great-circle distance in metres. */
export function haversineMeters(a: GeoPoint, b: GeoPoint): number {
  const halfLat = Math.sin(radians(b.lat - a.lat) / 2);
  const halfLon = Math.sin(radians(b.lon - a.lon) / 2);
  const h = halfLat ** 2 + Math.cos(radians(a.lat)) * Math.cos(radians(b.lat)) * halfLon ** 2;
  return EARTH_DIAMETER_M * Math.atan2(Math.sqrt(h), Math.sqrt(Math.max(0, 1 - h)));
}

/** Metres east and north of `origin`, on a plane that touches the earth between the two. */
export function equirectangularXY(point: GeoPoint, origin: GeoPoint): [x: number, y: number] {
  const radius = EARTH_DIAMETER_M / 2;
  const east = radians(point.lon - origin.lon) * Math.cos(radians(point.lat + origin.lat) / 2);
  return [east * radius, radians(point.lat - origin.lat) * radius];
}

/** Distance on that plane: within a town as good as the great circle. */
export const getDistanceMeters = (a: GeoPoint, b: GeoPoint): number => Math.hypot(...equirectangularXY(b, a));

/** Degrees from north, in [0, 360), in which one sets out from `from` for `to`. Equal points give 0. */
export function computeBearingDegrees(from: MapPoint, to: MapPoint): number | null {
  if (!isOnEarth(from[1], from[0]) || !isOnEarth(to[1], to[0])) return null;
  const [fromLat, toLat, east] = [radians(from[1]), radians(to[1]), radians(to[0] - from[0])];
  const north = Math.cos(fromLat) * Math.sin(toLat) - Math.sin(fromLat) * Math.cos(toLat) * Math.cos(east);
  return ((Math.atan2(Math.sin(east) * Math.cos(toLat), north) * 180) / Math.PI + 360) % 360;
}

export const toMapPoint = ({ lat, lon }: GeoPoint): MapPoint => [lon, lat];
export const fromMapPoint = ([lon, lat]: MapPoint): GeoPoint => ({ lat, lon });

export const positionDistanceMeters = (a: MapPoint, b: MapPoint): number =>
  haversineMeters(fromMapPoint(a), fromMapPoint(b));

export const isOnEarth = (lat: number, lon: number): boolean => Math.abs(lat) <= 90 && Math.abs(lon) <= 180;

/** A point that came from outside. The phone's map throws at one that isn't on earth, so that is none. */
export function toLatLon(latitude: unknown, longitude: unknown): GeoPoint | null {
  const [lat, lon] = [numberOrNull(latitude), numberOrNull(longitude)];
  return lat !== null && lon !== null && isOnEarth(lat, lon) ? { lat, lon } : null;
}

/** As far apart as the server rounds a point: about 11 cm. */
const SAME_POINT_DEGREES = 1e-6;

/** Neither coordinate differs by more than `degrees`. Two absent points are the same. */
export const isSamePoint = (
  a: GeoPoint | null | undefined,
  b: GeoPoint | null | undefined,
  degrees = SAME_POINT_DEGREES,
): boolean => (a && b ? Math.abs(a.lat - b.lat) <= degrees && Math.abs(a.lon - b.lon) <= degrees : !a && !b);
