/*
 * Passes the app's clipboard calls straight to the simulated phone's clipboard.
 */
import { simulatedPhone } from './browser_phone/phone.web';
import type { Clipboard } from './clipboard.types';

export const clipboard: Clipboard = {
  setText: simulatedPhone.clipboard.write,
  getText: simulatedPhone.clipboard.read,
};
