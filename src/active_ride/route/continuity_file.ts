import { files } from '../../platform/files';
import {
  type ActiveRouteContinuityPackage,
  isActiveRouteContinuityPackage,
} from '../../route_guidance/continuity_package';
import { createTurns } from '../../toolkit/turns';

const directory = () => `${files.documentDirectory}active-route-continuity/`;
const pathOf = (rideId: string) => `${directory()}${rideId.trim().replace(/[^A-Za-z0-9_-]/g, '_')}.json`;

/** A save that is still under way must not bring back the file of a ride that has ended. */
const takeTurn = createTurns();

/** The file is a convenience: whatever goes wrong with it reads as no file. */
async function withFileOf<T>(rideId: string, work: (path: string) => Promise<T>): Promise<T | null> {
  if (rideId.trim() === '') return null;
  const path = pathOf(rideId);
  return takeTurn(path, () => work(path)).catch(() => null);
}

export async function saveActiveRouteContinuityPackage(value: unknown): Promise<void> {
  if (!isActiveRouteContinuityPackage(value)) return;
  await withFileOf(value.ride_id, async (path) => {
    await files.makeDirectory(directory()).catch(() => undefined);
    await files.writeText(path, JSON.stringify(value));
  });
}

export const loadActiveRouteContinuityPackage = (rideId: string): Promise<ActiveRouteContinuityPackage | null> =>
  withFileOf(rideId, async (path) => {
    const value: unknown = JSON.parse(await files.readText(path));
    return isActiveRouteContinuityPackage(value) ? value : null;
  });

export async function clearActiveRouteContinuityPackage(rideId: string): Promise<void> {
  await withFileOf(rideId, (path) => files.remove(path));
}
