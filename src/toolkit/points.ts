import type { MapPoint } from '../platform/map.types';

export type GeoPoint = { lat: number; lon: number };

const EARTH_DIAMETER_M = 12_742_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Great-circle distance in metres. */
export function haversineMeters(a: GeoPoint, b: GeoPoint): number {
  const halfLat = Math.sin(radians(b.lat - a.lat) / 2);
  const halfLon = Math.sin(radians(b.lon - a.lon) / 2);
  const h = halfLat ** 2 + Math.cos(radians(a.lat)) * Math.cos(radians(b.lat)) * halfLon ** 2;
  return EARTH_DIAMETER_M * Math.atan2(Math.sqrt(h), Math.sqrt(Math.max(0, 1 - h)));
}

export const toMapPoint = ({ lat, lon }: GeoPoint): MapPoint => [lon, lat];
export const fromMapPoint = ([lon, lat]: MapPoint): GeoPoint => ({ lat, lon });

export const positionDistanceMeters = (a: MapPoint, b: MapPoint): number =>
  haversineMeters(fromMapPoint(a), fromMapPoint(b));

export const isOnEarth = (lat: number, lon: number): boolean => Math.abs(lat) <= 90 && Math.abs(lon) <= 180;

/** As far apart as the server rounds a point: about 11 cm. */
const SAME_POINT_DEGREES = 1e-6;

/** Neither coordinate differs by more than `degrees`. Two absent points are the same. */
export const isSamePoint = (
  a: GeoPoint | null | undefined,
  b: GeoPoint | null | undefined,
  degrees = SAME_POINT_DEGREES,
): boolean => (a && b ? Math.abs(a.lat - b.lat) <= degrees && Math.abs(a.lon - b.lon) <= degrees : !a && !b);
