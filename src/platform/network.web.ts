import { simulatedPhone } from './browser_phone/phone.web';
import type { NetworkEvents } from './network.types';

export const network: NetworkEvents = {
  read: async () => simulatedPhone.network.read(),
  subscribe: simulatedPhone.network.subscribe,
};
