/*
 * Derives the keys from the English texts, so `MarketplaceTexts` requires each of them.
 */
import type { enMarketplaceTexts } from './en';

export type MarketplaceTextKey = keyof typeof enMarketplaceTexts;
export type MarketplaceTexts = Readonly<Record<MarketplaceTextKey, string>>;
