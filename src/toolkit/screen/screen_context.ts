import { type Context, use } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { ScreenStore } from './screen_store';

/** The long screen that a component is drawn in. */
export function useScreen<Screen>(current: Context<Screen | null>): Screen {
  const screen = use(current);
  if (!screen) throw new Error('component_outside_its_screen');
  return screen;
}

/** Draws again when the value changes, or one member of it when it is a record. */
export const useScreenValue = <State, T>(screen: ScreenStore<State>, select: (state: State) => T): T =>
  useStore(screen.store, useShallow(select));
