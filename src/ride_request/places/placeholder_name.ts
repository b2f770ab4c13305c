import type { TextKey, TranslateText } from '../../localisation/text_keys';

const PLACEHOLDER_KEYS: TextKey[] = ['home.chooseDestination', 'home.pinnedDropoff', 'home.destination'];

const plain = (text: string) => text.trim().toLowerCase();

/** Whether a destination is called by a text, in the language of `t`, that stands where there is no name. */
export const isPlaceholderName = (name: string, t: TranslateText): boolean =>
  PLACEHOLDER_KEYS.some((key) => plain(t(key)) === plain(name));
