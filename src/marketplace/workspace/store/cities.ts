import { z } from 'zod';
import { commerceCityAvailable } from '../../../localisation/commerce_coverage';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { rows } from '../../ui_kit/format/reads';

/** The countries that the marketplace serves, each with its one city. */
const SERVED = new Map([
  ['TJ', 'dushanbe'],
  ['RU', 'moscow'],
]);

export const SHOPPING_COUNTRIES = [...SERVED.keys()];
export const isShoppingCountry = (country: string | null | undefined): country is string => SERVED.has(country ?? '');

const citySchema = z.looseObject({
  id: z.string(),
  country_code: z.string().nullish(),
  city_code: z.string().nullish(),
});
export type City = z.infer<typeof citySchema>;

export async function readCities(api: KelvoAPI, country_code: string): Promise<City[]> {
  const q = SERVED.get(country_code);
  if (!q) return [];
  const cities = z.array(citySchema).parse(rows(await api.onboardingCities({ country_code, limit: 30, q })));
  return cities.filter((city) => commerceCityAvailable(city, country_code));
}
