/*
 * Pins the decimal helpers at their edges: the accepted grammar, the kinds of amounts, sums
 * without rounding, products rounded to cents, and bonus units after a fee.
 */
import {
  isPassengerContinuationCurrencyAmount,
  isPassengerFareExactNonnegativeDecimal,
  isPassengerFareExactSignedDecimal,
  isPassengerFareExactZero,
  passengerContinuationRoundedProductMatches,
  passengerFareExactEquationMatches,
  passengerFareNetBonusProductMatches,
  passengerFareNetBonusUnits,
} from './exact_decimal';

/**
 * 77 + 1 + 18 = 96 characters, the longest text accepted, so one more digit in front is refused
 * for length alone.
 */
const longest = `${'9'.repeat(77)}.${'1'.repeat(18)}`;

test.each([
  ['0', true],
  ['0.07', true],
  ['-12.50', true],
  [longest, true],
  [`1${longest}`, false],
  [`0.${'1'.repeat(19)}`, false],
  ['007', false],
  ['.5', false],
  ['5.', false],
  ['+5', false],
  ['1e3', false],
  ['1,5', false],
  [' 12.50', false],
  [12.5, false],
])('%p is a signed decimal: %p', (text, expected) => {
  expect(isPassengerFareExactSignedDecimal(text)).toBe(expected);
});

test('classes of amounts differ in sign, spaces and written digits', () => {
  // '-0.00' passes because its units are 0, whereas the grammar check below refuses '-0' for its
  // sign.
  expect(['12.5', '12.50', ' 12.50', '-0.00'].map(isPassengerContinuationCurrencyAmount)).not.toContain(false);
  expect(['12.500', '-1', '', null].map(isPassengerContinuationCurrencyAmount)).not.toContain(true);
  expect(isPassengerFareExactZero('-0.00')).toBe(true);
  expect(isPassengerFareExactNonnegativeDecimal('-0')).toBe(false);
  expect(isPassengerFareExactNonnegativeDecimal(' 12.50')).toBe(false);
});

// Sums near 90071992547409931 lie beyond what a double can hold exactly; bigint units keep .02 and
// .03 apart.
test.each([
  [['1.5', '0.50'], '2', true],
  [['10.00', '-12.5'], '-2.50', true],
  [['0.1', '0.2'], '0.3', true],
  [['90071992547409931.01', '0.01'], '90071992547409931.02', true],
  [['90071992547409931.01', '0.01'], '90071992547409931.03', false],
  [['1', 'x'], '1', false],
])('%p add up to %p: %p', (terms, expected, matches) => {
  expect(
    passengerFareExactEquationMatches(
      terms.map((value) => ({ value })),
      expected,
    ),
  ).toBe(matches);
});

// 3 × 0.335 = 1.005, and the half goes up to 1.01. 1.010 is refused for its third fraction digit,
// and −1 × −1 for its signs, though the product would be 1.
test.each([
  ['3', '0.335', '1.01', true],
  ['1', '1.004', '1.00', true],
  ['10', '0.125', '1.25', true],
  ['0.001', '0.001', '0.00', true],
  ['3', '0.335', '1.00', false],
  ['3', '0.335', '1.010', false],
  ['-1', '-1', '1', false],
])('%p × %p rounds to %p: %p', (a, b, expected, matches) => {
  expect(passengerContinuationRoundedProductMatches(a, b, expected)).toBe(matches);
});

test('bonus units are worth what is left after the fee', () => {
  expect(passengerFareNetBonusUnits('1.5', '0.25')).toBe('1.25');
  expect(passengerFareNetBonusUnits('0.05', '0')).toBe('0.05');
  expect(passengerFareNetBonusUnits('10', '3')).toBe('7');
  expect(passengerFareNetBonusUnits('10', '11')).toBeNull();
  // (10 − 2) × 0.5 = 4. A fee of 11 leaves no net units at all, so even an expected 0 does not
  // match.
  const bonus = { units: '10', platformFeeUnits: '2', rate: '0.5' };
  expect(passengerFareNetBonusProductMatches({ ...bonus, expected: '4' })).toBe(true);
  expect(passengerFareNetBonusProductMatches({ ...bonus, platformFeeUnits: '11', expected: '0' })).toBe(false);
});
