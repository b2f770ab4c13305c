import { AppState } from 'react-native';

import type { AppStateEvents, AppStateValue } from './app_state.types';

function readState(state: string | null): AppStateValue {
  return state === 'background' || state === 'inactive' ? state : 'active';
}

export const appState: AppStateEvents = {
  current: () => readState(AppState.currentState),
  subscribe(listener) {
    const subscription = AppState.addEventListener('change', (state) => listener(readState(state)));
    return () => subscription.remove();
  },
};
