/*
 * Turns raw business values into words to show. The lookups end in businessCopy, which falls back
 * to the key, so an unknown value appears as itself. Labels first pass through businessName, while
 * reasons and navigation labels try a small table of their own before that.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { idInAnyCase } from '../../runtime/core/path_forms';
import { findText } from '../../texts/language_tuple';
import { BUSINESS_TEXTS } from './business/business_texts';

/**
 * The anchors demand that the whole text matches, so a longer name containing this phrase is kept.
 */
const GENERATED_BUSINESS = /^SYNTHETIC OCH NEW MARKET BUSINESS [0-9a-f]{8}$/i;

/**
 * Several reasons share one wording; three of them lead to 'prepared'.
 */
const REASONS = new Map([
  ['BUSINESS_PROFILE_DRAFT_PREPARATION', 'prepared'],
  ['OWNER_REVIEWED_PROFILE_DRAFT', 'applied'],
  ['OWNER_WITHDREW_PROFILE_DRAFT', 'withdrawn'],
  ['SELLER_MARKET_PLACE_DRAFT', 'prepared'],
  ['OWNER_MARKET_PLACE_SUBMISSION', 'submitted'],
  ['OWNER_MARKET_PLACE_WITHDRAWAL', 'withdrawn'],
  ['OWNER_CURRENT_MARKET_PLACE_PROPOSAL', 'prepared'],
  ['OWNER_MARKET_LOCATION_SUBMISSION', 'submitted'],
]);

/**
 * Languages and keys not listed here, such as 'work', fall back to the ordinary text.
 */
const SHORT_NAV_LABELS: Partial<Record<AppLanguage, Readonly<Record<string, string>>>> = {
  tg: { orders: 'Фармоиш', tools: 'Ҳисоб', profile: 'Профил' },
  uz: { orders: 'Buyurtma', tools: 'Hisob', profile: 'Profil' },
};

/** A key without a text gives itself. */
export function businessCopy(language: AppLanguage, key: string): string {
  return findText(BUSINESS_TEXTS, key, language) ?? key;
}

/** What a person typed stays as it is; only the names of generated test businesses are replaced. */
export function businessName(value: unknown, language: AppLanguage): string {
  const text = String(value ?? '');
  return GENERATED_BUSINESS.test(text) ? `${businessCopy(language, 'test')} · DEMO` : text;
}

export function businessLabel(value: unknown, language: AppLanguage): string {
  const name = businessName(value, language);
  if (name === '') return '—';
  // An id is replaced by the word for a record instead of being shown.
  return businessCopy(language, idInAnyCase.test(name) ? 'record' : name);
}

export function businessReason(reason: unknown, language: AppLanguage): string {
  const text = String(reason ?? '');
  const key = REASONS.get(text);
  // A null reason ends as a dash, an unlisted one is shown raw.
  return key ? businessCopy(language, key) : text || '—';
}

export function businessNavLabel(language: AppLanguage, key: 'work' | 'orders' | 'tools' | 'profile'): string {
  return SHORT_NAV_LABELS[language]?.[key] ?? businessCopy(language, key);
}
