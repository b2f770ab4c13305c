import { hasSameMembers } from './same_members';

/**
 * A screen's `derived(inputs, compute)`: a selector that computes again only when an input has changed, so that its
 * result stays the same object and can itself be an input. The state is all that `inputs` may read: for one state they
 * are asked once.
 */
export const derivedOf =
  <State>() =>
  <const Inputs extends readonly unknown[], Value>(
    inputs: (state: State) => Inputs,
    compute: (...inputs: Inputs) => Value,
  ): ((state: State) => Value) => {
    let last: { state: State; seen: Inputs; value: Value } | undefined;
    return (state) => {
      if (last?.state === state) return last.value;
      const seen = inputs(state);
      const value = last && hasSameMembers(seen, last.seen) ? last.value : compute(...seen);
      last = { state, seen, value };
      return value;
    };
  };
