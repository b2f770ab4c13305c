/*
 * Drives the buyer's workspace store against mocked server answers and checks what a late, lost or
 * refused reply may do to the state. Most tests start from `opened()`, which signs a buyer in,
 * starts the workspace and lets its first read finish. From there a change of state comes first,
 * `react()` starts the read that fits the new view, and `readEnded()` waits for it. Unless a test
 * replaces them, answers fall back to the buyer's own basket. The tests of the way back need no
 * server and work on a bare store.
 */
import { ACTOR, idOf, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import type { SourceItem } from '../../discovery/sources/public_offer';
import type { KelvoOwner } from '../../runtime/owner';
import { startWorkspace } from '../engine/workspace_session';
import { type BuyerState, basketOf, readOf } from './buyer_state';
import { createWorkspace } from './create_workspace';
import { addSelectedProduct, chooseOffer } from './shopping_actions';
import { openFooterItem, openTab, rootBack } from './tabs';

/**
 * The smallest basket that the tests need, at revision 1. Tests spread their own `data` or a
 * higher revision over it.
 */
const basket = (id: string) => ({ id, status: 'EDITABLE', current_revision: 1, context_generation: 1, data: {} });

/**
 * Does nothing until `opened()` puts the real stop here. A test that never calls `opened()` leaves
 * the earlier stop in place, so that one runs again after it.
 */
let stop = () => {};
afterEach(() => stop());

/**
 * The default answer and the session must be in place before the workspace starts, because its
 * first read uses both. Waiting for that read keeps it from taking an answer that a test queues
 * for one request only.
 */
async function opened() {
  const bench = runtimeBench();
  const { runtime, api } = bench;
  // The count is looked up at each call, so a sign-in during a test would be noticed. The cast
  // lets three fields do for the whole owner.
  const workspace = createWorkspace({ runtime, api, authGeneration: () => bench.signIns.count } as KelvoOwner);
  bench.answer.mockResolvedValue(basket('own'));
  workspace.set({ tab: 'browse', session: { actor: ACTOR, generation: 1, error: null, active: true, revision: 1 } });
  stop = startWorkspace(workspace);
  await workspace.readEnded();
  return { ...bench, workspace };
}

// The first read hangs while the second, for another tab, is answered with the basket 'own'. The
// first answer is let through only then, so it would overwrite 'own' if an abandoned read could
// still commit.
test('a view left in the middle of its read commits nothing', async () => {
  const { workspace, answer } = await opened();
  // A placeholder for the type checker. The promise's executor runs at once, so `arrive` is the
  // real resolver before any request is made.
  let arrive = (_: unknown) => {};
  answer.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  openTab(workspace, 'browse', { viewedBasketId: idOf(1) });
  workspace.react();
  // Must be taken before the next `react()`, while the promise still belongs to the read that is
  // about to be left.
  const left = workspace.readEnded();

  openTab(workspace, 'offer');
  workspace.react();
  await workspace.readEnded();
  arrive(basket('of an old order'));
  await left;
  expect(basketOf(workspace.get())?.id).toBe('own');
});

// The lost reply leaves `pending` set, and a later successful read doesn't clear it: the basket is
// there and not stale, yet `run` still answers false without calling the write.
test('a write whose reply was lost bars the next one, but not the way to another tab', async () => {
  const { workspace, answer, api } = await opened();
  answer.mockRejectedValueOnce(noConnection());
  expect(await workspace.run(() => api.context({}))).toBe(false);

  openTab(workspace, 'offer');
  workspace.react();
  await workspace.readEnded();
  expect(workspace.get()).toMatchObject({ pending: true, stale: false });
  expect(basketOf(workspace.get())).not.toBeNull();
  const write = jest.fn();
  expect(await workspace.run(write)).toBe(false);
  expect(write).not.toHaveBeenCalled();
});

test('a product that was added after all isn’t missing from the basket while that can’t be read again', async () => {
  const { workspace, answer, loseReply } = await opened();
  openTab(workspace, 'basket');
  workspace.react();
  await workspace.readEnded();
  // A projection whose basket is null, as read before the product was added. If it outlived the
  // recovery, the notice would stand over a basket without the product.
  workspace.set({ projection: { view: workspace.view(), read: { basket: null }, readEpoch: 1, lastReadAt: 0 } });
  const lost = { operation_key: 'key-1', operation_path: `/baskets/${idOf(1)}/lines`, actor_user_id: ACTOR };
  await loseReply(lost.operation_path);
  const done = { state: 'COMPLETED', mutation_replayed: false, original_request_hash_verified: true, result: {} };
  // The queued answer goes first, to the question about the lost write. Every request after it
  // fails, so the basket can't be read anew.
  answer.mockRejectedValue(noConnection()).mockResolvedValueOnce({ ...lost, ...done });
  expect(await workspace.askAfterLostWrite()).toBe(true);
  await workspace.readEnded();
  expect(workspace.get()).toMatchObject({ addedNotice: true, projection: null });
});

describe('a write whose answer was lost leads to the page of its order', () => {
  const confirm = `/baskets/${idOf(1)}/confirm`;
  const sent = `/orders/${idOf(2)}/payment-workspace/sent`;

  // The buyer stands at order 9 with details open. Opening an order sets `details` to false, so
  // this flag shows whether the place was left alone. Only the readback is answered; other
  // requests fail, so the way to the order can't depend on a fresh read.
  async function afterLoss(path: string) {
    const bench = await opened();
    const { workspace, answer, loseReply } = bench;
    openTab(workspace, 'markets', { orderID: idOf(9), details: true });
    workspace.react();
    await workspace.readEnded();
    await loseReply(path);
    const lost = { operation_key: 'key-1', operation_path: path, actor_user_id: ACTOR, mutation_replayed: false };
    const result = { id: idOf(2), portions: [] };
    const done = { ...lost, state: 'COMPLETED', original_request_hash_verified: true, result };
    answer.mockImplementation(async ({ url }) => (url?.endsWith('/readback') ? done : Promise.reject(noConnection())));
    return bench;
  }

  const shown = { tab: 'order', orderID: idOf(2), details: false };
  const left = { orderID: idOf(9), details: true };

  // Here nobody pressed anything. A confirmed basket takes the buyer to the new order 2, a payment
  // report leaves them where they are, and a buyer already on a page of order 2 keeps it, with
  // `details` still true.
  test.each([
    ['found by the app, when it placed the order', confirm, {}, shown],
    ['found by the app, but not from under the reader', sent, {}, { ...left, tab: 'markets' }],
    [
      'found by the app, but not when the buyer reads that order already',
      confirm,
      { tab: 'orderExpenses', orderID: idOf(2) },
      { tab: 'orderExpenses', orderID: idOf(2), details: true },
    ],
  ] as const)('%s', async (_, path, opens, place) => {
    const { workspace } = await afterLoss(path);
    workspace.set(opens);
    await workspace.askAfterLostWrite();
    expect(workspace.get()).toMatchObject(place);
  });

  // Here the person asked. The payment report leads to its order only if they stayed on the tab,
  // whereas a placed order is shown even after they have moved to 'orders'.
  test.each([
    ['asked for by the person', sent, 'markets', shown],
    ['asked for by a person who has gone on meanwhile, when it placed the order', confirm, 'orders', shown],
    ['asked for by a person who has gone on meanwhile, but not otherwise', sent, 'orders', { ...left, tab: 'orders' }],
  ] as const)('%s', async (_, path, goneTo, place) => {
    const { workspace } = await afterLoss(path);
    const asked = workspace.settle(workspace.owner.api.reconcile);
    if (goneTo !== 'markets') openTab(workspace, goneTo);
    expect(await asked).toBe(true);
    expect(workspace.get()).toMatchObject(place);
  });
});

test('a second press sends nothing, and a reply changes only the view that asked for it', async () => {
  const { workspace } = await opened();
  const write = jest.fn(async () => {});
  const onWritten = jest.fn();
  // Neither call is awaited before the next, so the second finds the first under way and gives
  // false. The first still gives true, but its `onWritten` is skipped because the tab has changed
  // by the time the reply comes.
  const presses = [workspace.run(write, onWritten), workspace.run(write, onWritten)];
  openTab(workspace, 'offer');
  expect(await Promise.all(presses)).toEqual([true, false]);
  expect(write).toHaveBeenCalledTimes(1);
  expect(onWritten).not.toHaveBeenCalled();
});

test('a read that was left doesn’t end the one that follows it, nor show its failure', async () => {
  const { workspace, answer } = await opened();
  let fail = (_: unknown) => {};
  answer.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  openTab(workspace, 'browse', { viewedBasketId: idOf(1) });
  workspace.react();
  const left = workspace.readEnded();
  // This answer never comes, so the second read is still loading when the first one fails. If the
  // first could end it, `loading` would turn false, and its lost connection would show as `stale`
  // or `recovery`.
  answer.mockReturnValueOnce(new Promise(() => {}));
  openTab(workspace, 'offer');
  workspace.react();
  fail(noConnection());
  await left;
  expect(workspace.get()).toMatchObject({ loading: true, stale: false, recovery: null });
});

// The remembered order is looked up during the home's read. Leaving for 'commerce' before that
// read ends must win over opening the order.
test.each([
  ['opens by itself on the home', 'markets', 'order'],
  ['doesn’t pull back a buyer who has gone on', 'commerce', 'commerce'],
] as const)('the last order %s', async (_, goneTo, shown) => {
  const { workspace, runtime } = await opened();
  await runtime.remember({ id: idOf(7), context: 'BUYER' });
  openTab(workspace, 'markets');
  workspace.react();
  const ofHome = workspace.readEnded();
  openTab(workspace, goneTo);
  await ofHome;
  expect(workspace.get().tab).toBe(shown);
});

// The comparison covers the whole record: a dropped `landmark: null`, a rounded coordinate or a
// second address in the list would fail it.
test('a saved address stays exactly as the server has it, which takes no other as the destination', async () => {
  const { workspace, answer } = await opened();
  const saved = { id: idOf(8), country_code: 'TJ', city_id: idOf(1), landmark: null, lat: 38.5, lon: 68.7, zone: 'C' };
  const profile = { current_revision: 1, data: { saved_addresses: [saved] } };
  const me = { actor_user_id: ACTOR, profile, evidence: [], applications: [] };
  answer.mockImplementation(async ({ url }) => (url?.endsWith('/me') ? me : basket('own')));
  openTab(workspace, 'basket');
  workspace.react();
  await workspace.readEnded();
  expect(readOf(workspace.get()).personProfile?.profile?.data?.saved_addresses).toEqual([saved]);
});

const venue = { kind: 'VENUE', country: 'TJ', city: idOf(1), venue: idOf(2) } as const;

// Each list holds the tab after each press that `rootBack` took as its own. From 'orderExpenses'
// the presses give 'order', 'orders' and 'markets', and the fourth returns false. In the last row
// the first press only closes the choice of city, so 'markets' appears once.
test.each<[Partial<BuyerState>, string[]]>([
  [{ tab: 'offer', shopping: venue }, ['browse', 'markets']],
  [{ tab: 'zemraBrowse', shopping: { ...venue, kind: 'STOREFRONT' } }, ['storefront', 'markets']],
  [{ tab: 'basket', checkout: true }, ['basket', 'markets']],
  [{ tab: 'orderExpenses' }, ['order', 'orders', 'markets']],
  [{ tab: 'expenses' }, ['orders', 'markets']],
  [{ tab: 'markets', choosingCity: true }, ['markets']],
])('back from %j leads over %j, and only then out of the app', (place, tabs) => {
  const workspace = createWorkspace({} as KelvoOwner);
  // The row is spread last so that it can turn `choosingCity` on. Were it on in the other rows,
  // the home would take one press more before returning false.
  workspace.set({ choosingCity: false, ...place });
  const passed: string[] = [];
  // The limit of five ends the loop if two tabs ever lead back to each other; the longest expected
  // way has three.
  while (rootBack(workspace) && passed.length < 5) passed.push(workspace.get().tab);
  expect(passed).toEqual(tabs);
});

describe('adding to the basket', () => {
  const offer = { id: idOf(3), revision: 1, source_type: 'ZEMRA_OBSERVED', product_id: idOf(4), usable_source: true };
  const source = { ...offer, market_id: idOf(2), venue_revision: 1 } as unknown as SourceItem;
  // Already bound to venue 2, the same one that `source` comes from.
  const bound = {
    ...basket(idOf(5)),
    data: { composition: 'MULTI_VENUE_V2', browse_venue_id: idOf(2), browse_generation: 1 },
  };
  // The path for an observed source. The registered seller's offer further down goes to a path
  // ending in '/lines', which this one doesn't match.
  const ADD = `POST /kelvo/baskets/${idOf(5)}/sourced-lines`;

  // The old order's basket has id 9 and the buyer's own has id 5, so the id in the added line's
  // path proves which one was filled. The context must be posted before the line. `mockClear`
  // forgets the earlier requests but keeps the answers.
  test('after a look at an old order’s goods the buyer’s own basket is bound and filled', async () => {
    const { workspace, answer, sent } = await opened();
    answer.mockImplementation(async ({ url }) => (url?.endsWith(idOf(9)) ? basket(idOf(9)) : bound));
    workspace.set({ viewedBasketId: idOf(9), checkout: true });
    openFooterItem(workspace, 'places');
    openTab(workspace, 'browse');
    workspace.react();
    await workspace.refresh();
    await workspace.readEnded();
    answer.mockClear();
    await chooseOffer(workspace, source);
    await addSelectedProduct(workspace);
    expect(sent().filter((request) => request.startsWith('POST'))).toEqual(['POST /kelvo/basket/context', ADD]);
    expect(workspace.get()).toMatchObject({ tab: 'basket', checkout: false, viewedBasketId: null, addedNotice: true });
  });

  // The refresh is deliberately not awaited, so the press falls into a running read. The quantity
  // is set after the press but before it goes on: '1' changes nothing, while '5' is no longer what
  // the buyer pressed for, and the press is dropped without a failure.
  test.each([
    ['is sent when it finds the same basket', {}, '1', true, null],
    ['isn’t sent when the basket has moved on', { current_revision: 2 }, '1', false, 'BASKET_REVISION_STALE'],
    ['isn’t sent when the quantity was changed meanwhile', {}, '5', false, null],
  ])('a press during a read waits for it and %s', async (_, change, requested_quantity, isSent, failure) => {
    const { workspace, answer, sent } = await opened();
    answer.mockResolvedValue(bound);
    await chooseOffer(workspace, source);
    answer.mockResolvedValue({ ...bound, ...change });
    void workspace.refresh();
    const pressed = addSelectedProduct(workspace);
    workspace.set({ requested_quantity });
    await pressed;
    expect([sent().includes(ADD), workspace.get().failure]).toEqual([isSent, failure]);
  });

  // With no basket read yet, choosing an offer has to read it first. An empty bound basket lets
  // the offer open. A basket with a line but no composition is refused after that single read, and
  // no context is posted.
  test('a product that is pressed while the basket’s first read is lost opens with the first press', async () => {
    const { workspace, answer, sent } = await opened();
    openTab(workspace, 'commerce');
    answer.mockRejectedValueOnce(noConnection());
    workspace.react();
    await workspace.readEnded();
    answer.mockResolvedValue(bound);
    await chooseOffer(workspace, source);
    expect(workspace.get()).toMatchObject({ tab: 'offer', failure: null });

    openTab(workspace, 'commerce');
    answer.mockRejectedValueOnce(noConnection());
    workspace.react();
    await workspace.readEnded();
    const line = { id: idOf(6), quantity: { requested_quantity: '1' }, snapshot: {} };
    answer.mockResolvedValue({ ...basket(idOf(5)), data: { lines: [line] } });
    answer.mockClear();
    await chooseOffer(workspace, source);
    expect([sent(), workspace.get().failure]).toEqual([['GET /kelvo/basket'], 'KELVO_LEGACY_BASKET_PRESERVED']);
  });

  // The server's offer moves from revision 1 at 10 to revision 2 at 12 after the buyer chose it.
  // The mock refuses while the store still holds revision 1, so the second press succeeds only if
  // the refusal brought the new offer into `selected`. The refresh in between must not wipe the
  // reason or the quantity of 3.
  test('an offer that was refused at its old price is shown at the new one, with the reason, and can be added', async () => {
    const { workspace, answer } = await opened();
    const stand = { ...source, source_type: 'REGISTERED_SELLER', orderable: true, unit_price: '10', revision: 1 };
    let offered = stand;
    answer.mockImplementation(async ({ url }) => {
      if (url?.endsWith(`/offers/${source.id}`)) return offered;
      if (url?.endsWith('/lines') && workspace.get().selected?.revision === 1)
        throw refusal(409, 'OFFER_REVISION_STALE');
      return bound;
    });
    await chooseOffer(workspace, stand);
    workspace.set({ requested_quantity: '3' });
    offered = { ...stand, revision: 2, unit_price: '12' };
    await addSelectedProduct(workspace);
    await workspace.refresh();
    expect(workspace.get()).toMatchObject({
      tab: 'offer',
      failure: 'OFFER_REVISION_STALE',
      requested_quantity: '3',
      selected: { unit_price: '12' },
    });
    await addSelectedProduct(workspace);
    expect(workspace.get()).toMatchObject({ tab: 'basket', addedNotice: true });
  });

  // A zero quantity, a fraction of something counted, and a maximum of zero. The description is
  // filled in so that its absence can't be what stops the request.
  test.each([
    [{}, '0', ''],
    [{ family: 'COUNT' }, '1.5', ''],
    [{ source_type: 'FIND_FOR_ME', currency_code: 'TJS' }, '1', '0'],
  ])('%j × %s for at most "%s" is never sent', async (change, requested_quantity, maximum) => {
    const { workspace, answer, sent } = await opened();
    answer.mockResolvedValue(bound);
    await chooseOffer(workspace, source);
    const selected = { ...workspace.get().selected, ...change };
    workspace.set({ selected, requested_quantity, maximum, description: 'Pears' });
    await addSelectedProduct(workspace);
    expect(sent()).not.toContain(ADD);
  });

  // The markets are cut by the requested offset: from 0 the list holds the venue, from 8 it is
  // empty. The names are found only if the home ignores the offset left over from the orders.
  test('an offer from the whole city’s catalogue gets the names that the home has read of its venue', async () => {
    const { workspace, answer } = await opened();
    const place = { id: source.market_id, display_names: { en: 'Riverside' } };
    answer.mockImplementation(async ({ url, params }) =>
      url?.endsWith('/markets') ? [place].slice(params.offset) : bound,
    );
    // As after the second page of the order history.
    openTab(workspace, 'markets', { country_code: 'TJ', city_id: idOf(1), offset: 8 });
    workspace.react();
    await workspace.readEnded();
    openTab(workspace, 'browse');
    workspace.react();
    await workspace.readEnded();
    await chooseOffer(workspace, source);
    expect(workspace.get()).toMatchObject({ tab: 'offer', market: { display_names: { en: 'Riverside' } } });
  });

  // The basket was read beforehand, so the refusal needs no request at all. The second press gives
  // the same failure text, and only the `refusals` counter tells the two apart.
  test('a filled basket of one venue is never bound to another', async () => {
    const { workspace, answer, sent } = await opened();
    const line = { id: idOf(6), quantity: { requested_quantity: '1' }, snapshot: {} };
    answer.mockResolvedValue({ ...basket(idOf(5)), data: { lines: [line] } });
    await workspace.refresh();
    answer.mockClear();
    await chooseOffer(workspace, source);
    expect([sent(), workspace.get().failure]).toEqual([[], 'KELVO_LEGACY_BASKET_PRESERVED']);
    // The page scrolls to the reason at each press, not only at the first.
    const { refusals } = workspace.get();
    await chooseOffer(workspace, source);
    expect(workspace.get().refusals).toBe(refusals + 1);
  });
});
