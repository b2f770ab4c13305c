import type { AppLanguage } from '../../localisation/languages';

/** The languages' own names, as the marketplace's choosers show them. */
export const languageNames: Readonly<Record<AppLanguage, string>> = {
  en: 'English',
  ru: 'Русский',
  tg: 'Тоҷикӣ',
  'es-419': 'Español (Latinoamérica)',
  uz: 'O‘zbekcha',
};

const english = {
  language: 'Language',
  languageSaveError: 'Could not save the language. Choose it again.',
};

type PresentationTexts = Readonly<Record<keyof typeof english, string>>;

const texts: Readonly<Record<AppLanguage, PresentationTexts>> = {
  en: english,
  ru: { language: 'Язык', languageSaveError: 'Не удалось сохранить язык. Выберите его ещё раз.' },
  tg: { language: 'Забон', languageSaveError: 'Забон нигоҳ дошта нашуд. Онро аз нав интихоб кунед.' },
  'es-419': { language: 'Idioma', languageSaveError: 'No se pudo guardar el idioma. Elígelo de nuevo.' },
  uz: { language: 'Til', languageSaveError: 'Til saqlanmadi. Uni qaytadan tanlang.' },
};

export const presentationText = (language: AppLanguage, key: keyof PresentationTexts): string =>
  (texts[language] ?? english)[key];
