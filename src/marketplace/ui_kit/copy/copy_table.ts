import type { AppLanguage } from '../../../localisation/languages';

export type LanguageTuple = readonly [en: string, ru: string, tg: string, es: string, uz: string];

const PLACES = { en: 0, ru: 1, tg: 2, 'es-419': 3, uz: 4 } as const;

export const inLanguage = (texts: LanguageTuple, language: AppLanguage): string => texts[PLACES[language] ?? 0];

/** The reader of a page's own texts, one row a key. */
export const copyTable =
  <Key extends string | number>(table: Readonly<Record<Key, LanguageTuple>>) =>
  (language: AppLanguage, key: Key): string =>
    table[key] && inLanguage(table[key], language);
