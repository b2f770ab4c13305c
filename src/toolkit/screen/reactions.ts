import { hasSameMembers } from './same_members';
import type { ScreenStore } from './screen_store';

export type Reaction<Screen, State> = {
  inputs: (state: State) => readonly unknown[];
  /**
   * `isCurrent` holds until an input changes or the screen closes: ask it after every wait. A function that is returned
   * is called at that moment.
   */
  run: (screen: Screen, isCurrent: () => boolean) => unknown;
};

/**
 * A screen's `whenever(inputs, run)`: something that the screen does when it opens and whenever one of the inputs has
 * changed.
 */
export const reactionsOf =
  <Screen, State>() =>
  (inputs: Reaction<Screen, State>['inputs'], run: Reaction<Screen, State>['run']): Reaction<Screen, State> => ({
    inputs,
    run,
  });

/**
 * Runs the reactions in their order, after the step that changed the store has ended, so that none of them sees an
 * operation half done. Returns the function that ends them.
 */
export function startReactions<State, Screen extends ScreenStore<State>>(
  screen: Screen,
  reactions: readonly Reaction<Screen, State>[],
): () => void {
  type Watch = { reaction: Reaction<Screen, State>; seen?: readonly unknown[]; end?: unknown };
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
    const seen = inputs(screen.get());
    if (hasEnded || hasSameMembers(seen, watch.seen)) return;
    finish(watch);
    watch.seen = seen;
    watch.end = run(screen, () => !hasEnded && watch.seen === seen && hasSameMembers(seen, inputs(screen.get())));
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

  const unsubscribe = screen.store.subscribe(() => {
    hasChanged = true;
    if (!isReacting) void Promise.resolve().then(react);
  });
  screen.react = react;
  react();

  return () => {
    hasEnded = true;
    unsubscribe();
    watches.forEach(finish);
  };
}
