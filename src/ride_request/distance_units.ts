import { serverRecord } from '../core_api/reply';

export type PassengerDistanceUnit = 'km' | 'mi';

const METRES_PER_MILE = 1609.344;
const FEET_PER_METRE = 3.280839895013123;

const UNIT_WORDS: Record<PassengerDistanceUnit, string[]> = {
  mi: ['mi', 'mile', 'miles', 'currency_per_mile'],
  km: ['km', 'kilometer', 'kilometers', 'currency_per_km'],
};

const upper = (value: unknown) =>
  String(value ?? '')
    .trim()
    .toUpperCase();
const fields = (value: unknown): Record<string, unknown> => serverRecord.safeParse(value).data ?? {};

export function normalizePassengerDistanceUnit(value: unknown): PassengerDistanceUnit | null {
  const word = upper(value).toLowerCase();
  if (UNIT_WORDS.mi.includes(word)) return 'mi';
  return UNIT_WORDS.km.includes(word) ? 'km' : null;
}

export const defaultPassengerDistanceUnitForCountry = (countryCode: unknown): PassengerDistanceUnit =>
  upper(countryCode) === 'US' ? 'mi' : 'km';

const breakdownOf = (holder: Record<string, unknown>) =>
  fields(serverRecord.safeParse(holder.breakdown).data ?? holder.breakdown_json);

function unitOfRecord(value: unknown): PassengerDistanceUnit | null {
  const record = fields(value);
  const snapshot = fields(record.pricing_snapshot);
  const pricing = fields(record.pricing);
  const holders = [snapshot, breakdownOf(snapshot), pricing, fields(pricing.breakdown), breakdownOf(record), record];
  for (const holder of holders) {
    const unit = normalizePassengerDistanceUnit(holder.distance_unit);
    if (unit) return unit;
  }
  return null;
}

function countryOfRecord(value: unknown): string {
  const record = fields(value);
  const snapshot = fields(record.pricing_snapshot);
  const countries = [
    snapshot.country_code,
    snapshot.region,
    fields(record.pricing).country_code,
    record.country_code,
    record.operating_country_code,
    record.region,
    record.country,
    fields(record.operating_context).country_code,
  ];
  return countries.map(upper).find((country) => /^[A-Z]{2}$/.test(country)) ?? '';
}

/** The unit of a ride: its own, else that of the country where it runs. */
export function resolvePassengerDistanceUnit(of: {
  explicitDistanceUnit?: unknown;
  record?: unknown;
  explicitCountryCode?: string | null;
  mobileContext?: { country_code?: string | null; measurement?: { distance_unit?: string | null } | null } | null;
}): PassengerDistanceUnit {
  const own = normalizePassengerDistanceUnit(of.explicitDistanceUnit) ?? unitOfRecord(of.record);
  if (own) return own;
  const rideCountry = upper(of.explicitCountryCode ?? countryOfRecord(of.record));
  const contextCountry = upper(of.mobileContext?.country_code);
  const contextUnit = normalizePassengerDistanceUnit(of.mobileContext?.measurement?.distance_unit);
  if (contextUnit && (!rideCountry || rideCountry === contextCountry)) return contextUnit;
  return defaultPassengerDistanceUnitForCountry(rideCountry || contextCountry);
}

/** Rounded as a whole number of tenths: no binary fraction decides a half. */
const oneDecimal = (tenths: number) => (Math.round(tenths) / 10).toFixed(1);

export function formatPassengerDistanceMeters(meters: unknown, unit: PassengerDistanceUnit): string | null {
  if (typeof meters !== 'number' || !Number.isFinite(meters) || meters < 0) return null;
  if (unit === 'mi') {
    const tenths = (meters * 10) / METRES_PER_MILE;
    return tenths < 1 ? `${Math.round(meters * FEET_PER_METRE)} ft` : `${oneDecimal(tenths)} mi`;
  }
  return meters < 1000 ? `${Math.round(meters)} m` : `${oneDecimal(meters / 100)} km`;
}

export function formatPassengerDistanceKilometers(kilometers: unknown, unit: PassengerDistanceUnit): string | null {
  return typeof kilometers === 'number' ? formatPassengerDistanceMeters(kilometers * 1000, unit) : null;
}
