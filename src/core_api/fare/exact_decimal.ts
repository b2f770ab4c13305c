/*
 * Checks and calculates with decimal amounts held as text, without going through floating point.
 * Text is parsed into a bigint and a count of fraction digits; sums bring their terms to one scale
 * first, and products are rounded to cents before they are compared. Input that does not parse
 * gives false or null rather than an exception.
 */
import { decimalText } from '../../toolkit/decimal_text';
import { contractFailure } from '../contract_failure';

/** The value is units × 10^(−scale); the scale is the number of fraction digits as written. */
export type PassengerFareScaledInteger = { units: bigint; scale: number };

const MAX_TEXT_LENGTH = 96;
/**
 * No plus sign, exponent, leading zeros or bare point, and at most 18 fraction digits.
 */
const SIGNED_DECIMAL = /^-?(?:0|[1-9]\d*)(?:\.\d{1,18})?$/;

export function isPassengerFareExactSignedDecimal(value: unknown): value is string {
  return typeof value === 'string' && value.length <= MAX_TEXT_LENGTH && SIGNED_DECIMAL.test(value);
}

export function isPassengerFareExactNonnegativeDecimal(value: unknown): value is string {
  return isPassengerFareExactSignedDecimal(value) && !value.startsWith('-');
}

/** Tolerates spaces around the text, unlike the two grammar checks above. */
export function parsePassengerFareScaledInteger(value: unknown): PassengerFareScaledInteger | null {
  if (typeof value !== 'string') return null;
  const text = value.trim();
  if (!isPassengerFareExactSignedDecimal(text)) return null;
  const [whole = '', fraction = ''] = text.split('.');
  // The sign stays in front of the joined digits: '-0.07' becomes '-007', which is −7 at scale 2.
  return { units: BigInt(whole + fraction), scale: fraction.length };
}

export function isPassengerFareExactPositiveDecimal(value: unknown): boolean {
  const parsed = parsePassengerFareScaledInteger(value);
  return parsed !== null && parsed.units > 0n;
}

/**
 * True for '-0.00' as well; text that does not parse gives undefined, which is not 0n.
 */
export function isPassengerFareExactZero(value: unknown): boolean {
  return parsePassengerFareScaledInteger(value)?.units === 0n;
}

export function isPassengerContinuationSignedCurrencyAmount(value: unknown): boolean {
  const parsed = parsePassengerFareScaledInteger(value);
  return parsed !== null && parsed.scale <= 2;
}

/**
 * The scale counts digits as written, so 12.500 is refused though it equals 12.5.
 */
export function isPassengerContinuationCurrencyAmount(value: unknown): boolean {
  const parsed = parsePassengerFareScaledInteger(value);
  return parsed !== null && parsed.units >= 0n && parsed.scale <= 2;
}

export function isPassengerContinuationPositiveCurrencyAmount(value: unknown): boolean {
  return isPassengerContinuationCurrencyAmount(value) && isPassengerFareExactPositiveDecimal(value);
}

/** `targetScale` is never smaller than the value's own. */
export function scalePassengerFareInteger(
  value: PassengerFareScaledInteger,
  targetScale: number,
  negate = false,
): PassengerFareScaledInteger {
  // 15 at scale 0 becomes 1500 at scale 2. A target below the value's scale would give a negative
  // bigint exponent, which throws a RangeError.
  const units = value.units * 10n ** BigInt(targetScale - value.scale);
  return { units: negate ? -units : units, scale: targetScale };
}

export function addPassengerFareScaledIntegers(
  a: PassengerFareScaledInteger,
  b: PassengerFareScaledInteger,
): PassengerFareScaledInteger {
  // Units of unequal scale stand for different sizes: 1.5 and 0.50 are 15 and 50 units.
  if (a.scale !== b.scale) throw contractFailure('fare_reconsent_decimal_scale_mismatch');
  return { units: a.units + b.units, scale: a.scale };
}

export function passengerFareExactEquationMatches(
  terms: readonly { value: unknown; subtract?: boolean }[],
  expected: unknown,
): boolean {
  const result = parsePassengerFareScaledInteger(expected);
  if (!result) return false;
  const parsedTerms: { value: PassengerFareScaledInteger; subtract?: boolean }[] = [];
  for (const { value, subtract } of terms) {
    const parsed = parsePassengerFareScaledInteger(value);
    if (!parsed) return false;
    parsedTerms.push({ value: parsed, subtract });
  }
  // 1.5 + 0.50 against 2 uses scale 2: 150 + 50 = 200. With no terms the sum is 0.
  const scale = Math.max(result.scale, ...parsedTerms.map((term) => term.value.scale));
  const sum = parsedTerms.reduce(
    (total, term) => addPassengerFareScaledIntegers(total, scalePassengerFareInteger(term.value, scale, term.subtract)),
    { units: 0n, scale },
  );
  return sum.units === scalePassengerFareInteger(result, scale).units;
}

/** a × b, rounded half up to cents, is `expected`. */
export function passengerContinuationRoundedProductMatches(a: unknown, b: unknown, expected: unknown): boolean {
  const left = parsePassengerFareScaledInteger(a);
  const right = parsePassengerFareScaledInteger(b);
  const result = parsePassengerFareScaledInteger(expected);
  if (!left || !right || !result || result.scale > 2) return false;
  if (left.units < 0n || right.units < 0n || result.units < 0n) return false;
  const product = { units: left.units * right.units, scale: left.scale + right.scale };
  const cents = scalePassengerFareInteger(result, 2).units;
  // With two fraction digits or fewer there is nothing to round, and a scale below 2 would make
  // the exponent on the next line negative.
  if (product.scale <= 2) return scalePassengerFareInteger(product, 2).units === cents;
  const divisor = 10n ** BigInt(product.scale - 2);
  // 3 × 0.335 is 1005 at scale 3; the divisor is 10, and (1005 + 5) / 10 gives 101 cents. Bigint
  // division drops the remainder, which rounds half up because negative factors were refused
  // above.
  return (product.units + divisor / 2n) / divisor === cents;
}

/** What is left of bonus units after the platform's fee, or null when the fee is larger. */
export function passengerFareNetBonusUnits(units: unknown, platformFeeUnits: unknown): string | null {
  const gross = parsePassengerFareScaledInteger(units);
  const fee = parsePassengerFareScaledInteger(platformFeeUnits);
  if (!gross || !fee || gross.units < 0n || fee.units < 0n) return null;
  // 1.5 − 0.25 at scale 2 is 150 − 25 = 125, written as 1.25.
  const scale = Math.max(gross.scale, fee.scale);
  const net = scalePassengerFareInteger(gross, scale).units - scalePassengerFareInteger(fee, scale).units;
  return net < 0n ? null : decimalText(net, scale);
}

export function passengerFareNetBonusProductMatches(check: {
  units: unknown;
  platformFeeUnits: unknown;
  rate: unknown;
  expected: unknown;
}): boolean {
  // The fee is taken off before the rate is applied, so rounding happens once, on the product.
  const net = passengerFareNetBonusUnits(check.units, check.platformFeeUnits);
  return net !== null && passengerContinuationRoundedProductMatches(net, check.rate, check.expected);
}
