import { createContext, use } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { Home } from '../home';
import type { HomeState } from '../home_state';

export const CurrentHome = createContext<Home | null>(null);

export function useHome(): Home {
  const home = use(CurrentHome);
  if (!home) throw new Error('home_component_outside_home_screen');
  return home;
}

/** Draws again when the value changes, or one member of it when it is a record. */
export const useHomeValue = <T>(select: (state: HomeState) => T): T => useStore(useHome().store, useShallow(select));
