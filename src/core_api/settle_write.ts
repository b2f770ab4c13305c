import { isDefiniteRefusal } from './api_failure';

/** `isKnown` tells "the server doesn't have it" from "nobody could look". */
export type WriteOutcome<T> = { isDone: true; result: T } | { isDone: false; failure: unknown; isKnown: boolean };

type Options = {
  /** For a write that no earlier press can have caused to be refused. */
  refusalIsFinal?: boolean;
};

/**
 * Sends a write and tells what became of it: on a bad network its answer alone may be lost. `find` looks for the effect
 * of this write, not of an older one, and gives null when there is none. It is asked after a refusal too, for the press
 * after a lost answer is refused because the first one arrived.
 */
export async function settleWrite<T>(
  send: () => Promise<T>,
  find: (failure: unknown) => Promise<NonNullable<T> | null>,
  { refusalIsFinal = false }: Options = {},
): Promise<WriteOutcome<T>> {
  try {
    return { isDone: true, result: await send() };
  } catch (failure) {
    if (refusalIsFinal && isDefiniteRefusal(failure)) return { isDone: false, failure, isKnown: true };
    try {
      const result = await find(failure);
      return result === null ? { isDone: false, failure, isKnown: true } : { isDone: true, result };
    } catch {
      return { isDone: false, failure, isKnown: false };
    }
  }
}
