/*
 * Checks the access rules, the choice of a sole point, and the whole workspace against a server
 * that answers from a table. The first tests call plain functions with a fixed time. Those of the
 * workspace go through `open`, which signs a person in and waits for the first reads; they then
 * change an entry of `answers`, act, and compare the state. `settled` gives reads the time to
 * finish, so a check without it looks at what happens at once.
 */
import { ACTOR, refusal, runtimeBench } from '../../../../test_kit/marketplace';
import { membershipRecord } from '../../../business/business_records';
import { portionRecord } from '../../../business/portions/portion_records';
import { startWorkspace } from '../../engine/workspace_session';
import { openPortion, savePreparation } from '../portion/portion_flows';
import { sellerCan, sellerGates, soleActiveNavigationChoice } from './seller_access';
import type { SellerStart } from './seller_state';
import { createSellerWorkspace } from './seller_store';

/**
 * The limits in the cases below lie around this moment, so the real clock has no part in them.
 */
const NOW = Date.parse('2026-06-01T12:00:00Z');
const business = { id: 'shop', owner_user_id: 'boss', status: 'ACTIVE', country_code: 'TJ', city_id: 'dushanbe' };
/**
 * It has an id of its own and a `source_point_id`; a membership limited to 'source' fits this
 * point by the second.
 */
const point = {
  id: 'stall',
  source_point_id: 'source',
  market_id: 'bazaar',
  status: 'ACTIVE',
  country_code: 'TJ',
  city_id: 'dushanbe',
};
/**
 * Carries no permissions: each test adds its own, and fields given later replace these.
 */
const MEMBER = { id: 'm', user_id: 'me', business_id: 'shop', status: 'ACTIVE', role: 'MEMBER', current_revision: 1 };
const helps = { grant_scope: { mode: 'ASSISTED_ONBOARDING', actions: ['PLACE_DRAFT', 'PROFILE_DRAFT'] } };
const scope = (fields: object) => ({ grant_scope: { mode: 'STAFF', ...fields } });

// The grant that begins one second after `NOW` doesn't count yet, and the one that ends exactly at
// `NOW` has already ended. A limit that can't be read as a date refuses too. A membership for the
// point 'source' allows offers but not payments, although both permissions are in the record.
test.each([
  [{}, 'offers_manage', true],
  [{}, 'members_manage', false],
  [{ role: 'OWNER' }, 'members_manage', true],
  [{ status: 'INVITED' }, 'offers_manage', false],
  [{ user_id: 'another' }, 'offers_manage', false],
  [{ business_id: 'another' }, 'offers_manage', false],
  [{ trading_point_id: 'another' }, 'offers_manage', false],
  [{ trading_point_id: 'source' }, 'offers_manage', true],
  [{ trading_point_id: 'source' }, 'payments_manage', false],
  [scope({ valid_from: '2026-06-01T12:00:01Z' }), 'offers_manage', false],
  [scope({ valid_until: '2026-06-01T12:00:00Z' }), 'offers_manage', false],
  [scope({ valid_until: 'soon' }), 'offers_manage', false],
  [scope({ market_id: 'another' }), 'offers_manage', false],
  [scope({ market_id: 'bazaar', valid_until: '2026-06-02T00:00:00Z' }), 'offers_manage', true],
])('a membership with %j and %s: %s', (change, domain, allowed) => {
  const memberships = [
    membershipRecord.parse({ ...MEMBER, permissions: ['offers_manage', 'payments_manage'], ...change }),
  ];
  expect(sellerCan({ actor: 'me', business, point, memberships }, domain, NOW)).toBe(allowed);
});

// The boss is recognised by `owner_user_id`, although the only membership belongs to 'me'. The
// role of an owner opens the same tools except the profile drafts. A helper gets two tools, and
// loses both without `business_view`.
test.each([
  ['the owner', {}, 'boss', ['members', 'business', 'offers', 'placeRequests', 'profileDrafts']],
  ['a partner in the role of an owner', { role: 'OWNER' }, 'me', ['members', 'business', 'offers', 'placeRequests']],
  ['a helper', { permissions: ['business_view'], ...helps }, 'me', ['placeRequests', 'profileDrafts']],
  ['a helper who may not see the business', { permissions: ['points_view'], ...helps }, 'me', []],
  ['one who sells at another market', { permissions: ['offers_manage'], ...scope({ market_id: 'x' }) }, 'me', []],
])('%s opens the tools that are theirs', (_who, change, actor, tools) => {
  const memberships = [membershipRecord.parse({ ...MEMBER, ...change })];
  const gates = sellerGates({ actor, business, point, memberships }, NOW);
  const asked = ['members', 'business', 'offers', 'placeRequests', 'profileDrafts'] as const;
  // `filter` keeps the order of `asked`, so the expected lists must be written in that order.
  expect(asked.filter((tool) => gates[tool])).toEqual(tools);
});

test('a grant for one market holds until a point is chosen', () => {
  const memberships = [
    membershipRecord.parse({ ...MEMBER, permissions: ['offers_manage'], ...scope({ market_id: 'x' }) }),
  ];
  // With the point at 'bazaar' the same grant for 'x' opened nothing in the table above; without a
  // point there is no market to compare it with.
  expect(sellerCan({ actor: 'me', business, point: null, memberships }, 'offers_manage', NOW)).toBe(true);
});

// One point with a limit of 1 fills its page, so more could follow: it is chosen only if
// `has_more` is false. An offset of 20 means that earlier points were left out. A closed point or
// one in another city isn't chosen either.
test.each([
  [[point], true],
  [{ items: [point], has_more: false, limit: 1 }, true],
  [[point, { ...point, id: 'second' }], false],
  [[{ ...point, status: 'CLOSED' }], false],
  [[{ ...point, city_id: 'khujand' }], false],
  [{ items: [point], has_more: true }, false],
  [{ items: [point], offset: 20 }, false],
  [{ items: [point], limit: 1 }, false],
])('the sole point of %j is chosen: %s', (reply, chosen) => {
  // `toBe` asks for the very object of the reply, not for an equal one.
  expect(soleActiveNavigationChoice(reply, 'TJ', 'dushanbe')).toBe(chosen ? point : null);
});

describe('the workspace', () => {
  // Does nothing until `open` replaces it, so `afterEach` can call it at any time.
  let stop = () => {};
  afterEach(() => stop());
  const settled = () => new Promise((done) => setTimeout(done, 20));

  let answers: Record<string, unknown>;

  async function open(start: SellerStart) {
    const { runtime, api, answer } = runtimeBench('SELLER');
    // Keyed by the last part of the path. The entry 'other' holds the business 'shop' on purpose,
    // as an answer with the wrong id.
    answers = { businesses: [business], memberships: [], 'trading-points': [point], other: business };
    answer.mockImplementation(async ({ url = '' }) => {
      // A path without an entry is answered with an empty list, so a test names only the replies
      // that matter to it.
      const reply = answers[url.split('/').pop() ?? ''] ?? [];
      // An Error in the table stands for a refused request and is thrown to the caller.
      return reply instanceof Error ? Promise.reject(reply) : reply;
    });
    const workspace = createSellerWorkspace({ runtime, api, authGeneration: () => 1 } as never, true, start);
    stop = startWorkspace(workspace);
    workspace.follow({ actor: ACTOR, generation: 1, error: null, active: true, revision: 1 });
    // Afterwards the initial business and its sole point are chosen, and tests may count on both.
    await settled();
    return workspace;
  }

  test('a page with unsaved edits keeps its tab, business and point', async () => {
    const workspace = await open({ initialBusinessId: 'shop' });
    const close = jest.fn();
    // The guard refuses to leave. Each of the four calls below passes through it, so none takes
    // effect; `back` would otherwise have called `close`, as the tab is 'seller'.
    workspace.registerLeaveGuard(async () => false);
    await workspace.sellerTab('partnerOnboarding');
    await workspace.chooseBusiness({ id: 'another' });
    await workspace.choosePoint({ id: 'another' });
    await workspace.back(close);
    expect(workspace.get()).toMatchObject({ tab: 'seller', business, point, stale: false });
    expect(close).not.toHaveBeenCalled();
  });

  test('a first business that the server answers wrongly is asked for once', async () => {
    const workspace = await open({ initialBusinessId: 'other' });
    expect(workspace.get()).toMatchObject({ business: null, stale: true, recovery: { kind: 'revision' } });
    // The failed read has dropped the wish for 'other', so this one no longer asks for it and
    // succeeds.
    await workspace.refresh();
    expect(workspace.get()).toMatchObject({ stale: false, projection: { read: { businesses: [business] } } });
  });

  test('a portion that is closed to this person says so for as long as nothing else is opened', async () => {
    const workspace = await open({ initialSellerTab: 'portions', initialBusinessId: 'shop' });
    answers.fulfillment = refusal(403);
    workspace.set({ tab: 'portion', portionID: 'p' });
    await settled();
    // Another read of the same view must not wipe out the refusal: the tab is still 'portion' and
    // no portion was opened.
    await workspace.refresh();
    const told = { stale: true, recovery: { kind: 'privacy', view: workspace.view() } };
    expect(workspace.get()).toMatchObject({ business: null, portionID: null, ...told });
    // Another tab makes another view, to which the refusal doesn't belong.
    await workspace.sellerTab('seller');
    await settled();
    expect(workspace.get()).toMatchObject({ stale: false, recovery: null });
  });

  test('a socket that is closed to this person takes away what was read, and nothing that was chosen', async () => {
    const workspace = await open({ initialBusinessId: 'shop' });
    // Unlike a refused read, this leaves the business and the point chosen; only the projection
    // goes.
    workspace.lose(4403);
    expect(workspace.get()).toMatchObject({ business, point, projection: null, recovery: { kind: 'privacy' } });
  });

  test('the way back leads out of an editor first, and from an order to the orders', async () => {
    const workspace = await open({ initialBusinessId: 'shop', initialSellerTab: 'offerForm' });
    const leave = jest.fn();
    // Unregisters itself when called. If it stayed registered, each later `back` would call it
    // again and never reach the tabs.
    const closeEditor = jest.fn(() => workspace.registerEditor(null));
    workspace.registerEditor(closeEditor);
    await workspace.back(leave);
    expect([workspace.get().tab, closeEditor.mock.calls.length, leave.mock.calls.length]).toEqual(['seller', 1, 0]);
    workspace.set({ tab: 'portion', portionID: 'p' });
    // From 'portion' the first step leads to 'portions', since a business is chosen, and the
    // second to 'seller'. Only a third would call `leave`.
    const tabs = [];
    for (let steps = 0; steps < 2; steps += 1) {
      await workspace.back(leave);
      tabs.push(workspace.get().tab);
    }
    expect([tabs, leave.mock.calls.length]).toEqual([['portions', 'seller'], 0]);
  });

  test('saved preparation facts stay typed until a read shows them', async () => {
    const workspace = await open({ initialBusinessId: 'shop', initialSellerTab: 'portions' });
    const portion = portionRecord.parse({
      ...{ id: 'p', business_id: 'shop', order_id: 'o', status: 'PREPARING', current_revision: 1, order_revision: 1 },
      ...{ fulfillment: { current_revision: 1 }, lines: [], ready_blockers: [], source_handoffs: [] },
    });
    answers.fulfillment = portion;
    openPortion(workspace, 'p');
    await settled();
    const draft = { line: { actual_quantity: '2' } };
    workspace.set({ draft });
    // With the portion unreadable, nothing shows yet that the saved facts arrived, so the draft
    // has to stay. The first read that succeeds empties it.
    answers.fulfillment = refusal(503);
    await savePreparation(workspace, portion);
    expect(workspace.get()).toMatchObject({ draft, stale: true });
    answers.fulfillment = portion;
    await workspace.refresh();
    expect(workspace.get()).toMatchObject({ draft: {}, stale: false });
  });

  test('the choice of a market for a new business reads nothing, and the same person keeps the form', async () => {
    const workspace = await open({ initialSellerTab: 'businessForm' });
    const newBusiness = { country: 'TJ', market: { id: 'bazaar' }, name: 'Bahor', description: '' };
    // The view depends on the country of the form but not on its market, so no read may begin;
    // hence the check without waiting.
    workspace.set({ newBusiness });
    expect(workspace.get().loading).toBe(false);
    // A sign-out, then the same actor with a new generation: the choices are cleared, but the form
    // is emptied only for another person.
    workspace.follow();
    workspace.follow({ actor: ACTOR, generation: 2, error: null, active: true, revision: 1 });
    expect(workspace.get().newBusiness).toEqual(newBusiness);
  });

  test('the host that denies a business takes it away and says why', async () => {
    const workspace = await open({ initialBusinessId: 'shop', initialSellerTab: 'portions' });
    expect(workspace.get()).toMatchObject({ business, projection: { read: { points: [point] } } });
    workspace.deny();
    const denied = { tab: 'seller', business: null, point: null, failure: 'BUSINESS_PERMISSION_DENIED' };
    expect(workspace.get()).toMatchObject({ ...denied, projection: null });
    // Checked once more after the read that `deny` sets off, which must not erase the reason.
    await settled();
    expect(workspace.get()).toMatchObject(denied);
  });

  test('the next person finds nothing of the last one', async () => {
    const workspace = await open({ initialSellerTab: 'businessForm' });
    workspace.choose({ business, point, portionID: 'p', tab: 'portion' });
    const market = { id: 'bazaar' };
    workspace.set({ draft: { line: {} }, newBusiness: { country: 'UZ', market, name: 'Bahor', description: 'Fruit' } });
    await settled();
    // The country stays 'UZ' because `emptied` keeps it, and 'portion' becomes 'portions' because
    // its portion is no longer chosen. No waiting here: nothing of the last person may remain even
    // for a moment.
    workspace.follow({ actor: 'another', generation: 2, error: null, active: true, revision: 1 });
    expect(workspace.get()).toMatchObject({
      ...{ tab: 'portions', business: null, point: null, portionID: null, draft: {}, projection: null, stale: false },
      newBusiness: { country: 'UZ', market: null, name: '', description: '' },
    });
  });
});
