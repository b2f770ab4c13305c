import { ACTOR, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoOwner } from '../../runtime/owner';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { AT_REST, createPageEngine, type EngineState } from './page_engine';

const session = { actor: ACTOR, generation: 1, error: null, active: true, revision: 1 };
const photo = {} as CameraPhotoPayload;

function later<Value>() {
  let arrive = (_: Value) => {};
  const promise = new Promise<Value>((resolve) => (arrive = resolve));
  return { promise, arrive };
}

/** Nothing of the buyer's: a seller's store with one read. */
async function sellerPage() {
  const bench = runtimeBench('SELLER');
  const diagnosed = jest.fn();
  const { runtime, api, signIns } = bench;
  const owner = {
    runtime,
    api,
    authGeneration: () => signIns.count,
    readDiagnostic: diagnosed,
  } as unknown as KelvoOwner;
  const store = createScreenStore<EngineState<string>>({ ...AT_REST, session });
  const read = jest.fn(async () => 'first');
  const onDenied = jest.fn();
  const engine = createPageEngine({ ...store, owner, context: 'SELLER', view: () => 'stall', read, onDenied });
  await engine.refresh();
  const write = () => runtime.mutate('/businesses', {});
  return { ...bench, ...store, ...engine, read, write, onDenied, diagnosed };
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
  ['STALE', ({ set }) => set({ stale: true })],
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

test('a press on a page that shows older data is counted as refused, one during a read isn’t', async () => {
  const { run, write, read, refresh, get } = await sellerPage();
  const press = async () => [await run(write), get().refusals];
  read.mockRejectedValueOnce(noConnection());
  await refresh();
  expect(await press()).toEqual([false, 1]);

  const again = refresh();
  expect(await press()).toEqual([false, 1]);
  await again;
  expect(await press()).toEqual([true, 1]);
});
