/*
 * Turns loosely typed ride values into display text: minutes, waiting fees, bonuses, charges,
 * fares and ride types. Unusable amounts don't throw: some formatters answer null, so that the
 * caller can leave the text out, and the alert ones answer "0.00".
 */
import { formatCurrencyAmount, formatExactDecimalAmount } from '../../localisation/exact_money';
import { fillText } from '../../localisation/fill_text';
import type { AppLanguage } from '../../localisation/languages';
import type { TranslateText } from '../../localisation/text_keys';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';

/**
 * Answers every key with the same template, which is enough because formatEtaMinutes asks for just
 * one.
 */
const inEnglish: TranslateText = () => '{minutes} min';

export function formatEtaMinutes(minutes: number | null | undefined, t = inEnglish): string | null {
  if (minutes == null || !Number.isFinite(minutes) || minutes < 0) return null;
  // At least one minute is shown: 0 and 0.4 both give 1, and 7.5 gives 8.
  return fillText(t('activeRide.minutesShort'), { minutes: Math.max(1, Math.round(minutes)) });
}

/** The server writes its estimates in English. */
export function localizeEtaText(text: unknown, t: TranslateText): string | null {
  const stated = trimmed(text);
  // "12,5 mins" yields 12.5 and is shown as 13 minutes. Text with anything more, such as "about 5
  // min", doesn't match and is returned untranslated; empty text gives null.
  const minutes = /^(\d+(?:[.,]\d+)?)\s*(?:m|mins?|minutes?)$/i.exec(stated)?.[1];
  return minutes ? formatEtaMinutes(Number(minutes.replace(',', '.')), t) : stated || null;
}

export { passengerDispatchSearchCountdownText as formatTimerClock } from '../../ride_request/cards/dispatch_search';

/**
 * Null for zero, negative and unreadable amounts; "0.00" is left for a positive one that has no
 * exact decimal form.
 */
const positiveAmount = (amount: unknown) =>
  (numberOrNull(amount) ?? 0) > 0 ? (formatExactDecimalAmount(amount) ?? '0.00') : null;

export function formatWaitMoney(amount: unknown, currency: unknown): string | null {
  const text = positiveAmount(amount);
  return text && trimmed(currency) ? `+${text} ${trimmed(currency)}` : null;
}

export const formatBonusAlertAmount = (amount: unknown): string => positiveAmount(amount) ?? '0.00';

export function formatChargeAlertAmount(amount: unknown, currency: unknown): string {
  const text = positiveAmount(amount);
  return text ? `${text} ${trimmed(currency)}`.trim() : '0.00';
}

export function formatFareAmount(amount: unknown, currency: unknown, language?: AppLanguage): string | null {
  // An unreadable amount counts as -1 and is refused like a negative one. Zero passes, unlike in
  // positiveAmount.
  if ((numberOrNull(amount) ?? -1) < 0) return null;
  return formatCurrencyAmount(amount, currency, { language, missingCurrencyText: 'currency_required' });
}

const RIDE_TYPE_LABELS: Record<string, string> = { ECONOMY: 'Economy', XL: 'XL', PREMIUM: 'Premium' };

/** The same in every language. */
export const rideTypeLabel = (rideType: string): string => RIDE_TYPE_LABELS[rideType] ?? rideType;
