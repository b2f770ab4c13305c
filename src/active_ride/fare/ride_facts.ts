import { fieldsOf, textOf } from '../../toolkit/lenient_values';
import type { RideOwner } from './records/ride_files';

const PRE_START = ['requested', 'matching', 'matched', 'accepted', 'driver_arrived'];
const STARTED_OR_FINISHED = ['ongoing', 'in_progress', 'completed'];

export const statusWord = (status: unknown): string => textOf(status).trim().toLowerCase();

export const isPreStartStatus = (status: unknown): boolean => PRE_START.includes(statusWord(status));
export const isStartedOrFinishedStatus = (status: unknown): boolean => STARTED_OR_FINISHED.includes(statusWord(status));

/** Whether a read is of this ride, passenger and country. Nothing is trimmed or converted to make it so. */
export function isRideOf(candidate: unknown, { rideId, passengerId, countryCode }: RideOwner): boolean {
  const { id, passenger_id, country_code, region } = fieldsOf(candidate);
  const country = typeof country_code === 'string' ? country_code : region;
  return id === rideId && passenger_id === passengerId && country === countryCode;
}
