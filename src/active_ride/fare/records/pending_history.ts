/*
 * Keeps the history of a priced change on disk, one file per entry, numbered from 0. Saving writes
 * the first entry, each decision adds one, loading gives back the last, and clearing deletes them
 * all. Each operation reads the history anew within the ride's `inTurn` before it acts, so a
 * caller's outdated entry is refused. Errors thrown there come back as false, null or UNREADABLE.
 */
import { clock } from '../../../platform/clock';
import { type PassengerFareDecision, type PassengerFareReconsentPending, pendingRecord } from './fare_records';
import { createRideFiles, isOwnedBy, isRideOwner, isSameRecord, type RideOwner, type Unreadable } from './ride_files';

type Entry = PassengerFareReconsentPending;

const SCHEMA_VERSION = 'passenger_fare_reconsent_pending.v2';

const valid = (entry: unknown) => pendingRecord.safeParse(entry).data ?? null;
/**
 * The padding makes the order of names that of the numbers: 000002 comes before 000010, whereas
 * "10" would sort before "2".
 */
const nameOf = (entry: Entry) =>
  `${entry.ride_id}--${entry.prepared.prepared_receipt_id}--${String(entry.local_sequence).padStart(6, '0')}.json`;

const stored = createRideFiles<Entry>({
  folder: 'passenger-fare-reconsent',
  schemaVersion: SCHEMA_VERSION,
  notADirectory: 'fare_reconsent_directory_invalid',
  // The version is checked on the raw fields, because parsing drops keys that the schema doesn't
  // name. A file of another version reads as null, which makes the whole history unreadable.
  read: (fields) => (fields.schema_version === SCHEMA_VERSION ? valid(fields) : null),
  nameOf,
});

/**
 * What has to stay the same through a history. The decision, sequence, time and auth generation
 * may differ from entry to entry.
 */
const receiptOf = ({ ride_id, owner_passenger_id, country_code, kind, prepared }: Entry) => ({
  ride_id,
  owner_passenger_id,
  country_code,
  kind,
  prepared,
});

/**
 * Leaves the auth generation out of the comparison, since a decision may be recorded under a later
 * one than the entry it answers.
 */
const isSameState = (a: Entry | undefined, b: Entry) =>
  isSameRecord(a && { ...a, auth_generation: b.auth_generation }, b);

/** The entries of one receipt without a gap, of which only the first awaits a decision; else null. */
async function readReceiptHistory(rideId: string): Promise<Entry[] | null> {
  const history: Entry[] = [];
  // The names of one receipt sort by their sequence.
  for (const name of await stored.list(rideId)) {
    const entry = await stored.read(name);
    // `history.length` is the sequence expected next: after entry 0 comes 1 with a decision, and
    // finding 2 there is a gap. The first entry is compared with itself; a file of a second
    // receipt fails the last test.
    const follows =
      entry !== null &&
      entry.local_sequence === history.length &&
      (entry.decision === 'AWAITING_DECISION') === (history.length === 0) &&
      isSameRecord(receiptOf(entry), receiptOf(history[0] ?? entry));
    if (!follows) return null;
    history.push(entry);
  }
  return history;
}

export const isSamePassengerFareReconsentPendingSnapshot = (a: Entry | null, b: Entry | null): boolean =>
  isSameRecord(a, b);

/** Begins a history. That of another receipt is never replaced. */
export async function savePassengerFareReconsentPending(pending: Entry): Promise<boolean> {
  const entry = valid(pending);
  if (entry?.local_sequence !== 0 || entry.decision !== 'AWAITING_DECISION') return false;
  return stored
    .inTurn(entry.ride_id, async () => {
      const history = await readReceiptHistory(entry.ride_id);
      if (!history) return false;
      // Saving the identical first entry again succeeds without a write. Once a decision has been
      // added, it fails.
      return history.length === 0 ? stored.write(entry) : history.length === 1 && isSameRecord(history[0], entry);
    })
    .catch(() => false);
}

/** The new last entry, or null when `pending` is no longer the last. Asked twice, it gives the same entry. */
export async function appendPassengerFareReconsentDecision({
  pending,
  decision,
  recordedAt = new Date(clock.now()).toISOString(),
}: {
  pending: Entry;
  decision: PassengerFareDecision;
  recordedAt?: string;
}): Promise<Entry | null> {
  const given = valid(pending);
  // Past the last allowed sequence the new entry doesn't validate, and nothing is appended.
  const next =
    given && valid({ ...given, recorded_at: recordedAt, local_sequence: given.local_sequence + 1, decision });
  if (!given || !next) return null;
  return stored
    .inTurn(given.ride_id, async () => {
      // An unreadable history counts as empty here, so there is no last entry to append to.
      const history = (await readReceiptHistory(given.ride_id)) ?? [];
      const last = history.at(-1);
      if (isSameState(last, given)) return (await stored.write(next)) ? next : null;
      // With entries 0 and 1 on file, where 1 is ACCEPT, a repeated ACCEPT on 0 returns the stored
      // entry 1 with its original time. DECLINE on 0 gives null, so a recorded decision can't be
      // reversed this way.
      return isSameState(history.at(-2), given) && last?.decision === decision ? last : null;
    })
    .catch(() => null);
}

export type PassengerFarePendingLoad =
  { status: 'ABSENT' } | { status: 'PENDING'; pending: Entry } | Unreadable<'INVALID_RECEIPT'>;

export async function loadPassengerFareReconsentPending(owner: RideOwner): Promise<PassengerFarePendingLoad> {
  if (!isRideOwner(owner)) return { status: 'UNREADABLE', reason: 'INVALID_ARGUMENT' };
  try {
    const history = await stored.inTurn(owner.rideId, () => readReceiptHistory(owner.rideId));
    if (history?.length === 0) return { status: 'ABSENT' };
    const pending = history?.at(-1);
    // A history of another owner is reported just like a broken one, and its content isn't handed
    // out.
    return pending && isOwnedBy(pending, owner)
      ? { status: 'PENDING', pending }
      : { status: 'UNREADABLE', reason: 'INVALID_RECEIPT' };
  } catch {
    return { status: 'UNREADABLE', reason: 'STORAGE_UNAVAILABLE' };
  }
}

/** Deletes the history that ends in this entry, from its end, so that what a failure leaves is a history still. */
export async function clearPassengerFareReconsentPending(pending: Entry): Promise<boolean> {
  const entry = valid(pending);
  if (!entry) return false;
  return stored
    .inTurn(entry.ride_id, async () => {
      const history = await readReceiptHistory(entry.ride_id);
      // Nothing on file counts as cleared, so a repeated call succeeds.
      if (history?.length === 0) return true;
      if (!history || !isSameRecord(history.at(-1), entry)) return false;
      // Of entries 0, 1 and 2, number 2 goes first; a stop after it leaves 0 and 1, which still
      // read. Starting with 0 would leave a history that fails the sequence test.
      return stored.remove(entry.ride_id, history.map(nameOf).reverse());
    })
    .catch(() => false);
}

export const discardUnreadablePassengerFareReconsentPendingAfterChoices = stored.discardAfterChoices;
