import type { AppLanguage } from '../../../localisation/languages';
import { findText, type LanguageTuple } from '../../texts/language_tuple';

/** A table whose keys the types don't know is asked with keys from outside, and may lack one. */
type TextOf<Key> = string extends Key ? string | undefined : number extends Key ? string | undefined : string;

/** The reader of a page's own texts, one row a key. */
export const copyTable =
  <Key extends string | number>(table: Readonly<Record<Key, LanguageTuple>>) =>
  (language: AppLanguage, key: Key): TextOf<Key> =>
    findText(table, String(key), language) as TextOf<Key>;
