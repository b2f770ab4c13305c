/*
 * Looks up a country's cities on the server and keeps those open to shopping.
 */
import { z } from 'zod';
import { COMMERCE_COUNTRIES, commerceCityAvailable, commerceCityCode } from '../../../localisation/commerce_coverage';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { rows } from '../../ui_kit/format/reads';

export const isShoppingCountry = (country: string | null | undefined): country is string =>
  COMMERCE_COUNTRIES.includes(country ?? '');

/**
 * Loose, so the fields not listed here survive parsing and the record can serve as cityLabel.
 */
const citySchema = z.looseObject({
  id: z.string(),
  country_code: z.string().nullish(),
  city_code: z.string().nullish(),
});
export type City = z.infer<typeof citySchema>;

export async function readCities(api: KelvoAPI, country_code: string): Promise<City[]> {
  const q = commerceCityCode(country_code);
  // A country without a city code gives an empty list and no request.
  if (!q) return [];
  const cities = z.array(citySchema).parse(rows(await api.onboardingCities({ country_code, limit: 30, q })));
  return cities.filter((city) => commerceCityAvailable(city, country_code));
}
