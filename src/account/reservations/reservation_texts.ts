/*
 * Turns a ride record into the strings and tones that a reservation card shows. reservationTexts
 * is the entrance: it takes the status from the rules, reads money, car, driver and route through
 * shared readers, and passes words through translation maps. Records may use snake or camel case
 * and leave fields out, so missing values end as a default text, a dash or null, and null tells
 * the card to leave that part out.
 */
import { type Ride, rideCar, rideDriver, rideMoney } from '../../core_api/endpoints/ride';
import { formatDateTime, readMoment } from '../../localisation/dates';
import { formatCurrencyAmount, resolveRecordCurrency } from '../../localisation/exact_money';
import type { PassengerTextKey, TranslateText } from '../../localisation/text_keys';
import { lowerWord, type RideReader, routeTexts, type StatusTone } from '../../post_ride/ride_words';
import {
  formatPassengerDistanceKilometers,
  formatPassengerDistanceMeters,
  resolvePassengerDistanceUnit,
} from '../../ride_request/distance_units';
import { fieldsOf, isRecord, numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { getReservationUiStatus, type ReservationUiStatus } from './reservation_rules';

const STATUSES: Record<ReservationUiStatus, [PassengerTextKey, StatusTone]> = {
  waiting_for_driver_commit: ['reservations.status.awaitingDriver', 'yellow'],
  driver_committed: ['reservations.status.driverCommitted', 'green'],
  in_progress: ['reservations.status.inProgress', 'green'],
  completed: ['reservations.status.completed', 'green'],
  cancelled: ['reservations.status.cancelled', 'red'],
};

/**
 * An empty word is a missing type and counts as economy; a type not listed here is shown by its
 * own name.
 */
const RIDE_TYPES = new Map<string, PassengerTextKey>([
  ['', 'home.rideEconomy'],
  ['economy', 'home.rideEconomy'],
  ['standard', 'home.rideEconomy'],
  ['xl', 'home.rideXL'],
  ['premium', 'home.ridePremium'],
]);

/**
 * A missing payment method reads as cash.
 */
const PAYMENTS = new Map<string, PassengerTextKey>([
  ['', 'reservations.payment.cash'],
  ['cash', 'reservations.payment.cash'],
  ['card', 'reservations.payment.card'],
  ['wallet', 'reservations.payment.wallet'],
]);

/** English shows the server's own word. */
const TRANSLATED_PAYMENTS = new Map([...PAYMENTS, ['phone_transfer', 'phoneTransfer.method'] as const]);

const titleCase = (word: string) => word.replaceAll('_', ' ').replace(/(^|\s)\S/g, (first) => first.toUpperCase());

/**
 * The text 'null' or 'undefined' counts as missing and so meets the '' entry of the map. A word
 * without an entry is shown title-cased, which is how English gets 'Phone Transfer' from
 * 'phone_transfer'.
 */
function wordText(value: unknown, keys: Map<string, PassengerTextKey>, t: TranslateText): string {
  const word = lowerWord(value).replace(/^(null|undefined)$/, '');
  const key = keys.get(word);
  return key ? t(key) : titleCase(word);
}

/**
 * Zero and negative numbers count as unknown, so a fare or distance of 0 is not shown as a figure.
 */
function positive(value: unknown): number | null {
  const number = numberOrNull(value);
  return number !== null && number > 0 ? number : null;
}

/** Uploads and the API's own paths lie on the origin, every other path under the API. */
export function resolveDriverAvatarUrl(value: unknown, apiBaseUrl: string): string | null {
  const address = trimmed(value);
  if (!address) return null;
  if (/^(https?|file):\/\//.test(address)) return address;
  // Dropping the closing slash keeps the joins below from doubling it.
  const base = apiBaseUrl.replace(/\/$/, '');
  // With a base ending in /api, '/api/a.png' would otherwise get that prefix twice, and
  // '/uploads/a.png' would be looked for under the API.
  if (/^\/(api|uploads)\//.test(address)) return base.replace(/\/api$/, '') + address;
  return address.startsWith('/') ? base + address : `${base}/${address}`;
}

function driverTexts(ride: Ride, t: TranslateText) {
  // Any other field may name a driver who was only asked.
  const snapshot = ride.driver_snapshot ?? ride.driverSnapshot;
  // Acceptance is read from the reservation's driver id or from a snapshot. Even an empty snapshot
  // will do; the name then falls back to a general text.
  if (!ride.reservation_driver_id && !ride.reservationDriverId && !isRecord(snapshot)) return null;
  const { fullName, rating, photo } = rideDriver(ride);
  const { color, year, make, model, plate } = rideCar(ride);
  // Missing parts drop out with their separators: year 2019, make Kia and plate 77 give '2019 Kia
  // - 77', and a plate alone gives just '77'.
  const described = [color, year, make, model].filter(Boolean).join(' ');
  return {
    name: fullName ?? t('reservations.driverAssigned'),
    rating: positive(rating)?.toFixed(1) ?? null,
    avatar: photo,
    vehicle: [described, plate].filter(Boolean).join(' - '),
  };
}

export function reservationTexts(ride: Ride, { t, language, mobileContext }: RideReader) {
  const [statusKey, tone] = STATUSES[getReservationUiStatus(ride)];
  const scheduled = readMoment(ride.scheduled_at);
  const { fare, currencies } = rideMoney(ride);
  const route = fieldsOf(ride.route);
  // The ride itself goes before its route, and snake case before camel case. Only null and
  // undefined are passed over, so a 0 ends the search.
  const stated = (snake: string, camel: string) => ride[snake] ?? ride[camel] ?? route[snake] ?? route[camel];
  const unit = resolvePassengerDistanceUnit({ record: ride, mobileContext });
  const minutes = positive(ride.eta_min ?? ride.etaMin ?? stated('duration_min', 'durationMin'));
  // A time that can't be parsed is shown as the server wrote it, say 'soon', and only a blank one
  // reads as not scheduled. Metres are consulted when kilometres yield nothing. Trip time is
  // rounded but never below 1: 12.6 minutes give 13, and 0.3 gives 1 instead of 0. Currencies that
  // disagree within the record bring a notice in place of the amount.
  return {
    status: { label: t(statusKey), tone },
    time: scheduled
      ? formatDateTime(scheduled, language)
      : trimmed(ride.scheduled_at) || t('reservations.notScheduled'),
    ...routeTexts(ride, t),
    rideType: wordText(ride.ride_type ?? ride.rideType, RIDE_TYPES, t),
    payment: wordText(ride.payment_method ?? ride.paymentMethod, language === 'en' ? PAYMENTS : TRANSLATED_PAYMENTS, t),
    price: positive(fare) ? formatCurrencyAmount(fare, resolveRecordCurrency(...currencies), { language }) : '-',
    distance:
      formatPassengerDistanceKilometers(positive(stated('distance_km', 'distanceKm')), unit) ??
      formatPassengerDistanceMeters(positive(stated('distance_meters', 'distanceMeters')), unit),
    tripTime: minutes === null ? null : `${Math.max(1, Math.round(minutes))} ${t('reservations.min')}`,
    driver: driverTexts(ride, t),
  };
}
