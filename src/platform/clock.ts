/*
 * Reads both clocks afresh on each call.
 */
import type { Clock } from './clock.types';

export const clock: Clock = { now: () => Date.now(), monotonic: () => performance.now() };
