import { decimalText } from '../toolkit/decimal_text';
import { textOf } from '../toolkit/lenient_values';
import type { AppLanguage } from './languages';

const PLAIN = /^(-?)(\d+)(?:\.(\d+))?$/;
const WITH_EXPONENT = /^(-?)(\d+)(?:\.(\d+))?[eE]([+-]?\d+)$/;
const GREATEST_EXPONENT = 10_000;

const notConfirmed: Record<AppLanguage, string> = {
  en: 'Currency not confirmed',
  ru: 'Валюта не подтверждена',
  tg: 'Асъор тасдиқ нашудааст',
  'es-419': 'Moneda sin confirmar',
  uz: 'Valyuta tasdiqlanmagan',
};

/** Moves the decimal point to where the exponent puts it; null when that would make too many digits. */
function withoutExponent(text: string): string | null {
  const match = WITH_EXPONENT.exec(text);
  if (!match) return text;
  const [, sign = '', whole = '', fraction = '', exponentText] = match;
  const exponent = Number(exponentText);
  if (Math.abs(exponent) > GREATEST_EXPONENT) return null;
  const digits = whole + fraction;
  const point = whole.length + exponent;
  if (point <= 0) return `${sign}0.${'0'.repeat(-point)}${digits}`;
  if (point >= digits.length) return sign + digits.padEnd(point, '0');
  return `${sign}${digits.slice(0, point)}.${digits.slice(point)}`;
}

/** With two decimals, rounded half up on the digits: no amount passes through a float. Null for what is no amount. */
export function formatExactDecimalAmount(value: unknown): string | null {
  if (typeof value !== 'string' && !(typeof value === 'number' && Number.isFinite(value))) return null;
  const match = PLAIN.exec(withoutExponent(String(value).trim()) ?? '');
  if (!match) return null;
  const [, sign, whole = '', fraction = ''] = match;
  const cents = BigInt(whole + fraction.slice(0, 2).padEnd(2, '0')) + (Number(fraction[2] ?? 0) >= 5 ? 1n : 0n);
  return decimalText(sign ? -cents : cents, 2);
}

/** With as many decimals as the finest of the amounts, never rounded. Null when one of them is no plain amount. */
export function sumExactAmounts(values: readonly unknown[]): string | null {
  const amounts = values.map((value) => PLAIN.exec(typeof value === 'number' ? String(value) : textOf(value)));
  if (!amounts.every((amount) => amount !== null)) return null;
  const scale = Math.max(0, ...amounts.map(([, , , fraction = '']) => fraction.length));
  const sum = amounts.reduce(
    (total, [, sign, whole, fraction = '']) => total + BigInt(`${sign}${whole}${fraction.padEnd(scale, '0')}`),
    0n,
  );
  return decimalText(sum, scale);
}

export function normalizeCurrencyCode(value: unknown): string | null {
  const code = typeof value === 'string' ? value.trim().toUpperCase() : '';
  return /^[A-Z]{3}$/.test(code) ? code : null;
}

/** The currency that a record's fields agree on, or null. */
export function resolveRecordCurrency(...values: unknown[]): string | null {
  const codes = new Set(values.map(normalizeCurrencyCode).filter((code) => code !== null));
  return codes.size === 1 ? ([...codes][0] ?? null) : null;
}

export function currencyNotConfirmed(language: AppLanguage | null = 'en'): string {
  return notConfirmed[language ?? 'en'] ?? notConfirmed.en;
}

export type CurrencyAmountOptions = {
  language?: AppLanguage | null;
  invalidText?: string;
  /** "currency_required" asks for the text of `currencyNotConfirmed`. */
  missingCurrencyText?: string;
};

export function formatCurrencyAmount(amount: unknown, currency: unknown, options: CurrencyAmountOptions = {}): string {
  const text = formatExactDecimalAmount(amount);
  if (text === null) return options.invalidText ?? '—';
  const code = normalizeCurrencyCode(currency);
  if (code) return `${text} ${code}`;
  const { missingCurrencyText } = options;
  return missingCurrencyText && missingCurrencyText !== 'currency_required'
    ? missingCurrencyText
    : currencyNotConfirmed(options.language);
}
