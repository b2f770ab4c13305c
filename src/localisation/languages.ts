import { deviceLocales } from '../platform/locale';

export type AppLanguage = 'en' | 'ru' | 'tg' | 'es-419' | 'uz';

export type LanguageOption = Readonly<{ code: AppLanguage; locale: string; label: string; nativeLabel: string }>;

/** Not for `Intl`: Android's knows "uz" but not "uz-UZ", and takes the phone's own language instead. Give it the code. */
export const LANGUAGE_LOCALES: Readonly<Record<AppLanguage, string>> = {
  en: 'en-US',
  ru: 'ru-RU',
  tg: 'tg-TJ',
  'es-419': 'es-419',
  uz: 'uz-UZ',
};

const option = (code: AppLanguage, label: string, nativeLabel = label): LanguageOption => ({
  code,
  locale: LANGUAGE_LOCALES[code],
  label,
  nativeLabel,
});

const english = option('en', 'English');

/** In the order in which every language chooser shows them. */
export const LANGUAGE_OPTIONS: readonly LanguageOption[] = [
  english,
  option('ru', 'Russian', 'Русский'),
  option('tg', 'Tajik', 'Тоҷикӣ'),
  option('es-419', 'Latin American Spanish', 'Español latinoamericano'),
  option('uz', 'Uzbek', 'Oʻzbekcha'),
];

export const SUPPORTED_APP_LANGUAGES: readonly AppLanguage[] = LANGUAGE_OPTIONS.map(({ code }) => code);

export const DEFAULT_LANGUAGE: AppLanguage = 'en';

/** The secure store's entry with the code of the chosen language. */
export const LANGUAGE_PREFERENCE_KEY = 'vesk_app_language_v1';

function findOption(value: unknown): LanguageOption | undefined {
  const code = String(value || '')
    .trim()
    .toLowerCase();
  return LANGUAGE_OPTIONS.find((option) => option.code === code);
}

/** Knows the five codes only, in any letter case; a locale tag such as "ru-RU" is none of them. */
export function isSupportedAppLanguage(value: unknown): boolean {
  return findOption(value) !== undefined;
}

export function getLanguageOption(value: unknown): LanguageOption {
  return findOption(value) ?? english;
}

export function normalizeLanguage(value: unknown): AppLanguage {
  return getLanguageOption(value).code;
}

/** For the phone's own formatting of dates and times. @public */
export function getLocaleForLanguage(value: unknown): string {
  return getLanguageOption(value).locale;
}

const recommendedByLocale: readonly (readonly [string, AppLanguage])[] = [
  ['es', 'es-419'],
  ['uz', 'uz'],
  ['ru', 'ru'],
  ['tg', 'tg'],
];

export function resolveRecommendedLanguage({ localeCode }: { localeCode?: string | null } = {}): AppLanguage {
  const locale = String(localeCode || '')
    .trim()
    .toLowerCase();
  return recommendedByLocale.find(([prefix]) => locale.startsWith(prefix))?.[1] ?? DEFAULT_LANGUAGE;
}

export function resolveInitialLanguagePreference(stored: unknown, localeCode: string | null): AppLanguage {
  return isSupportedAppLanguage(stored) ? normalizeLanguage(stored) : resolveRecommendedLanguage({ localeCode });
}

/** A phone in Russia counts as Russian, whatever language it is set to. */
export const russianLocaleForDeviceRegion = (locale: { regionCode?: string | null } | null | undefined) =>
  locale?.regionCode === 'RU' ? 'ru-RU' : null;

export function resolveDeviceLocaleCode(): string | null {
  try {
    const preferred = deviceLocales.locales()[0];
    return russianLocaleForDeviceRegion(preferred) ?? (preferred?.languageTag || null);
  } catch {
    try {
      return new Intl.DateTimeFormat().resolvedOptions().locale || null;
    } catch {
      return null;
    }
  }
}
