import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { copyTable } from './copy_table';

const countryName = copyTable<string>({
  TJ: ['Tajikistan', 'Таджикистан', 'Тоҷикистон', 'Tayikistán', 'Tojikiston'],
  RU: ['Russia', 'Россия', 'Русия', 'Rusia', 'Rossiya'],
  UZ: ['Uzbekistan', 'Узбекистан', 'Ӯзбекистон', 'Uzbekistán', 'O‘zbekiston'],
  US: ['United States', 'США', 'ИМА', 'Estados Unidos', 'AQSh'],
});

const cityName = copyTable<string>({
  'TJ/dushanbe': ['Dushanbe', 'Душанбе', 'Душанбе', 'Dusambé', 'Dushanbe'],
  'TJ/bokhtar': ['Bokhtar', 'Бохтар', 'Бохтар', 'Bojtar', 'Boxtar'],
  'TJ/vahdat': ['Vahdat', 'Вахдат', 'Ваҳдат', 'Vahdat', 'Vahdat'],
  'TJ/kulob': ['Kulob', 'Куляб', 'Кӯлоб', 'Kulob', 'Ko‘lob'],
  'TJ/istaravshan': ['Istaravshan', 'Истаравшан', 'Истаравшан', 'Istaravshan', 'Istaravshan'],
  'TJ/tursunzoda': ['Tursunzoda', 'Турсунзаде', 'Турсунзода', 'Tursunzoda', 'Tursunzoda'],
  'TJ/khujand': ['Khujand', 'Худжанд', 'Хуҷанд', 'Juyand', 'Xo‘jand'],
  'RU/moscow': ['Moscow', 'Москва', 'Маскав', 'Moscú', 'Moskva'],
  'UZ/tashkent': ['Tashkent', 'Ташкент', 'Тошканд', 'Taskent', 'Toshkent'],
  'US/jacksonville': ['Jacksonville', 'Джексонвилл', 'Ҷексонвилл', 'Jacksonville', 'Jeksonvill'],
});

const ownLanguage: Readonly<Record<string, AppLanguage>> = { TJ: 'tg', RU: 'ru', UZ: 'uz', US: 'en' };

export const territoryCountryName = (countryCode: string, language: AppLanguage, fallback?: string | null): string =>
  countryName(language, countryCode) || fallback || countryCode;

function sentCityName(record: unknown, language: AppLanguage): string {
  const { city_names, data } = fieldsOf(record);
  const name = textOf(fieldsOf(city_names)[language] || fieldsOf(fieldsOf(data).city_names)[language]);
  return name.trim() && name;
}

/** `record` is a city, a market or a venue. */
export function territoryCityName(record: unknown, countryCode: string, language: AppLanguage): string {
  const { city_code, local_name, city_name, name } = fieldsOf(record);
  const code = textOf(city_code).trim().toLowerCase();
  return String(
    sentCityName(record, language) ||
      cityName(language, `${countryCode}/${code}`) ||
      (ownLanguage[countryCode] === language && local_name) ||
      city_name ||
      name ||
      code.replace(/[_-]/g, ' ').replace(/^./, (first) => first.toUpperCase()) ||
      territoryCountryName(countryCode, language),
  );
}

/** A venue that doesn't name its city borrows the name of the worker's, when it lies there. */
export function workVenueCityName(venue: unknown, language: AppLanguage, workCity: unknown): string | undefined {
  const sent = sentCityName(venue, language);
  if (sent) return sent;
  const { country_code, city_code, city_id, city_name } = fieldsOf(venue);
  const country = textOf(country_code);
  if (country && city_code) return territoryCityName(venue, country, language);
  const work = fieldsOf(workCity);
  const isThere = country && city_id && country === work.country_code && city_id === work.city_id;
  if (isThere && (work.city_code || fieldsOf(work.city_names)[language] || work.city_name)) {
    return territoryCityName(work, country, language);
  }
  return textOf(city_name) || undefined;
}
