/*
 * Tells the phone which country and city it is in, judged by its coordinates alone. The point
 * selects a country by its bounds, the distance to that town's center decides about the city, and
 * `contextRecord` writes both into one answer. A point without a supported country is refused,
 * while one outside the city still gets the country's currency, units and languages.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { metresBetween, type TownCountry, townAt } from './countries';

/** Beyond this the phone is in the country, but in none of its cities that the service knows. */
const CITY_RADIUS_M = 60_000;

type ContextQuery = { latitude?: string; longitude?: string; resolution_id?: string };

export function registerAppContext(app: FastifyInstance, world: World): void {
  app.get<{ Querystring: ContextQuery }>('/api/mobile/app-context', async ({ query }) => {
    // A missing coordinate becomes NaN and not 0, which would be a real place on the equator or
    // the prime meridian.
    const point = { lat: Number(query.latitude ?? Number.NaN), lon: Number(query.longitude ?? Number.NaN) };
    // Text that is no number and infinite values are refused here too, before they reach the
    // comparisons of the bounds.
    if (!Number.isFinite(point.lat) || !Number.isFinite(point.lon)) throw new Refusal(422, 'location_required');
    const town = townAt(point);
    if (!town) throw new Refusal(422, { code: 'country_context_unsupported' });
    // In Tajikistan a point at 39.0, 68.787 is about 49 km from the center and in the city; at
    // 39.2 it is about 71 km away and only in the country.
    const inCity = metresBetween(town.center, point) <= CITY_RADIUS_M;
    return contextRecord(town, { inCity, resolutionId: query.resolution_id ?? null, now: world.clock.iso() });
  });
}

/**
 * `inCity` changes just the city fields and the status. The resolution id is handed back as it was
 * received, or as null, at the top and again in `country_resolution`, so both places must stay
 * alike.
 */
function contextRecord(town: TownCountry, found: { inCity: boolean; resolutionId: string | null; now: string }) {
  const { countryCode, currency, units } = town;
  const { inCity, resolutionId, now } = found;
  return {
    country_code: countryCode,
    country_name: town.countryName,
    city_id: inCity ? town.cityId : null,
    city_code: inCity ? town.cityCode : null,
    city_name: inCity ? town.cityName : null,
    city_context_resolution: 'gps',
    city_context_status: inCity ? 'active' : 'outside_service_area',
    observed_city_name: inCity ? town.cityName : null,
    observed_region_name: null,
    locality_resolution: 'gps',
    brand_code: 'ORVA',
    timezone: town.timezone,
    locale: town.locale,
    default_languages: town.languages,
    supported_app_languages: ['en', 'ru', 'tg', 'es-419', 'uz'],
    currency: {
      country_code: countryCode,
      currency_code: currency.code,
      currency_symbol: currency.symbol,
      currency_display_name: currency.name,
      minor_unit: 2,
      locale: town.locale,
      ticker_display_mode: 'code',
    },
    measurement: { distance_unit: units.distance, speed_unit: units.speed },
    phone: { country_code: countryCode, dial_code: town.dialCode, national_number_hint: town.nationalNumberHint },
    policy_versions: { pricing: PRICING_POLICY.version },
    pricing_policy_version: PRICING_POLICY.version,
    launch_status: 'live',
    app_download_channel: 'direct',
    context_resolution: 'gps',
    resolution_id: resolutionId,
    supported: true,
    country_resolution: {
      country_code: countryCode,
      supported: true,
      source: 'gps',
      confidence: 'high',
      resolved_at: now,
      resolution_id: resolutionId,
      gps_country_code: countryCode,
      ip_country_code: null,
      explicit_country_code: null,
      last_country_code: null,
      signals_disagree: false,
      reason: null,
    },
    fallback_used: false,
  };
}

/**
 * Declared below its use, which works because `contextRecord` reads it during a request, after the
 * module has loaded.
 */
export const PRICING_POLICY = { id: 'b7e4a1de-52c6-4f0e-8f43-2a7d1c905e11', version: '2026.1' };
