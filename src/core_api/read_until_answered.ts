import { readAgain } from '../toolkit/once_online';
import { isRefusal } from './api_failure';

/**
 * Reads now and, while no answer comes, goes on as `readAgain` does. `read` lets the failure of its request through: a
 * refusal ends it, for the server would say the same again. `onFailure` hears of each failure until the end.
 */
export function readUntilAnswered(
  read: () => Promise<boolean>,
  onFailure: (failure: unknown) => void = () => {},
): () => void {
  let end = () => {};
  let hasEnded = false;
  async function isSettled(): Promise<boolean> {
    try {
      return await read();
    } catch (failure) {
      if (!hasEnded) onFailure(failure);
      return isRefusal(failure);
    }
  }
  void isSettled().then((isDone) => {
    if (!isDone && !hasEnded) end = readAgain(isSettled);
  });
  return () => {
    hasEnded = true;
    end();
  };
}
