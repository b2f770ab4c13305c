import { decimalText } from '../../../toolkit/decimal_text';

// Quantities and money are decimal texts outside this file and whole millionths inside it.
const ONE = 1_000_000n;
const GREATEST_QUANTITY = 1_000_000n * ONE;
const GREATEST_TOLERANCE = 10n * ONE;
const HUNDRED_PERCENT = 100n * ONE;
const DECIMAL = /^(?=\.?\d)(\d*)(?:\.(\d{0,6}))?$/;

/** What an offer, or a line's snapshot of one, says about its quantities and price. */
export type QuantityTerms = {
  family?: unknown;
  quantity_rules?: { minimum?: unknown; step?: unknown; maximum?: unknown } | null;
  unit_price?: unknown;
  currency_minor_units?: unknown;
};

const isWeighed = (offer: QuantityTerms) => offer.family === 'WEIGHT' || offer.family === 'BULKY_LARGE_WEIGHT';

const isMinorUnits = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= 6;

// Not `**`: the bundler turns that into Math.pow, which refuses a BigInt.
const tenTo = (exponent: number) => BigInt('1'.padEnd(exponent + 1, '0'));

/** In millionths. Prices and sums are read without the cap of a quantity. */
export function quantityValue(text: unknown, capped = true): bigint | null {
  const plain = String(text ?? '')
    .trim()
    .replace(',', '.');
  const match = plain.length <= 32 ? DECIMAL.exec(plain) : null;
  if (!match) return null;
  const value = BigInt((match[1] ?? '') + (match[2] ?? '').padEnd(6, '0'));
  return capped && value > GREATEST_QUANTITY ? null : value;
}

export const quantityString = (value: bigint): string => decimalText(value, 6).replace(/\.?0+$/, '');

export function validCartQuantity(offer: QuantityTerms, text: string): boolean {
  const quantity = quantityValue(text);
  if (!quantity || (!isWeighed(offer) && quantity % ONE !== 0n)) return false;
  const rules = offer.quantity_rules;
  if (!rules) return true;
  const minimum = quantityValue(rules.minimum);
  const step = quantityValue(rules.step);
  const maximum = rules.maximum == null ? GREATEST_QUANTITY : quantityValue(rules.maximum);
  if (minimum === null || maximum === null || !step) return false;
  return quantity >= minimum && quantity <= maximum && (quantity - minimum) % step === 0n;
}

/** The cost, rounded half up. With a tolerance in percent (null is none), the most that it can cost, rounded up. */
export function estimateCartMoney(offer: QuantityTerms, text: string, tolerance?: string | null): string | null {
  const quantity = quantityValue(text);
  const price = quantityValue(offer.unit_price, false);
  const decimals = offer.currency_minor_units;
  if (quantity === null || price === null || !isMinorUnits(decimals) || !validCartQuantity(offer, text)) return null;
  const divisor = tenTo(12 - decimals);
  if (tolerance === undefined) return decimalText((quantity * price + divisor / 2n) / divisor, decimals);
  const percent = tolerance === null ? 0n : quantityValue(tolerance);
  if (percent === null || percent > GREATEST_TOLERANCE) return null;
  const whole = divisor * HUNDRED_PERCENT;
  return decimalText((quantity * price * (HUNDRED_PERCENT + percent) + whole - 1n) / whole, decimals);
}

/** The first quantities that an offer allows, and the last: "0.5", "1", "1.5", "20". Empty without rules. */
export function permittedQuantities({ quantity_rules: rules }: QuantityTerms): {
  first: string[];
  last: string | null;
} {
  const minimum = quantityValue(rules?.minimum);
  const step = quantityValue(rules?.step);
  const maximum = quantityValue(rules?.maximum);
  if (!minimum || !step) return { first: [], last: null };
  const last = maximum === null ? null : maximum - ((maximum - minimum) % step);
  const first = [minimum, minimum + step, minimum + 2n * step].filter((quantity) => last === null || quantity < last);
  return { first: first.map(quantityString), last: last === null ? null : quantityString(last) };
}

/** One step from the given quantity; it doesn't snap to the offer's grid. */
export function stepCartQuantity(offer: QuantityTerms, text: string, direction: number): string | null {
  const quantity = quantityValue(text);
  const withoutRules = isWeighed(offer) ? null : ONE;
  const step = offer.quantity_rules ? quantityValue(offer.quantity_rules.step) : withoutRules;
  if (quantity === null || step === null) return null;
  const next = quantity + BigInt(direction) * step;
  return next > 0n && validCartQuantity(offer, quantityString(next)) ? quantityString(next) : null;
}

/** Digits beyond the currency's decimals are cut, not rounded. */
export function sumCartMoney(amounts: readonly unknown[], minorUnits: unknown): string | null {
  if (!isMinorUnits(minorUnits)) return null;
  let sum = 0n;
  for (const amount of amounts) {
    const value = quantityValue(amount, false);
    if (value === null) return null;
    sum += value;
  }
  return decimalText(sum / tenTo(6 - minorUnits), minorUnits);
}
