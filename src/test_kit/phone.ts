import { simulatedPhone } from '../platform/browser_phone/phone.web';

/** The handles of the phone that unit tests run on, the same as `window.phone` in the browser. */
export const phone = simulatedPhone;

/** Call it between tests: everything stored, permitted, moved or shown is gone. */
export const resetPhone = (): Promise<void> => simulatedPhone.reset();
