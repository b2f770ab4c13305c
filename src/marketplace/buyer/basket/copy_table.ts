import type { AppLanguage } from '../../../localisation/languages';

type Table<Texts> = Readonly<Record<AppLanguage, Texts>>;

/** The lookup of a table whose texts are asked for by position. */
export const byPosition =
  (table: Table<readonly string[]>) =>
  (language: AppLanguage, index: number): string =>
    (table[language] ?? table.en)[index] ?? '';

/** The lookup of a table whose texts have names. */
export const byName =
  <Name extends string>(table: Table<Readonly<Record<Name, string>>>) =>
  (language: AppLanguage, name: Name): string =>
    (table[language] ?? table.en)[name];
