import type { MobileCountry } from './mobile_app_context';

type ConfirmedPlace = { countryCode: MobileCountry; location: { latitude: number; longitude: number } };

let prepare: ((place: ConfirmedPlace) => void) | null = null;

/** The map packs read the context, so the context can't import them: they hand over what to do once it is confirmed. */
export function registerRegionalMapPreparation(preparation: (place: ConfirmedPlace) => void): void {
  prepare = preparation;
}

export const prepareRegionalMap = (place: ConfirmedPlace): void => prepare?.(place);
