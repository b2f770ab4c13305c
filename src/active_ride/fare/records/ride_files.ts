import { z } from 'zod';
import {
  isPassengerFareIsoInstant,
  isPassengerFareNonemptyIdentity,
  isPassengerFareNonnegativeInteger,
  isPassengerFareUuid,
} from '../../../core_api/fare/fare_forms';
import { files } from '../../../platform/files';
import { canonicalJson } from '../../../toolkit/canonical_json';
import { type Fields, fieldsOf, readJson } from '../../../toolkit/lenient_values';
import { hasDirectory, writeProved } from '../../../toolkit/proved_write';
import { createTurns } from '../../../toolkit/turns';

export const uuidText = z.custom<string>(isPassengerFareUuid);
export const instantText = z.custom<string>(isPassengerFareIsoInstant);
export const wholeNumber = z.custom<number>(isPassengerFareNonnegativeInteger);

/** The fields that every record of a ride begins with. */
export const ownerFields = {
  ride_id: uuidText,
  owner_passenger_id: z.custom<string>(isPassengerFareNonemptyIdentity),
  country_code: z.string().regex(/^[A-Z]{2}$/),
};

export type OwnedRecord = { ride_id: string; owner_passenger_id: string; country_code: string };
export type RideOwner = { rideId: string; passengerId: string; countryCode: string };
/** The server offers its choices again for this version, so no earlier change can still take effect. */
export type AfterChoices = RideOwner & { expectedVersion: number; reason: 'CHOICES_AVAILABLE' };

const owner = z.object({
  rideId: ownerFields.ride_id,
  passengerId: ownerFields.owner_passenger_id,
  countryCode: ownerFields.country_code,
});
const afterChoices = owner.extend({ expectedVersion: wholeNumber, reason: z.literal('CHOICES_AVAILABLE') });

export const isRideOwner = (value: RideOwner): boolean => owner.safeParse(value).success;

export const isOwnedBy = (record: OwnedRecord, { rideId, passengerId, countryCode }: RideOwner): boolean =>
  record.ride_id === rideId && record.owner_passenger_id === passengerId && record.country_code === countryCode;

export const isSameRecord = (a: object | null | undefined, b: object | null | undefined): boolean =>
  !!a && !!b && canonicalJson(a) === canonicalJson(b);

export type Unreadable<Reason> = { status: 'UNREADABLE'; reason: Reason | 'INVALID_ARGUMENT' | 'STORAGE_UNAVAILABLE' };

type Family<Stored> = {
  folder: string;
  schemaVersion: string;
  /** The code of the failure when something else lies under the folder's name. */
  notADirectory: string;
  /** The record in a file's fields, or null. */
  read: (fields: Fields) => Stored | null;
  nameOf: (record: Stored) => string;
};

/** A folder of records named "<ride>--….json". Whoever uses the parts below does so in the ride's turn. */
export function createRideFiles<Stored extends OwnedRecord>(family: Family<Stored>) {
  const directory = `${files.documentDirectory}${family.folder}/`;
  const inTurn = createTurns();

  const parse = (text: string) => family.read(fieldsOf(readJson(text)));

  async function list(rideId: string): Promise<string[]> {
    const found = await files.info(directory);
    if (!found.exists) return [];
    if (!found.isDirectory) throw new Error(family.notADirectory);
    return (await files.list(directory))
      .filter((name) => name.startsWith(`${rideId}--`) && name.endsWith('.json'))
      .sort();
  }

  /** Null for a file that isn't a valid record under its own name. */
  async function read(name: string): Promise<Stored | null> {
    const record = parse(await files.readText(directory + name));
    return record && family.nameOf(record) === name ? record : null;
  }

  /** Never replaces a file. One that can't be proved goes again: it would stand in the way of every later record. */
  async function write(record: Stored): Promise<boolean> {
    const path = directory + family.nameOf(record);
    if (!(await hasDirectory(directory)) || (await files.info(path)).exists) return false;
    const text = JSON.stringify({ schema_version: family.schemaVersion, ...record });
    const isProved = await writeProved(path, text, (found) => isSameRecord(parse(found), record)).catch(() => false);
    if (!isProved) await files.remove(path).catch(() => undefined);
    return isProved;
  }

  /** True when the ride has no file afterwards. */
  async function remove(rideId: string, names: readonly string[]): Promise<boolean> {
    for (const name of names) await files.remove(directory + name);
    return (await list(rideId)).length === 0;
  }

  /** Deletes the ride's files without reading them; takes its own turn. */
  const discard = (rideId: string): Promise<boolean> =>
    inTurn(rideId, async () => remove(rideId, await list(rideId))).catch(() => false);

  const discardAfterChoices = async (request: AfterChoices): Promise<boolean> =>
    afterChoices.safeParse(request).success && discard(request.rideId);

  return { inTurn, list, read, write, remove, discard, discardAfterChoices };
}

export type SingleRecordLoad<Stored> =
  { status: 'ABSENT' } | { status: 'FOUND'; record: Stored } | Unreadable<'MULTIPLE_INTENTS' | 'INVALID_INTENT'>;

/** A family in which a ride has one record at most. Nothing here rejects. */
export function createSingleRecordFiles<Stored extends OwnedRecord>(family: Family<Stored>) {
  const { inTurn, list, read, write, remove, discard, discardAfterChoices } = createRideFiles(family);

  const holdsOnly = async ([name, ...others]: string[], record: Stored) =>
    name !== undefined && others.length === 0 && isSameRecord(await read(name), record);

  async function loadInTurn(asked: RideOwner): Promise<SingleRecordLoad<Stored>> {
    const [name, ...others] = await list(asked.rideId);
    if (name === undefined) return { status: 'ABSENT' };
    if (others.length > 0) return { status: 'UNREADABLE', reason: 'MULTIPLE_INTENTS' };
    const record = await read(name);
    return record && isOwnedBy(record, asked)
      ? { status: 'FOUND', record }
      : { status: 'UNREADABLE', reason: 'INVALID_INTENT' };
  }

  return {
    discard,
    discardAfterChoices,
    save: (record: Stored): Promise<boolean> =>
      inTurn(record.ride_id, async () => {
        const names = await list(record.ride_id);
        return names.length === 0 ? write(record) : holdsOnly(names, record);
      }).catch(() => false),
    async load(asked: RideOwner): Promise<SingleRecordLoad<Stored>> {
      if (!isRideOwner(asked)) return { status: 'UNREADABLE', reason: 'INVALID_ARGUMENT' };
      return inTurn(asked.rideId, () => loadInTurn(asked)).catch(() => ({
        status: 'UNREADABLE',
        reason: 'STORAGE_UNAVAILABLE',
      }));
    },
    clear: (record: Stored): Promise<boolean> =>
      inTurn(record.ride_id, async () => {
        const names = await list(record.ride_id);
        return names.length === 0 || ((await holdsOnly(names, record)) && remove(record.ride_id, names));
      }).catch(() => false),
  };
}
