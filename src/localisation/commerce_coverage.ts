import type { AppLanguage } from './languages';

type ServiceArea = 'moscow' | 'moscow_oblast' | 'dushanbe';

/** Where the marketplace's web site places the phone by its network address. */
export type CommerceRegionHint = {
  version: 1;
  country: string | null;
  city: string | null;
  region: string | null;
  area: ServiceArea | null;
  source: 'IP';
  supported: boolean;
};

type CommerceCity = { country_code?: string | null; city_code?: string | null };

/** The first language is the country's default. */
const coverage = new Map<string, { languages: readonly [AppLanguage, ...AppLanguage[]]; cityCode: string }>([
  ['TJ', { languages: ['tg', 'ru', 'en'], cityCode: 'dushanbe' }],
  ['RU', { languages: ['ru'], cityCode: 'moscow' }],
]);

export const COMMERCE_COUNTRIES = [...coverage.keys()];

/** The one city that the marketplace serves in a country. */
export const commerceCityCode = (country: string): string | undefined => coverage.get(country)?.cityCode;

const noLanguages: readonly AppLanguage[] = [];

export function commerceLanguages(country: unknown): readonly AppLanguage[] {
  return coverage.get(String(country))?.languages ?? noLanguages;
}

/** What a shop screen speaks before the buyer has chosen. @public */
export function commerceDefaultLanguage(country: unknown): AppLanguage | null {
  return coverage.get(String(country))?.languages[0] ?? null;
}

export function commerceCityAvailable(city: CommerceCity, country: string): boolean {
  const served = coverage.get(country);
  return served !== undefined && city.country_code === country && city.city_code === served.cityCode;
}

/** Moscow's city record serves Moscow Oblast too. */
export function commerceCityMatches(city: CommerceCity, hint: CommerceRegionHint): boolean {
  const cityCode = hint.area === 'dushanbe' ? 'dushanbe' : 'moscow';
  return hint.supported && city.country_code === hint.country && city.city_code?.toLowerCase() === cityCode;
}

export function commerceCoverageText(language: string): string {
  if (language === 'en') {
    return 'Currently available in Moscow, Moscow Oblast and Dushanbe. Choose a supported city.';
  }
  if (language === 'tg') {
    return 'Ҳоло дар Маскав, вилояти Маскав ва Душанбе кор мекунем. Шаҳри дигарро интихоб кунед.';
  }
  return 'Пока работаем в Москве, Московской области и Душанбе. Выберите доступный город.';
}

function plainText(value: unknown): string {
  return typeof value === 'string' ? value.trim().slice(0, 100) : '';
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return '';
  }
}

function findArea(country: string, city: string, region: string): ServiceArea | null {
  const name = city.toLowerCase();
  if (country === 'RU' && (region === 'MOW' || name === 'moscow' || name === 'москва')) return 'moscow';
  if (country === 'RU' && region === 'MOS') return 'moscow_oblast';
  if (country === 'TJ' && (name === 'dushanbe' || name === 'душанбе')) return 'dushanbe';
  return null;
}

export function resolveCommerceRegion(input: {
  country?: unknown;
  city?: unknown;
  region?: unknown;
}): CommerceRegionHint {
  const countryCode = plainText(input.country).toUpperCase();
  const country = /^[A-Z]{2}$/.test(countryCode) ? countryCode : '';
  const city = [...decoded(plainText(input.city))]
    .filter((character) => character >= ' ' && character !== '\u007f')
    .join('')
    .slice(0, 80);
  const region = plainText(input.region).toUpperCase().replace(/^RU-/, '');
  const area = findArea(country, city, region);
  return {
    version: 1,
    country: country || null,
    city: city || null,
    region: region || null,
    area,
    source: 'IP',
    supported: area !== null,
  };
}

/** Accepts a hint only as this program itself would have written it. */
export function validCommerceRegion(value: unknown): value is CommerceRegionHint {
  if (typeof value !== 'object' || value === null) return false;
  const { version, country, city, region, area, source, supported } = value as Partial<CommerceRegionHint>;
  return (
    JSON.stringify({ version, country, city, region, area, source, supported }) ===
    JSON.stringify(resolveCommerceRegion(value))
  );
}
