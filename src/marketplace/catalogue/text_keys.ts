/*
 * Derives the keys from the English texts, so a language lacking one fails type checking.
 */
import type { enMarketplaceTexts } from './texts/en';

export type MarketplaceTextKey = keyof typeof enMarketplaceTexts;
export type MarketplaceTexts = Readonly<Record<MarketplaceTextKey, string>>;
