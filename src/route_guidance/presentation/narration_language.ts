const LANGUAGE_TAG = /^[a-z]{2,3}(?:-[a-z0-9]{2,8}){0,3}$/i;

export function isWellFormedLanguageTag(value: unknown): value is string {
  return typeof value === 'string' && LANGUAGE_TAG.test(value);
}

export type NarrationLanguage = {
  language: 'ru-RU' | 'es-ES' | 'en-US';
  /** The engine doesn't narrate in the app's own language. */
  isFallback: boolean;
};

const NARRATION: Partial<Record<string, NarrationLanguage>> = {
  ru: { language: 'ru-RU', isFallback: false },
  tg: { language: 'ru-RU', isFallback: true },
  uz: { language: 'ru-RU', isFallback: true },
  es: { language: 'es-ES', isFallback: false },
  en: { language: 'en-US', isFallback: false },
};

/** The language in which Valhalla words its instructions for an app language. */
export function resolveValhallaNarrationLanguage(appLanguage: unknown): NarrationLanguage {
  const [primary = ''] = (typeof appLanguage === 'string' ? appLanguage : '').trim().toLowerCase().split(/[-_]/);
  return NARRATION[primary] ?? { language: 'en-US', isFallback: true };
}
