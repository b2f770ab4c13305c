import type { Clipboard } from './clipboard.types';
import { simulatedPhone } from './simulated_phone.web';

export const clipboard: Clipboard = {
  setText: simulatedPhone.clipboard.write,
  getText: simulatedPhone.clipboard.read,
};
