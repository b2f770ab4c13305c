import {
  type ActiveRouteContinuityPackage,
  isActiveRouteContinuityPackage,
} from '../../route_guidance/continuity_package';
import { rideFile } from '../files/ride_files';

const fileOf = (rideId: string) => rideFile('active-route-continuity', rideId);

export async function saveActiveRouteContinuityPackage(value: unknown): Promise<void> {
  if (isActiveRouteContinuityPackage(value)) await fileOf(value.ride_id).write(value);
}

export async function loadActiveRouteContinuityPackage(rideId: string): Promise<ActiveRouteContinuityPackage | null> {
  const value = await fileOf(rideId).read();
  return isActiveRouteContinuityPackage(value) ? value : null;
}

export const clearActiveRouteContinuityPackage = (rideId: string): Promise<void> => fileOf(rideId).remove();
