import { simulatedPhone } from '../../../platform/browser_phone/phone.web';
import { ACTOR, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoOwner } from '../../runtime/owner';
import { LIFECYCLE_RETRY_AVAILABLE, READBACK_UNSUPPORTED } from '../../runtime/settlement/families';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { AT_REST, createPageEngine, type EngineState, PartialRead } from './page_engine';
import { startWorkspace } from './workspace_session';

const session = { actor: ACTOR, generation: 1, error: null, active: true, revision: 1 };
const photo = {} as CameraPhotoPayload;

function later<Value>() {
  let arrive = (_: Value) => {};
  const promise = new Promise<Value>((resolve) => (arrive = resolve));
  return { promise, arrive };
}

/** Nothing of the buyer's: a seller's store with one read. */
async function sellerPage(first: unknown = 'first', records?: Map<string, string>) {
  const bench = runtimeBench('SELLER', records);
  const diagnosed = jest.fn();
  const { runtime, api, signIns } = bench;
  const owner = {
    runtime,
    api,
    authGeneration: () => signIns.count,
    readDiagnostic: diagnosed,
  } as unknown as KelvoOwner;
  const store = createScreenStore<EngineState<unknown>>({ ...AT_REST, session });
  const read = jest.fn(async () => (first instanceof Error ? Promise.reject(first) : first));
  const [onDenied, onSettled] = [jest.fn(), jest.fn()];
  const place = { view: 'stall' };
  const engine = createPageEngine({
    ...store,
    owner,
    context: 'SELLER',
    view: () => place.view,
    read,
    onDenied,
    onSettled,
  });
  await engine.refresh();
  const write = () => runtime.mutate('/businesses', {});
  return { ...bench, ...store, ...engine, owner, place, read, write, onDenied, onSettled, diagnosed };
}
type SellerPage = Awaited<ReturnType<typeof sellerPage>>;

test('reads asked for during a read cost one more', async () => {
  const { refresh, readEnded, read, get } = await sellerPage();
  read.mockClear().mockResolvedValueOnce('second').mockResolvedValueOnce('third');
  await Promise.all([refresh(), refresh(), refresh()]);
  await readEnded();
  expect(read).toHaveBeenCalledTimes(2);
  expect(get()).toMatchObject({ projection: { read: 'third' }, loading: false });
});

test('a read during a panel’s own write leaves nothing pending', async () => {
  const { refresh, write, answer, get } = await sellerPage();
  const [left, reply] = [later<void>(), later<object>()];
  answer.mockImplementationOnce(() => {
    left.arrive();
    return reply.promise;
  });
  const written = write();
  await left.promise;
  await refresh();
  expect(get().pending).toBe(false);
  reply.arrive({});
  await written;
});

test('what was read for the sign-in before is not shown', async () => {
  const { refresh, read, get, signIns, enter } = await sellerPage();
  read.mockImplementationOnce(async () => {
    signIns.count += 1;
    enter();
    return 'of the person before';
  });
  await refresh();
  expect(get().projection?.read).toBe('first');
});

test.each([
  ['connection', noConnection(), 'first'],
  ['auth', refusal(401), undefined],
  ['privacy', refusal(403), undefined],
])('a read that fails for its %s', async (kind, failure, kept) => {
  const { refresh, read, get, onDenied } = await sellerPage();
  read.mockRejectedValueOnce(failure);
  await refresh();
  expect(get()).toMatchObject({ stale: true, recovery: { kind } });
  expect(get().projection?.read).toBe(kept);
  expect(onDenied).toHaveBeenCalledTimes(kept ? 0 : 1);
  await refresh();
  expect(get()).toMatchObject({ stale: false, recovery: null });
});

test.each<[string, (page: SellerPage) => unknown]>([
  ['BUSY', ({ set }) => set({ loading: true })],
  ['INACTIVE', ({ follow }) => follow({ ...session, active: false })],
  ['AUTH_CHANGED', ({ signIns }) => signIns.count++],
  ['CONTEXT_CHANGED', ({ enter }) => enter('BUYER')],
  ['PENDING', ({ set }) => set({ pending: true })],
  [
    'STALE',
    ({ set, read }) => {
      set({ stale: true });
      read.mockRejectedValueOnce(noConnection());
    },
  ],
])('no write is let through: %s', async (why, spoil) => {
  const page = await sellerPage();
  spoil(page);
  const write = jest.fn();
  expect(await page.run(write, undefined, false, 'selection')).toBe(false);
  expect(write).not.toHaveBeenCalled();
  expect(page.diagnosed).toHaveBeenLastCalledWith(expect.objectContaining({ code: `KELVO_SELECTION_${why}` }));
});

test.each([
  ['refused', refusal(409, 'BASKET_REVISION_STALE'), { failure: 'BASKET_REVISION_STALE', pending: false }],
  ['unanswered', noConnection(), { failure: 'KELVO_CONNECTION_RECONCILE_REQUIRED', pending: true }],
])('a write that is %s', async (_, failure, state) => {
  const { run, write, answer, get } = await sellerPage();
  answer.mockRejectedValueOnce(failure);
  expect(await run(write)).toBe(false);
  expect(get()).toMatchObject({ ...state, writing: false });
});

test.each<[string, (page: SellerPage) => unknown]>([
  ['the next press', ({ run, write }) => run(write)],
  ['a press in a panel of the page', ({ write }) => write()],
  [
    'another view',
    ({ place, refresh }) => {
      place.view = 'orders';
      return refresh();
    },
  ],
])('why a press was refused outlives the reads, until %s', async (_, act) => {
  const page = await sellerPage();
  const end = startWorkspace(page);
  page.answer.mockRejectedValueOnce(refusal(422, 'PHOTO_TOO_DARK'));
  await page.run(page.write);
  page.read.mockRejectedValueOnce(noConnection());
  for (const recovery of [{ kind: 'connection' }, null]) {
    await page.refresh();
    expect(page.get()).toMatchObject({ failure: 'PHOTO_TOO_DARK', recovery });
  }
  await act(page);
  expect(page.get().failure).toBeNull();
  end();
});

test('a press that found no connection says so until a read finds one', async () => {
  const { run, refresh, get } = await sellerPage();
  await run(() => Promise.reject(new Error('KELVO_CONNECTION_RECONCILE_REQUIRED')));
  expect(get()).toMatchObject({ failure: 'KELVO_CONNECTION_RECONCILE_REQUIRED', pending: false });
  await refresh();
  expect(get().failure).toBeNull();
});

test.each([
  ['BASKET_REVALIDATION_REQUIRED', refusal(409, 'BASKET_REVALIDATION_REQUIRED')],
  ['KELVO_DISCOVERY_CONTEXT_CHANGED', new Error('KELVO_DISCOVERY_CONTEXT_CHANGED')],
])('a press that fails as out of date has the page read again, which still says why: %s', async (code, failure) => {
  const { run, read, refresh, get } = await sellerPage();
  read.mockResolvedValueOnce('with the new price');
  await run(() => Promise.reject(failure));
  expect(get()).toMatchObject({ failure: code, projection: { read: 'with the new price' } });
  await refresh();
  expect(get().failure).toBe(code);
});

test('a press that is refused without a code says so until the next read after its own', async () => {
  const { run, read, refresh, get } = await sellerPage();
  read.mockResolvedValueOnce('with the new price');
  await run(() => Promise.reject(refusal(409, 'The basket has changed.')));
  const failure = 'KELVO_CONNECTION_RECONCILE_REQUIRED';
  expect(get()).toMatchObject({ failure, pending: false, projection: { read: 'with the new price' } });
  await refresh();
  expect(get().failure).toBeNull();

  read.mockRejectedValueOnce(noConnection());
  await run(() => Promise.reject(refusal(409, 'The basket has changed.')));
  // A page that can't be read tells that alone.
  await refresh();
  expect(get()).toMatchObject({ failure, stale: false });
  await refresh();
  expect(get().failure).toBeNull();
});

test('a write that the server was still carrying out is not called out of date once it is settled', async () => {
  const { run, write, answer, refresh, get, storage, records } = await sellerPage();
  answer.mockRejectedValueOnce(refusal(409, 'idempotency_in_progress'));
  await run(write);
  expect(get().pending).toBe(true);
  await storage.deleteItem([...records.keys()][0] ?? '');
  await refresh();
  expect(get()).toMatchObject({ failure: null, pending: false });
});

test('a read beside a running write doesn’t call its result unknown', async () => {
  const { run, write, refresh, answer, get } = await sellerPage();
  const [sent, reply] = [later<void>(), later<object>()];
  answer.mockImplementationOnce(() => {
    sent.arrive();
    return reply.promise;
  });
  const written = run(write);
  await sent.promise;
  await refresh();
  expect(get().pending).toBe(false);
  reply.arrive({});
  expect(await written).toBe(true);
});

test('the camera stays through reads and a failed sending, and closes once the photo is sent', async () => {
  const { set, get, refresh, sendPhoto, write, answer, read } = await sellerPage();
  const onSent = jest.fn();
  set({ cameraRequest: { purpose: 'SELLER_OFFER_PRIMARY', send: write, onSent } });
  read.mockRejectedValueOnce(noConnection());
  await refresh();
  await expect(sendPhoto(photo)).rejects.toThrow('KELVO_CURRENT_BINDING_REQUIRED');
  expect(answer).not.toHaveBeenCalled();

  await refresh();
  answer.mockRejectedValueOnce(refusal(422, 'PHOTO_TOO_DARK'));
  await expect(sendPhoto(photo)).rejects.toThrow();
  expect(get()).toMatchObject({ failure: 'PHOTO_TOO_DARK', cameraRequest: { onSent } });

  answer.mockResolvedValueOnce({ id: 'offer' });
  read.mockResolvedValueOnce('with the photo');
  await sendPhoto(photo);
  expect(onSent.mock.calls).toEqual([[{ id: 'offer' }]]);
  expect(get()).toMatchObject({ cameraRequest: null, projection: { read: 'with the photo' } });
});

test.each<[string, (page: SellerPage) => unknown]>([
  ['the app leaves the front', ({ follow }) => follow({ ...session, active: false })],
  ['the server ends the sign-in', ({ lose }) => lose(4401)],
])('the camera closes when %s', async (_, happen) => {
  const page = await sellerPage();
  page.set({ cameraRequest: { purpose: 'SELLER_OFFER_PRIMARY', send: page.write } });
  happen(page);
  expect(page.get().cameraRequest).toBeNull();
});

describe('a press during a read that nobody asked for', () => {
  async function pressed(read: () => Promise<unknown>) {
    const page = await sellerPage({ order: { id: 'order', current_revision: 1 }, seen_at: 1 });
    const arrival = later<void>();
    page.read.mockImplementationOnce(() => arrival.promise.then(read));
    const reading = page.refresh();
    expect(page.get().loading).toBe(false);
    const press = page.run(page.write);
    await Promise.resolve();
    expect(page.answer).not.toHaveBeenCalled();
    arrival.arrive();
    await reading;
    return { ...page, isSent: await press };
  }

  test('is sent once the read has brought the same revisions', async () => {
    const { isSent, answer } = await pressed(async () => ({ order: { id: 'order', current_revision: 1 }, seen_at: 2 }));
    expect([isSent, answer.mock.calls.length]).toEqual([true, 1]);
  });

  test('sends nothing when they have changed, and the page still says so after its next read', async () => {
    const page = await pressed(async () => ({ order: { id: 'order', current_revision: 2 }, seen_at: 2 }));
    expect([page.isSent, page.answer.mock.calls]).toEqual([false, []]);
    await page.refresh();
    expect(page.get().failure).toBe('KELVO_PAGE_CHANGED_MEANWHILE');
    expect(await page.run(page.write)).toBe(true);
    expect(page.get().failure).toBeNull();
  });

  test.each([
    ['is sent once the rest of a page is read, too', 1, true],
    ['sends nothing when the part on screen has changed with it', 2, false],
  ])('%s', async (_, current_revision, isSent) => {
    const { read, refresh, run, write } = await sellerPage();
    const part = { order: { id: 'order', current_revision: 1 }, quotes: [] };
    read.mockRejectedValueOnce(new PartialRead(part, noConnection()));
    await refresh();
    read.mockResolvedValueOnce({ order: { id: 'order', current_revision }, quotes: [{ id: 'quote' }] });
    expect(await run(write)).toBe(isSent);
  });

  test('sends nothing when the read fails, and leads to the reason', async () => {
    const { isSent, answer, get } = await pressed(() => Promise.reject(noConnection()));
    expect([isSent, answer.mock.calls, get().refusals]).toEqual([false, [], 1]);
  });

  test('is judged by the read of the return when a pause has dropped its own', async () => {
    const order = (current_revision: number) => ({ order: { id: 'order', current_revision } });
    const page = await sellerPage(order(1));
    const [before, after] = [later<unknown>(), later<unknown>()];
    page.read.mockImplementationOnce(() => before.promise).mockImplementationOnce(() => after.promise);
    const dropped = page.refresh();
    const press = page.run(page.write);
    page.dropReads();
    void page.refresh();
    before.arrive(order(1));
    await dropped;
    after.arrive(order(2));
    expect([await press, page.answer.mock.calls]).toEqual([false, []]);
  });

  test('makes a read of its own when the page was out of date and the one under way fails, too', async () => {
    const { read, refresh, run, write } = await sellerPage();
    read.mockRejectedValueOnce(noConnection()).mockRejectedValueOnce(noConnection());
    await refresh();
    void refresh();
    expect(await run(write)).toBe(true);
  });

  test('reads a page that is out of date again by itself, and is sent once that succeeds', async () => {
    const { read, refresh, run, write, get } = await sellerPage();
    read.mockRejectedValueOnce(noConnection()).mockRejectedValueOnce(noConnection());
    await refresh();
    expect([await run(write), get().refusals]).toEqual([false, 1]);
    expect([await run(write), get().refusals]).toEqual([true, 1]);
  });
});

test('a press that a pause of the app has broken off leaves no word on the page', async () => {
  const page = await sellerPage();
  const reply = later<object>();
  page.answer.mockImplementationOnce(() => reply.promise);
  const press = page.run(() => page.runtime.read('/offers/1'));
  await Promise.resolve();
  page.runtime.foreground(false);
  page.runtime.foreground(true);
  reply.arrive({});
  expect([await press, page.get().failure]).toEqual([false, null]);
});

describe('a press that a pause of the app has broken off, while the page can’t be read', () => {
  test.each([
    ['is told at the return', true],
    ['is told after a restart', false],
  ])('%s', async (_, isSameRun) => {
    const page = await sellerPage();
    const reply = later<object>();
    page.answer.mockImplementationOnce(() => reply.promise);
    const end = startWorkspace(page);
    const press = page.run(page.write);
    await page.readEnded();
    await new Promise(setImmediate);
    page.runtime.foreground(false);
    page.follow({ ...session, active: false });
    reply.arrive({});
    await press;

    const back = isSameRun ? page : await sellerPage(noConnection(), page.records);
    const endAgain = isSameRun ? end : startWorkspace(back);
    back.read.mockRejectedValue(noConnection());
    back.enter();
    back.follow({ ...session, revision: 2 });
    await new Promise(setImmediate);
    expect(back.get()).toMatchObject({ stale: true, pending: true, failure: null });
    end();
    endAgain();
  });
});

describe('a page whose read was lost', () => {
  const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);
  let end = () => {};
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => {
    end();
    jest.useRealTimers();
  });

  async function lost(failure: unknown = noConnection()) {
    const page = await sellerPage();
    end = startWorkspace(page);
    await pass(0);
    page.read.mockClear().mockRejectedValue(failure);
    await page.refresh();
    await pass(0);
    return { ...page, reads: () => page.read.mock.calls.length };
  }

  test.each([
    ['connection', noConnection(), [2, 3, 4]],
    ['read', refusal(503), [2, 3, 4]],
    ['revision', refusal(409, 'ORDER_REVISION_STALE'), [1, 1, 1]],
    ['privacy', refusal(403), [1, 1, 1]],
  ])('is read again after pauses that grow, unless the server refuses it: %s', async (kind, failure, expected) => {
    const { reads, get, read } = await lost(failure);
    expect(get().recovery?.kind).toBe(kind);
    const counts = [];
    for (const ms of [1300, 2600, 5200]) {
      await pass(ms);
      counts.push(reads());
    }
    expect(counts).toEqual(expected);
    read.mockResolvedValue('at last');
    await pass(60_000);
    expect(reads()).toBe(kind === 'connection' || kind === 'read' ? 5 : 1);
  });

  test('is read at once when the network returns', async () => {
    const { get, read } = await lost();
    await pass(20_000);
    simulatedPhone.network.off();
    read.mockResolvedValue('at last');
    simulatedPhone.network.on();
    await pass(0);
    expect(get()).toMatchObject({ stale: false, recovery: null, projection: { read: 'at last' } });
  });

  test('waits while a write is on its way', async () => {
    const { reads, answer, write } = await lost();
    const reply = later<object>();
    answer.mockImplementationOnce(() => reply.promise);
    const written = write();
    await pass(10_000);
    expect(reads()).toBe(1);
    reply.arrive({});
    await written;
    await pass(10_000);
    expect(reads()).toBeGreaterThan(1);
  });

  test('stays usable meanwhile, though there is nothing of it yet', async () => {
    const { get, read, place, refresh } = await lost();
    place.view = 'orders';
    await refresh();
    read.mockImplementation(() => new Promise(() => {}));
    await pass(1500);
    expect(get()).toMatchObject({ loading: false, projection: { view: 'stall' } });
  });
});

test('what a check has said of a lost write stays until that is settled', async () => {
  const { loseReply, run, api, refresh, get } = await sellerPage();
  await loseReply('/businesses');
  await refresh();
  await run(api.reconcile, undefined, true);
  await refresh();
  expect([get().pending, api.openWrite.getState().verdict]).toEqual([true, READBACK_UNSUPPORTED]);
  await run(api.abandonUnsettledOriginal, undefined, true);
  expect([get().pending, api.openWrite.getState().verdict]).toEqual([false, null]);
});

describe('what became of a lost write is asked without the person', () => {
  const lost = { key: 'key-1', operation_path: '/basket/context', method: 'POST' };
  const echo = { actor_user_id: ACTOR, operation_key: lost.key, operation_path: lost.operation_path };
  const done = { ...echo, state: 'COMPLETED', mutation_replayed: false, original_request_hash_verified: true };
  const absent = { ...echo, state: 'UNKNOWN_NOT_FOUND', mutation_replayed: false };
  const retry = { original_absence_verified: true, original_retry_authorized: true };

  test.each([
    ['done', { ...done, result: {} }, false, null, [{ path: lost.operation_path, reply: {}, isAwaited: false }]],
    ['absent', { ...absent, ...retry }, true, LIFECYCLE_RETRY_AVAILABLE, []],
  ])('%s', async (_, reply, pending, verdict, found) => {
    const { api, loseReply, refresh, readEnded, askAfterLostWrite, answer, get, onSettled, sent } = await sellerPage();
    await loseReply(lost.operation_path);
    await refresh();
    answer.mockRejectedValueOnce(noConnection());
    expect(await askAfterLostWrite()).toBe(false);
    answer.mockResolvedValueOnce(reply);
    expect(await askAfterLostWrite()).toBe(true);
    await readEnded();
    expect(get()).toMatchObject({ pending, failure: null });
    expect(api.openWrite.getState().verdict).toBe(verdict);
    expect(onSettled.mock.calls.flat()).toEqual(found);
    expect(sent()).toEqual(Array(2).fill('POST /kelvo/work-offers/operations/readback'));
  });

  test('and asked again after a server that had too much to do', async () => {
    jest.useFakeTimers();
    const page = await sellerPage();
    const end = startWorkspace(page);
    await page.loseReply(lost.operation_path);
    page.answer.mockRejectedValue(refusal(429));
    await jest.advanceTimersByTimeAsync(10_000);
    page.answer.mockResolvedValue({ ...done, result: {} });
    await jest.advanceTimersByTimeAsync(60_000);
    expect(page.get()).toMatchObject({ pending: false, failure: null });
    end();
    jest.useRealTimers();
  });

  test('and asked again when it was sent again, and lost again', async () => {
    jest.useFakeTimers();
    const page = await sellerPage();
    const { answer, api, get, run, sent } = page;
    const end = startWorkspace(page);
    const pass = () => jest.advanceTimersByTimeAsync(1500);
    await page.loseReply(lost.operation_path);
    answer.mockResolvedValue({ ...absent, ...retry });
    await pass();
    answer.mockResolvedValueOnce({ ...absent, ...retry }).mockRejectedValueOnce(noConnection());
    await run(api.retryLifecycleOriginal, undefined, true);
    answer.mockResolvedValue({ ...done, result: {} });
    expect([get().pending, sent().length]).toEqual([true, 3]);
    await pass();
    expect([get().pending, sent().length]).toEqual([false, 4]);
    end();
    jest.useRealTimers();
  });
});
