/*
 * Runs the record files against the test kit's phone, which is reset before each test. The
 * cancellation intent is checked for writing once and for loading a single valid file; the price
 * change history is checked for taking one decision and for refusing damaged sequences. Broken
 * states are made by putting files straight into the folders, past the save functions.
 */
import { files } from '../../../platform/files';
import { resetPhone } from '../../../test_kit/phone';
import { putFile, RECORD_FOLDERS, recordsOnPhone } from '../../../test_kit/ride_changes';
import {
  loadPassengerRideCancellationIntent,
  savePassengerRideCancellationIntent,
} from '../../cancellation/cancellation_intent_file';
import type { PassengerFareReconsentPending } from './fare_records';
import {
  appendPassengerFareReconsentDecision,
  clearPassengerFareReconsentPending,
  loadPassengerFareReconsentPending,
  savePassengerFareReconsentPending,
} from './pending_history';

/**
 * Pass one digit: with the eleven zeros before it, it fills the twelve places of a UUID's last
 * group.
 */
const uuid = (n: number) => `00000000-0000-4000-8000-00000000000${n}`;
const [rideId, key, hash, recorded_at] = [uuid(1), uuid(2), 'a'.repeat(64), '2026-01-01T00:00:00.000Z'];
const owner = { rideId, passengerId: 'p', countryCode: 'TJ' };
const owned = { ride_id: rideId, owner_passenger_id: 'p', country_code: 'TJ' };

beforeEach(resetPhone);

describe('the cancellation intent', () => {
  const durable = { ...owned, recorded_at, cancellation_idempotency_key: key };
  const v2 = { schema_version: 'passenger_ride_cancellation_intent.v2', ...durable };
  const name = `${rideId}--${key}.json`;

  test('is written without the auth generation and never replaced by another', async () => {
    const intent = { auth_generation: 7, ...durable };
    // The same intent twice, then one under another key. The repeat counts as saved because the
    // file already holds it; the third would need a second file for the ride and is turned down.
    const saves = [intent, intent, { ...intent, cancellation_idempotency_key: uuid(3) }];
    expect(await Promise.all(saves.map(savePassengerRideCancellationIntent))).toEqual([true, true, false]);
    expect(await files.readText(RECORD_FOLDERS.cancellation + name)).toBe(JSON.stringify(v2));
  });

  const invalid = { reason: 'INVALID_INTENT' };
  // In order: an older schema is accepted, and the caller's generation 9 wins over the stored 7; a
  // leftover .tmp file is ignored; a null generation, another passenger, or a name with key 3 over
  // contents with key 2 is invalid; a second .json file for the ride makes it ambiguous, however
  // it is named.
  test.each([
    [
      { [name]: { ...v2, schema_version: 'passenger_ride_cancellation_intent.v1', auth_generation: 7 } },
      { intent: { auth_generation: 9 } },
    ],
    [{ [name]: v2, [`${name}.1-a.tmp`]: v2 }, { status: 'PENDING' }],
    [{ [name]: { ...v2, auth_generation: null } }, invalid],
    [{ [name]: { ...v2, owner_passenger_id: 'other' } }, invalid],
    [{ [`${rideId}--${uuid(3)}.json`]: v2 }, invalid],
    [{ [name]: v2, [`${rideId}--more.json`]: v2 }, { reason: 'MULTIPLE_INTENTS' }],
  ])('is loaded only when it is the one valid file of this passenger (%#)', async (onPhone, expected) => {
    for (const [file, content] of Object.entries(onPhone)) await putFile(RECORD_FOLDERS.cancellation, file, content);
    expect(await loadPassengerRideCancellationIntent({ ...owner, authGeneration: 9 })).toMatchObject(expected);
  });
});

describe('the history of a priced change', () => {
  const quote = { snapshot_id: uuid(4), quote_hash: hash, economic_terms_hash: hash, expires_at: recorded_at };
  const pending: PassengerFareReconsentPending = {
    ...owned,
    auth_generation: 1,
    recorded_at,
    local_sequence: 0,
    decision: 'AWAITING_DECISION',
    kind: { type: 'RIDE_TYPE_REBIND', requested_ride_type: 'XL' },
    prepared: {
      status: 'PREPARED',
      ride_id: rideId,
      expected_version: 2,
      prepared_receipt_id: key,
      prepared_receipt_hash: hash,
      proposed_quote: { ...quote, total_exact: '12.00', currency_code: 'TJS' },
    },
  };

  test('takes one decision on an entry, and is deleted only by its last', async () => {
    await savePassengerFareReconsentPending(pending);
    const decide = (decision: 'ACCEPT' | 'DECLINE') => appendPassengerFareReconsentDecision({ pending, decision });
    // Started together for one entry: the first ACCEPT becomes entry 1, the repeat gets that same
    // entry back, and the opposite decision gets null.
    const [accepted, again, declined] = await Promise.all([decide('ACCEPT'), decide('ACCEPT'), decide('DECLINE')]);
    expect([accepted?.local_sequence, again, declined]).toEqual([1, accepted, null]);
    // Entry 0 is no longer the last one, so it can't delete the history; entry 1 can, and takes
    // both files with it.
    expect(await clearPassengerFareReconsentPending(pending)).toBe(false);
    expect(accepted && (await clearPassengerFareReconsentPending(accepted))).toBe(true);
    expect(await recordsOnPhone()).toEqual([]);
  });

  // Each case adds one file after entry 0. The gap has 0 and 2 without 1; the short name has sound
  // contents under five digits instead of six; the other receipt differs from entry 0 in its
  // version, 3 against 2.
  test.each([
    ['a gap', '000002', { local_sequence: 2 }],
    ['a second wait', '000001', { decision: 'AWAITING_DECISION' }],
    ['a short name', '00001', {}],
    ['another receipt', '000001', { prepared: { ...pending.prepared, expected_version: 3 } }],
  ])('is unreadable with %s', async (_, digits, change) => {
    await savePassengerFareReconsentPending(pending);
    const next = { ...pending, local_sequence: 1, decision: 'ACCEPT', ...change };
    const file = { schema_version: 'passenger_fare_reconsent_pending.v2', ...next };
    await putFile(RECORD_FOLDERS.pending, `${rideId}--${key}--${digits}.json`, file);
    expect(await loadPassengerFareReconsentPending(owner)).toEqual({ status: 'UNREADABLE', reason: 'INVALID_RECEIPT' });
  });
});
