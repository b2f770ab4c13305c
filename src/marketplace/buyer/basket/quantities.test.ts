/*
 * Pins down the exact arithmetic of the cart: reading and writing quantities, pricing, stepping,
 * listing what is permitted and summing. Amounts travel as text and quantities are computed as
 * bigint millionths, so no case may pass through floating point. Input that can't be used gives
 * null rather than an error.
 */
import { publicProductName } from '../../ui_kit/format/product_name';
import {
  estimateCartMoney,
  permittedQuantities,
  quantityString,
  quantityValue,
  stepCartQuantity,
  sumCartMoney,
} from './quantities';

// One whole unit is 1,000,000n, so 0.125 reads as 125,000n. A million is the largest accepted, and
// a seventh decimal is refused. The padded text equals 1 but is 33 characters long, and is refused
// too.
test.each([
  [' 0.125 ', 125_000n],
  ['.5', 500_000n],
  ['12.', 12_000_000n],
  ['2,5', 2_500_000n],
  ['1000000', 1_000_000_000_000n],
  ...['1000000.000001', '0.1234567', '-1', '1e3', '', '.', '1,2,3', '1 0', '1'.padStart(33, '0')].map(
    (text): [string, null] => [text, null],
  ),
])('reads "%s"', (text, value) => expect(String(quantityValue(text))).toBe(String(value)));

test('writes the shortest text and keeps the zeros of whole units', () => {
  expect([1_500_000n, 100_000_000n, 10_050_000n, 0n].map(quantityString)).toEqual(['1.5', '100', '10.05', '0']);
});

// Undefined rounds to the nearest: 0.125 × 3 = 0.375 gives 0.38. Null or a percentage rounds up:
// 0.101 gives 0.11, and with 10 per cent, 0.1111 gives 0.12.
test.each([
  ['0.125', '3', 2, undefined, '0.38'],
  ['0.125', '3', 2, '5', '0.40'],
  ['0.101', '1', 2, undefined, '0.10'],
  ['0.101', '1', 2, null, '0.11'],
  ['0.101', '1', 2, '10', '0.12'],
  ['0.101', '1', 2, '10.000001', null],
  ['1.005', '1', 2, undefined, '1.01'],
  ['90071992547409.93', '1000', 2, undefined, '90071992547409930.00'],
  ['333', '3', 0, undefined, '999'],
  ['0.333', '1.5', 2, undefined, null],
  ['1', '1', '2', undefined, null],
  ['1', '1', 7, undefined, null],
])('prices %s × %s at %p decimals, tolerance %p', (unit_price, quantity, currency_minor_units, tolerance, cost) => {
  expect(estimateCartMoney({ family: 'COUNT', unit_price, currency_minor_units }, quantity, tolerance)).toBe(cost);
});

/**
 * Permits 0.5, 0.75 and so on up to 2. 0.6 is off that grid, so it has no next step.
 */
const weighed = { family: 'WEIGHT', quantity_rules: { minimum: '0.5', step: '0.25', maximum: '2' } };

test.each([
  [weighed, '1', 1, '1.25'],
  [weighed, '1.75', 1, '2'],
  [weighed, '2', 1, null],
  [weighed, '0.5', -1, null],
  [weighed, '0.6', 1, null],
  [{ family: 'WEIGHT', quantity_rules: { minimum: '1', step: '0' } }, '1', 1, null],
  [{ family: 'WEIGHT' }, '1', 1, null],
  [{ family: 'COUNT' }, '3', -1, '2'],
  [{ family: 'COUNT' }, '1', -1, null],
])('steps %j from %s by %d', (offer, from, direction, next) => {
  expect(stepCartQuantity(offer, from, direction)).toBe(next);
});

// `last` is the highest quantity the steps reach, not the maximum: 20.2 in halves ends at 20. It
// isn't repeated in `first`, and is null without a maximum.
test.each([
  [{ minimum: '0.5', step: '0.5', maximum: '20.2' }, ['0.5', '1', '1.5'], '20'],
  [{ minimum: '1', step: '1', maximum: '2' }, ['1'], '2'],
  [{ minimum: '1', step: '2' }, ['1', '3', '5'], null],
  [null, [], null],
])('names the quantities that %j permits', (quantity_rules, first, last) => {
  expect(permittedQuantities({ quantity_rules })).toEqual({ first, last });
});

// Cutting comes after adding: 1.005 + 2.005 is 3.010, while 0.999 alone falls to 0.99.
test('sums exactly and cuts the rest', () => {
  const sums = [['1.005', '2.005'], ['0.999'], [], ['-1']].map((amounts) => sumCartMoney(amounts, 2));
  expect(sums).toEqual(['3.01', '0.99', '0.00', null]);
});

test("prefers a name in the buyer's language", () => {
  const item = { product_name: 'Apples', source_terms: { names: { ru: 'Яблоки' } } };
  expect(['ru', 'uz'].map((language) => publicProductName(item, language))).toEqual(['Яблоки', 'Apples']);
  expect(publicProductName(undefined, 'en')).toBe('');
});
