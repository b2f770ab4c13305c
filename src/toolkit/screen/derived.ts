import { shallow } from 'zustand/vanilla/shallow';

/**
 * A screen's `derived(inputs, compute)`: a selector that computes again only when an input has changed, so that its
 * result stays the same object and can itself be an input.
 */
export const derivedOf =
  <State>() =>
  <const Inputs extends readonly unknown[], Value>(
    inputs: (state: State) => Inputs,
    compute: (...inputs: Inputs) => Value,
  ): ((state: State) => Value) => {
    let last: { seen: Inputs; value: Value } | undefined;
    return (state) => {
      const seen = inputs(state);
      if (!last || !shallow(seen, last.seen)) last = { seen, value: compute(...seen) };
      return last.value;
    };
  };
