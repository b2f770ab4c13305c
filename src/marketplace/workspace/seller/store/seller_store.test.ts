import { ACTOR, runtimeBench } from '../../../../test_kit/marketplace';
import { membershipRecord } from '../../../business/business_records';
import { startWorkspace } from '../../engine/workspace_session';
import { sellerCan, soleActiveNavigationChoice } from './seller_access';
import type { SellerStart } from './seller_state';
import { createSellerWorkspace } from './seller_store';

const NOW = Date.parse('2026-06-01T12:00:00Z');
const business = { id: 'shop', owner_user_id: 'boss', status: 'ACTIVE', country_code: 'TJ', city_id: 'dushanbe' };
const point = {
  id: 'stall',
  source_point_id: 'source',
  market_id: 'bazaar',
  status: 'ACTIVE',
  country_code: 'TJ',
  city_id: 'dushanbe',
};
const scope = (fields: object) => ({ grant_scope: { mode: 'STAFF', ...fields } });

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
  const own = { id: 'm', user_id: 'me', business_id: 'shop', status: 'ACTIVE', role: 'MEMBER', current_revision: 1 };
  const memberships = [
    membershipRecord.parse({ ...own, permissions: ['offers_manage', 'payments_manage'], ...change }),
  ];
  expect(sellerCan({ actor: 'me', business, point, memberships }, domain, NOW)).toBe(allowed);
});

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
  expect(soleActiveNavigationChoice(reply, 'TJ', 'dushanbe')).toBe(chosen ? point : null);
});

describe('the workspace', () => {
  let stop = () => {};
  afterEach(() => stop());
  const settled = () => new Promise((done) => setTimeout(done, 20));

  async function open(start: SellerStart) {
    const { runtime, api, answer } = runtimeBench('SELLER');
    const answers: Record<string, unknown> = {
      businesses: [business],
      memberships: [],
      'trading-points': [point],
      other: business,
    };
    answer.mockImplementation(async ({ url = '' }) => answers[url.split('/').pop() ?? ''] ?? []);
    const workspace = createSellerWorkspace({ runtime, api, authGeneration: () => 1 } as never, true, start);
    stop = startWorkspace(workspace);
    workspace.follow({ actor: ACTOR, generation: 1, error: null, active: true, revision: 1 });
    await settled();
    return workspace;
  }

  test('a page with unsaved edits keeps its tab, business and point', async () => {
    const workspace = await open({ initialBusinessId: 'shop' });
    const close = jest.fn();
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
    await workspace.refresh();
    expect(workspace.get()).toMatchObject({ stale: false, projection: { read: { businesses: [business] } } });
  });

  test.each([
    [1, { tab: 'portion', portionID: 'p' }],
    [0, { tab: 'portions', portionID: null }],
  ])('a portion named in sign-in %i opens %j', async (generation, opened) => {
    const workspace = await open({ initialSellerPortionEntry: { actor: ACTOR, generation, portionId: 'p' } });
    expect(workspace.get()).toMatchObject(opened);
  });
});
