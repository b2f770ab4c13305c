import { simulatedPhone } from './browser_phone/phone.web';
import type { KeyboardEvents } from './keyboard.types';

/** Address bars and the like take less than this from the page. */
const leastHeight = 120;

/** The real keyboard of a phone's browser. */
function ownHeight(): number {
  const viewport = globalThis.visualViewport;
  const hidden = viewport ? Math.round(window.innerHeight - viewport.height * viewport.scale) : 0;
  return hidden > leastHeight ? hidden : 0;
}

export const keyboard: KeyboardEvents = {
  dismiss() {
    (globalThis.document?.activeElement as HTMLElement | null)?.blur?.();
    simulatedPhone.keyboard.hide();
  },
  height: () => simulatedPhone.keyboard.height() || ownHeight(),
  subscribe(listener) {
    let told = keyboard.height();
    const measure = () => {
      const height = keyboard.height();
      if (height !== told) listener(height);
      told = height;
    };
    globalThis.visualViewport?.addEventListener('resize', measure);
    const unsubscribe = simulatedPhone.keyboard.subscribe(measure);
    return () => {
      globalThis.visualViewport?.removeEventListener('resize', measure);
      unsubscribe();
    };
  },
};
