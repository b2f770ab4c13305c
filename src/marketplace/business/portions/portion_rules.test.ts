/*
 * Checks the rules behind the portion pages without rendering anything: the refusal text, the
 * preparation that is sent, totals, references and two texts from the protocol folder. Most cases
 * are tables of input and expected result. The preparation tests share one parsed portion in which
 * one line has only a suggestion and the other only a saved entry, so each source is tried by
 * itself.
 */
import { fulfillmentIssue, pickupPackageSummary } from '../../protocol/fulfillment_copy';
import { businessOrderReference, exactTotal } from './portion_display';
import { portionRecord } from './portion_records';
import { hasExpiryIssue, hasUnsavedFacts, preparationLines, unavailableReason } from './preparation';

const lines = [{ id: 'a' }, { id: 'b' }];

// The code word takes 21 characters and the joined "; note: " 8, so a note of 971 reaches exactly
// 1000 and passes, while 972 makes 1001 and gives null. The order b, a comes back as a, b because
// the ids follow the lines. A repeated id fails since one line matches two selections.
test.each([
  [[], '  ', 'SELLER_CANNOT_FULFILL'],
  [['b', 'a'], ' sold out ', 'SELLER_CANNOT_FULFILL; items: a, b; note: sold out'],
  [['a', 'a'], '', null],
  [['foreign'], '', null],
  [[], 'x'.repeat(971), `SELLER_CANNOT_FULFILL; note: ${'x'.repeat(971)}`],
  [[], 'x'.repeat(972), null],
])('the reason for refusing %j', (selected, note, reason) => {
  expect(unavailableReason(lines, selected, note)).toBe(reason);
});

describe('the preparation that is sent', () => {
  // Parsed with the real schema, so defaults and stripped keys are the same as in the app.
  const portion = portionRecord.parse({
    ...{ id: 'p', business_id: 'shop', order_id: 'o', status: 'PREPARING', current_revision: 1 },
    lines: [{ id: 'a', suggested_preparation: { batch_reference: 'B7' } }, { id: 'b' }],
    fulfillment: { data: { lines: { b: { actual_quantity: '2', package_count: 1, package_labels: ['x, y'] } } } },
  });

  test('is the suggestion or the saved entry of a line that nobody typed in', () => {
    // The strict comparison also proves that line a has no actual_quantity key at all, rather than
    // one set to undefined. The saved label "x, y" stays a single label because arrays aren't
    // split at commas.
    expect(preparationLines(portion, {})).toStrictEqual([
      { order_line_id: 'a', package_count: null, package_labels: [], batch_reference: 'B7', expiry_date: null },
      {
        order_line_id: 'b',
        actual_quantity: '2',
        package_count: 1,
        package_labels: ['x, y'],
        batch_reference: null,
        expiry_date: null,
      },
    ]);
  });

  // An empty count becomes 0, as Number('') is 0, whereas a word gives NaN and is sent as null.
  test.each([
    [{ actual_quantity: '2,5' }, { actual_quantity: '2.5' }],
    [{ package_count: '' }, { package_count: 0 }],
    [{ package_count: 'two' }, { package_count: null }],
    [{ package_labels: ' A ,, B,' }, { package_labels: ['A', 'B'] }],
    [{ expiry_date: ' 31.12.2026 ' }, { expiry_date: '2026-12-31' }],
  ])('for the typed %j', (typed, sent) => {
    // Index 1 is line b. The draft replaces its saved entry as a whole, so only the typed field is
    // compared.
    expect(preparationLines(portion, { b: typed })[1]).toMatchObject(sent);
    expect(hasExpiryIssue(portion, { b: typed })).toBe(false);
  });

  test('counts as unsaved only where it differs from the saved facts, however they were typed', () => {
    // Repeats the suggestion for line a, so that the labels are the only possible difference. " ,
    // " yields no labels and equals the saved state.
    const a = { batch_reference: 'B7' };
    expect(hasUnsavedFacts(portion, { a: { ...a, package_labels: ' , ' } })).toBe(false);
    expect(hasUnsavedFacts(portion, { a: { ...a, package_labels: 'Red' } })).toBe(true);
  });

  // A day that doesn't exist and a date with a time must both be reported as issues.
  test.each(['30.02.2026', '31.12.2026 10:00'])('is held back by the expiry %s', (expiry_date) => {
    expect(hasExpiryIssue(portion, { b: { expiry_date } })).toBe(true);
  });
});

// Trailing zeros count towards the scale, and six decimal places still add up where seven give
// null. The number 2 fails because amounts must be strings.
test.each([
  [['10.5', '2.25'], '12.75 TJS'],
  [['10.50', '2.00'], '12.50 TJS'],
  [['0.1', '0.000001'], '0.100001 TJS'],
  [[], null],
  [['1', 2], null],
  [['1.0000001'], null],
  [['5', '-1'], null],
])('the total of %j', (amounts, total) => {
  expect(
    exactTotal(
      amounts.map((amount) => ({ amount, currency: 'TJS' })),
      'en',
    ),
  ).toBe(total);
});

// The amounts are equal and valid, so the currencies alone cause the null.
test('two currencies have no total', () => {
  expect(
    exactTotal(
      ['TJS', 'RUB'].map((currency) => ({ amount: '1', currency })),
      'en',
    ),
  ).toBeNull();
});

test.each([
  [{ order_id: '0a1b2c3d-0000-4000-8000-123456abcdef', id: 'p' }, '#56ABCDEF'],
  [{ order_id: '', id: 'p-7' }, 'p-7'],
  [{}, null],
])('the reference of %j', (record, reference) => {
  expect(businessOrderReference(record)).toBe(reference);
});

test.each([
  [null, ['PREPARATION_MISSING', 'PACKAGING_INCOMPLETE'], /^Enter the package count/],
  ['BATCH_OFFER_FACT_MISMATCH', ['PACKAGING_INCOMPLETE'], /^The prepared batch/],
  ['actual_weight_outside_agreement', ['PREPARATION_MISSING'], /^Quantity is outside/],
  ['order_revision_conflict', ['PREPARATION_MISSING'], /^The order changed/],
  ['OTHER', ['PREPARATION_MISSING'], /^Prepare every/],
  ['OTHER', ['OTHER'], /^null$/],
])('the issue of %s with %j', (error, blockers, text) => {
  // String() turns a missing issue into "null", which lets one column of patterns cover both
  // outcomes.
  expect(String(fulfillmentIssue('en', error, blockers))).toMatch(text);
});

// No packages and packages that are merely expected both give no summary; one accepted package
// among others isn't enough for a confirmed transfer.
test.each([
  [[], null],
  [['EXPECTED'], null],
  [['EXPECTED', 'INSPECTED'], 'Waiting for the recipient to confirm.'],
  [['ACCEPTED', 'EXPECTED'], 'The transfer is not complete.'],
  [['ACCEPTED', 'ACCEPTED'], 'Transfer confirmed.'],
])('the summary of packages that are %j', (states, summary) => {
  expect(
    pickupPackageSummary(
      'en',
      states.map((state) => ({ state })),
    ),
  ).toBe(summary);
});
