/*
 * Checks with fake timers that useArrivals counts a label's life from the page's arrival, not from
 * the moment a filter is chosen.
 */
import { act, renderHook } from '@testing-library/react-native';
import { clock } from '../../../../platform/clock';
import { type Arrival, useArrivals } from './arrivals';

const arrival = (expires_at: string) => ({
  server_time: '2026-06-01T12:00:00Z',
  discovery_labels: [{ kind: 'NEW_ARRIVAL', at: '2026-06-01T10:00:00Z', expires_at }],
});
/**
 * The labels run out 60, 120 and 180 seconds after the server time.
 */
const items = ['2026-06-01T12:01:00Z', '2026-06-01T12:02:00Z', '2026-06-01T12:03:00Z'].map(arrival);

afterEach(() => jest.useRealTimers());

test('an arrival drops out when its label runs out, also before the filter was chosen', () => {
  jest.useFakeTimers();
  const arrivedAt = clock.monotonic();
  const list = renderHook((filter: Arrival) => useArrivals(items, filter, arrivedAt), { initialProps: null });
  // The first label lapses while the filter is still null and no timer runs.
  act(() => jest.advanceTimersByTime(70_000));
  list.rerender('ANY_NEW');
  act(() => jest.advanceTimersByTime(1));
  expect(list.result.current).toEqual(items.slice(1));
  // Now 121 001 ms have passed, beyond the second label's 120 000.
  act(() => jest.advanceTimersByTime(51_000));
  expect(list.result.current).toEqual(items.slice(2));
});
