import type { AppStateEvents } from './app_state.types';
import { simulatedPhone } from './browser_phone/phone.web';

export const appState: AppStateEvents = {
  current: simulatedPhone.app.state,
  subscribe: simulatedPhone.app.subscribe,
};
