/** Owners and screens read the time here; rules take it as an argument. */
export interface Clock {
  /** Wall clock, milliseconds since the epoch. Set by hand on many phones: see `serverNow`. */
  now(): number;
  /** Milliseconds that only ever grow, also when the wall clock is set. Android's stand still while the phone sleeps. */
  monotonic(): number;
}
