import { Linking } from 'react-native';

import type { Links } from './links.types';

export const links: Links = {
  async openUrl(url) {
    await Linking.openURL(url);
  },
  // Android hides dialler and mail apps from this question, yet opens them.
  canOpenUrl: async (url) => /^(https?|tel|mailto|sms):/i.test(url) || Linking.canOpenURL(url),
  openAppSettings: () => Linking.openSettings(),
  openLocationSettings: () => Linking.sendIntent('android.settings.LOCATION_SOURCE_SETTINGS'),
};
