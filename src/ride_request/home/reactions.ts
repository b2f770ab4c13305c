import { shallow } from 'zustand/vanilla/shallow';
import type { Home } from './home';
import type { HomeState } from './home_state';

export type Reaction = {
  inputs: (state: HomeState) => readonly unknown[];
  /**
   * `isCurrent` holds until an input changes or the screen closes: ask it after every wait. A function that is returned
   * is called at that moment.
   */
  run: (home: Home, isCurrent: () => boolean) => unknown;
};

/** Something that the screen does when it opens and whenever one of the inputs has changed. */
export const whenever = (inputs: Reaction['inputs'], run: Reaction['run']): Reaction => ({ inputs, run });

type Watch = { reaction: Reaction; seen?: readonly unknown[]; end?: unknown };

/**
 * Runs the reactions in their order, after the step that changed the store has ended, so that none of them sees an
 * operation half done. Returns the function that ends them.
 */
export function startReactions(home: Home, reactions: readonly Reaction[]): () => void {
  const watches: Watch[] = reactions.map((reaction) => ({ reaction }));
  let hasChanged = true;
  let isReacting = false;
  let hasEnded = false;

  function finish(watch: Watch): void {
    if (typeof watch.end === 'function') watch.end();
    watch.end = undefined;
  }

  function check(watch: Watch): void {
    const { inputs, run } = watch.reaction;
    const seen = inputs(home.get());
    if (hasEnded || shallow(seen, watch.seen)) return;
    finish(watch);
    watch.seen = seen;
    watch.end = run(home, () => !hasEnded && watch.seen === seen && shallow(seen, inputs(home.get())));
  }

  function react(): void {
    if (isReacting) return;
    isReacting = true;
    try {
      while (hasChanged) {
        hasChanged = false;
        watches.forEach(check);
      }
    } finally {
      isReacting = false;
    }
  }

  const unsubscribe = home.store.subscribe(() => {
    hasChanged = true;
    if (!isReacting) void Promise.resolve().then(react);
  });
  home.work.react = react;
  react();

  return () => {
    hasEnded = true;
    unsubscribe();
    watches.forEach(finish);
  };
}
