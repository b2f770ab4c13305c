import { simulatedPhone } from './browser_phone/phone.web';
import type { DeviceLocale, DeviceLocales } from './locale.types';

function readTag(languageTag: string): DeviceLocale {
  const { language, region } = new Intl.Locale(languageTag);
  return { languageTag, languageCode: language ?? null, regionCode: region ?? null };
}

export const deviceLocales: DeviceLocales = {
  locales: () => simulatedPhone.region.get().languageTags.map(readTag),
};
