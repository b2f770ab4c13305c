/*
 * Exercises the settling of writes whose reply was lost, from the readback to the resend or the
 * abandonment. Each test builds a bench, usually loses one reply so that the write stays in the
 * journal, and then scripts the server's next answers through `answer`. The checks look at three
 * things: what the call returns or throws, what the journal still holds, and which requests were
 * sent. The scripted answers are used up in order, so the order of the mocks is part of each test.
 */
import { ACTOR, idOf, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import type { Fields } from '../../../toolkit/lenient_values';
import type { KelvoAPI } from '../api/kelvo_api';
import type { KelvoContext } from '../core/scope';

/**
 * `OTHER` is the wrong value put into replies; it equals neither id in use, nor any flag or
 * revision.
 */
const [A, B, OTHER] = [idOf(1), idOf(2), idOf(9)];
const SHOP = `/businesses/${A}`;
const CONFIRM = `/baskets/${A}/confirm`;
const NO_MONEY = { bank_verified: false, real_money_movement: false, stock_movement: false };
/**
 * Stands in for the path inside an echo, so that a case needn't repeat it; the test puts the real
 * path in.
 */
const HERE = Symbol("the write's own path");

/**
 * `asks` is the part in front of `/operations/readback`. A case without `result` is answered with
 * `{ id: B }`, and its result isn't varied.
 */
type Case = {
  context: KelvoContext;
  path: string;
  isPut?: true;
  body?: object;
  asks: string;
  echo: Fields;
  result?: Fields;
};

const own = { operation_path: HERE };
const shop = { business_id: A };
/**
 * B is expected twice, under the folder's own id name in the echo and as `id` in the result.
 */
const sellerDraft = (folder: string, id: string): Case => ({
  context: 'SELLER',
  path: `${SHOP}/${folder}/${B}/draft`,
  isPut: true,
  asks: `${SHOP}/${folder}`,
  echo: { ...own, ...shop, [id]: B },
  result: { id: B, ...shop },
});
/**
 * For writes whose readback lies directly below their own path.
 */
const atItself = (context: KelvoContext, path: string, echo: Fields): Case => ({ context, path, asks: path, echo });

/**
 * The profile case writes on revision 3 and so expects 4. The rendezvous echo leaves out
 * `operation_path`, because its family doesn't ask for it.
 */
const cases: Case[] = [
  {
    context: 'BUYER',
    path: '/onboarding/profile',
    isPut: true,
    body: { expected_revision: 3 },
    asks: '/work-offers',
    echo: { ...own, mutation_replayed: false },
    result: {
      user_id: ACTOR,
      revision: 4,
      result_kind: 'IMMUTABLE_PROFILE_DRAFT_RECEIPT',
      account_credentials_changed: false,
      historical_order_changed: false,
    },
  },
  atItself('BUYER', `/orders/${A}/buyer-pickup/${B}`, { ...own, order_id: A, task_id: B }),
  { context: 'BUYER', path: `/zemra/trusted/${A}/${B}`, asks: '/zemra', echo: own },
  atItself('COURIER', `/protocol/seller-pickups/${A}/COURIER/${B}`, { ...own, portion_id: A, work_id: B }),
  {
    context: 'COURIER',
    path: `/assignments/${A}/pickup/accept`,
    asks: `/assignments/${A}/pickup`,
    echo: { ...own, assignment_id: A },
  },
  { context: 'BUYER', path: `/protocol/assignments/${A}/final`, asks: '/protocol', echo: { ...own, assignment_id: A } },
  {
    ...atItself('ZEMRA', `/assignments/${A}/pickup/rendezvous/${B}`, { assignment_id: A, zemra_task_id: B }),
    body: { participant: 'ZEMRA' },
    result: {
      assignment_id: A,
      zemra_task_id: B,
      stock_changed: false,
      money_movement: false,
      custody_transferred: false,
    },
  },
  {
    context: 'SELLER',
    path: `${SHOP}/sales`,
    body: { sale_id: B },
    asks: `${SHOP}/sales`,
    echo: shop,
    result: { sale_id: B },
  },
  {
    context: 'SELLER',
    path: `${SHOP}/staff/shifts/start`,
    body: { record_id: B },
    asks: `${SHOP}/staff`,
    echo: { ...own, ...shop, record_id: B },
    result: { ...shop, record_id: B, actor_user_id: ACTOR, ...NO_MONEY },
  },
  {
    context: 'SELLER',
    path: `${SHOP}/management/entries`,
    body: { entry_id: B },
    asks: `${SHOP}/management`,
    echo: { ...own, ...shop, entry_id: B },
    result: { ...shop, entry_id: B, ...NO_MONEY },
  },
  sellerDraft('profile-drafts', 'draft_id'),
  sellerDraft('market-participations', 'participation_id'),
  sellerDraft('market-place-requests', 'request_id'),
  { context: 'BUYER', path: CONFIRM, asks: '/work-offers', echo: { ...own, mutation_replayed: false } },
  {
    context: 'SELLER',
    path: `${SHOP}/inventory/movements/RECEIVE`,
    body: { operation_id: B },
    asks: `${SHOP}/warehouse`,
    echo: { ...own, ...shop },
    result: { operation_id: B },
  },
  { context: 'SELLER', path: `${SHOP}/labels/jobs`, asks: `${SHOP}/labels`, echo: shop },
];

/**
 * What a completed reply has to carry in every family; `key-1` is the key that the bench gives to
 * the lost write.
 */
const proof = {
  state: 'COMPLETED',
  actor_user_id: ACTOR,
  operation_key: 'key-1',
  original_request_hash_verified: true,
};

/**
 * Gives one copy per field, each with just that field replaced, so a check that ignores one field
 * shows up by itself.
 */
const withOneChanged = (fields: Fields) => Object.keys(fields).map((name) => ({ ...fields, [name]: OTHER }));

test.each(cases)('$path is settled by its own readback, and by none with one field changed', async (write) => {
  const { runtime, answer, record, loseReply, sent } = runtimeBench(write.context);
  await loseReply(write.path, write.body, write.isPut ? 'PUT' : 'POST');
  // The real path replaces the marker only where the case asks for it; otherwise `false` is spread
  // and adds nothing.
  const echo = { ...proof, ...write.echo, ...(write.echo.operation_path === HERE && { operation_path: write.path }) };
  const result = write.result ?? { id: B };
  // A sale gives six wrong replies: four from the proof, one from `business_id` and one from
  // `sale_id` in the result.
  const wrongReplies = [
    ...withOneChanged(echo).map((changed) => ({ ...changed, result })),
    ...withOneChanged(write.result ?? {}).map((changed) => ({ ...echo, result: changed })),
  ];
  // All wrong replies meet the same journaled write, so each has to leave it in place for the next
  // one, and for the right reply at the end.
  for (const reply of wrongReplies) {
    answer.mockResolvedValue(reply);
    await expect(runtime.reconcile()).rejects.toThrow();
    expect(record('pending')).not.toBeNull();
  }
  answer.mockResolvedValue({ ...echo, result });
  expect(await runtime.reconcile()).toEqual(result);
  expect(record('pending')).toBeNull();
  // The set folds the repeated questions into one, which shows that no reply, right or wrong, led
  // to a request elsewhere.
  expect(new Set(sent())).toEqual(new Set([`POST /kelvo${write.asks}/operations/readback`]));
});

// Goes through the public methods instead of hand-written paths, so a method whose path drifts
// away from the forms fails here.
test.each<[KelvoContext, keyof KelvoAPI, ...string[]]>([
  ['BUYER', 'add', A],
  ['BUYER', 'quantity', A, B],
  ['BUYER', 'basketAction', A, 'confirm'],
  ['BUYER', 'quote', A],
  ['BUYER', 'acceptQuote', A],
  ['BUYER', 'planAction', A, 'create'],
  ['BUYER', 'planAction', A, 'consent'],
  ['BUYER', 'paymentSent', A],
  ['BUYER', 'generate', A],
  ['BUYER', 'recipientIssue', A],
  ['BUYER', 'startZemraDispatch', A, B],
  ['BUYER', 'zemraCandidate', A, B, 'approve'],
  ['BUYER', 'resolve', A, B, 'replace'],
  ['BUYER', 'extraWork', A, B, 'payer-consent'],
  ['BUYER', 'preSentRecoveryAction', A, B, 'transfer-statement'],
  ['BUYER', 'participantReturnAction', A, B, 'confirm'],
  ['BUYER', 'deliver', A, 'sent'],
  ['BUYER', 'buyerPickupAction', A, B],
  ['BUYER', 'finalReceiptIssue', A],
  ['COURIER', 'acceptOffer', A],
  ['COURIER', 'participantAction', A, 'purchase'],
  ['COURIER', 'rendezvousAction', A, B, 'COURIER'],
  ['COURIER', 'lastMileRecoveryAction', A, B, 'handover'],
  ['ZEMRA', 'zemraPaymentAction', A, 'sent'],
  ['ZEMRA', 'acceptedDutyRecoveryAction', A, B, 'hand-over'],
  ['SELLER', 'fulfill', A, B, 'accept'],
  ['SELLER', 'sellerPaymentAction', A, B, 'confirm'],
  ['SELLER', 'transferAction', A, B, 'DECLARE_LOSS'],
])('as %s, the server can be asked about a lost reply of %s', async (context, name, ...given) => {
  const { api, answer, sent } = runtimeBench(context);
  const write = api[name] as (...given: unknown[]) => Promise<unknown>;
  // Only the first request, the write itself, loses its connection.
  answer.mockRejectedValueOnce(noConnection());
  await write(...given, { operation_id: B }).catch(() => undefined);
  // The check may fail for want of a useful answer, but not with the code that says the write has
  // no readback.
  await expect(api.reconcile()).rejects.not.toThrow('PENDING_PRESERVED');
  // Index 0 is the write and index 1 the question about it.
  expect(sent()[1]).toMatch(/\/operations\/readback$/);
});

test('an import is looked up by its key', async () => {
  // Placed in the storage before the runtime starts, so the journal already holds the import and
  // no upload comes first.
  const intent = {
    key: 'key-1',
    method: 'POST',
    path: `${SHOP}/imports`,
    state: 'UNKNOWN',
    scope: { actor: ACTOR, context: 'SELLER' },
  };
  // The presence of a file is what makes the import family claim the write.
  const file = { uri: 'file:///goods.csv', name: 'goods.csv', type: 'text/csv' };
  const { runtime, answer, sent } = runtimeBench(
    'SELLER',
    new Map([[`test_${ACTOR}_pending`, JSON.stringify({ ...intent, file })]]),
  );
  // A reply for another business is refused and leaves the write pending, so the second lookup can
  // still settle it.
  answer.mockResolvedValue({ ...proof, business_id: OTHER, result: { id: B } });
  await expect(runtime.reconcile()).rejects.toThrow('KELVO_FILE_READBACK_SCOPE_REQUIRED');
  answer.mockResolvedValue({ ...proof, ...shop, result: { id: B } });
  expect(await runtime.reconcile()).toEqual({ id: B });
  // This is the second lookup, a plain GET with the key in its path instead of a POST that repeats
  // the request.
  expect(sent()[1]).toBe(`GET /kelvo${SHOP}/imports/by-operation/key-1`);
});

/**
 * Spread over the proof, so the later `state` replaces `COMPLETED`. Both flags have to be true
 * before a resend is allowed.
 */
const absent = {
  ...proof,
  state: 'UNKNOWN_NOT_FOUND',
  operation_path: CONFIRM,
  mutation_replayed: false,
  original_absence_verified: true,
  original_retry_authorized: true,
};

test('an order is sent again only on request, only when proved absent, and under its first key', async () => {
  const { api, answer, loseReply, record, sent } = runtimeBench();
  await loseReply(CONFIRM, { revision: 4 });
  answer.mockResolvedValue(absent);
  // Asking alone reports that a resend is possible, but doesn't make one.
  await expect(api.reconcile()).rejects.toThrow('LIFECYCLE_ORIGINAL_RESULT_NOT_FOUND_RETRY_AVAILABLE');
  for (const lacking of [{ original_absence_verified: false }, { original_retry_authorized: false }]) {
    // Each round takes away one of the two flags, to show that neither is enough without the
    // other.
    answer.mockResolvedValueOnce({ ...absent, ...lacking });
    await expect(api.retryLifecycleOriginal()).rejects.toThrow('LIFECYCLE_ORIGINAL_RESULT_UNRESOLVED');
  }
  expect(sent()).not.toContain(`POST /kelvo${CONFIRM}`);

  // The first send may still be on its way, so a refusal of the second settles nothing.
  answer.mockResolvedValueOnce(absent).mockRejectedValueOnce(refusal(409));
  await expect(api.retryLifecycleOriginal()).rejects.toThrow('409');
  expect(record('pending')).not.toBeNull();

  // A retry uses two answers: the first goes to the readback, the second to the command sent
  // again.
  answer.mockResolvedValueOnce(absent).mockResolvedValueOnce({ id: B });
  expect(await api.retryLifecycleOriginal()).toEqual({ id: B });
  // The first body and key are used again, so the server can tell that this is the same write.
  expect(answer.mock.lastCall?.[0]).toMatchObject({ data: { revision: 4 }, headers: { 'Idempotency-Key': 'key-1' } });
  expect(record('pending')).toBeNull();
});

test('on a full phone a lost reply is settled, and once more after a restart', async () => {
  const { runtime, answer, storage, loseReply } = runtimeBench();
  await loseReply(CONFIRM);
  storage.disk.isFull = true;
  // The path and `mutation_replayed` come from `absent`, because the lifecycle family demands them
  // in the echo.
  answer.mockResolvedValue({ ...absent, state: 'COMPLETED', result: { id: B } });
  // The second round starts in a fresh process. It can settle only if the write is pending again
  // there, since an empty journal makes `reconcile` throw.
  for (let start = 0; start < 2; start += 1) {
    expect(await runtime.reconcile()).toEqual({ id: B });
    expect([runtime.openWrite.getState().lost, await runtime.pending()]).toEqual([null, null]);
    storage.endProcess();
  }
});

test('a write of another context is not settled from this one', async () => {
  const { runtime, loseReply, enter } = runtimeBench();
  await loseReply(CONFIRM);
  enter('SELLER');
  await expect(runtime.reconcile()).rejects.toThrow('KELVO_PENDING_INTENT_CONTEXT_REQUIRED');
});

// The flag at the end of each row says whether abandoning should work. A write in progress or a
// failed question gives no verdict, so the wait has to stay.
test.each([
  ['that has no readback', '/shopping-lists', async () => ({}), true],
  ['that the server never saw', CONFIRM, async () => absent, true],
  ['that the server is still working on', CONFIRM, async () => ({ ...absent, state: 'IN_PROGRESS' }), false],
  ['that nobody could ask about', CONFIRM, () => Promise.reject(noConnection()), false],
])('a write %s may be abandoned after a check: %#', async (_, path, reply, mayBeAbandoned) => {
  const { api, answer, loseReply, record, sent } = runtimeBench();
  await loseReply(path);
  // Before any check there is no verdict, so even the writes that may be abandoned later are
  // refused here.
  await expect(api.abandonUnsettledOriginal()).rejects.toThrow('KELVO_ORIGINAL_NOT_ABANDONABLE');
  answer.mockImplementation(reply);
  await api.reconcile().catch(() => undefined);
  await api.abandonUnsettledOriginal().catch(() => undefined);
  expect(record('pending') === null).toBe(mayBeAbandoned);
  const note = expect.objectContaining({
    operation_key: 'key-1',
    server_proved_absence: false,
    person_abandoned: true,
  });
  expect(record('last_absent_original')).toEqual(mayBeAbandoned ? note : null);
  // Whether abandoned or kept, the write isn't sent again by any of these steps.
  expect(sent()).not.toContain(`POST /kelvo${path}`);
});

test('a wait can be closed while the server is asked again, and its late answer brings nothing back', async () => {
  const { api, answer, loseReply, record } = runtimeBench();
  await loseReply(CONFIRM);
  // The second check fails to connect but leaves the verdict of the first standing, or the
  // abandonment below would be refused.
  answer.mockResolvedValueOnce(absent).mockRejectedValueOnce(noConnection());
  for (let check = 0; check < 2; check += 1) await api.reconcile().catch(() => undefined);
  let arrive = (_: unknown) => {};
  // Keeps the third question open until `arrive` is called, so the wait can be closed in between.
  answer.mockImplementationOnce(() => new Promise((resolve) => (arrive = resolve)));
  const asked = api.reconcile();
  // Lets the pending steps run, so that the question is under way before the write is abandoned.
  await new Promise((next) => setTimeout(next));
  await api.abandonUnsettledOriginal();
  arrive(absent);
  // The late answer finds an empty journal, and it must not bring back the lost write or its
  // verdict.
  await expect(asked).rejects.toThrow('KELVO_NO_PENDING_INTENT');
  expect([record('pending'), api.openWrite.getState()]).toMatchObject([null, { lost: null, verdict: null }]);
});

test('whoever comes next may not abandon what the person before them sent', async () => {
  const { api, runtime, answer, loseReply } = runtimeBench();
  await loseReply(CONFIRM);
  answer.mockResolvedValueOnce(absent);
  await api.reconcile().catch(() => undefined);
  expect(runtime.mayAbandonOriginal()).toBe(true);
  // A new actor enters the same runtime, and the verdict earned by the one before must not carry
  // over.
  runtime.enter({ actor: B, authGeneration: 1, context: 'BUYER' });
  expect(runtime.mayAbandonOriginal()).toBe(false);
});

test('no trace of a write says nothing about a sending that was still under way', async () => {
  const { api, runtime, answer, loseReply } = runtimeBench();
  await loseReply(CONFIRM);
  let lose = (_: unknown) => {};
  // The retry's readback gets `absent`, then the resend hangs until `lose` makes it fail.
  answer.mockResolvedValueOnce(absent).mockImplementationOnce(() => new Promise((_, fail) => (lose = fail)));
  const resent = api.retryLifecycleOriginal().catch(() => undefined);
  // Waits until the resend has really begun; a check made earlier would not overlap with it.
  while (!runtime.openWrite.getState().isSending) await new Promise((next) => setTimeout(next));
  answer.mockResolvedValue(absent);
  await api.reconcile().catch(() => undefined);
  lose(noConnection());
  await resent;
  // The server was asked while the resend was still open, so its "not found" can't speak for a
  // request that might yet arrive.
  expect(api.mayAbandonOriginal()).toBe(false);
  await api.reconcile().catch(() => undefined);
  // The same answer counts now, because it was given after the sending had ended.
  expect(api.mayAbandonOriginal()).toBe(true);
});
