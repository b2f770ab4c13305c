import { type Context, use, useState } from 'react';
import { useStore } from 'zustand';
import { hasSameMembers } from './same_members';
import type { ScreenStore } from './screen_store';

/** The long screen that a component is drawn in. */
export function useScreen<Screen>(current: Context<Screen | null>): Screen {
  const screen = use(current);
  if (!screen) throw new Error('component_outside_its_screen');
  return screen;
}

/** Hands out the last record again for as long as its members are the same. */
function createKeeper<T>(): (next: T) => T {
  let last: { value: T } | undefined;
  return (next) => {
    if (!last || !hasSameMembers(last.value, next)) last = { value: next };
    return last.value;
  };
}

/** Draws again when the value changes, or one member of it when it is a record. */
export function useScreenValue<State, T>(screen: ScreenStore<State>, select: (state: State) => T): T {
  const [keep] = useState(createKeeper<T>);
  return useStore(screen.store, (state) => keep(select(state)));
}
