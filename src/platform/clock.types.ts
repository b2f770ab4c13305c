/** Owners and screens read the time here; rules take it as an argument. */
export interface Clock {
  /** Wall clock, milliseconds since the epoch. */
  now(): number;
  /** Milliseconds that only ever grow, also when the wall clock is set. */
  monotonic(): number;
}
