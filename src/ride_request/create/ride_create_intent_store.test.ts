/*
 * Runs the intent store on the test kit's phone and checks what a later load, save or clear makes
 * of the files left behind. Two intents with the same passenger and payload but different keys
 * carry most tests: `intent` is the one stored, and `other` probes whether the passenger still has
 * an open request, since its save succeeds only if there is none. The cases cover interrupted
 * writes, a full disk, simultaneous saves, receipts, damaged files, payload limits and the
 * recovery button.
 */
import type { CoreRideCreateResult } from '../../core_api/ride_create_result';
import { files } from '../../platform/files';
import { fillDisk } from '../../test_kit/full_disk';
import { resetPhone } from '../../test_kit/phone';
import {
  buildPassengerRideCreateIntent,
  type PassengerRideCreateIntent,
  rideCreateFingerprint,
  writeClosedReceipt,
} from './ride_create_intent';
import {
  clearPassengerRideCreateIntent,
  clearPassengerTerminalRideCreateIntent,
  loadPassengerRideCreateIntent,
  retireSettledRideCreateIntents,
  savePassengerRideCreateIntent,
} from './ride_create_intent_store';

const passengerId = '4b1c7a52-3d84-4e1b-9a77-0c5e2b8d4101';
const keys = ['6f0a1c52-3d84-4e1b-9a77-0c5e2b8d4101', '7f0a1c52-3d84-4e1b-9a77-0c5e2b8d4102'] as const;
const scope = { passengerId, countryCode: 'US', authGeneration: 0 };
const folder = `${files.documentDirectory}passenger-ride-create-intent/`;
const fileOf = (key: string) => `${folder}${passengerId}--${key}.json`;

/**
 * Bound by its session, so it needs neither passenger nor region. Later cases blank the session to
 * reach the legacy rules.
 */
const payload = {
  session_id: 'session-1',
  ride_type: 'ECONOMY',
  payment_method: 'cash',
  price: 12.5,
  to_address: null,
  location_proof: { lat: 1, lon: 2 },
};
/**
 * Null when the payload is refused, which the table of storable payloads relies on.
 */
const build = (requestPayload: unknown, idempotencyKey: string = keys[0]) =>
  buildPassengerRideCreateIntent({ ...scope, idempotencyKey, requestPayload });
const intent = build(payload) as PassengerRideCreateIntent;
const other = build(payload, keys[1]) as PassengerRideCreateIntent;

/**
 * Reads aren't counted as steps, and they go on working after the simulated end.
 */
const changing = ['writeText', 'move', 'remove', 'makeDirectory'] as const;

/** Lets the app end at the nth change of its files, in the middle of a write, and start anew. */
async function endedAt<T>(step: number, work: () => Promise<T>): Promise<{ result: T; survived: boolean }> {
  let changes = 0;
  // Taken before the spies are set, because a mock that looked up `files` later would call itself.
  const real = Object.fromEntries(changing.map((name) => [name, files[name].bind(files)]));
  const spies = changing.map((name) =>
    jest.spyOn(files, name).mockImplementation(async (...given: string[]) => {
      changes += 1;
      // A write that is cut off leaves its first 40 characters; a move, removal or new directory
      // that is cut off leaves no trace. Every later change fails too, as the app is gone.
      if (changes === step && name === 'writeText')
        await real.writeText?.(given[0] ?? '', (given[1] ?? '').slice(0, 40));
      if (changes >= step) throw new Error('the app has ended');
      await (real[name] as (...args: string[]) => Promise<void>)(...given);
    }),
  );
  const result = await work();
  for (const spy of spies) spy.mockRestore();
  // With fewer changes than `step`, nothing was cut off. Work that makes n changes is therefore
  // interrupted in rounds 1 to n and runs whole in round n + 1, which ends the loop.
  return { result, survived: changes < step };
}

beforeEach(resetPhone);

test('an app that ends at any step of a save leaves the whole request or none', async () => {
  let survived = false;
  for (let step = 1; !survived; step += 1) {
    await resetPhone();
    const ended = await endedAt(step, () => savePassengerRideCreateIntent(intent));
    survived = ended.survived;
    // After a save that returned true the intent has to be found. After one that returned false
    // either state is allowed, but nothing in between, such as an unreadable half.
    const loaded = await loadPassengerRideCreateIntent(scope);
    // What may have been sent is found again; what was never sent bars no later request.
    expect(loaded).toEqual(
      loaded.status === 'ABSENT' && !ended.result ? { status: 'ABSENT' } : { status: 'PENDING', intent },
    );
    expect(await savePassengerRideCreateIntent(other)).toBe(loaded.status === 'ABSENT');
  }
});

test('an app that ends at any step of closing a request finds it open or closed', async () => {
  let survived = false;
  for (let step = 1; !survived; step += 1) {
    await resetPhone();
    await savePassengerRideCreateIntent(intent);
    const ended = await endedAt(step, () => clearPassengerRideCreateIntent(intent, scope));
    survived = ended.survived;
    const loaded = await loadPassengerRideCreateIntent(scope);
    // Here the result has to agree with the files exactly: true means closed, false means still
    // open and intact.
    expect(loaded).toEqual(ended.result ? { status: 'ABSENT' } : { status: 'PENDING', intent });
    // Clearing again succeeds from both states, because a passenger without open intents counts as
    // cleared.
    expect(await clearPassengerRideCreateIntent(intent, scope)).toBe(true);
    expect(await savePassengerRideCreateIntent(other)).toBe(true);
  }
});

test('a request whose answer meets a full phone is closed, and leaves nothing behind', async () => {
  await savePassengerRideCreateIntent(intent);
  // The receipt finds no room, so closing has to fall back to deleting the intent file directly.
  await fillDisk();
  expect(await clearPassengerRideCreateIntent(intent, scope)).toBe(true);
  expect([await loadPassengerRideCreateIntent(scope), await files.list(folder)]).toEqual([{ status: 'ABSENT' }, []]);
});

test('a passenger has one open request, whoever asks at the same time', async () => {
  // The saves take turns per passenger: the first stores `intent`, the second finds it in the way,
  // and the third meets its own equal and succeeds.
  const saves = [intent, other, intent].map(savePassengerRideCreateIntent);
  expect(await Promise.all(saves)).toEqual([true, false, true]);
  // A load stamps the intent with the asking sign-in, 7, whatever it was saved under.
  const later = { ...scope, authGeneration: 7 };
  expect(await loadPassengerRideCreateIntent(later)).toEqual({
    status: 'PENDING',
    intent: { ...intent, auth_generation: 7 },
  });
  // The three refusals differ in one thing each: the sign-in, the country and the key.
  expect(await clearPassengerRideCreateIntent(intent, later)).toBe(false);
  expect(await clearPassengerRideCreateIntent(intent, { ...scope, countryCode: 'TJ' })).toBe(false);
  expect(await clearPassengerRideCreateIntent(other, scope)).toBe(false);
  // The same key gives the same file name, so this reaches the comparison of contents. The strict
  // clear refuses the changed time, while the terminal one goes by the key.
  const sameKey = { ...intent, recorded_at: '2026-01-01T00:00:00.000Z' };
  expect(await clearPassengerRideCreateIntent(sameKey, scope)).toBe(false);
  expect(await clearPassengerTerminalRideCreateIntent(sameKey, scope)).toBe(true);
  expect(await files.list(folder)).toEqual([]);
});

// The foreign receipt lies under the right name but carries the other key. "yesterday" isn't a
// valid instant, so that receipt proves nothing either.
test.each([
  ['its own', intent, '2026-01-01T00:00:00Z', 'ABSENT'],
  ["another request's", other, '2026-01-01T00:00:00Z', 'PENDING'],
  ['an undated', intent, 'yesterday', 'PENDING'],
])('a stored request with %s receipt', async (_whose, closed, closedAt, status) => {
  await savePassengerRideCreateIntent(intent);
  // Puts the receipt beside an intent file that is still there, as when the app ends between the
  // two steps of closing.
  await files.writeText(`${fileOf(keys[0])}.closed`, writeClosedReceipt(closed, closedAt));
  expect(await loadPassengerRideCreateIntent(scope)).toMatchObject({ status });
});

// The price breaks the fingerprint, the sign-in number is barred from files, and half a file isn't
// JSON. The changed country leaves a consistent record, which fails only against the scope's "US".
test.each<[string, (text: string) => string]>([
  ['a changed price', (text) => text.replace('12.5', '13.5')],
  ['a stored sign-in', (text) => text.replace('{', '{"auth_generation":0,')],
  ['another country', (text) => text.replace('"US"', '"TJ"')],
  ['half a file', (text) => text.slice(0, 100)],
])('%s makes a stored request unreadable, and it stays open', async (_fault, edit) => {
  await savePassengerRideCreateIntent(intent);
  await files.writeText(fileOf(keys[0]), edit(await files.readText(fileOf(keys[0]))));
  expect(await loadPassengerRideCreateIntent(scope)).toEqual({ status: 'UNREADABLE', reason: 'INVALID_INTENT' });
  // A file that can't be read still bars a new request, since it may stand for one that was sent.
  expect(await savePassengerRideCreateIntent(other)).toBe(false);
});

// Pins the exact output: with another hash, requests already on phones would no longer match their
// fingerprints and would become unreadable.
test('the fingerprint is the one that earlier versions wrote', () => {
  expect(rideCreateFingerprint('abc')).toBe('json-v1:3:1a47e90b823ec10f');
});

/**
 * Under `deep`, which is level 1, the innermost number lies at `levels` + 1: `nested(15)` reaches
 * level 16 and passes, `nested(16)` reaches 17.
 */
const nested = (levels: number): unknown => (levels === 0 ? 1 : { a: nested(levels - 1) });
test.each<[string, object, boolean]>([
  ['a member without a value', { note: undefined }, false],
  ['a number that JSON has no text for', { price: Number.NaN }, false],
  ['16 levels', { deep: nested(15) }, true],
  ['17 levels', { deep: nested(16) }, false],
  ['a name of 128 characters', { ['n'.repeat(128)]: 1 }, true],
  ['a name of 129 characters', { ['n'.repeat(129)]: 1 }, false],
  ['a text that outgrows the record', { note: 'n'.repeat(65_536) }, false],
  ['no proof of the pickup', { location_proof: null }, false],
  ['a request bound to nothing', { session_id: ' ' }, false],
  ['another region than the country', { session_id: '', passenger_id: passengerId, region: 'TJ' }, false],
  ['a request without a session', { session_id: '', passenger_id: passengerId, region: 'us' }, true],
])('a request with %s: storable %#', (_what, fields, storable) => {
  // The fields override a valid payload, so a refusal comes from the change that the row names.
  expect(build({ ...payload, ...fields }) !== null).toBe(storable);
});

test('the recovery button sets aside only requests that can no longer become a ride', async () => {
  const created = { result: 'CREATED' } as CoreRideCreateResult;
  const unseen: CoreRideCreateResult = {
    result: 'UNKNOWN',
    reason: 'RIDE_CREATE_REQUEST_NOT_OBSERVED',
    retry_same_key_only: true,
  };
  await savePassengerRideCreateIntent(intent);
  // Three files are open now: a valid one, a damaged one whose name holds a proper key, and one
  // whose name holds none.
  await files.writeText(fileOf(keys[1]), 'damaged');
  await files.writeText(fileOf('no-key'), 'damaged');
  const multiple = { status: 'UNREADABLE', reason: 'MULTIPLE_INTENTS' };
  expect(await loadPassengerRideCreateIntent(scope)).toEqual(multiple);

  const offline = () => Promise.reject(new Error('offline'));
  // The file without a proper key is set aside without asking the server. The other two stay, as a
  // failed call settles nothing.
  expect(await retireSettledRideCreateIntents(scope, offline)).toEqual(multiple);
  // The server's "not observed" isn't enough yet, because the files were written a moment ago.
  expect(await retireSettledRideCreateIntents(scope, async () => unseen)).toEqual(multiple);
  const settled = async (key: string) => (key === keys[1] ? created : unseen);
  // A created ride settles the damaged file by the key in its name, which leaves the valid intent
  // as the single open one.
  expect(await retireSettledRideCreateIntents(scope, settled)).toEqual({ status: 'PENDING', intent });
  expect((await files.list(folder)).filter((name) => name.endsWith('.retired'))).toHaveLength(2);

  const now = Date.now();
  // Moves the time 660 001 ms on, beyond the 600 000 ms after which an unseen request counts as
  // lost. The answer that kept the file before now retires it.
  jest.spyOn(Date, 'now').mockReturnValue(now + 600_001 + 60_000);
  expect(await retireSettledRideCreateIntents(scope, async () => unseen)).toEqual({ status: 'ABSENT' });
  jest.restoreAllMocks();
});
