/*
 * Names countries and cities in the reader's language, preferring a name sent with the record over
 * the tables here, and those over the record's plain names. territoryCityName walks that chain
 * down to a tidied code or the country's name, so it has something to show even for a sparse
 * record. workVenueCityName builds on it but may give undefined, and can take the city from the
 * worker's own record. Records come in as unknown and are read through the lenient helpers.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { copyTable } from './copy_table';

/**
 * Keys are upper-case country codes, looked up exactly as given: 'tj' finds no row.
 */
const countryName = copyTable<string>({
  TJ: ['Tajikistan', 'Таджикистан', 'Тоҷикистон', 'Tayikistán', 'Tojikiston'],
  RU: ['Russia', 'Россия', 'Русия', 'Rusia', 'Rossiya'],
  UZ: ['Uzbekistan', 'Узбекистан', 'Ӯзбекистон', 'Uzbekistán', 'O‘zbekiston'],
  US: ['United States', 'США', 'ИМА', 'Estados Unidos', 'AQSh'],
});

/**
 * A key is the country code, a slash and the city code in small letters, which is the form
 * territoryCityName builds. A key with capitals after the slash would never be found.
 */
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

/** For a page on which a seller or courier chooses where they work. @public */
export const territoryText = copyTable({
  country: ['Country', 'Страна', 'Кишвар', 'País', 'Mamlakat'],
  choose: ['Choose country', 'Выберите страну', 'Кишварро интихоб кунед', 'Elige el país', 'Mamlakatni tanlang'],
  city: ['City', 'Город', 'Шаҳр', 'Ciudad', 'Shahar'],
  chooseCity: ['Choose city', 'Выберите город', 'Шаҳрро интихоб кунед', 'Elige la ciudad', 'Shaharni tanlang'],
  noCities: [
    'No available cities yet',
    'Доступных городов пока нет',
    'Ҳоло шаҳри дастрас нест',
    'Aún no hay ciudades disponibles',
    'Hozircha mavjud shaharlar yo‘q',
  ],
  noTestCity: [
    'DEV: a test location is not configured for this city yet.',
    'DEV: тестовая точка для этого города ещё не настроена.',
    'DEV: ҷойи санҷишӣ барои ин шаҳр ҳанӯз танзим нашудааст.',
    'DEV: aún no hay una ubicación de prueba para esta ciudad.',
    'DEV: bu shahar uchun sinov joyi hali sozlanmagan.',
  ],
  workUnconfirmed: [
    'The working city is not confirmed yet.',
    'Город работы ещё не подтверждён.',
    'Шаҳри кор ҳанӯз тасдиқ нашудааст.',
    'La ciudad de trabajo aún no está confirmada.',
    'Ish shahri hali tasdiqlanmagan.',
  ],
  work: [
    'Working country and city',
    'Страна и город работы',
    'Кишвар ва шаҳри кор',
    'País y ciudad de trabajo',
    'Ish mamlakati va shahri',
  ],
  pending: [
    'Reconcile the pending action before changing country',
    'Проверьте незавершённое действие, прежде чем менять страну',
    'Пеш аз ивази кишвар амали нотамомро санҷед',
    'Comprueba la acción pendiente antes de cambiar de país',
    'Mamlakatni almashtirishdan oldin tugallanmagan amalni tekshiring',
  ],
  preferenceNotSaved: [
    'The choice could not be saved. It applies until the app closes.',
    'Не удалось сохранить выбор. Он действует до закрытия приложения.',
    'Интихоб сабт нашуд. Он то пӯшидани барнома амал мекунад.',
    'No se pudo guardar la elección. Se aplica hasta que se cierre la app.',
    'Tanlov saqlanmadi. U ilova yopilguncha amal qiladi.',
  ],
  unknown: [
    'Country is not confirmed yet',
    'Страна ещё не подтверждена',
    'Кишвар ҳанӯз тасдиқ нашудааст',
    'El país aún no está confirmado',
    'Mamlakat hali tasdiqlanmagan',
  ],
});

/**
 * The language in which a record's local_name may be shown. A Russian reader of a city in TJ
 * doesn't get its local_name, while a Tajik reader does.
 */
const ownLanguage: Readonly<Record<string, AppLanguage>> = { TJ: 'tg', RU: 'ru', UZ: 'uz', US: 'en' };

/**
 * An empty fallback is passed over like a missing one, so the code itself is the last resort.
 */
export const territoryCountryName = (countryCode: string, language: AppLanguage, fallback?: string | null): string =>
  countryName(language, countryCode) || fallback || countryCode;

function sentCityName(record: unknown, language: AppLanguage): string {
  const { city_names, data } = fieldsOf(record);
  // Names on the record itself come before those nested under its data.
  const name = textOf(fieldsOf(city_names)[language] || fieldsOf(fieldsOf(data).city_names)[language]);
  // A name of blanks alone gives '', which sends the callers on to their next source. A real name
  // is returned untrimmed.
  return name.trim() && name;
}

/** `record` is a city, a market or a venue. */
export function territoryCityName(record: unknown, countryCode: string, language: AppLanguage): string {
  const { city_code, local_name, city_name, name } = fieldsOf(record);
  // ' Dushanbe ' becomes 'dushanbe' and so matches the row 'TJ/dushanbe'.
  const code = textOf(city_code).trim().toLowerCase();
  // The first non-empty source wins, so the order is the rule of preference. A code without a row
  // is made readable: 'new_town' gives 'New town'. The country's name comes last, for a record
  // with neither name nor code.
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
  // Both country and city id must be present and equal. Without the presence checks, two records
  // that both lack an id would count as the same city.
  const isThere = country && city_id && country === work.country_code && city_id === work.city_id;
  // The worker's city must have something to be named by, or territoryCityName could fall through
  // to the country's name and show it as a city.
  if (isThere && (work.city_code || fieldsOf(work.city_names)[language] || work.city_name)) {
    return territoryCityName(work, country, language);
  }
  // An empty name becomes undefined, so the caller can tell that no city is known.
  return textOf(city_name) || undefined;
}
