/*
 * Checks the rules behind the account screens as plain functions, without drawing anything. Raw
 * summary fields go through the passenger summary schema before they reach the menu and profile
 * rules, so the cases cover parsing and formatting together. The expected texts are mostly the
 * English ones, looked up with the real translations. The last test has to load the Russian texts
 * before it compares against them.
 */
import { passengerProfileSummary } from '../core_api/passenger_summary';
import { loadLanguageTexts, translate } from '../localisation/translate';
import { getInitials, menuEntries, menuFigures, verificationPrompt } from './menu/menu_rules';
import { isSavableEmail, profileRows } from './profile/profile_rules';
import { labelFor, subtitleFor } from './saved_place_texts';
import { isFormValid } from './verification/verification_rules';

const t = (key: string) => translate('en', key);
const summary = (fields: object) => passengerProfileSummary.parse(fields);

// 4.96 gives 49.6 tenths, rounded to 50, hence "5.0". A rate of 0.125 is 12.5 percent and rounds
// up to 13%. A rating that arrives as text is still read, but a rate that arrives as text counts
// as no data. In "4/0" the missing number of rides stands as 0.
test.each([
  [{ rating_avg: 4.96, rating_count: 1 }, 'rating', '★ 5.0', '1 rating'],
  [{ rating_avg: '4.85', rating_count: 20 }, 'rating', '★ 4.9', '20 ratings'],
  [{ rating_avg: 0, rating_count: 0 }, 'rating', '★ New', 'No ratings yet'],
  [{ cancellation_rate_30d: 0.125, completed_30d: 4 }, 'cancelRate', '13%', '4/0 completed · 0 cancelled'],
  [{ cancellation_rate_30d: '0.125' }, 'cancelRate', 'No data', 'No 30d activity'],
  [{}, 'rides', '0', '0 total'],
  [{ ban_status: 'temporarily_blocked' }, 'bonus', '-', 'Account: temporarily blocked'],
] as const)('the menu shows %j as its %s figure', (fields, name, value, note) => {
  expect(menuFigures(summary(fields), null, t, 'menu.noData')[name]).toMatchObject({ value, note });
});

// A blank name yields no letters, so the phone's last two digits stand in, and "P" when there is
// no phone either. Only the first two words of a name count.
test.each([
  ['  ', null, 'P'],
  ['maya', '+1 269', 'M'],
  ['анна мария петрова', null, 'АМ'],
  [null, '+1 (269) 555-0107 ', '07'],
])('the initials of %j with the phone %j', (name, phone, initials) => {
  expect(getInitials(name, phone)).toBe(initials);
});

// The status is compared regardless of case. An approved passenger gets no prompt at all, yet the
// menu entry still names the status.
test.each([
  [undefined, 'Verify your account', 'Not started'],
  ['submitted', 'Verification under review', 'Under review'],
  ['REVOKED', 'Verification needs update', 'Approval revoked'],
  ['APPROVED', null, 'Approved'],
])('the verification status %j in the menu', (status, title, subtitle) => {
  const held = summary({ passenger_verification_status: status });
  const prompt = verificationPrompt(held);
  expect(prompt && t(prompt.title)).toBe(title);
  expect(menuEntries(held, 'menu.noData', t).map((entry) => entry.subtitle)).toContain(subtitle);
});

// An empty name in the summary shows a dash, while a missing one falls back to the user's name. A
// date that cannot be read is shown as it came.
test.each([
  [{ rating_avg: null, rating_count: 2 }, 'profile.rating', '0.00 (2)'],
  [{}, 'profile.rating', '—'],
  [{ cancellation_rate_30d: 0 }, 'profile.cancellationRate30d', '0%'],
  [{}, 'profile.cancellationRate30d', '—'],
  [{ full_name: '' }, 'profile.fullName', '—'],
  [{}, 'profile.fullName', 'From the user'],
  [{ last_ride_at: 'some day' }, 'profile.lastRide', 'some day'],
])('the profile of %j has the row %s', (fields, key, text) => {
  expect(profileRows(summary(fields), { full_name: 'From the user' }, 'en')).toContainEqual([key, text]);
});

test('an e-mail address needs an at sign and a real domain, unless it is being cleared', () => {
  const addresses = ['', 'maya@example.org', 'maya@PHONE.invalid', 'maya', 'maya@phone.invalid'];
  expect(addresses.filter((address) => isSavableEmail(address, 'phone.invalid'))).toEqual(addresses.slice(0, 3));
});

// Each case changes one field of a form that is valid otherwise. Invisible direction marks,
// no-break spaces and no-break hyphens, as they come with a pasted number, do no harm to a phone;
// letters do, even beside seven digits.
test.each([
  [{}, true],
  [{ firstName: ' ' }, false],
  [{ lastName: '' }, false],
  [{ address: ' Main ' }, false],
  [{ phone: '\u202a+1\u00a0234\u2011567\u20118901\u202c' }, true],
  [{ phone: '123456' }, false],
  [{ phone: '1'.repeat(41) }, false],
  [{ phone: '555 CALL 1234' }, false],
])('verification details with %j are valid: %s', (change, valid) => {
  const form = { firstName: 'Noah', lastName: 'Newman', address: '5 Elm', phone: ' +1 (234) 567-8901 ' };
  expect(isFormValid({ ...form, ...change })).toBe(valid);
});

test.each([
  [{ kind: 'custom', label: ' Pinned drop-off ' }, 'Recent destination', 'Saved destination'],
  [{ kind: 'custom', label: 'School', address: 'School' }, 'School', 'Saved destination'],
  [{ kind: 'home', label: 'Home', address: '' }, 'Home', 'Saved home address'],
  [{ kind: 'work', label: 'The mill' }, 'Work', 'The mill'],
  [{ kind: 'work', label: 'The mill', address: '1 Mill Lane' }, 'Work', '1 Mill Lane'],
])('the saved place %j', (place, title, subtitle) => {
  expect([labelFor(place, t), subtitleFor(place, t)]).toEqual([title, subtitle]);
});

test("a placeholder counts in English and in the app's language", async () => {
  await loadLanguageTexts('ru');
  const ru = (key: string) => translate('ru', key);
  for (const label of [ru('home.destination'), 'destination']) {
    expect(labelFor({ kind: 'custom', label }, ru)).toBe(ru('savedPlaces.recentDestination'));
  }
});
