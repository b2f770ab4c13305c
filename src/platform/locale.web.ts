import type { DeviceLocale, DeviceLocales } from './locale.types';
import { simulatedPhone } from './simulated_phone.web';

function readTag(languageTag: string): DeviceLocale {
  const { language, region } = new Intl.Locale(languageTag);
  return { languageTag, languageCode: language ?? null, regionCode: region ?? null };
}

export const deviceLocales: DeviceLocales = {
  locales: () => simulatedPhone.region.get().languageTags.map(readTag),
  timeZone: () => simulatedPhone.region.get().timeZone,
};
