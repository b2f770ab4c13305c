/*
 * Exercises the two ways out of a write whose reply was lost: closing the wait and sending the
 * same write again. The bench loses a reply so that a pending record stays behind, then queued
 * answers play the server for the readback and, where there is one, the resend. The tests check
 * what is left in the journal and which requests went out after the loss. The tables pair each
 * kind of write with the call that may act on it, and the retry table adds one that must not.
 */
import { ACTOR, idOf, runtimeBench } from '../../../test_kit/marketplace';
import type { Fields } from '../../../toolkit/lenient_values';
import type { KelvoAPI } from '../api/kelvo_api';
import type { KelvoContext } from '../core/scope';

const [A, B, OTHER] = [idOf(1), idOf(2), idOf(9)];
const SHOP = `/businesses/${A}`;
const PREFERENCE = `${SHOP}/points/${B}/preferred-zemra/${OTHER}`;
const TABLE = '/runtime-tabletop-location';

type Write = [context: KelvoContext, method: 'POST' | 'PUT', path: string];
type Way = (api: KelvoAPI) => Promise<unknown>;

/**
 * The fields common to the absence proofs here; each test adds its own terms, above all whether a
 * retry is authorized.
 */
const absent = (operation_path: string) => ({
  state: 'UNKNOWN_NOT_FOUND',
  original_absence_verified: true,
  actor_user_id: ACTOR,
  operation_key: 'key-1',
  operation_path,
  mutation_replayed: false,
});

const closes: [...Write, close: Way, terms: Fields][] = [
  [
    'ZEMRA',
    'POST',
    `/zemra/tasks/${A}/payments/sent`,
    (api) => api.closeProvedAbsentLifecycle(),
    {
      original_retry_authorized: false,
      retained_original_read_only: true,
      ordinary_work_authority_restored: false,
    },
  ],
  [
    'SELLER',
    'PUT',
    PREFERENCE,
    (api) => api.closeAbsentSellerPreferredZemra(A, B),
    { original_retry_authorized: true },
  ],
  ['COURIER', 'POST', TABLE, (api) => api.closeAbsentTondariTabletopSelect(), { original_retry_authorized: true }],
];

// The write is lost once, then one wait faces a series of flawed proofs before the sound one.
test.each(closes)('as %s, the wait for %s %s ends only once it is proved absent', async (...given) => {
  const [context, method, path, close, terms] = given;
  const { api, answer, loseReply, record, sent } = runtimeBench(context);
  await loseReply(path, {}, method);
  const proof = { ...absent(path), ...terms };
  // Spoils one field at a time, so each of them, `mutation_replayed` included, is shown to be
  // needed on its own. The record has to survive every refusal, or the next round would have
  // nothing to close.
  for (const name of Object.keys(proof)) {
    answer.mockResolvedValueOnce({ ...proof, [name]: OTHER });
    await expect(close(api)).rejects.toThrow(/PROOF_REQUIRED|NOT_PROVED/);
    expect(record('pending')).not.toBeNull();
  }
  answer.mockResolvedValueOnce(proof);
  expect(await close(api)).toMatchObject({ state: 'ABSENT_ORIGINAL_LOCAL_WAIT_CLOSED' });
  // Closing moves the write out of `pending` but keeps a trace of it under `last_absent_original`.
  expect([record('pending'), record('last_absent_original')]).toEqual([
    null,
    expect.objectContaining({ operation_key: 'key-1', operation_path: path, server_proved_absence: true }),
  ]);
  // The set folds the repeated questions into one entry: closing asks the server and never sends
  // the original.
  expect(new Set(sent())).toEqual(new Set(['POST /kelvo/work-offers/operations/readback']));
});

// The lost write is a basket confirmation, which none of these closings is for. They must refuse
// it without any request and leave it as UNKNOWN.
test.each(closes)('as %s, no order is forgotten in place of %s %s', async (context, _method, _path, close) => {
  const { api, loseReply, record, sent } = runtimeBench(context);
  await loseReply(`/baskets/${A}/confirm`);
  await expect(close(api)).rejects.toThrow(/REQUIRED$/);
  expect([record('pending')?.state, sent()]).toEqual(['UNKNOWN', []]);
});

// The path is right but the context is BUYER, so the context alone must be enough to refuse both
// ways out.
test('a table is neither forgotten nor sent again outside of work', async () => {
  const { api, loseReply, sent } = runtimeBench('BUYER');
  await loseReply(TABLE);
  await expect(api.closeAbsentTondariTabletopSelect()).rejects.toThrow('PILOT_EXACT_LOCAL_WAIT_REQUIRED');
  await expect(api.retryTondariTabletopSelect()).rejects.toThrow('TONDARI_EXACT_ORIGINAL_REQUIRED');
  expect(sent()).toEqual([]);
});

test('a payment that is being sent again is not forgotten meanwhile', async () => {
  const { api, answer, loseReply, record } = runtimeBench('ZEMRA');
  const path = `/zemra/tasks/${A}/payments/sent`;
  await loseReply(path);
  // This first answer is for the readback and lets the retry go on to its resend.
  answer.mockResolvedValueOnce({ ...absent(path), original_retry_authorized: true });
  const resend = { arrive: (_: unknown) => {} };
  // The second answer is the resend itself. It hangs until `resend.arrive` is called, because the
  // promise's own resolver replaces the placeholder there.
  answer.mockImplementationOnce(() => new Promise((arrive) => Object.assign(resend, { arrive })));
  const sending = api.retryLifecycleOriginal();
  // A turn of the event loop lets the retry pass its readback and reach the hanging resend.
  // Without it the closing would be tried too early to prove anything.
  await new Promise((next) => setTimeout(next));
  await expect(api.closeProvedAbsentLifecycle()).rejects.toThrow('EXACT_RETAINED_ORIGINAL_WAIT_REQUIRED');
  resend.arrive({ id: B });
  expect([await sending, record('pending')]).toEqual([{ id: B }, null]);
});

/**
 * `another` differs from `meant` in as little as one id. In the market place row both ids agree
 * and only the kind of page differs.
 */
const retries: [...Write, meant: Way, another: Way][] = [
  ['SELLER', 'POST', `${SHOP}/sales`, (api) => api.retrySaleOriginal(A), (api) => api.retrySaleOriginal(OTHER)],
  [
    'SELLER',
    'POST',
    `${SHOP}/inventory/movements/RECEIVE`,
    (api) => api.retryWarehouseOriginal(A),
    (api) => api.retryWarehouseOriginal(OTHER),
  ],
  [
    'SELLER',
    'POST',
    `${SHOP}/management/entries`,
    (api) => api.retryManagementOriginal(A, B),
    (api) => api.retryManagementOriginal(A, OTHER),
  ],
  [
    'SELLER',
    'POST',
    `${SHOP}/staff/shifts/start`,
    (api) => api.retryStaffOriginal(A, B),
    (api) => api.retryStaffOriginal(A, OTHER),
  ],
  [
    'SELLER',
    'PUT',
    `${SHOP}/profile-drafts/${B}/draft`,
    (api) => api.retryProfileOriginal(A, B),
    (api) => api.retryProfileOriginal(A, OTHER),
  ],
  [
    'SELLER',
    'POST',
    `${SHOP}/market-place-requests/${B}/submit`,
    (api) => api.retryPlaceOriginal(A, B),
    (api) => api.retryMarketPlacementOriginal(A, B),
  ],
  [
    'SELLER',
    'PUT',
    PREFERENCE,
    (api) => api.retrySellerPreferredZemra(A, B),
    (api) => api.retrySellerPreferredZemra(A, OTHER),
  ],
  ['ZEMRA', 'POST', TABLE, (api) => api.retryTondariTabletopSelect(), (api) => api.retrySaleOriginal(A)],
];

test.each(retries)('as %s, %s %s is sent again from its own page alone', async (...given) => {
  const [context, method, path, meant, another] = given;
  const { api, answer, loseReply, sent } = runtimeBench(context);
  // Staff and management writes are told apart by `record_id` and `entry_id` in the body, so both
  // are given in every row.
  await loseReply(path, { record_id: B, entry_id: B }, method);
  await expect(another(api)).rejects.toThrow(/REQUIRED$/);
  expect(sent()).toEqual([]);

  // One reply serves all rows, so it carries the ids that the different families may want echoed.
  const ids = { business_id: A, record_id: B, entry_id: B, draft_id: B, request_id: B };
  answer.mockResolvedValueOnce({ ...absent(path), ...ids, original_retry_authorized: true });
  answer.mockResolvedValueOnce({ id: B });
  expect(await meant(api)).toEqual({ id: B });
  // Entry 0 is the readback and entry 1 the resend, which must repeat the method and path of the
  // original.
  expect(sent()[1]).toBe(`${method} /kelvo${path}`);
  // The key must be the original one, so that the server can recognise the write if the first
  // sending arrives after all.
  expect(answer.mock.lastCall?.[0].headers).toMatchObject({ 'Idempotency-Key': 'key-1' });
});
