/*
 * Loads one language's marketplace texts on demand and adds the keys that share a text with
 * another key, so that callers get one flat table.
 */
import type { AppLanguage } from '../../localisation/languages';
import { SHARED_TEXTS } from './shared_texts';
import type { MarketplaceTexts } from './text_keys';

/**
 * The imports sit inside functions, so a language's file is loaded only when that language is
 * read.
 */
const readFile: Record<AppLanguage, () => Promise<MarketplaceTexts>> = {
  en: () => import('./en').then((file) => file.enMarketplaceTexts),
  ru: () => import('./ru').then((file) => file.ruMarketplaceTexts),
  tg: () => import('./tg').then((file) => file.tgMarketplaceTexts),
  'es-419': () => import('./es_419').then((file) => file.esMarketplaceTexts),
  uz: () => import('./uz').then((file) => file.uzMarketplaceTexts),
};

/** One language's marketplace texts, but for the short action labels, which lie in `localisation/action_texts`. */
export async function readCatalogue(language: AppLanguage): Promise<Readonly<Record<string, string>>> {
  const texts = await readFile[language]();
  const shared = Object.entries(SHARED_TEXTS).map(([key, source]) => [key, texts[source]] as const);
  // Shared keys are spread last, so they win over a key of the same name.
  return { ...texts, ...Object.fromEntries(shared) };
}
