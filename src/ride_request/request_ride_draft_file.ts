import { files } from '../platform/files';

/** "v1" names the place, not the form of what lies there. */
export const passengerRequestRideDraftPath = (passengerId: string): string =>
  `${files.documentDirectory}passenger.requestRideDraft.v1.${encodeURIComponent(passengerId)}.json`;

/** Never fails. */
export async function clearPassengerRequestRideDraft(passengerId: string): Promise<void> {
  const id = passengerId.trim();
  if (id) await files.remove(passengerRequestRideDraftPath(id)).catch(() => undefined);
}
