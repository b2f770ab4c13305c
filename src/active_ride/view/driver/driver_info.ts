import { communicationMediaUrl } from '../../../core_api/addresses';
import { fieldsOf, numberOrNull, textOf, trimmed } from '../../../toolkit/lenient_values';
import { hasAcceptedDriverAssignment, type PassengerRideRecord } from '../../record/ride_record';
import { derived, type RideState } from '../../ride_state';
import { formatText } from '../../texts';

export type ActiveRideDriverInfo = {
  /** Only the first name; `NO_NAME` when there is none. */
  fullName: string;
  rating: number;
  completedTrips: number | null;
  avatarUrl: string | null;
  phone: string | null;
  vehicleMake: string | null;
  vehicleModel: string | null;
  vehicleColor: string | null;
  plateNumber: string | null;
};

export const NO_NAME = '—';

const NO_PHOTO = ['null', 'none', 'undefined', '—'];
// The fourth is a dash whose bytes were read in the wrong code page.
const PLACEHOLDERS = ['', '-', '—', 'вЂ”'.toLowerCase(), 'null', 'none', 'undefined'];

const orNull = (value: unknown) => trimmed(value) || null;

export function driverInfoFromRide(record: PassengerRideRecord | null): ActiveRideDriverInfo {
  const ride = fieldsOf(hasAcceptedDriverAssignment(record) && record);
  const driver = fieldsOf(ride.driver_snapshot ?? ride.driver);
  const vehicle = fieldsOf(ride.vehicle_snapshot ?? ride.vehicle);
  const names = [driver.full_name, driver.first_name, driver.firstName, ride.driver_full_name, ride.driver_name];
  const trips = numberOrNull(
    fieldsOf(ride.driver_public_metrics).completed_trips_total ??
      driver.completed_trips_total ??
      ride.driver_completed_trips,
  );
  const photo = textOf(driver.avatar_url ?? driver.avatarUrl ?? ride.driver_avatar_url).trim();
  return {
    fullName: names.map(trimmed).find(Boolean)?.split(/\s+/)[0] ?? NO_NAME,
    rating: numberOrNull(driver.rating ?? ride.driver_rating) ?? 0,
    completedTrips: trips !== null && Number.isInteger(trips) && trips >= 0 ? trips : null,
    avatarUrl: NO_PHOTO.includes(photo) ? null : communicationMediaUrl(photo),
    phone: orNull(driver.phone ?? driver.phone_number ?? ride.driver_phone),
    vehicleMake: orNull(vehicle.make ?? ride.vehicle_make),
    vehicleModel: orNull(vehicle.model ?? ride.vehicle_model),
    vehicleColor: orNull(vehicle.color ?? ride.vehicle_color),
    plateNumber: orNull(
      vehicle.plate_number ?? vehicle.plateNumber ?? ride.driver_plate ?? ride.vehicle_plate ?? ride.plate,
    ),
  };
}

const isMeaningful = (value: string | null) => !PLACEHOLDERS.includes(trimmed(value).toLowerCase());

export const isDriverKnown = (driver: ActiveRideDriverInfo): boolean =>
  [driver.fullName, driver.phone, driver.plateNumber, driver.vehicleMake, driver.vehicleModel].some(isMeaningful);

/** The car as it is shown; what isn't known is empty. */
export function vehicleTexts({ vehicleMake, vehicleModel, vehicleColor, plateNumber }: ActiveRideDriverInfo) {
  const known = (text: string | null) => (text === '—' ? '' : (text ?? ''));
  return {
    car: `${known(vehicleMake)} ${known(vehicleModel)}`.trim(),
    color: known(vehicleColor),
    plate: known(plateNumber),
  };
}

export const driverInfo = derived((s) => [s.rideRecord], driverInfoFromRide);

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

export const isTrustedAssignment = ({ rideRecord: ride }: RideState): boolean =>
  ride?.dispatch_source === 'trusted_driver' &&
  trimmed(ride.trusted_driver_relationship_id ?? ride.trusted_relationship_id) !== '';
