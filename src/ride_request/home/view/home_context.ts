/*
 * Hands the current ride-request screen down the React tree and lets views subscribe to single
 * values selected from its state.
 */
import { createContext } from 'react';
import { useScreen, useScreenValue } from '../../../toolkit/screen/screen_context';
import type { Home } from '../home';
import type { HomeState } from '../home_state';

export const CurrentHome = createContext<Home | null>(null);

export const useHome = (): Home => useScreen(CurrentHome);

export const useHomeValue = <T>(select: (state: HomeState) => T): T => useScreenValue(useHome(), select);
