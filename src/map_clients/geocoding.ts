/*
 * Turns points into addresses and typed text into places through the service's two geocode routes,
 * and folds failures into results that a screen can show. Replies are read field by field, so a
 * malformed one yields empty texts or dropped places instead of an exception. Address lookups note
 * the active country before the request and compare it afterwards, because the user may have
 * switched meanwhile. The destination search looks at the network, the country's search policy and
 * the origin before it asks, then filters the reply and cuts it to size. Two pure helpers decide
 * which label a screen shows once an address arrives.
 */
import { getActiveMobileAppContextCountryCode } from '../app_context/active_context';
import { failureStatus } from '../core_api/api_failure';
import { api } from '../core_api/core_client';
import { network } from '../platform/network';
import {
  type DestinationSearchPolicy,
  isInsideViewbox,
  resolveDestinationSearchPolicy,
} from '../route_guidance/destination_policy';
import { type Fields, fieldsOf, listOf, numberOrNull, textOf } from '../toolkit/lenient_values';
import { type GeoPoint, haversineMeters, isOnEarth, toLatLon } from '../toolkit/points';

export type ReverseGeocodeResult = { status: 'ok'; displayName: string; shortAddress: string } | { status: 'offline' };

export type FoundPlace = {
  lat: number;
  lon: number;
  /** Never empty. */
  displayName: string;
  /**
   * Can be empty when the service gave only a full address.
   */
  shortAddress: string;
  /** From where the search was made; null when that isn't known. */
  distanceMeters: number | null;
  attribution?: string;
};

/** "offline" is the phone's lack of a network, "unavailable" a failure of the service. */
export type DestinationSearchResult =
  { status: 'ok'; results: FoundPlace[] } | { status: 'offline' } | { status: 'unavailable' };

/**
 * About 11 cm of latitude, enough to absorb rounding but not a moved pin.
 */
const SAME_POINT_DEGREES = 1e-6;
const SEARCH_RADIUS_KM = 55;
const SHORTEST_QUERY = 2;
const DEFAULT_RESULTS = 5;
const MOST_RESULTS = 10;
const MAX_ATTRIBUTION_LENGTH = 240;

const unnamed: ReverseGeocodeResult = { status: 'ok', displayName: '', shortAddress: '' };
/**
 * This object and its list are handed to every caller that finds nothing, so they must not be
 * changed in place.
 */
const nothingFound: DestinationSearchResult = { status: 'ok', results: [] };

/** The address of a point in the active country. Never rejects. */
export async function reverseGeocodeNominatimTJ(
  lat: number,
  lon: number,
  { signal }: { signal?: AbortSignal } = {},
): Promise<ReverseGeocodeResult> {
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return unnamed;
  const country = getActiveMobileAppContextCountryCode();
  try {
    const params = { lat, lon, country_code: country ?? undefined };
    const reply = fieldsOf((await api.get<unknown>('/geocode/reverse', { params, signal })).data);
    // The user has moved to another country during the request, so the address no longer belongs
    // to what is shown.
    if (getActiveMobileAppContextCountryCode() !== country) return unnamed;
    const shortAddress = textOf(reply.address).trim();
    return { status: 'ok', displayName: textOf(reply.full_address).trim() || shortAddress, shortAddress };
  } catch (error) {
    // A cancelled call or a failure that carries a status reads as a point without an address.
    // Only an error without a status is taken for a missing network.
    return signal?.aborted || failureStatus(error) !== null ? unnamed : { status: 'offline' };
  }
}

/** The short address of a point, or the empty text. A caller that names no country gets one only for the active. */
export async function reverseGeocode(lat: unknown, lon: unknown, options?: { countryCode?: string }): Promise<string> {
  const point = { lat: numberOrNull(lat), lon: numberOrNull(lon) };
  // Compared with null because 0 is a valid coordinate, on the equator or the prime meridian.
  if (point.lat === null || point.lon === null) return '';
  const active = getActiveMobileAppContextCountryCode();
  // An empty country code falls back to the active one, and with neither the parameter is left
  // undefined.
  const country = (options?.countryCode || active || '').trim().toUpperCase();
  try {
    const { data } = await api.get<unknown>('/geocode/reverse', {
      params: { ...point, country_code: country || undefined },
    });
    return options || getActiveMobileAppContextCountryCode() === active ? textOf(fieldsOf(data).address) : '';
  } catch {
    return '';
  }
}

/**
 * Prefers the full address. Being offline gives the empty text.
 */
export function resolveFullAddressLabel(result: ReverseGeocodeResult): string {
  return result.status === 'ok' ? result.displayName.trim() || result.shortAddress.trim() : '';
}

/** An answer only ever fills an empty label, and only for the point that the screen still shows. */
export function resolveAddressLabelAfterReverse({
  currentLabel,
  currentPoint,
  responsePoint,
  response,
}: {
  currentLabel: string;
  currentPoint: GeoPoint | null;
  responsePoint: GeoPoint;
  response: ReverseGeocodeResult;
}): string {
  // Each axis is compared separately, and without a pin nothing counts as current.
  const isCurrent =
    currentPoint !== null &&
    Math.abs(currentPoint.lat - responsePoint.lat) <= SAME_POINT_DEGREES &&
    Math.abs(currentPoint.lon - responsePoint.lon) <= SAME_POINT_DEGREES;
  if (!isCurrent || response.status === 'offline') return currentLabel;
  return currentLabel.trim() || resolveFullAddressLabel(response);
}

/** Places that match a typed text, in the server's order. Never rejects. */
export async function searchDestinationNominatim(
  text: string,
  {
    countryCode,
    limit,
    origin,
    signal,
  }: {
    countryCode: string | null | undefined;
    limit?: number;
    /** Places near it come first; others are found too. */
    origin?: GeoPoint | null;
    signal?: AbortSignal;
  },
): Promise<DestinationSearchResult> {
  const query = text.trim();
  // Checked before the network is read, so typing the first letter costs nothing.
  if (query.length < SHORTEST_QUERY) return nothingFound;
  if (await isOffline()) return { status: 'offline' };
  const policy = resolveDestinationSearchPolicy(countryCode);
  if (!policy) return nothingFound;
  // No limit gives NaN and so 5; 0.5 rounds down to 0 and also gives 5; 25 becomes 10 and -3
  // becomes 1.
  const wanted = Math.min(Math.max(Math.floor(Number(limit)) || DEFAULT_RESULTS, 1), MOST_RESULTS);
  // An origin with impossible coordinates is treated as none, and the search goes on without it.
  const near = origin && isOnEarth(origin.lat, origin.lon) ? origin : null;
  try {
    // Near an origin the full 10 are asked for even if fewer are wanted, which leaves spares for
    // places that are dropped below.
    const params = {
      q: query,
      limit: near ? MOST_RESULTS : wanted,
      country_code: policy.countryCode,
      ...(near && { near_lat: near.lat, near_lon: near.lon, radius_km: SEARCH_RADIUS_KM }),
      near_bounded: false,
    };
    const reply = fieldsOf((await api.get<unknown>('/geocode/search', { params, signal })).data);
    // Without this check a malformed reply would look like a search that found nothing.
    if (!Array.isArray(reply.results)) return { status: 'unavailable' };
    const places = listOf(reply.results)
      .map((place) => readPlace(fieldsOf(place), { policy, near, attribution: reply.attribution }))
      .filter((place) => place !== null);
    // Cut only after the filtering, so dropped places don't use up the limit.
    return { status: 'ok', results: places.slice(0, wanted) };
  } catch {
    // A cancelled search must not show up as an error. Otherwise the network is read again, since
    // it may have gone after the first check.
    if (signal?.aborted) return nothingFound;
    return { status: (await isOffline()) ? 'offline' : 'unavailable' };
  }
}

export type GeocodedPlace = { lat: number; lon: number; title: string; full: string; kind?: string };

/**
 * For a plain search by text: the server's matches as they come, wherever they lie. A failure reads as none.
 * @public
 */
export async function searchGeocode(
  text: string,
  { countryCode, limit = 6 }: { countryCode: string | null | undefined; limit?: number },
): Promise<GeocodedPlace[]> {
  // Unlike the destination search, this one has no offline state and passes the limit on as given.
  const query = text.trim();
  const policy = resolveDestinationSearchPolicy(countryCode);
  if (query.length < SHORTEST_QUERY || !policy) return [];
  try {
    const params = { q: query, limit, country_code: policy.countryCode };
    const reply = fieldsOf((await api.get<unknown>('/geocode/search', { params })).data);
    return listOf(reply.results).flatMap((result) => {
      const place = fieldsOf(result);
      const point = toLatLon(place.lat, place.lon);
      if (!point) return [];
      // The title can be empty here, since only a missing point drops a match.
      return { ...point, title: textOf(place.title), full: textOf(place.full), kind: textOf(place.kind) || undefined };
    });
  } catch {
    return [];
  }
}

function readPlace(
  place: Fields,
  { policy, near, attribution }: { policy: DestinationSearchPolicy; near: GeoPoint | null; attribution: unknown },
): FoundPlace | null {
  const point = toLatLon(place.lat, place.lon);
  const shortAddress = textOf(place.title).trim();
  const displayName = textOf(place.full).trim() || shortAddress;
  // A place needs a point, some name and a position inside the country's search area; for US, the
  // area leaves out a Bay Street at latitude 40 but keeps one at 27.9.
  if (!point || !displayName || !isInsideViewbox(policy.viewbox, point)) return null;
  return {
    ...point,
    displayName,
    shortAddress,
    distanceMeters: near && haversineMeters(near, point),
    attribution: readAttribution(place.attribution) ?? readAttribution(attribution),
  };
}

/**
 * Whitespace is collapsed before the cut, so line breaks and indents don't use up the length. An
 * empty text becomes undefined, which lets the reply's general attribution stand in for a place's
 * own.
 */
const readAttribution = (value: unknown): string | undefined =>
  textOf(value).replace(/\s+/g, ' ').trim().slice(0, MAX_ATTRIBUTION_LENGTH) || undefined;

/** A state that can't be read, or that the system hasn't found out, doesn't keep a search back. */
async function isOffline(): Promise<boolean> {
  try {
    const { isConnected, isInternetReachable } = await network.read();
    // Only a definite false counts as unreachable; null means that the system doesn't know yet,
    // and the search goes ahead.
    return !isConnected || isInternetReachable === false;
  } catch {
    return false;
  }
}
