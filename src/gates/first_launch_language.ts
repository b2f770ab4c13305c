import {
  type AppLanguage,
  getLanguageOption,
  isSupportedAppLanguage,
  resolveDeviceLocaleCode,
  resolveInitialLanguagePreference,
} from '../localisation/languages';

/** A phone on which no language was chosen yet is asked for one. */
const shouldShowFirstLaunchLanguageGate = (stored: unknown): boolean => !isSupportedAppLanguage(stored);

export const decideFirstLaunchLanguageGate = (stored: unknown): 'show' | 'skip' =>
  shouldShowFirstLaunchLanguageGate(stored) ? 'show' : 'skip';

/** A locale that is given counts also when it is empty; the phone's own counts only when none is given. */
export const resolveFirstLaunchRecommendedLanguage = (options: { localeCode?: string | null } = {}): AppLanguage =>
  resolveInitialLanguagePreference(
    null,
    'localeCode' in options ? (options.localeCode ?? null) : resolveDeviceLocaleCode(),
  );

export const getRecommendedLanguageLabel = (language: AppLanguage): string => getLanguageOption(language).nativeLabel;
