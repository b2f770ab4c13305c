/*
 * Exercises the preference store through a service started afresh for each test: a normal choice,
 * a refused one, a failed read and a lost answer. The last test needs no page and feeds made-up
 * replies to the parser and the filter.
 */
import { BAHOR } from '../../../../local_service/marketplace/business/businesses';
import type { LocalService } from '../../../../local_service/server';
import { noConnection } from '../../../test_kit/marketplace';
import { atRest } from '../../../test_kit/point_page';
import { servedPerson } from '../../../test_kit/seller';
import { startTestService } from '../../../test_kit/service';
import { type PreferenceEntry, preferencePage, preferredElsewhere } from './preference_page';
import { createPreferences } from './preference_store';

// Replaces Jest's default of five seconds, as each test starts its own service.
jest.setTimeout(60_000);

let service: LocalService;
beforeEach(async () => {
  service = await startTestService();
});
afterEach(() => service.close());

/**
 * Waits for the first list before returning, because toggle does nothing without one.
 */
async function openPage() {
  const owner = await servedPerson(service, 'owner', 'SELLER');
  const page = createPreferences(owner.api, BAHOR.id, BAHOR.pointIds[0] ?? '');
  page.open();
  await page.load();
  // A function and not a value, since the list is replaced after a write and an entry kept from
  // before would be out of date.
  const first = () => page.get().page?.candidates[0] as PreferenceEntry;
  async function toggleFirst() {
    await page.toggle(first());
    await atRest(page);
  }
  return { ...owner, ...page, first, toggleFirst };
}

test('a preference is set on the revision that was seen, and a failed read leaves the list', async () => {
  // Both pages load before either writes, so the colleague still holds the old revision when the
  // first choice has gone through.
  const [page, colleague] = [await openPage(), await openPage()];
  await page.toggleFirst();
  expect(page.first().preferred).toBe(true);
  // Each bench counts its keys from one.
  await colleague.loseReply('/other');
  colleague.records.clear();
  await colleague.toggleFirst();
  // A refusal is a known outcome: there is a failure to show and nothing unresolved, but the
  // outdated list is gone.
  expect(colleague.get()).toMatchObject({ failure: expect.any(String), page: null, unresolved: false });

  // Unlike a failed write, a failed read keeps the list and records readFailure beside it.
  page.answer.mockRejectedValueOnce(noConnection());
  await page.load();
  expect([page.get().readFailure !== null, page.first().preferred]).toEqual([true, true]);
});

test('a choice whose answer was lost hides the list until the write is settled', async () => {
  const page = await openPage();
  // Rejects one answer and no more, so the recovery below gets through.
  page.answer.mockRejectedValueOnce(noConnection());
  await page.toggleFirst();
  // No failure is reported, because nobody knows yet whether the write arrived.
  expect(page.get()).toMatchObject({ page: null, unresolved: true, failure: null });
  await page.recover(page.api.retryLifecycleOriginal);
  await atRest(page);
  expect(page.first().preferred).toBe(true);
});

test("a page has to be this point's and to dispatch nothing; who is preferred beyond it is listed", () => {
  const preferences = [
    { driver_id: 'a', preferred: true },
    { driver_id: 'b', preferred: true },
    { driver_id: 'c', preferred: false },
  ];
  // 'a' is among the candidates and 'c' is not preferred, which leaves 'b' as the one preferred
  // elsewhere.
  const reply = { business_id: 'B', point_id: 'P', dispatch_effect: 'NONE', candidates: [{ id: 'a' }], preferences };
  expect(preferredElsewhere(preferencePage(reply, 'B', 'P'))).toEqual([preferences[1]]);
  // Each case spoils one field of a reply that is otherwise valid, and all of them end in the same
  // error.
  for (const fault of [{ business_id: 'C' }, { point_id: 'Q' }, { dispatch_effect: 'OFFER' }, { preferences: null }]) {
    expect(() => preferencePage({ ...reply, ...fault }, 'B', 'P')).toThrow('SELLER_PREFERENCE_SCOPE_INVALID');
  }
});
