/*
 * Keeps, for a ride, the one record of a fare change that is still being prepared, by handing a
 * schema check, a version and a naming rule to the single-record store. Saving and clearing check
 * the record first; loading renames the store's FOUND to PREPARING and passes its other results
 * through.
 */
import { type PassengerFareReconsentPreparing, preparingRecord } from './fare_records';
import { createSingleRecordFiles, isSameRecord, type RideOwner } from './ride_files';

const SCHEMA_VERSION = 'passenger_fare_reconsent_preparing.v1';

const valid = (record: unknown) => preparingRecord.safeParse(record).data ?? null;

const stored = createSingleRecordFiles<PassengerFareReconsentPreparing>({
  folder: 'passenger-fare-reconsent-preparing',
  schemaVersion: SCHEMA_VERSION,
  notADirectory: 'fare_prepare_directory_invalid',
  read: (fields) => (fields.schema_version === SCHEMA_VERSION ? valid(fields) : null),
  // With the key in the name, a second key for the same ride would mean a second file; the store
  // refuses to save it while the first one lies there.
  nameOf: (record) => `${record.ride_id}--${record.prepare_idempotency_key}.json`,
});

export const isSamePassengerFareReconsentPreparing = (
  a: PassengerFareReconsentPreparing | null,
  b: PassengerFareReconsentPreparing | null,
): boolean => isSameRecord(a, b);

export async function savePassengerFareReconsentPreparing(
  preparing: PassengerFareReconsentPreparing,
): Promise<boolean> {
  const record = valid(preparing);
  return record !== null && stored.save(record);
}

export async function loadPassengerFareReconsentPreparing(owner: RideOwner) {
  const found = await stored.load(owner);
  return found.status === 'FOUND' ? ({ status: 'PREPARING', preparing: found.record } as const) : found;
}

export async function clearPassengerFareReconsentPreparing(
  preparing: PassengerFareReconsentPreparing,
): Promise<boolean> {
  const record = valid(preparing);
  return record !== null && stored.clear(record);
}

export const discardUnreadablePassengerFareReconsentPreparingAfterChoices = stored.discardAfterChoices;
