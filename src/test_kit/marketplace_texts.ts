import type { AppLanguage } from '../localisation/languages';
import { loadLanguageTexts, setEditionTexts, translate } from '../localisation/translate';
import { readCatalogue } from '../marketplace/texts/catalogue';

/** Gives the app the marketplace's texts as its start does, and answers with the `t` of this language. */
export async function loadMarketplaceTexts(language: AppLanguage = 'en'): Promise<(key: string) => string> {
  setEditionTexts(readCatalogue);
  await loadLanguageTexts(language);
  return (key) => translate(language, key);
}
