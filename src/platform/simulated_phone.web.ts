import { simulatedNetwork } from './simulated_network.web';

/** The phone that the browser's halves of this folder run on. People and browser tests reach it as `window.phone`. */
export const simulatedPhone = {
  network: simulatedNetwork,
};

(globalThis as { phone?: typeof simulatedPhone }).phone = simulatedPhone;
