import { serverNow } from '../core_api/server_clock';
import { isFreshFix } from '../location/fix_age';
import { type LocationFix, type LocationPipelineState, useLocationPipelineStore } from '../location/location_store';
import { clock } from '../platform/clock';
import { locationService } from '../platform/location';
import { haversineMeters, isOnEarth } from '../toolkit/points';
import type { MobileAppContext, MobileCountry } from './mobile_app_context';

export type LocationReadiness = 'services_off' | 'permission_denied' | 'approximate' | 'unavailable';

export class LocationReadinessError extends Error {
  constructor(readonly state: LocationReadiness) {
    super(state);
  }
}

const TOTAL_LIMIT_MS = 8_000;
const FIX_LIMIT_MS = 3_500;
const FIX_MAX_AGE_MS = 120_000;
const FIX_MAX_RADIUS_M = 50_000;
const COUNTRY_RESOLUTION_REFRESH_DISTANCE_M = 5_000;
const COUNTRY_RESOLUTION_REFRESH_COOLDOWN_MS = 120_000;

type Place = { latitude: number; longitude: number };

const metresBetween = (from: Place, to: Place) =>
  haversineMeters({ lat: from.latitude, lon: from.longitude }, { lat: to.latitude, lon: to.longitude });

/**
 * Where the phone is, freshly and well enough known to tell a country by. The filter keeps its place while fixes are
 * rough, and for a moment after a pause or a long way: once that place is left behind, the newest fix counts. An old place
 * is left by any fix that rules it out. A rough one that doesn't could lie across a border from who sits at home.
 */
export function countryFix(
  state: Pick<LocationPipelineState, 'location' | 'updatedAtMs' | 'isFallback' | 'rawLocation' | 'rawUpdatedAtMs'>,
  nowMs: number,
  serverNowMs: number,
): LocationFix | null {
  const { location: filtered, rawLocation: newest, isFallback } = state;
  const isFresh = (takenAtMs: number | null) => isFreshFix(takenAtMs ?? 0, FIX_MAX_AGE_MS, nowMs, serverNowMs);
  if (!newest || isFallback || !isOnEarth(newest.latitude, newest.longitude)) return null;
  if (!isFresh(state.rawUpdatedAtMs)) return null;
  const isOld = !isFresh(state.updatedAtMs);
  const leftBehindM = (isOld ? 0 : COUNTRY_RESOLUTION_REFRESH_DISTANCE_M) + (newest.accuracy ?? 0);
  const hasLeft = !filtered || metresBetween(filtered, newest) > leftBehindM;
  const fix = hasLeft ? newest : isOld ? { ...filtered, accuracy: newest.accuracy } : filtered;
  return (fix.accuracy ?? 0) <= FIX_MAX_RADIUS_M ? fix : null;
}

/** A fix that the country can be resolved from now, or the reason why there is none. Never asks for the permission. */
export async function requireMobileContextLocation(): Promise<LocationFix> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new LocationReadinessError('unavailable')), TOTAL_LIMIT_MS);
  });
  try {
    return await Promise.race([findCountryFix(), limit]);
  } finally {
    clearTimeout(timer);
  }
}

async function findCountryFix(): Promise<LocationFix> {
  if (!(await locationService.areServicesEnabled())) throw new LocationReadinessError('services_off');
  const permission = await locationService.getForegroundPermission();
  if (permission.status !== 'granted') throw new LocationReadinessError('permission_denied');
  // It would do for the country, but no driver would find the passenger by it.
  if (permission.isApproximate) throw new LocationReadinessError('approximate');
  const readFix = () => countryFix(useLocationPipelineStore.getState(), clock.now(), serverNow());
  // After a while in the background the store's fix is old, and the next one is on its way.
  await useLocationPipelineStore.getState().ensureFix({ timeoutMs: FIX_LIMIT_MS, isEnough: () => readFix() !== null });
  const fix = readFix();
  if (!fix) throw new LocationReadinessError('unavailable');
  return fix;
}

/** Whether the phone is far enough from the place of the last confirmed context to ask for the country again. */
export function shouldRefreshCountryContextForLocation(move: {
  coords: Place | null;
  anchor: Place | null;
  now: number;
  lastTriggeredAt: number;
}): boolean {
  const { coords, anchor, now, lastTriggeredAt } = move;
  if (!coords || !isOnEarth(coords.latitude, coords.longitude)) return false;
  if (lastTriggeredAt > 0 && now - lastTriggeredAt < COUNTRY_RESOLUTION_REFRESH_COOLDOWN_MS) return false;
  return !anchor || metresBetween(anchor, coords) >= COUNTRY_RESOLUTION_REFRESH_DISTANCE_M;
}

/** Who says where the phone is: the phone itself, or a city that a development build was placed in by hand. */
type DevCityContextOwner = {
  mode: 'automatic';
  key: string;
  presetId: string | null;
  countryCode: MobileCountry | null;
};

/**
 * No build of this app can be placed by hand, so the phone always answers for itself.
 * @public
 */
export const captureDevCityContextOwner = (
  _state: Pick<LocationPipelineState, 'devLocationPreset'>,
  _isDevelopmentRuntime = false,
): DevCityContextOwner => ({ mode: 'automatic', key: 'automatic', presetId: null, countryCode: null });

/** Whether a context that was asked for earlier is still asked for in the same way. @public */
export const sameDevCityContextOwner = (a: DevCityContextOwner, b: DevCityContextOwner): boolean => a.key === b.key;

/** Whether a context lies where the phone was placed by hand. @public */
export const mobileContextMatchesDevCityOwner = (owner: DevCityContextOwner, context: MobileAppContext): boolean =>
  owner.countryCode === null || owner.countryCode === context.country_code;
