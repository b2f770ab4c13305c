import type { AppLanguage } from '../../localisation/languages';
import { SHARED_TEXTS } from './shared_texts';
import type { MarketplaceTexts } from './text_keys';

const readFile: Partial<Record<AppLanguage, () => Promise<MarketplaceTexts>>> = {};
const readEnglish = () => import('./texts/en').then((file) => file.enMarketplaceTexts);

/** One language's marketplace texts, but for the short action labels, which lie in `localisation/action_texts`. */
export async function readCatalogue(language: AppLanguage): Promise<Readonly<Record<string, string>>> {
  const texts = await (readFile[language] ?? readEnglish)();
  const shared = Object.entries(SHARED_TEXTS).map(([key, source]) => [key, texts[source]] as const);
  return { ...texts, ...Object.fromEntries(shared) };
}
