/** A clock may run a little behind the one that dated the fix. */
const MOST_AHEAD_MS = 5000;

/**
 * Whether a fix is at most so old by the clock that dated it: satellites tell the true time, which the server's clock
 * shows too, and other sources take the phone's.
 */
export const isFreshFix = (takenAtMs: number, oldestMs: number, nowMs: number, serverNowMs: number): boolean =>
  [nowMs, serverNowMs].some((now) => now - takenAtMs >= -MOST_AHEAD_MS && now - takenAtMs <= oldestMs);
