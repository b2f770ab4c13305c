import { createQueue } from '../toolkit/turns';

const ANSWER_LIMIT_MS = 10_000;

/** Runs tasks strictly one after another: the phone's location service answers overlapping requests unreliably. */
export const withLocationExclusive = createQueue();

/**
 * Counts a call as failed when it hasn't answered in time, so that one lost answer can't block the queue.
 * An answer that still comes later goes to `onLate`.
 */
export function answeredInTime<T>(call: () => Promise<T>, onLate?: (answer: T) => void): Promise<T> {
  return new Promise((resolve, reject) => {
    let late = false;
    const timer = setTimeout(() => {
      late = true;
      reject(new Error('location_call_timeout'));
    }, ANSWER_LIMIT_MS);
    call()
      .then((answer) => {
        clearTimeout(timer);
        if (late) onLate?.(answer);
        else resolve(answer);
      })
      .catch((failure) => {
        clearTimeout(timer);
        reject(failure);
      });
  });
}
