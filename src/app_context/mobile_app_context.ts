export const SUPPORTED_MOBILE_COUNTRIES = ['TJ', 'RU', 'US', 'UZ'] as const;

export type MobileCountry = (typeof SUPPORTED_MOBILE_COUNTRIES)[number];

type ContextCurrency = {
  country_code: string;
  currency_code: string;
  currency_symbol: string | null;
  currency_display_name: string | null;
  minor_unit: number | null;
  locale: string | null;
  ticker_display_mode: string | null;
};

type ContextMeasurement = { distance_unit: 'km' | 'mi'; speed_unit: 'km/h' | 'mph' };

type ContextPhone = { country_code: string; dial_code: string; national_number_hint: string | null };

/** How the server came to the country. */
export type CountryResolution = {
  country_code: string | null;
  supported: boolean;
  source: string | null;
  confidence: string | null;
  resolved_at: string | null;
  resolution_id: string | null;
  gps_country_code: string | null;
  ip_country_code: string | null;
  explicit_country_code: string | null;
  last_country_code: string | null;
  signals_disagree: boolean;
  reason: string | null;
};

/** The server's decision on where the phone is and under which market rules the app runs there. */
export type MobileAppContext = {
  country_code: MobileCountry;
  country_name: string | null;
  city_id: string | null;
  city_code: string | null;
  city_name: string | null;
  city_context_resolution: string | null;
  city_context_status: string | null;
  observed_city_name: string | null;
  observed_region_name: string | null;
  locality_resolution: string | null;
  brand_code: string;
  timezone: string | null;
  locale: string;
  default_languages: string[];
  supported_app_languages: string[];
  currency: ContextCurrency;
  measurement: ContextMeasurement;
  phone: ContextPhone | null;
  policy_versions?: Fields;
  pricing_policy_version: string | null;
  launch_status: string | null;
  app_download_channel: string | null;
  context_resolution: string | null;
  resolution_id: string | null;
  supported: boolean;
  country_resolution: CountryResolution | null;
  fallback_used: boolean;
};

type Fields = Record<string, unknown>;

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

const fieldsOf = (value: unknown): Fields | null =>
  typeof value === 'object' && value !== null ? (value as Fields) : null;

const text = (value: unknown): string | null => (typeof value === 'object' ? null : String(value ?? '').trim() || null);
const upper = (value: unknown): string | null => text(value)?.toUpperCase() ?? null;
const lower = (value: unknown): string | null => text(value)?.toLowerCase() ?? null;
const texts = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);

function number(value: unknown): number | null {
  const read = text(value);
  return read !== null && Number.isFinite(Number(read)) ? Number(read) : null;
}

/** Three letters in upper case, else null. */
export function normalizeCurrencyCode(value: unknown): string | null {
  const code = upper(value) ?? '';
  return /^[A-Z]{3}$/.test(code) ? code : null;
}

/** "+" and one to four digits without blanks, else null. */
export function normalizeDialCode(value: unknown): string | null {
  const code = (text(value) ?? '').replace(/\s/g, '');
  return /^\+\d{1,4}$/.test(code) ? code : null;
}

/** Reads a server's or a stored context; null when it can't be relied on. A context that passed passes again unchanged. */
export function normalizeMobileAppContext(raw: unknown): MobileAppContext | null {
  const reply = fieldsOf(raw);
  if (!reply) return null;
  const country = SUPPORTED_MOBILE_COUNTRIES.find((code) => code === upper(reply.country_code));
  const brand = upper(reply.brand_code);
  const locale = text(reply.locale);
  if (!country || brand !== 'ORVA' || !locale) return null;

  const currency = readCurrency(fieldsOf(reply.currency), country);
  const measurement = readMeasurement(fieldsOf(reply.measurement), country);
  const phoneFields = fieldsOf(reply.phone);
  const phone = phoneFields && readPhone(phoneFields, country);
  if (!currency || !measurement || (phoneFields && !phone)) return null;

  const cityId = lower(reply.city_id);
  const policyVersions = fieldsOf(reply.policy_versions);
  return {
    country_code: country,
    country_name: text(reply.country_name),
    city_id: cityId && UUID.test(cityId) ? cityId : null,
    city_code: lower(reply.city_code),
    city_name: text(reply.city_name),
    city_context_resolution: text(reply.city_context_resolution),
    city_context_status: text(reply.city_context_status),
    observed_city_name: text(reply.observed_city_name),
    observed_region_name: text(reply.observed_region_name),
    locality_resolution: text(reply.locality_resolution),
    brand_code: brand,
    timezone: text(reply.timezone),
    locale,
    default_languages: texts(reply.default_languages),
    supported_app_languages: texts(reply.supported_app_languages),
    currency,
    measurement,
    phone,
    ...(policyVersions && { policy_versions: policyVersions }),
    pricing_policy_version: text(reply.pricing_policy_version),
    launch_status: text(reply.launch_status),
    app_download_channel: text(reply.app_download_channel),
    context_resolution: text(reply.context_resolution),
    resolution_id: text(reply.resolution_id),
    supported: reply.supported !== false,
    country_resolution: readCountryResolution(fieldsOf(reply.country_resolution)),
    fallback_used: reply.fallback_used === true,
  };
}

function readCurrency(fields: Fields | null, country: MobileCountry): ContextCurrency | null {
  const code = normalizeCurrencyCode(fields?.currency_code);
  if (!fields || !code) return null;
  if ((upper(fields.country_code) ?? country) !== country) return null;
  return {
    country_code: country,
    currency_code: code,
    currency_symbol: text(fields.currency_symbol),
    currency_display_name: text(fields.currency_display_name),
    minor_unit: number(fields.minor_unit),
    locale: text(fields.locale),
    ticker_display_mode: text(fields.ticker_display_mode),
  };
}

function readMeasurement(fields: Fields | null, country: MobileCountry): ContextMeasurement | null {
  const [distance, speed] = [fields?.distance_unit, fields?.speed_unit];
  const usual =
    country === 'US' ? ({ distance: 'mi', speed: 'mph' } as const) : ({ distance: 'km', speed: 'km/h' } as const);
  const distanceUnit = distance === 'km' || distance === 'mi' ? distance : usual.distance;
  const speedUnit = speed === 'km/h' || speed === 'mph' ? speed : usual.speed;
  return (distanceUnit === 'mi') === (speedUnit === 'mph')
    ? { distance_unit: distanceUnit, speed_unit: speedUnit }
    : null;
}

function readPhone(fields: Fields, country: MobileCountry): ContextPhone | null {
  const dialCode = normalizeDialCode(fields.dial_code);
  if (!dialCode || (upper(fields.country_code) ?? country) !== country) return null;
  return { country_code: country, dial_code: dialCode, national_number_hint: text(fields.national_number_hint) };
}

function readCountryResolution(fields: Fields | null): CountryResolution | null {
  if (!fields) return null;
  return {
    country_code: upper(fields.country_code),
    supported: fields.supported === true,
    source: text(fields.source),
    confidence: text(fields.confidence),
    resolved_at: text(fields.resolved_at),
    resolution_id: text(fields.resolution_id),
    gps_country_code: upper(fields.gps_country_code),
    ip_country_code: upper(fields.ip_country_code),
    explicit_country_code: upper(fields.explicit_country_code),
    last_country_code: upper(fields.last_country_code),
    signals_disagree: fields.signals_disagree === true,
    reason: text(fields.reason),
  };
}
