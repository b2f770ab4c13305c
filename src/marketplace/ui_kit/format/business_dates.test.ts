/*
 * Checks how typed dates become stored values, how stored values turn back into typed text, and
 * how they are shown. The conversion tables give a date-only flag and a zone beside the typed
 * text, since the same text can be valid, refused or a different instant depending on them.
 * Nothing is shared between the cases.
 */
import { businessDate, businessDateEdit, businessDateInput } from './business_dates';

// A time without an offset is read by the zone's clocks: 10:00 in Dushanbe, at +05:00, is stored
// as 05:00Z. The Kolkata row crosses midnight backwards and keeps its fraction. Berlin's 03:30
// comes after the clocks have gone back, so it has one meaning.
test.each<[string, boolean, string | undefined, string]>([
  ['29.02.2024', true, undefined, '2024-02-29'],
  ['2024-02-01', true, undefined, '2024-02-01'],
  ['  ', true, undefined, '  '],
  ['01.02.2024 10:00 UTC', false, 'Asia/Dushanbe', '2024-02-01T10:00:00Z'],
  ['01.02.2024 10:00:00.500+05:00', false, undefined, '2024-02-01T10:00:00.500+05:00'],
  ['01.02.2024 10:00', false, 'Asia/Dushanbe', '2024-02-01T05:00:00Z'],
  ['01.02.2024 00:00:07.25', false, 'Asia/Kolkata', '2024-01-31T18:30:07.25Z'],
  ['27.10.2024 03:30', false, 'Europe/Berlin', '2024-10-27T02:30:00Z'],
])('%p is stored', (typed, dateOnly, zone, value) => {
  expect(businessDateEdit(typed, dateOnly, zone)).toEqual({ value, issue: null });
  // The round trip passes no zone, because the text made from a stored instant carries its own
  // offset.
  expect(businessDateEdit(businessDateInput(value), dateOnly).value).toBe(value);
});

// Order matters: 24:00 without a zone is an invalid date, not a missing zone. In Berlin 02:30 is
// skipped on 31 March and happens twice on 27 October, at 00:30Z and 01:30Z.
test.each<[string, boolean, string | undefined, string]>([
  ['29.02.2023', true, undefined, 'dateInvalid'],
  ['01.02.2024 10:00', true, undefined, 'dateInvalid'],
  ['01.02.2024', false, 'UTC', 'dateInvalid'],
  ['2024-02-01', false, 'UTC', 'dateInvalid'],
  ['01.02.2024 24:00', false, undefined, 'dateInvalid'],
  ['01.02.2024 10:00 utc', false, 'UTC', 'dateInvalid'],
  ['01.02.2024 10:00', false, undefined, 'zoneRequired'],
  ['01.02.2024 10:00', false, 'Mars/Base', 'zoneRequired'],
  ['31.03.2024 02:30', false, 'Europe/Berlin', 'timeGap'],
  ['27.10.2024 02:30', false, 'Europe/Berlin', 'timeFold'],
])('%p is refused and kept as typed', (typed, dateOnly, zone, issue) => {
  expect(businessDateEdit(typed, dateOnly, zone)).toEqual({ value: typed, issue });
});

// A plain day ignores the zone, so even Kiritimati, far ahead of UTC, doesn't shift it.
test.each<[unknown, string | undefined, string]>([
  ['2024-02-29', 'Pacific/Kiritimati', '29 February 2024'],
  ['2024-01-31T20:00:00Z', 'Asia/Dushanbe', '1 February 2024, 01:00 · Local time (UTC+05:00)'],
  ['2024-01-31T20:00:30.123456Z', 'America/New_York', '31 January 2024, 15:00 · Local time (UTC−05:00)'],
  ['2024-01-31T20:00:00Z', 'Etc/UTC', '31 January 2024, 20:00 · UTC'],
  ['2024-02-30', undefined, 'Date unknown'],
  [7, undefined, 'Date unknown'],
])('%p in %p is shown', (value, zone, shown) => {
  expect(businessDate(value, 'en', zone)).toBe(shown);
});

test.each([undefined, null, 'Mars/Base'])("by the phone's clock where the zone is %p", (zone) => {
  // Built from local fields, so the expected 23:05 holds whatever zone the test machine is in.
  const eveningHere = new Date(2024, 0, 31, 23, 5).toISOString();
  expect(businessDate(eveningHere, 'ru', zone)).toBe('31 января 2024, 23:05');
});
