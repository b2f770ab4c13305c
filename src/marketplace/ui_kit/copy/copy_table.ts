import type { AppLanguage } from '../../../localisation/languages';
import { type LanguageTuple, textIn } from '../../catalogue/language_tuple';

/** The reader of a page's own texts, one row a key. */
export const copyTable =
  <Key extends string | number>(table: Readonly<Record<Key, LanguageTuple>>) =>
  (language: AppLanguage, key: Key): string =>
    table[key] && textIn(table[key], language);
