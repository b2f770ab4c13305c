import { retryMapPackReadiness } from './map_pack_gate';

test.each([
  [{ delayMs: 0 }, 3],
  [{ maxAttempts: 0, delayMs: 0 }, 1],
  [{ maxAttempts: 2.7, delayMs: -1 }, 2],
])('a map that stays missing is looked for as often as %j says: %i times', async (options, times) => {
  const check = jest.fn(async () => false);
  expect(await retryMapPackReadiness(check, options)).toBe(false);
  expect(check).toHaveBeenCalledTimes(times);
});
