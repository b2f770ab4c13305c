import { simulatedPhone } from './browser_phone/phone.web';
import type { KeyboardEvents } from './keyboard.types';

/** Address bars and the like take less than this from the page. */
const leastHeight = 120;

export const keyboard: KeyboardEvents = {
  dismiss() {
    (globalThis.document?.activeElement as HTMLElement | null)?.blur?.();
    simulatedPhone.keyboard.hide();
  },
  subscribe(listener) {
    const viewport = globalThis.visualViewport;
    let told = 0;
    const measure = () => {
      const hidden = Math.round(window.innerHeight - (viewport?.height ?? window.innerHeight));
      const height = hidden > leastHeight ? hidden : 0;
      if (height !== told) listener(height);
      told = height;
    };
    viewport?.addEventListener('resize', measure);
    const unsubscribe = simulatedPhone.keyboard.subscribe(listener);
    return () => {
      viewport?.removeEventListener('resize', measure);
      unsubscribe();
    };
  },
};
