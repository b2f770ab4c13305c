/*
 * Holds the shared wording for rides after they end: words normalised for comparison, short ids,
 * moments, route ends and statuses. Values arrive untyped from the server, so the helpers take
 * unknown input and answer with a fallback such as a dash where nothing usable is found.
 */
import { z } from 'zod';
import { normalizedRideStatus, type Ride, ridePlaces } from '../core_api/endpoints/ride';
import { formatDateTime, readMoment } from '../localisation/dates';
import type { AppLanguage } from '../localisation/languages';
import type { PassengerTextKey, TranslateText } from '../localisation/text_keys';
import type { resolvePassengerDistanceUnit } from '../ride_request/distance_units';
import { trimmed } from '../toolkit/lenient_values';

/** For whom a ride is put into words. */
export type RideReader = {
  t: TranslateText;
  language: AppLanguage;
  mobileContext: Parameters<typeof resolvePassengerDistanceUnit>[0]['mobileContext'];
};

export const lowerWord = (value: unknown): string => trimmed(value).toLowerCase();
export const upperWord = (value: unknown): string => trimmed(value).toUpperCase();

/**
 * Accepts any input, but after lowering it must be one of the three words: Card passes as card,
 * and anything else fails the parse.
 */
export const paymentMethod = z
  .unknown()
  .transform(lowerWord)
  .pipe(z.enum(['cash', 'phone_transfer', 'card']));
export type PaymentMethod = z.infer<typeof paymentMethod>;

export const isSettledStatus = (status: unknown): boolean =>
  ['completed', 'paid', 'captured'].includes(lowerWord(status));

/**
 * Twelve characters are still shown whole. From thirteen on, the first eight and last four remain:
 * 1234567890abc becomes 12345678...0abc.
 */
export function shortId(id: unknown): string {
  const text = trimmed(id);
  return text.length > 12 ? `${text.slice(0, 8)}...${text.slice(-4)}` : text || '-';
}

export function momentText(value: unknown, language: AppLanguage): string {
  const moment = readMoment(value);
  return moment ? formatDateTime(moment, language) : '-';
}

export function routeTexts(ride: Ride, t: TranslateText) {
  const { pickup, dropoff } = ridePlaces(ride);
  return { pickup: pickup ?? t('home.pickup'), dropoff: dropoff ?? t('home.dropoff') };
}

export type StatusTone = 'green' | 'red' | 'blue' | 'yellow' | 'grey';

/**
 * Keyed by the normalised status. The empty key words a ride without a status, and several keys
 * share one wording.
 */
const STATUSES = new Map<string, [PassengerTextKey, StatusTone]>([
  ['completed', ['rides.status.completed', 'green']],
  ['cancelled', ['rides.status.cancelled', 'red']],
  ['ongoing', ['rides.status.inProgress', 'blue']],
  ['in_progress', ['rides.status.inProgress', 'blue']],
  ['requested', ['rides.status.requested', 'grey']],
  ['matching', ['rides.status.matching', 'grey']],
  ['accepted', ['rides.status.accepted', 'blue']],
  ['matched', ['rides.status.accepted', 'blue']],
  ['', ['rides.status.ride', 'grey']],
]);

/**
 * A status outside the map is shown untranslated in grey with its underscores as spaces, so
 * waiting_driver would read waiting driver.
 */
export function statusMeta(status: unknown, t: TranslateText): { label: string; tone: StatusTone } {
  const word = normalizedRideStatus(status);
  const known = STATUSES.get(word);
  return known ? { label: t(known[0]), tone: known[1] } : { label: word.replaceAll('_', ' '), tone: 'grey' };
}
