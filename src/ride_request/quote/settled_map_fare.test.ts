/*
 * Runs the controller on fake timers, so the settle delay passes only when a test advances it.
 * Loads that the test ends by hand show what happens to a newer request while an older one is
 * still under way.
 */
import { createSettledMapFareController, MAP_FARE_SETTLE_MS } from './settled_map_fare';

/**
 * Runs promise callbacks and timers already due without using up the delay. A load starts in such
 * a callback, even with a delay of 0.
 */
const turn = () => jest.advanceTimersByTimeAsync(0);

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

/** A load that ends when the test says so. */
function heldLoad() {
  const ends: { resolve?: (value: string) => void; reject?: (failure: Error) => void } = {};
  // The ends are filled in only once the load has been called, so a test has to let it start
  // first.
  const load = jest.fn(
    () =>
      new Promise<string>((resolve, reject) => {
        Object.assign(ends, { resolve, reject });
      }),
  );
  return { load, ends };
}

test('a map that lies still asks once, and a press asks at once', async () => {
  const fares = createSettledMapFareController<string>();
  const load = jest.fn(async () => 'fare');
  const first = fares.request('a', load);
  expect(fares.request('a', load)).toBe(first);
  await jest.advanceTimersByTimeAsync(MAP_FARE_SETTLE_MS - 1);
  expect(load).not.toHaveBeenCalled();
  expect(fares.request('a', load, 0)).toBe(first);
  expect(await first).toBe('fare');
  // Lets the first timer's full time pass, to show that the press did not leave a second load
  // behind.
  await jest.advanceTimersByTimeAsync(MAP_FARE_SETTLE_MS);
  expect(load).toHaveBeenCalledTimes(1);
});

test('a newer request waits for the older load and takes its place', async () => {
  const fares = createSettledMapFareController<string>();
  const old = heldLoad();
  const replaced = fares.request('a', old.load, 0);
  await turn();
  const next = jest.fn(async () => 'new fare');
  const skipped = fares.request('b', next);
  const wanted = fares.request('c', next);
  expect(await skipped).toBeNull();
  await jest.advanceTimersByTimeAsync(MAP_FARE_SETTLE_MS);
  // The delay of "c" is over, yet it has to wait for the load of "a" to end.
  expect(next).not.toHaveBeenCalled();
  // The failure of a replaced load reaches its caller as null, and its end lets "c" run.
  old.ends.reject?.(new Error('too late'));
  expect(await replaced).toBeNull();
  expect(await wanted).toBe('new fare');
  expect(next).toHaveBeenCalledTimes(1);
});

test('a cancelled request loads nothing, a failed one says why and lets the next one run', async () => {
  const fares = createSettledMapFareController<string>();
  const load = jest.fn(async () => 'fare');
  const cancelled = fares.request('a', load);
  fares.cancel();
  expect(await cancelled).toBeNull();
  await jest.advanceTimersByTimeAsync(MAP_FARE_SETTLE_MS);
  expect(load).not.toHaveBeenCalled();
  await expect(fares.request('a', () => Promise.reject(new Error('refused')), 0)).rejects.toThrow('refused');
  expect(await fares.request('a', load, 0)).toBe('fare');
});
