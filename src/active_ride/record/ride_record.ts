import { z } from 'zod';
import { normalizedRideStatus, type Ride, rideDriver, rideMoney } from '../../core_api/endpoints/ride';
import { serverFigure, serverText } from '../../core_api/reply';
import { resolveRecordCurrency } from '../../localisation/exact_money';
import { isRecord, trimmed } from '../../toolkit/lenient_values';

/** The server's ride as it arrived. It is replaced whole, never changed. */
export type PassengerRideRecord = Ride;

type MaybeRide = PassengerRideRecord | null | undefined;

const rideStop = z.looseObject({
  id: serverText,
  status: serverText,
  stop_index: serverFigure,
  lat: serverFigure,
  lon: serverFigure,
  address: serverText,
  label: serverText,
  created_by_actor_type: serverText,
});

export type PassengerRideStop = z.infer<typeof rideStop>;

export const readRideStops = (stops: readonly unknown[]): PassengerRideStop[] =>
  stops.filter(isRecord).map((stop) => rideStop.parse(stop));

export const rideStatusOf = (ride: MaybeRide): string => normalizedRideStatus(ride?.status);

export const isCancelledStatus = (status: unknown): boolean => normalizedRideStatus(status) === 'cancelled';

export const isPassengerRideTerminal = (status: unknown): boolean =>
  ['completed', 'cancelled'].includes(normalizedRideStatus(status));

export const SEARCHING_STATUSES: readonly string[] = ['requested', 'matching', 'matched'];

/** A driver who was only offered the ride may be named in the record already. */
export function hasAcceptedDriverAssignment(ride: MaybeRide): boolean {
  if (!ride || SEARCHING_STATUSES.includes(rideStatusOf(ride))) return false;
  return [rideDriver(ride).id, ride.accepted_at, ride.driver_accepted_at, ride.driver_full_name, ride.driver_name].some(
    Boolean,
  );
}

export function acceptedDriverIdFromRide(ride: MaybeRide): string | null {
  return ride && hasAcceptedDriverAssignment(ride) ? rideDriver(ride).id : null;
}

export const getRideIdForComparison = (ride: MaybeRide): string => trimmed(ride?.id ?? ride?.ride_id);

const passengerIdOf = (ride: MaybeRide) =>
  trimmed(ride?.passenger_id ?? ride?.passengerId ?? ride?.rider_id ?? ride?.riderId);

export const getPassengerIdForActiveRide = (ride: MaybeRide, passengerId: string): string =>
  passengerId.trim() || passengerIdOf(ride);

/** The passenger on whom profile and ride agree. */
export function activeMapPassengerActorFromRide(ride: MaybeRide, passengerId: string): string | null {
  const id = passengerIdOf(ride);
  return id && id === passengerId.trim() ? id : null;
}

export const isTrustedDispatch = (ride: PassengerRideRecord): boolean =>
  trimmed(ride.dispatch_source).toLowerCase() === 'trusted_driver' || Boolean(ride.trusted_driver_offer_id);

/** The assignment's generation as the server counts it, under any of its names. */
export const statedAssignmentGeneration = (ride: PassengerRideRecord): unknown =>
  ride.trusted_assignment_generation ?? ride.assignment_generation ?? ride.offer_assignment_generation;

export const getRideCurrencyCode = (ride: MaybeRide): string | null =>
  resolveRecordCurrency(...rideMoney(ride ?? {}).currencies);

/** The first fare field that is present, with its digits as sent; null when that one is no amount. */
export function getRideFareValue(ride: MaybeRide): string | null {
  const { fare } = rideMoney(ride ?? {});
  if (typeof fare !== 'string' && typeof fare !== 'number') return null;
  return Number.isFinite(Number(fare)) && Number(fare) >= 0 ? trimmed(fare) || '0' : null;
}

export function hasReadableRideValue(value: unknown): boolean {
  if (typeof value === 'string') return value.trim() !== '';
  if (Array.isArray(value)) return value.length > 0;
  return isRecord(value) ? Object.keys(value).length > 0 : value != null;
}

const DISPATCH_FIELDS = [
  'dispatch_status',
  'available_types',
  'unavailable_types',
  'unavailable_type_reasons',
  'available_type_pricing',
  'dispatch_continuation',
  'max_offers_per_ride',
  'last_cancellation',
  'driver_cancel_reason_message',
];

/** The passenger's active ride wins, except where it has nothing to say of the dispatch. */
export function mergePassengerActiveRidePayload(
  ride: PassengerRideRecord,
  passengerActive: PassengerRideRecord,
): PassengerRideRecord {
  const merged = { ...ride, ...passengerActive };
  for (const name of DISPATCH_FIELDS) {
    if (!hasReadableRideValue(passengerActive[name]) && hasReadableRideValue(ride[name])) merged[name] = ride[name];
  }
  return merged;
}
