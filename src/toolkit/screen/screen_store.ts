import { createStore, type StoreApi } from 'zustand/vanilla';
import { passMemoryOn } from './derived';

/** The state of one long screen. Flows read and change it, reactions follow it, components draw it. */
export type ScreenStore<State> = {
  store: StoreApi<State>;
  get: () => State;
  /** What changes nothing wakes nobody. */
  set: (change: Partial<State>) => void;
  /** Lets the reactions take what has changed now, and not after the present step. `startReactions` fills it in. */
  react: () => void;
};

export function createScreenStore<State extends object>(initial: State): ScreenStore<State> {
  const store = createStore<State>(() => initial);
  // Before all others, so that every listener finds it done.
  store.subscribe(passMemoryOn);
  return {
    store,
    get: store.getState,
    set(change) {
      const state = store.getState();
      const names = Object.keys(change) as (keyof State)[];
      if (names.some((name) => !Object.is(change[name], state[name]))) store.setState(change);
    },
    react: () => {},
  };
}
