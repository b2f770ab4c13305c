import { type MobileCountry, SUPPORTED_MOBILE_COUNTRIES } from '../app_context/mobile_app_context';
import type { GeoPoint } from '../toolkit/points';
import { isOnEarth } from '../toolkit/points';

/** West, north, east, south. */
export type Viewbox = readonly [west: number, north: number, east: number, south: number];

export type DestinationSearchPolicy = {
  countryCode: string;
  countryCodeParam: string;
  viewbox: Viewbox | null;
  bounded: boolean;
};

const KM_PER_DEGREE = 111.32;
const RADIUS_KM = 55;
/** Near the poles a degree of longitude is too short to divide by. */
const SHORTEST_DEGREE_KM = 20;

/** In the United States the service runs in Florida alone. */
const VIEWBOXES: Record<MobileCountry, Viewbox | null> = {
  US: [-87.6349, 31.0009, -80.0314, 24.3963],
  TJ: null,
  UZ: null,
  RU: null,
};

/** Where destinations are looked for, or null in a country without the service. */
export function resolveDestinationSearchPolicy(countryCode: string | null | undefined): DestinationSearchPolicy | null {
  const named = (countryCode ?? '').trim().toUpperCase();
  const code = SUPPORTED_MOBILE_COUNTRIES.find((supported) => supported === named);
  if (!code) return null;
  const viewbox = VIEWBOXES[code];
  return { countryCode: code, countryCodeParam: code.toLowerCase(), viewbox, bounded: viewbox !== null };
}

/** Edges count as inside; without a box everything does. */
export function isInsideViewbox(viewbox: Viewbox | null, { lat, lon }: GeoPoint): boolean {
  if (!viewbox) return true;
  const [west, north, east, south] = viewbox;
  return lon >= west && lon <= east && lat >= south && lat <= north;
}

/** The box that reaches 55 km from a point in each direction. */
export function buildProximitySearchViewbox({ lat, lon }: GeoPoint): Viewbox | null {
  if (!isOnEarth(lat, lon)) return null;
  const halfWidth = RADIUS_KM / Math.max(SHORTEST_DEGREE_KM, KM_PER_DEGREE * Math.cos((lat * Math.PI) / 180));
  const halfHeight = RADIUS_KM / KM_PER_DEGREE;
  return [lon - halfWidth, lat + halfHeight, lon + halfWidth, lat - halfHeight];
}
