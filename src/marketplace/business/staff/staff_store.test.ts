/*
 * Drives the staff page store against a mocked transport and checks which request bodies go out
 * and what the form keeps afterwards. Each test gets a fresh page from staffPage, already opened
 * and loaded with one member. Writes are told from reads by HTTP method alone. A lost reply is
 * staged by rejecting the next request once, so the order of queued rejections and page calls
 * matters.
 */
import { idOf, noConnection, runtimeBench } from '../../../test_kit/marketplace';
import { NEW_INVITATION, withMode, withTemplate } from './grant_editor';
import { createStaffPage } from './staff_store';

const MEMBER = { id: idOf(2), role: 'MEMBER', status: 'ACTIVE', permissions: ['business_view'], current_revision: 4 };
const INVITEE = { reference: `orva-profile:${idOf(3)}`, reason: 'New' };

async function staffPage() {
  const bench = runtimeBench('SELLER');
  // Only the member list has content. Other requests, writes included, get an empty array, which
  // the page takes as success.
  bench.answer.mockImplementation(async ({ url, method }) =>
    method === 'GET' && url?.endsWith('/members') ? [MEMBER] : [],
  );
  const onUnsettled = jest.fn();
  const page = createStaffPage(bench.api, { id: idOf(1) }, onUnsettled);
  const close = page.open();
  await page.load();
  const writes = () => bench.answer.mock.calls.filter(([{ method }]) => method !== 'GET').map(([{ data }]) => data);
  return { ...bench, page, close, onUnsettled, writes };
}

test('the next invitation inherits nothing of the last', async () => {
  const { page, writes } = await staffPage();
  page.edit({ ...INVITEE, ...withTemplate('MANAGER') });
  // Both presses start before either can finish, so one body in the list shows that the second was
  // turned away.
  await Promise.all([page.save(), page.save()]);
  expect(writes()).toEqual([expect.objectContaining({ user_id: idOf(3), reason: 'New' })]);
  expect(page.get()).toMatchObject({ editor: NEW_INVITATION, unsaved: false });
});

test('a grant that breaks a rule is never sent', async () => {
  const { page, writes } = await staffPage();
  // This edit gets past maySave and fails while the grant is built, before the request. That is
  // why a failure is shown but nothing is unresolved.
  page.edit({ ...INVITEE, ...withMode('ASSISTED_ONBOARDING') });
  await page.save();
  expect(writes()).toEqual([]);
  expect(page.get()).toMatchObject({ failure: 'HELPER_DRAFT_SCOPE_REQUIRED', unresolved: false, editor: INVITEE });
});

test('a revocation names the revision that was seen, and lapses with the page that asked', async () => {
  const { page, close, writes } = await staffPage();
  await page.select(MEMBER);
  page.edit({ reason: 'Left' });
  // The confirmation is made before the page closes and called after it reopens. The same member
  // is still open, so only the untilNext check can stop it.
  const outlived = page.revocation();
  close();
  page.open();
  await outlived();
  expect(writes()).toEqual([]);
  await page.revocation()();
  expect(writes()).toEqual([{ reason: 'Left', expected_revision: 4 }]);
});

test('a failed read keeps what was typed, and a lost reply bars writing only', async () => {
  const { page, answer, writes, onUnsettled } = await staffPage();
  await page.select(MEMBER);
  answer.mockRejectedValueOnce(noConnection());
  const reading = page.load();
  // Typed while the read is still running, so unsaved is already true when the failure arrives and
  // the form is not cleared.
  page.edit({ reason: 'More rights' });
  await reading;
  expect(page.get()).toMatchObject({ open: MEMBER, editor: { reason: 'More rights' } });

  answer.mockRejectedValueOnce(noConnection());
  await page.save();
  // The first save left the write unresolved, so this one stops in maySave: one body, one call of
  // onUnsettled.
  await page.save();
  expect(writes()).toEqual([expect.objectContaining({ expected_revision: 4 })]);
  expect(onUnsettled).toHaveBeenCalledTimes(1);
  expect(page.mayLeave()).toBe(false);
  page.discard();
  expect([page.mayLeave(), page.get().unresolved]).toEqual([true, true]);
});

test.each([
  ['changed grant', MEMBER, MEMBER],
  ['invitation', null, { ...MEMBER, user_id: idOf(3), status: 'INVITED' }],
])('a %s whose answer was lost has left the form once its wait is closed', async (_, open, member) => {
  const { page, answer, api } = await staffPage();
  if (open) await page.select(open);
  // One instant in two spellings: 10:00 at +05:00 is 05:00 UTC. The saved record also lists the
  // permissions in another order, and must still count as what was sent.
  const [validFrom, valid_from] = ['01.02.2027 10:00 +05:00', '2027-02-01T05:00:00.000Z'];
  page.edit({
    ...INVITEE,
    validFrom,
    validUntil: '02.02.2027 10:00 UTC',
    permissions: ['points_view', 'business_view'],
  });
  answer.mockRejectedValueOnce(noConnection());
  await page.save();
  const grant_scope = { mode: 'STAFF', valid_from, valid_until: '2027-02-02T10:00:00Z', actions: [] };
  const saved = { ...member, permissions: ['business_view', 'points_view'], current_revision: 5, grant_scope };
  answer.mockImplementation(async ({ url }) => (url?.endsWith('/members') ? [saved] : []));
  await expect(api.reconcile()).rejects.toThrow();
  await api.abandonUnsettledOriginal();
  await page.notePending();
  expect(page.get()).toMatchObject({ unresolved: false, open: null, unsaved: false, members: [saved] });
});

test('each press that is refused is told of, an automatic read that fails is not', async () => {
  const { page, answer } = await staffPage();
  const refusals = () => page.get().refusals;
  answer.mockRejectedValueOnce(noConnection());
  await page.load();
  expect([refusals(), page.get().readFailure]).toEqual([0, expect.any(String)]);
  answer.mockRejectedValueOnce(noConnection());
  await page.readMarkets(0);
  expect(refusals()).toBe(1);
  page.edit({ reason: 'New' });
  page.mayLeave();
  // One refusal from the market read, one from mayLeave and one from here, as the edit is unsaved:
  // three in all.
  page.beginInvitation();
  expect(refusals()).toBe(3);
});
