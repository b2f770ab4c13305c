/*
 * Tests the limits of `deliveryLocation` with a fixed time passed as `now`.
 */
import { deliveryLocation } from './location_payload';

const fix = { lat: 38.56, lon: 68.78, accuracy: 12.5, timestamp: 1_000_000 };

test('a fix is evidence for a minute', () => {
  // The age is exactly 60,000 ms, the last one accepted.
  expect(deliveryLocation(fix, false, 1_060_000)).toMatchObject({
    lat: '38.56',
    accuracy_m: '12.5',
    observed_at: '1970-01-01T00:16:40.000Z',
  });
});

// In turn: a millisecond too old, from the future, mocked, mocking unknown, no accuracy radius, no
// fix.
test.each([
  [fix, false, 1_060_001],
  [fix, false, 999_999],
  [fix, true, 1_000_000],
  [fix, undefined, 1_000_000],
  [{ ...fix, accuracy: 0 }, false, 1_000_000],
  [null, false, 1_000_000],
])('%j, mocked %p, at %p is refused', (given, mocked, now) => {
  expect(() => deliveryLocation(given, mocked, now)).toThrow('CURRENT_DEVICE_PIPELINE_FIX_REQUIRED');
});
