import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { secureStore } from '../platform/secure_store';
import { useCommerceLanguage } from './commerce_language';
import {
  type AppLanguage,
  DEFAULT_LANGUAGE,
  isSupportedAppLanguage,
  LANGUAGE_PREFERENCE_KEY,
  normalizeLanguage,
  resolveDeviceLocaleCode,
  resolveInitialLanguagePreference,
} from './languages';
import type { TextKey, TranslateText } from './text_keys';
import { hasLanguageTexts, loadLanguageTexts, translate } from './translate';

export type LanguagePreferenceState = {
  language: AppLanguage;
  /** Whether the stored choice has been read. */
  ready: boolean;
  /** Resolves with the language now in force; rejects, with the old one back in force, when it can't be kept. */
  setLanguagePreference: (code: AppLanguage) => Promise<AppLanguage>;
  /** The text of a key in the current language, its {fields} unfilled. */
  t: TranslateText;
};

/** The language chosen on this phone, or null before the first choice. */
export async function loadStoredLanguagePreference(): Promise<AppLanguage | null> {
  try {
    const stored = await secureStore.getItem(LANGUAGE_PREFERENCE_KEY);
    return isSupportedAppLanguage(stored) ? normalizeLanguage(stored) : null;
  } catch {
    return null;
  }
}

export async function loadLanguagePreference(): Promise<AppLanguage> {
  return resolveInitialLanguagePreference(await loadStoredLanguagePreference(), resolveDeviceLocaleCode());
}

export async function saveLanguagePreference(code: unknown): Promise<AppLanguage> {
  const language = normalizeLanguage(code);
  await secureStore.setItem(LANGUAGE_PREFERENCE_KEY, language);
  return language;
}

const LanguagePreferenceContext = createContext<LanguagePreferenceState>({
  language: DEFAULT_LANGUAGE,
  ready: true,
  setLanguagePreference: saveLanguagePreference,
  t: (key) => translate(DEFAULT_LANGUAGE, key),
});

/** Follows the wanted language as soon as its texts are there; null before the first one. */
function useReadableLanguage(wanted: AppLanguage): AppLanguage | null {
  const [readable, setReadable] = useState<AppLanguage | null>(null);
  useEffect(() => {
    let live = true;
    void loadLanguageTexts(wanted).then(() => {
      if (live) setReadable(wanted);
    });
    return () => {
      live = false;
    };
  }, [wanted]);
  return hasLanguageTexts(wanted) ? wanted : readable;
}

/** Texts in a language that is not, or not yet, the current one. */
export function useTextsIn(language: AppLanguage): TranslateText {
  const readable = useReadableLanguage(language) ?? DEFAULT_LANGUAGE;
  return useCallback((key: TextKey) => translate(readable, key), [readable]);
}

export function LanguagePreferenceProvider({ children }: { children: ReactNode }) {
  const { language: commerceLanguage, setLanguage: setCommerceLanguage } = useCommerceLanguage();
  const [appLanguage, setAppLanguage] = useState(() =>
    resolveInitialLanguagePreference(null, resolveDeviceLocaleCode()),
  );
  const [ready, setReady] = useState(false);
  const language = useReadableLanguage(commerceLanguage ?? appLanguage);

  useEffect(() => {
    let live = true;
    void loadLanguagePreference().then(async (stored) => {
      // Whoever waits for `ready` takes `language` as the stored one.
      await loadLanguageTexts(stored);
      if (!live) return;
      setAppLanguage(stored);
      setReady(true);
    });
    return () => {
      live = false;
    };
  }, []);

  const setLanguagePreference = useCallback(
    async (code: AppLanguage) => {
      if (commerceLanguage) {
        await setCommerceLanguage(code);
        return code;
      }
      setAppLanguage(normalizeLanguage(code));
      try {
        return await saveLanguagePreference(code);
      } catch (error) {
        setAppLanguage(await loadLanguagePreference());
        throw error;
      }
    },
    [commerceLanguage, setCommerceLanguage],
  );

  const t = useCallback((key: TextKey) => translate(language, key), [language]);
  const state = useMemo(
    () => language && { language, ready, setLanguagePreference, t },
    [language, ready, setLanguagePreference, t],
  );

  return state && <LanguagePreferenceContext value={state}>{children}</LanguagePreferenceContext>;
}

export function useLanguagePreference(): LanguagePreferenceState {
  return useContext(LanguagePreferenceContext);
}
