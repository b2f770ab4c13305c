import { simulatedPhone } from './browser_phone/phone.web';
import type { PhoneSystem } from './system.types';

const motionQuery = () => globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');
let announcer: HTMLElement | null = null;

/** A screen reader speaks what changes in this invisible corner of the page. */
function makeAnnouncer(): HTMLElement {
  const region = document.createElement('div');
  region.setAttribute('aria-live', 'polite');
  region.style.cssText = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
  document.body.append(region);
  return region;
}

export const phoneSystem: PhoneSystem = {
  exitApp: () => simulatedPhone.app.background('closed'),
  afterInteractions(task) {
    if ('requestIdleCallback' in globalThis) {
      const handle = requestIdleCallback(task, { timeout: 1000 });
      return () => cancelIdleCallback(handle);
    }
    const timer = setTimeout(task, 0);
    return () => clearTimeout(timer);
  },
  isReduceMotionEnabled: async () => motionQuery()?.matches ?? false,
  onReduceMotionChange(listener) {
    const query = motionQuery();
    const tell = (event: MediaQueryListEvent) => listener(event.matches);
    query?.addEventListener('change', tell);
    return () => query?.removeEventListener('change', tell);
  },
  announceForAccessibility(text) {
    if (!globalThis.document?.body) return;
    announcer ??= makeAnnouncer();
    // The same text again counts as a change only after the region was empty.
    announcer.textContent = '';
    const region = announcer;
    setTimeout(() => {
      region.textContent = text;
    }, 50);
  },
};
