import { knownText } from '../../../localisation/known_text';
import type { AppLanguage } from '../../../localisation/languages';
import type { Translate } from '../../../localisation/text_keys';

/** Gives the key itself when the catalogue has no text for it. */
export type { Translate };

const languageOfBack: Readonly<Record<string, AppLanguage>> = {
  Назад: 'ru',
  Бозгашт: 'tg',
  Orqaga: 'uz',
  Volver: 'es-419',
};

/** For controls that are given only `t`. The catalogue's words for "Back" must stay exactly these. */
export const languageFromT = (t: Translate): AppLanguage => languageOfBack[t('kelvo.back')] ?? 'en';

export const catalogueText = (t: Translate | undefined, key: string): string | undefined => t && knownText(t, key);
