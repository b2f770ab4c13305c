import { hasSameMembers } from './same_members';

/** What the selectors last gave for one store, by selector. */
type Memory = Map<object, { state: object; seen: readonly unknown[]; value: unknown }>;

const memories = new WeakMap<object, Memory>();

function memoryOf(state: object): Memory {
  let memory = memories.get(state);
  if (!memory) {
    memory = new Map();
    memories.set(state, memory);
  }
  return memory;
}

/** Hands a store's memory on from one state to the next. Two screens of one kind must not overwrite each other's. */
export const passMemoryOn = (state: object, before: object): unknown => memories.set(state, memoryOf(before));

/**
 * A screen's `derived(inputs, compute)`: a selector that computes again only when an input has changed, so that its
 * result stays the same object and can itself be an input. The state is all that `inputs` may read: for one state they
 * are asked once.
 */
export const derivedOf =
  <State extends object>() =>
  <const Inputs extends readonly unknown[], Value>(
    inputs: (state: State) => Inputs,
    compute: (...inputs: Inputs) => Value,
  ): ((state: State) => Value) => {
    const select = (state: State): Value => {
      const memory = memoryOf(state);
      const last = memory.get(select) as { state: State; seen: Inputs; value: Value } | undefined;
      if (last?.state === state) return last.value;
      const seen = inputs(state);
      const value = last && hasSameMembers(seen, last.seen) ? last.value : compute(...seen);
      memory.set(select, { state, seen, value });
      return value;
    };
    return select;
  };
