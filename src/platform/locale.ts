import { getLocales } from 'expo-localization';

import type { DeviceLocales } from './locale.types';

export const deviceLocales: DeviceLocales = {
  locales: () =>
    getLocales().map(({ languageTag, languageCode, regionCode }) => ({ languageTag, languageCode, regionCode })),
};
