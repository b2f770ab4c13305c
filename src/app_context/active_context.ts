import type { MobileAppContext, MobileCountry } from './mobile_app_context';

let active: MobileAppContext | null = null;

export function setActiveMobileAppContext(context: MobileAppContext | null): void {
  active = context;
}

/** The context in force, for code that isn't a screen. Screens read `useMobileAppContext`. */
export const getActiveMobileAppContext = (): MobileAppContext | null => active;

export const getActiveMobileAppContextCountryCode = (): MobileCountry | null => active?.country_code ?? null;

/** The currency of the country that the passenger is in. @public */
export const getActiveMobileAppContextCurrency = (): string | null => active?.currency.currency_code ?? null;

/** For a phone number that is typed without its country. @public */
export const getActiveMobileAppContextDialCode = (): string | null => active?.phone?.dial_code ?? null;

export const getActiveMobileAppContextBrandLabel = (): string | null => active?.brand_code ?? null;
