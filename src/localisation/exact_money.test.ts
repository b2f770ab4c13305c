import { sumExactAmounts } from './exact_money';

test.each([
  [['1.5', '2.25'], '3.75'],
  [[0.1, 0.2], '0.3'],
  [['1', 2], '3'],
  [['-1.5', '0.5'], '-1.0'],
  [['-0.5', '0.5'], '0.0'],
  [['9007199254740993', '0.01'], '9007199254740993.01'],
  [[], '0'],
  [['1', ' 2'], null],
  [['1e3'], null],
  [['1', null], null],
])('%j add up to %p', (amounts, sum) => {
  expect(sumExactAmounts(amounts)).toBe(sum);
});
