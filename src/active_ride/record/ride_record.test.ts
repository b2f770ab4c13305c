/*
 * Pins the rules by which a ride record becomes what the passenger sees. Tables of statuses,
 * drivers and fares go through the record functions, a fixture of a search handed over from the
 * home screen is accepted or refused, and the formatters are checked on edge values. Records pass
 * through readRideRecord where the sent types matter, such as a numeric driver id.
 */
import { readRideRecord } from '../../core_api/endpoints/ride';
import { translate } from '../../localisation/translate';
import {
  formatChargeAlertAmount,
  formatEtaMinutes,
  formatFareAmount,
  formatWaitMoney,
  localizeEtaText,
} from './formatters';
import { exactInitialSearchRide } from './initial_ride';
import { statusToPhase } from './phases';
import { acceptedDriverIdFromRide, getRideFareValue, mergePassengerActiveRidePayload } from './ride_record';

const t = (key: string) => translate('en', key);

// A searching status pulls even a waiting ride back, while an unknown one keeps the phase. The
// at_stop rows show that leaving the search takes both a driver id and an acceptance time; either
// alone isn't enough.
test.each([
  ['MATCHED', 'waiting', {}, 'searching'],
  ['assigned', 'waiting', {}, 'waiting'],
  ['assigned', 'searching', { driver_name: 'Sam' }, 'driver_arriving'],
  ['assigned', 'searching', {}, 'searching'],
  ['at_pickup', 'searching', {}, 'waiting'],
  ['ongoing', 'waiting', {}, 'in_progress'],
  ['canceled', 'waiting', {}, 'completed'],
  ['teleporting', 'in_progress', {}, 'in_progress'],
  ['at_stop', 'in_progress', { driver_id: 'd1', accepted_at: 'today' }, 'in_progress'],
  ['at_stop', 'searching', { driver_id: 'd1', driver_accepted_at: 'today' }, 'driver_arriving'],
  ['at_stop', 'searching', { driver_id: 'd1' }, 'searching'],
  ['at_stop', 'searching', { accepted_at: 'today' }, 'searching'],
  ['scheduled', 'searching', { driver_id: 'd1', accepted_at: 'today' }, 'searching'],
] as const)('the status %s in the phase %s with %j gives %s', (status, phase, fields, expected) => {
  expect(statusToPhase(status, phase, { status, ...fields })).toBe(expected);
});

// A driver named while the ride is still matching was only offered it, so d1 is ignored. In the
// last row accepted_at counts as an assignment, but the broken snapshot yields no id to return.
test.each([
  [{ status: 'matching', driver_id: 'd1' }, null],
  [{ status: 'accepted', driver_id: 7 }, '7'],
  [{ status: 'accepted', driver_id: null, driver_snapshot: { id: ' d2 ' } }, 'd2'],
  [{ status: 'accepted', driver_snapshot: 'broken', accepted_at: 'today' }, null],
])('the accepted driver of %j is %s', (sent, expected) => {
  expect(acceptedDriverIdFromRide(readRideRecord(sent))).toBe(expected);
});

test("the passenger's view wins the merge, except where it is silent or has nothing to say of the dispatch", () => {
  const ride = {
    status: 'matching',
    price: '9',
    driver_id: 'd1',
    dispatch_continuation: { a: 1 },
    max_offers_per_ride: 3,
  };
  // The null driver wins because driver_id is not a dispatch field. The empty continuation counts
  // as silent and leaves the ride's own in place, whereas 0 is a readable value and replaces 3.
  const active = readRideRecord({ driver_id: null, dispatch_continuation: {}, max_offers_per_ride: 0 }) ?? {};
  expect(mergePassengerActiveRidePayload(ride, active)).toEqual({ ...ride, driver_id: null, max_offers_per_ride: 0 });
});

// The first amount has more digits than a number can hold, so it must stay text. A negative price
// ends the lookup instead of falling through to the fare of 5; a null price does fall through.
test.each([
  [{ price: '90071992547409.935', fare: 1 }, '90071992547409.935'],
  [{ price: -1, fare: 5 }, null],
  [{ price: null, pricing_snapshot: { total: 7.5 } }, '7.5'],
  [{}, null],
])('the fare of %j is %s', (ride, expected) => expect(getRideFareValue(ride)).toBe(expected));

describe('the record that the home screen hands over', () => {
  // The record's version is text and expected_version a number, yet they must match, as must the
  // class in either letter case.
  const handed = (deadline_at: string, change = {}) => ({
    id: 'r1',
    version: '3',
    ride_type: 'xl',
    dispatch_continuation: {
      available: false,
      rechoice_required: false,
      reason: 'SEARCH_IN_PROGRESS',
      ride_id: 'r1',
      expected_version: 3,
      vehicle_class: 'XL',
      search_window: {
        window_id: 'w',
        vehicle_class: 'XL',
        window_seconds: 180,
        server_now: '2001-01-01T10:00:00Z',
        deadline_at,
      },
    },
    ...change,
  });
  // Exactly the 180 seconds of the window after server_now.
  const running = '2001-01-01T10:03:00Z';

  test("is taken whatever the phone's clock says", () => {
    expect(exactInitialSearchRide('r1', handed(running))).toEqual(handed(running));
  });

  test.each([
    ['with no time left', handed('2001-01-01T10:00:00Z')],
    ['of another ride', handed(running, { id: 'r2' })],
    ['of another version', handed(running, { version: 4 })],
    ['of no known class', handed(running, { ride_type: 'BUS' })],
    ['when there is none', undefined],
  ])('is refused %s', (_, candidate) => expect(exactInitialSearchRide('r1', candidate)).toBeNull());
});

test('times and amounts read as the passenger expects', () => {
  // Minutes round up to at least one, so 0 still reads as 1 min; negative or missing times give no
  // text.
  expect([0, 2.5, -1, null].map((minutes) => formatEtaMinutes(minutes, t))).toEqual(['1 min', '3 min', null, null]);
  expect(['7 MINS', '4,5m', 'in 7 min', ' '].map((text) => localizeEtaText(text, t))).toEqual([
    '7 min',
    '5 min',
    'in 7 min',
    null,
  ]);
  expect([formatWaitMoney('12.345', 'TJS'), formatWaitMoney(0, 'TJS'), formatWaitMoney(1, ' ')]).toEqual([
    '+12.35 TJS',
    null,
    null,
  ]);
  // A charge alert always gets a figure here, with negatives shown as zero, while a missing fare
  // gives null and a fare of 0 is a real amount.
  expect([formatChargeAlertAmount(-3, 'USD'), formatChargeAlertAmount(3, null)]).toEqual(['0.00', '3.00']);
  expect([formatFareAmount('0', 'usd'), formatFareAmount(null, 'USD')]).toEqual(['0.00 USD', null]);
});
