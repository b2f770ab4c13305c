import { waitFor } from '@testing-library/react-native';
import { BAHOR } from '../../../../local_service/marketplace/business/businesses';
import type { LocalService } from '../../../../local_service/server';
import { noConnection } from '../../../test_kit/marketplace';
import { servedPerson } from '../../../test_kit/seller';
import { startTestService } from '../../../test_kit/service';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { createPilotRecovery } from './pilot_recovery';
import { type PreferenceEntry, preferencePage, preferredElsewhere } from './preference_page';
import { createPreferences } from './preference_store';

jest.setTimeout(60_000);

let service: LocalService;
beforeEach(async () => {
  service = await startTestService();
});
afterEach(() => service.close());

async function openPage() {
  const owner = await servedPerson(service, 'owner', 'SELLER');
  const [business, point = ''] = [BAHOR.id, BAHOR.pointIds[0]];
  const page = createPreferences(owner.api, business, point);
  const host = { onPending: page.hold, onSettled: page.refresh };
  const recovery = createPilotRecovery(owner.api, 'SELLER_PREFERENCE', { business, point }, host);
  page.open();
  await page.refresh();
  const first = () => page.store.getState().page?.candidates[0] as PreferenceEntry;
  async function lookAgain() {
    recovery.inspect();
    await waitFor(() => expect(recovery.store.getState().intent).not.toBeNull());
  }
  return {
    ...owner,
    ...page,
    ...recovery,
    lookAgain,
    first,
    state: page.store.getState,
    left: recovery.store.getState,
  };
}

test('a preference is set on the revision that was seen, and a failed read leaves the list', async () => {
  const [page, colleague] = [await openPage(), await openPage()];
  await page.toggle(page.first());
  expect(page.first().preferred).toBe(true);
  // Each bench counts its keys from one.
  await colleague.loseReply('/other');
  colleague.records.clear();
  await colleague.toggle(colleague.first());
  expect(colleague.state()).toMatchObject({ failed: true, page: null, blocked: false });

  page.answer.mockRejectedValueOnce(noConnection());
  await page.refresh();
  expect([page.state().failed, page.first().preferred]).toEqual([true, true]);
});

test.each([
  ['retry', true],
  ['close', false],
] as const)('a write that never arrived: "%s" works only after a check', async (action, preferred) => {
  const page = await openPage();
  page.answer.mockRejectedValueOnce(noConnection());
  await page.toggle(page.first());
  await page.lookAgain();
  await page.act(action);
  expect(page.state()).toMatchObject({ page: null, blocked: true });
  expect(page.left()).toMatchObject({ intent: { method: 'PUT' }, settling: null });
  await page.act('read');
  expect(page.left().settling).toBe('absent');
  await page.act(action);
  await waitFor(() => expect([page.left().intent, page.first()?.preferred]).toEqual([null, preferred]));
});

test("another page's lost write hides the list, and can only be checked", async () => {
  const page = await openPage();
  await page.loseReply(
    `/businesses/${BAHOR.id}/points/${BAHOR.pointIds[1]}/preferred-zemra/${page.first().id}`,
    {},
    'PUT',
  );
  const { version } = page.state();
  await page.refresh();
  expect(page.state()).toMatchObject({ page: null, blocked: true, version: version + 1 });
  await page.lookAgain();
  await page.act('read');
  expect(page.left().settling).toBe('incomplete');
});

test.each([
  ['/runtime-tabletop-location', 'absent'],
  ['/runtime-tabletop-context', 'incomplete'],
])('a worker’s lost write of %s is %s after a check that did not find it', async (path, settling) => {
  const found = new Error('LIFECYCLE_ORIGINAL_RESULT_NOT_FOUND_RETRY_AVAILABLE');
  const api = {
    pending: async () => ({ key: 'k', method: 'POST', path }),
    reconcile: jest.fn().mockRejectedValue(found),
    retryTondariTabletopSelect: jest.fn(),
  };
  const host = { onPending: jest.fn(), onSettled: jest.fn() };
  const recovery = createPilotRecovery(api as unknown as KelvoAPI, 'TONDARI_TABLETOP', {}, host);
  recovery.inspect();
  await waitFor(() => expect(host.onPending).toHaveBeenCalledWith(true));
  await recovery.act('read');
  expect(recovery.store.getState().settling).toBe(settling);
  await recovery.act('retry');
  expect(api.retryTondariTabletopSelect).toHaveBeenCalledTimes(settling === 'absent' ? 1 : 0);
});

test("a page has to be this point's and to dispatch nothing; who is preferred beyond it is listed", () => {
  const preferences = [
    { driver_id: 'a', preferred: true },
    { driver_id: 'b', preferred: true },
    { driver_id: 'c', preferred: false },
  ];
  const reply = { business_id: 'B', point_id: 'P', dispatch_effect: 'NONE', candidates: [{ id: 'a' }], preferences };
  expect(preferredElsewhere(preferencePage(reply, 'B', 'P'))).toEqual([preferences[1]]);
  for (const fault of [{ business_id: 'C' }, { point_id: 'Q' }, { dispatch_effect: 'OFFER' }, { preferences: null }]) {
    expect(() => preferencePage({ ...reply, ...fault }, 'B', 'P')).toThrow('SELLER_PREFERENCE_SCOPE_INVALID');
  }
});
