import {
  type AppLanguage,
  getLanguageOption,
  isSupportedAppLanguage,
  resolveDeviceLocaleCode,
  resolveInitialLanguagePreference,
} from '../localisation/languages';

/** A phone on which no language was chosen yet is asked for one. */
export const decideFirstLaunchLanguageGate = (stored: unknown): 'show' | 'skip' =>
  isSupportedAppLanguage(stored) ? 'skip' : 'show';

export const resolveFirstLaunchRecommendedLanguage = (localeCode = resolveDeviceLocaleCode()): AppLanguage =>
  resolveInitialLanguagePreference(null, localeCode);

export const getRecommendedLanguageLabel = (language: AppLanguage): string => getLanguageOption(language).nativeLabel;
