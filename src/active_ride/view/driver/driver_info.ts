/*
 * Turns the ride record into what a passenger may see of the driver and the car, and into the
 * short texts made from it. The raw record is first reduced to one info object, in which anything
 * unusable is null or a fixed placeholder. The text helpers then read that object through a
 * selector on the ride state, so the rule about when a driver may be shown is kept in one place.
 */
import { communicationMediaUrl } from '../../../core_api/addresses';
import { rideCar, rideDriver } from '../../../core_api/endpoints/ride';
import { trimmed } from '../../../toolkit/lenient_values';
import { hasAcceptedDriverAssignment, type PassengerRideRecord } from '../../record/ride_record';
import { derived, type RideState } from '../../ride_state';
import { formatText } from '../../texts';

export type ActiveRideDriverInfo = {
  /** Only the first name; `NO_NAME` when there is none. */
  fullName: string;
  /**
   * 0 stands for no rating, and the driver card leaves it out.
   */
  rating: number;
  /**
   * A whole number from 0 up, else null: 0 stays 0, while 12.5 or -1 becomes null.
   */
  completedTrips: number | null;
  avatarUrl: string | null;
  phone: string | null;
  vehicleMake: string | null;
  vehicleModel: string | null;
  vehicleColor: string | null;
  plateNumber: string | null;
};

export const NO_NAME = '—';

/**
 * Until the record has an accepted driver assignment, an empty ride is read in its place. A driver
 * who was merely offered the ride therefore leaves no name, plate or phone here, even if the
 * record holds them.
 */
export function driverInfoFromRide(record: PassengerRideRecord | null): ActiveRideDriverInfo {
  const ride = record && hasAcceptedDriverAssignment(record) ? record : {};
  const { firstName, rating, completedTrips: trips, photo, phone } = rideDriver(ride);
  const car = rideCar(ride);
  return {
    fullName: firstName ?? NO_NAME,
    rating: rating ?? 0,
    completedTrips: trips !== null && Number.isInteger(trips) && trips >= 0 ? trips : null,
    avatarUrl: photo && communicationMediaUrl(photo),
    phone,
    vehicleMake: car.make,
    vehicleModel: car.model,
    vehicleColor: car.color,
    plateNumber: car.plate,
  };
}

/**
 * One of name, phone, plate, make or model is enough. Colour, rating, trips and photo don't count,
 * as they don't tell who is coming.
 */
export const isDriverKnown = ({ fullName, ...driver }: ActiveRideDriverInfo): boolean =>
  fullName !== NO_NAME || [driver.phone, driver.plateNumber, driver.vehicleMake, driver.vehicleModel].some(Boolean);

/** The car as it is shown; what isn't known is empty. */
export function vehicleTexts({ vehicleMake, vehicleModel, vehicleColor, plateNumber }: ActiveRideDriverInfo) {
  // Empty parts are dropped before joining, so a make without a model leaves no stray space.
  return {
    car: [vehicleMake, vehicleModel].filter(Boolean).join(' '),
    color: vehicleColor ?? '',
    plate: plateNumber ?? '',
  };
}

export const driverInfo = derived((s) => [s.rideRecord], driverInfoFromRide);

/**
 * Joins only the parts that are known: Kia, Rio, white and 77 give "Kia Rio · white · 77", and
 * with no car known at all the result is an empty string.
 */
export function vehicleSummaryText(s: RideState): string {
  const { car, color, plate } = vehicleTexts(driverInfo(s));
  // A plate is read at a glance, so no line breaks inside it.
  return [car, color, plate.replace(/ /g, '\u00a0')].filter(Boolean).join(' · ');
}

export function plateSafetyNotice(s: RideState): string {
  const { plate } = vehicleTexts(driverInfo(s));
  return plate
    ? formatText(s, 'activeRide.checkPlateBeforeBoardingWithPlate', { plate })
    : formatText(s, 'activeRide.checkPlateBeforeBoarding');
}

/**
 * Both are needed: the ride was dispatched to a trusted driver, and a relationship id is there
 * that isn't blank. The second id field is read only if the first is null or undefined. Without a
 * ride record the answer is false.
 */
export const isTrustedAssignment = ({ rideRecord: ride }: RideState): boolean =>
  ride?.dispatch_source === 'trusted_driver' &&
  trimmed(ride.trusted_driver_relationship_id ?? ride.trusted_relationship_id) !== '';
