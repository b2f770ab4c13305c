/** The wait before a retry: `firstMs` before retry 0, twice as long before each further one, never over `longestMs`. */
export const backOffMs = (retry: number, firstMs: number, longestMs = Number.POSITIVE_INFINITY): number =>
  Math.min(longestMs, firstMs * 2 ** retry);

/** A timer that is set for longer fires at once. */
export const LONGEST_TIMER_MS = 2 ** 31 - 1;

export const sleep = (ms: number): Promise<void> => new Promise((waited) => setTimeout(waited, ms));
