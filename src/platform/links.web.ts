import { simulatedPhone } from './browser_phone/phone.web';
import type { Links } from './links.types';

const canOpen = (url: string) => /^(https?|tel|mailto|sms|geo):/i.test(url);

export const links: Links = {
  async openUrl(url) {
    if (!canOpen(url)) throw new Error(`Could not open URL '${url}': no app takes it.`);
    simulatedPhone.handedOver.links.push(url);
    if (/^https?:/i.test(url)) globalThis.open?.(url, '_blank', 'noopener');
    else simulatedPhone.notes.show('Another app opens', decodeURIComponent(url));
  },
  canOpenUrl: async (url) => canOpen(url),
  openAppSettings: async () => simulatedPhone.app.background('app_settings'),
  openLocationSettings: async () => simulatedPhone.app.background('location_settings'),
};
