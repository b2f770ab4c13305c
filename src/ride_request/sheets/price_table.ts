/*
 * Turns loosely typed quote data into prices by ride class and into display text. Each amount is
 * tested through readFigure, which gives NaN for what it can't read; such values are skipped in
 * the table and shown as a dash in text. The amounts themselves go on to the formatters
 * unconverted.
 */
import { RIDE_CLASSES, type RideClass } from '../../core_api/ride_create_result';
import { formatCurrencyAmount, formatExactDecimalAmount, resolveRecordCurrency } from '../../localisation/exact_money';
import type { RidePriceTable } from '../records';

export const rideClassTexts = { ECONOMY: 'home.rideEconomy', XL: 'home.rideXL', PREMIUM: 'home.ridePremium' } as const;

/**
 * Narrower than Number(): '12.50', '.5' and '1e3' pass, while '0x10' and a text of blanks don't.
 */
const DECIMAL = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i;

/** For comparing only: shown amounts stay decimal text. Null and the empty text count as 0. */
export function readFigure(value: unknown): number {
  if (value === null || value === '') return 0;
  if (typeof value === 'number') return value;
  return typeof value === 'string' && DECIMAL.test(value) ? Number(value) : Number.NaN;
}

export const isPositiveFigure = (value: unknown): boolean =>
  Number.isFinite(readFigure(value)) && readFigure(value) > 0;

export function normalizeRideType(value: unknown): RideClass | null {
  const name = String(value ?? '')
    .trim()
    .toUpperCase();
  return RIDE_CLASSES.find((rideClass) => rideClass === name) ?? null;
}

/** The prices of a quote's options by class; the last option of a class counts. */
export function buildPricingByRideType(pricingOptions: unknown): RidePriceTable {
  const prices: RidePriceTable = { ECONOMY: null, XL: null, PREMIUM: null };
  for (const option of Array.isArray(pricingOptions) ? pricingOptions : []) {
    const rideClass = normalizeRideType(option?.ride_type ?? option?.rideType);
    // A missing total becomes '' and is skipped below; readFigure alone would count it as 0 and
    // let it in as a price.
    const total = option?.passenger_total ?? option?.passengerTotal ?? '';
    if (rideClass === null || total === '' || !Number.isFinite(readFigure(total))) continue;
    prices[rideClass] = { total, currency: String(option.currency ?? '') };
  }
  return prices;
}

/** Amount and currency hold together wherever the text around them breaks. */
const unbroken = (text: string) => text.replaceAll(' ', '\u00a0');

/**
 * Null passes the test as 0 and goes to the formatter, while undefined gives the dash.
 */
export function moneyText(amount: unknown, currency: unknown): string {
  if (!Number.isFinite(readFigure(amount))) return '—';
  return unbroken(formatCurrencyAmount(amount, resolveRecordCurrency(currency)));
}

export function bonusText(amount: unknown): string {
  const text = Number.isFinite(readFigure(amount)) ? formatExactDecimalAmount(amount) : null;
  return text === null ? '-' : unbroken(`${text} Bonus`);
}
