import type { NetworkEvents } from './network.types';
import { simulatedPhone } from './simulated_phone.web';

export const network: NetworkEvents = {
  read: async () => simulatedPhone.network.read(),
  subscribe: simulatedPhone.network.subscribe,
};
