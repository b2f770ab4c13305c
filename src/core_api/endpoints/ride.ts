import { z } from 'zod';
import { type Fields, firstText, isRecord, numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { serverFigure, serverRecord, serverText } from '../reply';

const part = serverRecord.nullish().catch(null);

/** Servers differ in what they fill and how they spell it, so every field may be absent and unknown ones come along. */
export const rideRecord = z.looseObject({
  id: serverText,
  version: serverFigure,
  status: serverText,
  ride_type: serverText,
  country_code: serverText,
  passenger_id: serverText,
  effective_capabilities: part,
  driver_id: serverText,
  driver_snapshot: part,
  driver: part,
  vehicle_snapshot: part,
  vehicle: part,
  dispatch_source: serverText,
  dispatch_type: serverText,
  last_cancellation: part,
  from_lat: serverFigure,
  from_lon: serverFigure,
  to_lat: serverFigure,
  to_lon: serverFigure,
  dropoff_completion: part,
  early_complete_request_id: serverText,
  early_complete_expires_at: serverText,
  route: part,
  passenger_route_mutation_limits: part,
  pricing_snapshot: part,
  payment_state: part,
});

/**
 * The server's ride as it arrived, because it is merged with later replies and kept on disk. Driver, car, places and
 * money go by many names in it: the functions below know them all.
 */
export type Ride = z.infer<typeof rideRecord>;

export const readRideRecord = (value: unknown): Ride | null => rideRecord.safeParse(value).data ?? null;

/** What is no ride is left out. */
export const rideList = z
  .array(z.unknown())
  .nullish()
  .transform((rides) => (rides ?? []).map(readRideRecord).filter((ride) => ride !== null));

/** A status in lower case, with one spelling of "cancelled". */
export const normalizedRideStatus = (status: unknown): string =>
  trimmed(status)
    .toLowerCase()
    .replace(/^canceled$/, 'cancelled');

const firstStated = (values: readonly unknown[]): unknown => values.find((value) => value != null);

const firstRecord = (...values: unknown[]): Fields => values.find(isRecord) ?? {};

export function rideDriver(ride: Ride) {
  const own = firstRecord(ride.driver_snapshot, ride.driverSnapshot, ride.driver);
  const given = firstText([own.first_name, own.firstName]);
  const family = firstText([own.last_name, own.lastName]);
  const whole = firstText([own.full_name, own.name]);
  const other = firstText([ride.driver_full_name, ride.driver_name]);
  const trips = [firstRecord(ride.driver_public_metrics).completed_trips_total, own.completed_trips_total];
  return {
    id: firstText([ride.driver_id, ride.driverId, ride.accepted_driver_id, own.id]),
    /** All that most pages may show. */
    firstName: (whole ?? given ?? other)?.split(/\s+/)[0] ?? null,
    fullName: [given, family].filter(Boolean).join(' ') || (whole ?? other),
    rating: numberOrNull(own.rating ?? ride.driver_rating),
    completedTrips: numberOrNull(firstStated([...trips, ride.driver_completed_trips])),
    /** An address, or a path on the server. */
    photo: firstText([own.avatar_url, own.avatarUrl, own.photo_url, own.photoUrl, ride.driver_avatar_url]),
    phone: firstText([own.phone, own.phone_number, ride.driver_phone]),
  };
}

export function rideCar(ride: Ride) {
  const own = firstRecord(ride.vehicle_snapshot, ride.vehicleSnapshot, ride.vehicle);
  const plates = [own.plate_number, own.plateNumber, own.plate];
  return {
    make: firstText([own.make, ride.vehicle_make]),
    model: firstText([own.model, ride.vehicle_model]),
    color: firstText([own.color, ride.vehicle_color]),
    year: firstText([own.year]),
    // A blank one is not made good by the next: people get into the car whose plate they read.
    plate: firstText([firstStated([...plates, ride.driver_plate, ride.vehicle_plate, ride.plate, ride.plate_number])]),
  };
}

const PICKUP_FIELDS = [
  ...['from_address', 'fromAddress', 'pickup_address', 'pickupAddress'],
  ...['from_label', 'fromLabel', 'pickup_label', 'pickupLabel', 'from_text', 'fromText'],
];
const DROPOFF_FIELDS = [
  ...['to_address', 'toAddress', 'destination_address', 'destinationAddress', 'dropoff_address', 'dropoffAddress'],
  ...['to_label', 'toLabel', 'destination_label', 'destinationLabel', 'dropoff_label', 'dropoffLabel'],
  ...['to_text', 'toText', 'to_name'],
];

/** What the two ends are called; null for one that has only its point. */
export const ridePlaces = (ride: Ride) => ({
  pickup: firstText(PICKUP_FIELDS.map((name) => ride[name])),
  dropoff: firstText(DROPOFF_FIELDS.map((name) => ride[name])),
});

const FARE_FIELDS = [
  ...['price', 'fare', 'total_price', 'totalPrice', 'passenger_total'],
  ...['total_ride_fare', 'fare_estimate', 'amount', 'cost'],
];

/** As sent: whoever shows it reads it exactly. */
export function rideMoney(ride: Ride) {
  const { pricing_snapshot: pricing, payment_state: payment } = ride;
  return {
    fare: firstStated([...FARE_FIELDS.map((name) => ride[name]), pricing?.total, pricing?.passenger_total]),
    currencies: [ride.currency, pricing?.currency, payment?.currency],
  };
}
