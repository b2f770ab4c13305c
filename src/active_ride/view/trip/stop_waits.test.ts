/*
 * Checks the text and tone of a stop's wait line at chosen seconds after the start: free time,
 * paid time, the limits, and a wait that is over. Each case gives a stop, the seconds since
 * `START` and the text expected from the English wording.
 */
import { translate } from '../../../localisation/translate';
import { formatStopWait } from './stop_waits';

const START = '2026-03-01T10:00:00Z';
const waiting = { status: 'waiting_paid', wait_started_at: START, currency: 'tjs' };
/**
 * Lays a `wait_summary` over the running wait, so a case names just the terms it changes.
 */
const terms = (wait_summary: object) => ({ ...waiting, wait_summary });

// In the half-cent case the rate 0.145 becomes 1450 units; seven minutes make 10150, which is
// 1.015 and shows as 1.02.
test.each<[string, object, number, string | undefined]>([
  ['a phone clock behind the server', waiting, -30, 'Free wait: 2:00 left'],
  ['the last free second', waiting, 119, 'Free wait: 0:01 left'],
  ['the first paid second', waiting, 120, 'Paid waiting: 0:00 - 0.00 TJS'],
  ['only full minutes are billed', waiting, 299, 'Paid waiting: 2:59 - 2.00 TJS'],
  ['past the maximum', waiting, 4000, 'Paid waiting: 30:00 - 30.00 TJS max reached'],
  ['a cap below the maximum', terms({ paid_wait_fee_cap: 3 }), 720, 'Paid waiting: 10:00 - 3.00 TJS'],
  ['no paid minutes at all', terms({ paid_wait_max_minutes: 0 }), 720, 'Paid waiting: 0:00 - 0.00 TJS'],
  [
    "the summary's terms before the stop's, and a half cent exactly",
    { ...terms({ included_wait_seconds: 0, paid_wait_rate_per_full_minute: '0.145' }), included_wait_seconds: 500 },
    420,
    'Paid waiting: 7:00 - 1.02 TJS',
  ],
  ['the arrival in place of a start', { status: 'arrived', arrived_at: START }, 60, 'Free wait: 1:00 left'],
  ['a start that is no time', { status: 'waiting_paid', wait_started_at: 'soon' }, 500, undefined],
  ['a stop left in the free time', { ...waiting, status: 'completed' }, 500, undefined],
  [
    'a stop that was charged',
    { ...terms({ paid_wait_seconds: 125, paid_wait_amount_tjs: 2.5 }), status: 'completed' },
    9000,
    'Paid waiting: 2m 5s - 2.50 TJS',
  ],
])('the wait line: %s', (_, stop, seconds, text) => {
  const line = formatStopWait({ ...stop }, Date.parse(START) + seconds * 1000, (key) => translate('en', key));
  expect(line?.text).toBe(text);
  // The tone equals the first four letters in lower case, and both are undefined when no line is
  // due.
  expect(line?.tone).toBe(text?.slice(0, 4).toLowerCase());
});
