/*
 * Follows one write through the runtime's journal, against a server and a storage that the test
 * controls. `mutate` saves a pending record, sends the request, and removes the record once the
 * outcome is known. If the outcome can't be known, the record stays as UNKNOWN and bars new writes
 * until it is reconciled. The tests break this path at different points, such as a refusal, a lost
 * connection, a full disk, a killed app or a damaged record, and check what is left on disk and
 * what the next write is told.
 */
import { ACTOR, idOf, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { secureChunkStorage } from '../../../toolkit/secure_chunk_storage';
import { KelvoRuntime } from '../kelvo_runtime';

const CONFIRM = `/baskets/${idOf(1)}/confirm`;
const JOURNAL = `test_${ACTOR}_pending`;
/**
 * A reply that neither comes nor fails, as when the app dies while it waits.
 */
const never = () => new Promise(() => {});
const saying = (status: number, data: object) => Object.assign(new Error('Refused'), { response: { status, data } });
/**
 * Lets the promise steps already under way run on, so that a write begun without `await` has been
 * saved and has reached the server.
 */
const turn = () => new Promise((next) => setTimeout(next));

test('a write is on disk before it is sent, and a second tap joins it', async () => {
  const { runtime, answer, record } = runtimeBench();
  // The server reads the journal at the moment it is asked. `held` can equal the sent key only if
  // the record was saved before the request went out.
  answer.mockImplementation(async ({ headers }) => ({
    held: record('pending').key,
    sent: headers?.['Idempotency-Key'],
  }));
  // Both calls start before either is awaited. The same path and body make the second a repeat of
  // the first, so both get one answer, while revision 2 below is another write and is turned away.
  const taps = [runtime.mutate(CONFIRM, { revision: 1 }), runtime.mutate(CONFIRM, { revision: 1 })];
  await expect(runtime.mutate(CONFIRM, { revision: 2 })).rejects.toThrow('KELVO_MUTATION_IN_PROGRESS');
  expect(await Promise.all(taps)).toEqual(Array(2).fill({ held: 'key-1', sent: 'key-1' }));
  expect(answer).toHaveBeenCalledTimes(1);
  expect(record('pending')).toBeNull();
});

// The last column says whether the write stays open. A 409 or 422 is an answer: the write was
// refused and can be forgotten. A 409 that says `idempotency_in_progress` is not, since an earlier
// request with that key may still succeed. The code is looked for in five places, and `error_code`
// counts even beside a different `code`.
test.each([
  ['an old revision', refusal(409, 'revision_conflict'), false],
  ['a refused body', refusal(422), false],
  ...[
    { detail: 'idempotency_in_progress' },
    { detail: { code: 'idempotency_in_progress' } },
    { detail: { error_code: 'idempotency_in_progress', code: 'conflict' } },
    { detail: 'Conflict', error_code: 'idempotency_in_progress' },
    { error: { code: 'idempotency_in_progress' } },
  ].map((data): [string, unknown, boolean] => ['a key with a past', saying(409, data), true]),
  ['a time-out', refusal(408), true],
  ['a limit', refusal(429), true],
  ['a fault of the server', refusal(502), true],
  ['a lost connection', noConnection(), true],
])('after %s the write stays in the journal: %#', async (_, failure, stays) => {
  const { runtime, answer, record } = runtimeBench();
  answer.mockRejectedValueOnce(failure);
  await expect(runtime.mutate(CONFIRM, {})).rejects.toBe(failure);
  expect(record('pending')?.state).toBe(stays ? 'UNKNOWN' : undefined);
  // Only the first request was set to fail, so a second that reaches the server gets `{}`. The
  // error about reconciling shows that it was stopped by the open record.
  const next = await runtime.mutate(CONFIRM, {}).catch(({ message }) => message);
  expect(next).toEqual(stays ? 'KELVO_UNKNOWN_RESULT_RECONCILE_REQUIRED' : {});
});

test.each([
  ['accepted', async () => ({ id: 1 }), { id: 1 }],
  ['refused', () => Promise.reject(refusal(409)), 'Status 409'],
])('on a full phone a write that is %s is known to be, and bars no other', async (_, reply, outcome) => {
  const { runtime, storage, answer } = runtimeBench();
  // The disk fills only when the request arrives, so the first record is saved normally and the
  // trouble comes when the outcome has to be noted.
  answer.mockImplementation(async () => {
    storage.disk.isFull = true;
    return reply();
  });
  // The second round starts with the disk still full and must end as the first did, which shows
  // that no leftover record stood in its way.
  for (let write = 0; write < 2; write += 1) {
    expect(await runtime.mutate(CONFIRM, {}).catch(({ message }) => message)).toEqual(outcome);
    expect([runtime.openWrite.getState().lost, await runtime.pending()]).toEqual([null, null]);
  }
});

test('the result of a write is unknown once its answer is lost, not while it is on its way', async () => {
  const { runtime, answer } = runtimeBench();
  let lose = (_: unknown) => {};
  answer.mockImplementationOnce(() => new Promise((_, fail) => (lose = fail)));
  // The `catch` is attached at once, because the write is awaited only after the connection has
  // been lost.
  const written = runtime.mutate(CONFIRM, {}).catch(() => undefined);
  // `lose` does nothing until the server has been asked, so the request must get that far first.
  await turn();
  // `pending` finds the write as soon as it is open, `unsettled` only once its answer is lost.
  const keys = async () => [(await runtime.pending())?.key, (await runtime.unsettled())?.key];
  expect(await keys()).toEqual(['key-1', undefined]);
  lose(noConnection());
  await written;
  expect(await keys()).toEqual(['key-1', 'key-1']);
});

test('an app that was killed before the reply sends nothing new', async () => {
  const killed = runtimeBench();
  killed.answer.mockImplementation(never);
  void killed.runtime.mutate(CONFIRM, {});
  await turn();
  // A new runtime over the same records is what a restart looks like: nothing is left in memory,
  // but the journal is still there.
  const { runtime, sent } = runtimeBench('BUYER', killed.records);
  await expect(runtime.mutate(CONFIRM, {})).rejects.toThrow('KELVO_UNKNOWN_RESULT_RECONCILE_REQUIRED');
  expect([...killed.sent(), ...sent()]).toEqual([`POST /kelvo${CONFIRM}`]);
});

test('a write that never left the phone bars nothing; one whose reply came too late does', async () => {
  const { runtime, storage, answer, record, enter } = runtimeBench();
  const { setItem } = storage;
  // The record is really saved, and the person leaves before `mutate` hears of it. The write is
  // therefore given up between saving and sending, and its record can be removed because the
  // server never saw it.
  jest.spyOn(storage, 'setItem').mockImplementationOnce((...given) => setItem(...given).then(() => runtime.leave()));
  await expect(runtime.mutate(CONFIRM, {})).rejects.toThrow('KELVO_RESPONSE_STALE');
  expect([answer.mock.calls, record('pending')]).toEqual([[], null]);

  enter();
  // This time the person leaves after the request has arrived. The server may have acted on it, so
  // the record must stay.
  answer.mockImplementationOnce(async () => runtime.leave());
  await expect(runtime.mutate(CONFIRM, {})).rejects.toThrow('KELVO_RESPONSE_STALE');
  expect(record('pending')).toMatchObject({ state: 'UNKNOWN' });
});

test.each([
  ['no JSON', '{"key":'],
  ['no write', '{"key":"k"}'],
  ['a lost part', '{"orvaSecureChunks":"ORVA_SECURE_CHUNKS_V1","generation":"g","parts":2}'],
  ['a broken manifest', '{"orvaSecureChunks":"ORVA_SECURE_CHUNKS_V1","parts":0}'],
])('a journal with %s is deleted', async (_, text) => {
  const { storage, records } = runtimeBench('BUYER', new Map([[JOURNAL, text]]));
  // The last two rows are manifests of a value saved in parts, so the runtime must read through
  // `secureChunkStorage`. One promises two parts that aren't there, the other has no generation
  // and no parts. The prefix 'test' and the actor entered below lead to the key in `JOURNAL`.
  const runtime = new KelvoRuntime(
    {} as never,
    secureChunkStorage(storage, () => 'g'),
    'test',
    () => 1,
    () => 'k',
  );
  runtime.enter({ actor: ACTOR, authGeneration: 1, context: 'BUYER' });
  expect(await runtime.pending()).toBeNull();
  // The record itself must be gone, not just read as null, or it would be met again at each start.
  expect(records.size).toBe(0);
});

test('a body with a photo in it gets two minutes, and so does the question what became of it', async () => {
  const { runtime, answer } = runtimeBench();
  await runtime.mutate(CONFIRM, {});
  // A lost connection keeps the second write open, which gives `reconcile` something to ask about.
  answer.mockRejectedValueOnce(noConnection());
  await runtime.mutate(CONFIRM, { photo: 'A'.repeat(100_000) }).catch(() => undefined);
  await runtime.reconcile().catch(() => undefined);
  // In order: the small write, the one with 100,000 characters of photo, and the question about
  // the latter, which keeps the longer limit.
  expect(answer.mock.calls.map(([{ timeout }]) => timeout)).toEqual([20_000, 120_000, 120_000]);
});
