import type { AppLanguage } from '../../localisation/languages';

export type LanguageTuple = readonly [en: string, ru: string, tg: string, es: string, uz: string];
export type TupleTable = Readonly<Record<string, LanguageTuple>>;

const COLUMNS = { en: 0, ru: 1, tg: 2, 'es-419': 3, uz: 4 } as const;

/** A language outside the five reads English. */
export function textIn(tuple: LanguageTuple, language: AppLanguage): string {
  return tuple[COLUMNS[language]] ?? tuple[0];
}

/** For keys that come from outside: "constructor" and its kin are no rows. */
export function findText(table: TupleTable, key: string, language: AppLanguage): string | undefined {
  const tuple = Object.hasOwn(table, key) ? table[key] : undefined;
  return tuple && textIn(tuple, language);
}
