/*
 * Pins down how raw values, notices, blockers and catalogue keys read to a working person.
 * Marketplace texts are loaded first, since the labels depend on catalogue wording. Most
 * expectations are in English; the plainer wordings are checked in five languages.
 */
import { loadMarketplaceTexts } from '../../../../test_kit/marketplace_texts';
import { findText } from '../../../texts/language_tuple';
import { onboardingTranslate } from '../onboarding_copy';
import { OVERRIDES } from './work_label_texts';
import { workLabel, workMessages, workNotice, workReferenceLabel, workTranslation } from './work_labels';

let t: (key: string) => string;
beforeAll(async () => {
  t = await loadMarketplaceTexts('en');
});

// The rows also guard the order of the rules and their near misses. 1.005 must give 1.01, which
// rounding a binary float would miss. The first timestamp is built from local time, so its row
// holds in any time zone. 'constructor' proves that names inherited by plain objects aren't taken
// for table rows.
test.each([
  [null, '—'],
  [0, '0'],
  [false, 'No'],
  [[], 'To be confirmed'],
  ['OFFERED', 'The action result is being checked'],
  ['1.005 TJS', '1.01 TJS'],
  ['12.5 tjs', '12.5 tjs'],
  ['currency_required', 'Currency not confirmed'],
  ['АГЕНТ № 7', 'Kelvo Boy'],
  ['Market agent 2', 'Market agent 2'],
  ['HANDED_TO_COURIER', 'Handed to courier'],
  ['CONSOLIDATED_READY', 'Ready for handoff'],
  ['CASH, ACCEPTED', 'Cash, To be confirmed'],
  [`Paid ${new Date(2024, 2, 4, 21, 9).toISOString()}`, 'Paid Mar 04, 2024, 09:09 PM'],
  ['Paid 2024-13-05T07:09:00Z', 'Paid To be confirmed'],
  ['2024-03-05T07:09:00', '2024-03-05T07:09:00'],
  ['SYNTHETIC_MARKET', 'Test data'],
  ['Market not operational', 'Test data'],
  ['och.save', 'Test data'],
  ['Och yashil olma', 'Och yashil olma'],
  ['Synthetic motor oil', 'Synthetic motor oil'],
  ['PAYMENT_STATE_X', 'To be confirmed'],
  ['constructor', 'constructor'],
  ['zemraboy 0a1b2c3d-0000-4000-8000-0000ABCDEF12', 'Kelvo Boy #ABCDEF12'],
])('%j reads %p', (value, label) => {
  expect(workLabel(value, 'en')).toBe(label);
});

test.each(['en', 'ru', 'tg', 'es-419', 'uz'] as const)(
  'every plainer wording replaces its own text in %s',
  async (language) => {
    const own = onboardingTranslate(language, await loadMarketplaceTexts(language));
    const keys = Object.keys(OVERRIDES);
    // Fails when two keys share a catalogue text but differ in their plainer wording, since the
    // earlier row answers for both.
    expect(keys.map((key) => workNotice(own(key), language))).toEqual(
      keys.map((key) => findText(OVERRIDES, key, language)),
    );
  },
);

// Two phone codes yield one message, and a record without a code still asks for checking.
test.each([
  [[null], []],
  [[{}], ['Needs checking']],
  [['PHONE_POSSESSION_REQUIRED:detail', 'PHONE_REQUIRED'], ['Working phone is not verified']],
  [
    [{ code: 'NO_SUCH_CODE', detail: { blockers: ['A2_BLOCKED', { code: 'CURRENT_PERSON_REVIEW_REQUIRED' }] } }],
    ['Needs checking', 'Funds verification is not available yet', 'Personal details need review'],
  ],
  [['BUSINESS_IDENTITY_COMPLETE'], ['Complete the business identity']],
])('the blockers %j say %j', (values, messages) => {
  expect(workMessages(values, 'en', t)).toEqual(messages);
});

test('a notice hides the funds check, and only test data carry their reference', () => {
  expect([null, 'A2 blocked'].map((text) => workNotice(text, 'en'))).toEqual([
    '',
    'Funds verification is not available yet',
  ]);
  // Only the last eight characters of the reference are shown.
  expect(['SYNTHETIC_X', 'ACCEPTED'].map((value) => workReferenceLabel(value, '123456789012', 'en'))).toEqual([
    'Test data · #56789012',
    'Accepted',
  ]);
});

// Both keys have a plainer wording, yet the action label keeps even a raw 'CASH'.
test('a key gets its plainer wording unless it is a short action label', () => {
  expect(['kelvo.expires', 'kelvo.capability'].map((key) => workTranslation(key, 'CASH', 'en'))).toEqual([
    'Valid until',
    'CASH',
  ]);
});
