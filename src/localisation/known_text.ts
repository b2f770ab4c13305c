import type { Translate } from './text_keys';

/** For keys that end in a code of the server: undefined where the code is newer than this app. */
export function knownText(t: Translate, key: string): string | undefined {
  const text = t(key);
  return text === key ? undefined : text;
}
