export type DeviceLocale = { languageTag: string; languageCode: string | null; regionCode: string | null };

export interface DeviceLocales {
  /** The person's preferred ones first; never empty. */
  locales(): DeviceLocale[];
}
