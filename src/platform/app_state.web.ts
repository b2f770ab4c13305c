import type { AppStateEvents } from './app_state.types';
import { simulatedPhone } from './simulated_phone.web';

export const appState: AppStateEvents = {
  current: simulatedPhone.app.state,
  subscribe: simulatedPhone.app.subscribe,
};
