import { getActiveMobileAppContextCountryCode } from '../app_context/active_context';

/** Two letters in upper case; null for everything else. */
export function normalizeMapPackCountryCode(value: unknown): string | null {
  const code = typeof value === 'string' ? value.trim().toUpperCase() : '';
  return /^[A-Z]{2}$/.test(code) ? code : null;
}

export const getActiveMapPackCountryCode = (): string | null =>
  normalizeMapPackCountryCode(getActiveMobileAppContextCountryCode());

/** The given country, else the one that the app is in. */
export const countryOrActive = (value: unknown): string | null =>
  normalizeMapPackCountryCode(value) ?? getActiveMapPackCountryCode();

export function assertMapPackCountry(value: string | { country_code?: string }): string {
  const country = normalizeMapPackCountryCode(typeof value === 'string' ? value : value.country_code);
  if (!country) throw new Error('map_pack_country_context_invalid');
  return country;
}
