/*
 * Checks which continuation projections pass for the held ride and version and which are refused.
 * Two full samples, one offering choices and one of a running search, are varied by spreading
 * changes over them. Passing cases must come back as the same object; refused ones must fail with
 * one shared code.
 */
import { assertPassengerDispatchContinuationProjection } from './dispatch_continuation_projection';

const rideId = '6f1c2a34-5b6d-4e7f-8a9b-0c1d2e3f4a5b';
const held = { rideId, expectedVersion: 7 };

/**
 * `option(2)` is STANDARD_2 with an uplift of 20 and a price of 112.00; the number must match the
 * place in the list, counted from one.
 */
const option = (number: number) => ({
  option_kind: `STANDARD_${number}`,
  uplift_percent: `${number}0`,
  proposed_total_exact: `11${number}.00`,
  enabled: true,
  availability: 'AVAILABLE',
});

const xl = { vehicle_class: 'XL', available: true, currency_code: 'GEL', unavailable_reason: null, total_exact: '14' };
/**
 * An unavailable class still carries a price, here the 14 taken over from `xl`.
 */
const premium = { ...xl, vehicle_class: 'PREMIUM', available: false, unavailable_reason: 'no_online_drivers' };

const choices = {
  available: true,
  rechoice_required: true,
  reason: 'CHOICES_AVAILABLE',
  ride_id: rideId,
  expected_version: 7,
  vehicle_class: 'ECONOMY',
  currency_code: 'GEL',
  current_total_exact: '10.00',
  standard_options: [option(1), option(2), option(3)],
  custom_enabled: true,
  custom_min_total_exact: '30',
  custom_max_total_exact: '20',
  custom_disabled_reason: null,
  continue_current: { enabled: true, proposed_total_exact: '10.00' },
  alternative_classes: [xl, premium],
};

/**
 * The deadline with its +02:00 offset is 10:01:30.4 UTC, 90.4 seconds after opening, which rounds
 * to the stated 90.
 */
const searching = {
  available: false,
  rechoice_required: false,
  reason: 'SEARCH_IN_PROGRESS',
  ride_id: rideId,
  expected_version: 7,
  vehicle_class: 'ECONOMY',
  search_window: {
    window_id: rideId,
    window_sequence: 1,
    vehicle_class: 'ECONOMY',
    opened_at: '2026-03-01T10:00:00.000Z',
    deadline_at: '2026-03-01T12:01:30.4+02:00',
    server_now: '2026-03-01T10:00:05.123456Z',
    window_seconds: 90,
  },
};
/**
 * Merges into the nested window, so the fields that a case leaves out stay valid.
 */
const inWindow = (change: object) => ({ ...searching, search_window: { ...searching.search_window, ...change } });

// The last case leaves `search_window` out, which counts the same as null when no search is
// running.
test.each<[string, object]>([
  ['choices', choices],
  [
    'a class without a price',
    {
      ...choices,
      alternative_classes: [
        xl,
        { ...premium, unavailable_reason: 'alternative_class_pricing_unavailable', total_exact: null },
      ],
    },
  ],
  ['a running search', searching],
  ['an assigned ride', { ...searching, reason: 'RIDE_ASSIGNED', search_window: null }],
  [
    'a new choice without prices',
    {
      ...choices,
      available: false,
      reason: 'PRICING_NOT_AVAILABLE',
      continue_current: { enabled: false, proposed_total_exact: null },
    },
  ],
])('%s pass unchanged', (_name, projection) => {
  expect(assertPassengerDispatchContinuationProjection(projection, held)).toBe(projection);
});

// The 59-second window agrees with its own deadline, so its refusal comes from the lower limit of
// 60. The window of 91 is refused because 90.4 rounds to 90. The disabled amount fails because its
// bounds are not null.
test.each<[string, unknown]>([
  ['nothing', null],
  ['another version', { ...choices, expected_version: 8 }],
  ['another case of the ride id', { ...choices, ride_id: rideId.toUpperCase() }],
  ['options out of order', { ...choices, standard_options: [option(2), option(1), option(3)] }],
  [
    'bounds of a disabled amount',
    { ...choices, custom_enabled: false, custom_disabled_reason: 'NO_CUSTOM_AMOUNT_AVAILABLE' },
  ],
  [
    "the ride's own class as alternative",
    { ...choices, alternative_classes: [xl, { ...xl, vehicle_class: 'ECONOMY' }] },
  ],
  ['one class twice', { ...choices, alternative_classes: [xl, xl] }],
  ['a free alternative', { ...choices, alternative_classes: [{ ...xl, total_exact: '0.00' }, premium] }],
  ['a reason in capitals', { ...choices, alternative_classes: [xl, { ...premium, unavailable_reason: 'No_drivers' }] }],
  ['a window below a minute', inWindow({ deadline_at: '2026-03-01T10:00:59Z', window_seconds: 59 })],
  ['a window of another length', inWindow({ window_seconds: 91 })],
  ['a day that does not exist', inWindow({ server_now: '2026-02-30T10:00:00Z' })],
  ['an assigned ride with a window', { ...searching, reason: 'RIDE_ASSIGNED' }],
  [
    'a new choice without a reason for it',
    { ...searching, rechoice_required: true, reason: 'NOT_AVAILABLE', search_window: null },
  ],
])('%s is refused', (_name, projection) => {
  expect(() => assertPassengerDispatchContinuationProjection(projection, held)).toThrow(
    'dispatch_continuation_projection_invalid',
  );
});
