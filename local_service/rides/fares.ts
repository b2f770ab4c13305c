import type { TownCountry } from '../town/countries';
import type { StreetRoute } from '../town/streets';

export const RIDE_CLASSES = ['ECONOMY', 'XL', 'PREMIUM'] as const;
export type RideClass = (typeof RIDE_CLASSES)[number];

/** Per cent of the economy fare. */
const CLASS_RATES: Record<RideClass, number> = { ECONOMY: 100, XL: 140, PREMIUM: 185 };

/** In hundredths of the country's currency, as every amount inside this service. */
export function fareOf(town: TownCountry, rideClass: RideClass, route: StreetRoute): number {
  const { base, perKm, perMinute } = town.fare;
  const economy = base + perKm * (route.distanceM / 1000) + perMinute * (route.durationS / 60);
  return Math.round(economy * CLASS_RATES[rideClass]);
}

/** Decimal text, the only form in which amounts leave the service. */
export function exactMoney(hundredths: number): string {
  const digits = String(Math.abs(hundredths)).padStart(3, '0');
  return `${hundredths < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** As the payment records store an amount. */
export const fourDecimals = (hundredths: number): string => `${exactMoney(hundredths)}00`;

/** From the exact text of an amount; null when it is none. */
export function hundredthsOf(money: unknown): number | null {
  const [, whole, fraction = ''] = /^(\d{1,12})(?:\.(\d{1,2}))?$/.exec(String(money ?? '')) ?? [];
  return whole === undefined ? null : Number(whole) * 100 + Number(fraction.padEnd(2, '0'));
}
