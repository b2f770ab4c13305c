import { simulatedNetwork } from './simulated_network.web';
import { simulatedPermissions } from './simulated_permissions.web';
import { simulatedReceiver } from './simulated_receiver.web';

/** The phone that the browser's halves of this folder run on. People and browser tests reach it as `window.phone`. */
export const simulatedPhone = {
  position: simulatedReceiver,
  permissions: simulatedPermissions,
  network: simulatedNetwork,
};

(globalThis as { phone?: typeof simulatedPhone }).phone = simulatedPhone;
