import { RIDE_CLASSES, type RideClass } from '../ride_create_result';
import { UUID_PATTERN } from '../uuid';

const SHA_256 = /^[0-9a-f]{64}$/i;
const CURRENCY_CODE = /^[A-Z]{3}$/;
const INSTANT = /^(\d{4})-(\d\d)-(\d\d)T(\d\d):(\d\d):(\d\d)(?:\.(\d{1,9}))?(?:Z|([+-])(\d\d):(\d\d))$/;

export type PassengerFareRideClass = RideClass;

export const passengerFarePaymentMethods = ['cash', 'phone_transfer', 'card', 'wallet'] as const;

export function isPassengerFareUuid(value: unknown): value is string {
  return typeof value === 'string' && UUID_PATTERN.test(value);
}

export function isPassengerFareSha256(value: unknown): value is string {
  return typeof value === 'string' && SHA_256.test(value);
}

export function isPassengerFareCurrencyCode(value: unknown): value is string {
  return typeof value === 'string' && CURRENCY_CODE.test(value);
}

export function isPassengerFareNonemptyIdentity(value: unknown): value is string {
  return isTrimmedText(value, 256);
}

export function isTrimmedText(value: unknown, maxLength: number): value is string {
  return typeof value === 'string' && value !== '' && value.length <= maxLength && value === value.trim();
}

export function isPassengerFareNonnegativeInteger(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0;
}

/** The ride record's version, or null when it can't serve as the version a fare change is prepared against. */
export function getPassengerFareRideVersion(value: unknown): number | null {
  return isPassengerFareNonnegativeInteger(value) ? value : null;
}

export function isPassengerFareRideClass(value: unknown): value is PassengerFareRideClass {
  return (RIDE_CLASSES as readonly unknown[]).includes(value);
}

export function isPassengerFareIsoInstant(value: unknown): value is string {
  return passengerFareInstantMs(value) !== null;
}

/** Read by hand because engines disagree: some turn 30 February into 1 March, some refuse long fractions. */
export function passengerFareInstantMs(value: unknown): number | null {
  const parts = typeof value === 'string' ? INSTANT.exec(value) : null;
  if (!parts) return null;
  const [year, month, day, hour, minute, second] = parts.slice(1, 7).map(Number) as [
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  const [offsetHour, offsetMinute] = [Number(parts[9] ?? 0), Number(parts[10] ?? 0)];
  if (hour > 23 || minute > 59 || second > 59 || offsetHour > 23 || offsetMinute > 59) return null;
  const date = new Date(0);
  date.setUTCFullYear(year, month - 1, day);
  if (date.getUTCMonth() !== month - 1 || date.getUTCDate() !== day) return null;
  const milliseconds = Number((parts[7] ?? '').slice(0, 3).padEnd(3, '0'));
  const offset = (offsetHour * 60 + offsetMinute) * 60_000 * (parts[8] === '-' ? -1 : 1);
  return date.setUTCHours(hour, minute, second, milliseconds) - offset;
}

/** The fields of a reply's record; a missing or malformed record has none, so every rule on it fails. */
export function fareFields(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}
