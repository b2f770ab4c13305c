import { type GeoPoint, haversineMeters, isOnEarth, isSamePoint, toLatLon } from '../../../toolkit/points';

/** A destination nearer to the pickup than this is no trip yet. */
const SHORTEST_TRIP_M = 30;
export const LIVE_MOVE_DEGREES = 1e-7;

export type RoutePoints = { pickup: GeoPoint; stop: GeoPoint | null; destination: GeoPoint };

/** 0, 0 is what a missing coordinate turns into, so it counts as no point. */
export const isUsableLatLon = (lat: number, lon: number): boolean =>
  isOnEarth(lat, lon) && !isSamePoint({ lat, lon }, { lat: 0, lon: 0 }, LIVE_MOVE_DEGREES);

export function toUsableLatLon(latitude: unknown, longitude: unknown): GeoPoint | null {
  const point = toLatLon(latitude, longitude);
  return point && isUsableLatLon(point.lat, point.lon) ? point : null;
}

export const isUnchosenDestinationPoint = (a: GeoPoint | null, b: GeoPoint | null): boolean =>
  a !== null && b !== null && haversineMeters(a, b) < SHORTEST_TRIP_M;

export const formatPointFallbackAddress = ({ lat, lon }: GeoPoint): string => `${lat.toFixed(5)}, ${lon.toFixed(5)}`;

export function buildRoutePointsKey({ pickup, stop, destination }: RoutePoints): string {
  const written = ({ lat, lon }: GeoPoint) => `${lat.toFixed(6)},${lon.toFixed(6)}`;
  return [written(pickup), stop ? written(stop) : 'nostop', written(destination)].join('|');
}

/** Names the session and the points that a price was given for. */
export function buildPricingSnapshotKey({ sessionId, ...points }: RoutePoints & { sessionId: string | null }) {
  const id = sessionId?.trim();
  return id ? `${id}|${buildRoutePointsKey(points)}` : null;
}

/** A place from the search or the saved ones. */
export type ChosenPlace = GeoPoint & { label?: string; address?: string };

export function readChosenPlace({ lat, lon, label, address }: ChosenPlace, unnamed: string) {
  if (!isOnEarth(lat, lon)) return null;
  const name = label?.trim() || address?.trim() || unnamed;
  return { point: { lat, lon }, label: name, address: address?.trim() || name };
}
