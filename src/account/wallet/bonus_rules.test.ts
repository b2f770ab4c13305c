/*
 * Checks the rules for showing Bonus data without a screen or a server: how history entries merge,
 * how codes become words, how amounts and rates are written, and what guests and invitations get.
 * Expected texts are the English ones.
 */
import { translate } from '../../localisation/translate';
import { buildBonusHistoryRows } from './bonus_history';
import {
  formatWalletBonus,
  guestBenefitKeys,
  localValueLine,
  referralInvitation,
  translateBonusReason,
  translateBonusStatus,
} from './bonus_texts';

/**
 * Fixes the language, so the expectations don't depend on any preference.
 */
const t = (key: string) => translate('en', key);

test("a ride's entries make one row that tells how its Bonus ended; the others keep their own", () => {
  // The entries cover the awkward cases: a ride id with a blank before it, an entry without a
  // date, and one without a status.
  const rows = buildBonusHistoryRows(
    [
      { id: '1', display_label: 'bonus_received', created_at: '2026-05-01T09:00' },
      { id: '2', ride_id: 'r', status: 'held', amount: '9', created_at: '2026-05-02T10:00' },
      { id: '3', ride_id: 'r', status: 'captured', amount: '7', created_at: '2026-05-02T10:20' },
      {
        id: '4',
        ride_id: ' r',
        status: 'released',
        amount: '2',
        created_at: '2026-05-02T10:21',
        ledger_journal_id: 'j',
      },
      { id: '5', operation_type: 'manual_adjustment' },
      { id: '6', ride_id: 's', status: 'canceled', created_at: '2026-05-03T08:05' },
      { id: '7', ride_id: 's', status: 'hold', created_at: '2026-05-03T08:00' },
    ],
    t,
  );
  // Order and number of rows are checked, but of each row only the fields named here. Ride r takes
  // status and amount from the capture, and date and journal from the release a minute later,
  // since the capture has no journal. The entry without a date comes last.
  expect(rows).toMatchObject([
    { id: 'ride:s', status: 'Held', count: 2 },
    {
      title: 'Ride Bonus activity',
      status: 'Captured',
      amount: '7',
      created_at: '2026-05-02T10:21',
      ledger_journal_id: 'j',
      count: 3,
    },
    { id: 'item:1', title: 'bonus Received', status: 'Posted' },
    { id: 'item:5', title: 'manual adjustment', status: 'manual adjustment' },
  ]);
});

// The last column shows where the two differ. An unknown reason is shown in its normalised form,
// so "Hold-Released" becomes "hold released", while a status is searched for a known word and
// yields "Released".
test.each([
  ['Hold-Released', 'Released', 'hold released'],
  ['canceled', 'Cancelled', 'canceled'],
  ['Already-Claimed', 'Already claimed', 'Already claimed'],
  ['source unavailable', 'Source unavailable', 'Source unavailable'],
  ['quota_reached', 'quota reached', 'quota reached'],
])('"%s" as a status and as a reason', (code, status, reason) => {
  expect([translateBonusStatus(code, t), translateBonusReason(code, t)]).toEqual([status, reason]);
});

test('amounts are rounded on their digits, and a rate counts only with its currency', () => {
  // As a binary number 1.005 lies slightly below its written value and would round to 1.00.
  // Getting 1.01 shows that the digits themselves are rounded.
  expect([7, '1.005', 'much'].map(formatWalletBonus)).toEqual(['7.00 Bonus', '1.01 Bonus', '0.00 Bonus']);
  const valuation = { local_currency_per_bonus: 2.5, currency_code: ' tjs' };
  expect(localValueLine(valuation, t)).toBe('1 Bonus ≈ 2.50 TJS');
  // Each change spoils one of the conditions and leaves the others as they were, so every one of
  // them has to be enough to withhold the rate.
  for (const change of [{ local_currency_per_bonus: 0 }, { currency_code: '' }, { status: 'NOT_CALCULABLE' }]) {
    expect(localValueLine({ ...valuation, ...change }, t)).toBe('Local Bonus value is temporarily unavailable');
  }
});

test('a guest reads only benefits that the app knows', () => {
  // "menu.title" is a text of the app but no benefit, so it is dropped. When nothing known is
  // left, the full list of six stands in.
  expect(guestBenefitKeys({ message_keys: ['menu.title', 'bonus.guestBenefitUtility'] })).toHaveLength(1);
  expect(guestBenefitKeys({ message_keys: ['menu.title'] })).toHaveLength(6);
});

// The brand comes from the policy, then from the context, then from the built-in name. The second
// template lacks the place for the code, so the app's own sentence replaces it.
test.each([
  [{ message_template: 'Take {code}', brand_name: 'ACME' }, 'ORVA', 'ACME', /^Take AB12$/],
  [{ message_template: 'Join {brand}' }, 'ORVA', 'ORVA', /^Join ORVA with my referral code: AB12\./],
  [null, null, 'VESK', /^Join VESK with my referral code: AB12\./],
])('an invitation under the policy %j always carries the code', (policy, contextBrand, title, message) => {
  expect(referralInvitation({ code: 'AB12', contextBrand }, policy, t)).toEqual({
    title,
    message: expect.stringMatching(message),
  });
});
