/*
 * Checks the rules that turn raw figures and stored places into what the passenger sees or what
 * the server is told. Amounts, currencies and distances become text, or null when they can't be
 * read with certainty. A location snapshot becomes a pickup proof or a named reason against it,
 * and a stored draft keeps its confirmed pickup only under strict conditions. Many rows sit
 * directly on either side of a limit, so changing a limit or its comparison shows here.
 */
import { formatCurrencyAmount, formatExactDecimalAmount, resolveRecordCurrency } from '../localisation/exact_money';
import { formatPassengerDistanceMeters, resolvePassengerDistanceUnit } from './distance_units';
import { formatBonusAmount } from './payment/bonus_amount';
import { resolveRestoredPickupAuthority } from './places/pickup_authority';
import {
  buildPickupLocationProof,
  type PickupLocationSnapshot,
  passengerHomeVisualLocation,
} from './places/pickup_proof';

// Rounding works on the decimal digits, half away from zero: 1.005 gives 1.01, where toFixed(2)
// gives 1.00 because the binary value lies just below. The 30-digit amount would lose digits if it
// passed through a number. A result of zero drops its minus sign, and a huge exponent is refused
// instead of being written out.
test.each([
  ['1.005', '1.01'],
  [1.005, '1.01'],
  ['1.0049', '1.00'],
  ['999.995', '1000.00'],
  ['-2.675', '-2.68'],
  ['-0.004', '0.00'],
  ['007.5', '7.50'],
  [0.1 + 0.2, '0.30'],
  ['123456789012345678901234567890.125', '123456789012345678901234567890.13'],
  ['-1.25E+1', '-12.50'],
  [1e-7, '0.00'],
  ['5e-3', '0.01'],
  ['1e10001', null],
  ['1,5', null],
  ['.3', null],
  ['', null],
  [Number.NaN, null],
  [null, null],
])('the amount %p reads %p', (amount, text) => {
  expect(formatExactDecimalAmount(amount)).toBe(text);
});

test('an amount is shown with a currency that is certain, or not as if it were', () => {
  expect(formatCurrencyAmount('12.5', ' tjs ')).toBe('12.50 TJS');
  // A code that isn't three letters hides the amount as well, so no bare figure can be taken for a
  // known currency.
  expect(formatCurrencyAmount('12.5', 'tj')).toBe('Currency not confirmed');
  expect(formatCurrencyAmount('abc', null)).toBe('—');
  // Empty sources are skipped and case doesn't matter, but two sources that disagree give null;
  // neither takes precedence.
  expect(resolveRecordCurrency('tjs', 'TJS', null)).toBe('TJS');
  expect(resolveRecordCurrency('TJS', 'RUB')).toBeNull();
  expect(formatBonusAmount('12.345')).toBe('12.35 Bonus');
});

/**
 * A fixed clock, handed to the rules as an argument, lets the age limits be tested to the
 * millisecond.
 */
const now = 1_800_000_000_000;
const fix = { latitude: 30.3, longitude: -81.6, accuracy: 12 };
/**
 * Raw and published fix start out the same, so a row that changes only the raw one shows that the
 * proof is built from it.
 */
const good: PickupLocationSnapshot = {
  rawLocation: fix,
  rawUpdatedAtMs: now,
  location: fix,
  updatedAtMs: now,
  source: 'watcher',
  isFallback: false,
  mocked: false,
  devLocationPreset: null,
};

// The limits themselves still pass: 100 m, 120,000 ms of age and 5,000 ms ahead. The fallback row
// also lacks a source and pins which reason is named first. An unknown mock flag is refused on
// Android but accepted on iOS, whose name may come in mixed case.
test.each<[string, Partial<PickupLocationSnapshot>, string, string | null]>([
  ['a fresh fix', {}, 'android', null],
  ['accuracy of 100 m', { rawLocation: { ...fix, accuracy: 100 } }, 'android', null],
  ['accuracy of 100.1 m', { rawLocation: { ...fix, accuracy: 100.1 } }, 'android', 'poor_accuracy'],
  ['accuracy of 0 m', { rawLocation: { ...fix, accuracy: 0 } }, 'android', 'missing_accuracy'],
  ['a fix of two minutes ago', { rawUpdatedAtMs: now - 120_000 }, 'android', null],
  ['an older fix', { rawUpdatedAtMs: now - 120_001 }, 'android', 'stale_fix'],
  ['a fix 5 s ahead', { rawUpdatedAtMs: now + 5000 }, 'android', null],
  ['a fix further ahead', { rawUpdatedAtMs: now + 5001 }, 'android', 'stale_fix'],
  ['a fix without a time', { rawUpdatedAtMs: null }, 'android', 'missing_timestamp'],
  ['a latitude beyond the pole', { rawLocation: { ...fix, latitude: 90.5 } }, 'android', 'invalid_coordinates'],
  ['no fix at all', { rawLocation: null, location: null }, 'android', 'missing_fix'],
  ['a fallback without a source', { isFallback: true, source: null }, 'android', 'fallback_fix'],
  ['a fix without a source', { source: null }, 'android', 'missing_source'],
  ['a mocked fix', { mocked: true }, 'android', 'mocked_fix'],
  ['an unknown mock flag on Android', { mocked: null }, 'android', 'unknown_mock_status_android'],
  ['an unknown mock flag on iOS', { mocked: null }, 'iOS', null],
  ['a developer preset', { devLocationPreset: 'town' }, 'android', 'dev_preset_disabled'],
  ['another platform', {}, 'web', 'unsupported_platform'],
])('%s as a pickup proof on %#', (_what, change, platform, reason) => {
  const outcome = buildPickupLocationProof({ ...good, ...change }, platform, now);
  expect(outcome.ok ? null : outcome.reason).toBe(reason);
});

test('the map shows the published fix, and the raw one only when that is too old to prove a pickup', () => {
  // The two fixes differ by 0.1 degrees of latitude, so the result tells which one was drawn. Here
  // the raw fix is 500 s old and the published one is new.
  const snapshot = { ...good, rawLocation: { ...fix, latitude: 30.4 }, rawUpdatedAtMs: now - 500_000 };
  expect(buildPickupLocationProof(snapshot, 'android', now)).toEqual({ ok: false, reason: 'stale_fix' });
  expect(passengerHomeVisualLocation(snapshot, 'android', now)).toEqual({ lat: 30.3, lon: -81.6 });
  // Now it is the other way round: the published fix is 130 s old, past the 120 s limit, and the
  // raw one is current.
  const indoors = { ...snapshot, rawUpdatedAtMs: now, updatedAtMs: now - 130_000 };
  expect(passengerHomeVisualLocation(indoors, 'android', now)).toEqual({ lat: 30.4, lon: -81.6 });
});

// A shift of 2e-7 degrees, about 2 cm, already voids the confirmation. An earlier schema loses it
// even when the points are equal.
test.each([
  ['the same points', 'passenger_request_ride_draft_v3', 0, true],
  ['points that have moved apart', 'passenger_request_ride_draft_v3', 2e-7, false],
  ['an earlier draft', 'passenger_request_ride_draft_v2', 0, false],
])('a restored pickup stays confirmed: %s', (_what, schema, moved, confirmed) => {
  const pickup = { lat: 30, lon: -81 };
  const away = { lat: 30 + moved, lon: -81 };
  const confirmation = { kind: 'passenger_explicit', confirmedAtMs: now, pickup: away };
  const restored = resolveRestoredPickupAuthority({ schema, pickup, confirmedPickup: away, confirmation });
  // Point and time of the confirmation stand or fall together, while the pickup itself is restored
  // in each case.
  expect(restored).toEqual({
    pickup,
    confirmedPickup: confirmed ? pickup : null,
    explicitConfirmationAtMs: confirmed ? now : null,
  });
});

// The switch to the larger unit comes at 1000 m and at a tenth of a mile, which is 160.9344 m.
// Below that, 150 m is 492.1 ft and reads 492 ft. Zero is a distance; a negative figure is not.
test.each([
  [999.4, 'km', '999 m'],
  [1000, 'km', '1.0 km'],
  [1449, 'km', '1.4 km'],
  [1450, 'km', '1.5 km'],
  [150, 'mi', '492 ft'],
  [160.9344, 'mi', '0.1 mi'],
  [0, 'mi', '0 ft'],
  [-1, 'km', null],
] as const)('%p m in %s reads %p', (meters, unit, text) => {
  expect(formatPassengerDistanceMeters(meters, unit)).toBe(text);
});

// The rows go down in rank: the unit the ride was priced in, then the ride's country if it differs
// from the app's, then the app's stated unit, and last the default of the app's country.
test.each([
  ["the ride's own unit", { pricing_snapshot: { distance_unit: 'currency_per_mile' } }, 'TJ', 'km', 'mi'],
  ['an American ride seen from Tajikistan', { country_code: 'US' }, 'TJ', 'km', 'mi'],
  ['an American ride where the app says kilometres', { country_code: 'US' }, 'US', 'km', 'km'],
  ['nothing but the country', undefined, 'US', undefined, 'mi'],
])('the unit of %s', (_what, record, country_code, distance_unit, unit) => {
  expect(
    resolvePassengerDistanceUnit({ record, mobileContext: { country_code, measurement: { distance_unit } } }),
  ).toBe(unit);
});
