/*
 * Checks how a point page reports and blocks writes after a failure. Each test uses a plain store
 * and a stub API with nothing but `unsettled`, the journal of writes whose result is unknown. The
 * page has to be opened first, since a closed one refuses commands.
 */
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { createPointPage, IDLE } from './point_page';

// A journal that can't be read counts as holding a write, so the page becomes unresolved and the
// second command returns before calling its function.
test("no second write follows a failed one while the journal can't be read", async () => {
  const store = createScreenStore({ ...IDLE });
  const api = { unsettled: () => Promise.reject(new Error('storage')) } as unknown as KelvoAPI;
  const page = createPointPage(api, store, { read: async () => null, onRead: () => {} });
  page.open();
  expect(await page.command(() => Promise.reject(new Error('no answer')))).toBe(false);
  const second = jest.fn(async () => ({}));
  await page.command(second);
  expect(second).not.toHaveBeenCalled();
});

test.each([
  ['is told as an unknown result alone', { key: 'one' }, { unresolved: true, failure: null, refusals: 1 }],
  [
    'of a write that never left is a failure',
    null,
    { unresolved: false, failure: 'KELVO_CONNECTION_RECONCILE_REQUIRED' },
  ],
  ['that a pause of the app has broken off is no refusal', null, { failure: null }, 'KELVO_RESPONSE_STALE'],
])('a lost answer %s', async (_, held, told, said = 'Network Error') => {
  // `held` is what the journal answers: an entry means the write's fate is unknown, null that
  // nothing is pending. `said` is the error the write fails with.
  const store = createScreenStore({ ...IDLE });
  const api = { unsettled: async () => held } as unknown as KelvoAPI;
  const page = createPointPage(api, store, { read: async () => null, onRead: () => {} });
  page.open();
  await page.command(() => Promise.reject(new Error(said)));
  expect(store.get()).toMatchObject(told);
});

test('why a press came to nothing stays until the next one; why a read failed goes with the next read', async () => {
  const store = createScreenStore({ ...IDLE });
  const api = { unsettled: async () => null } as unknown as KelvoAPI;
  const read = jest.fn().mockRejectedValueOnce(new Error('Network Error')).mockResolvedValue(null);
  const page = createPointPage(api, store, { read, onRead: () => {} });
  page.open();
  // The command comes first because starting one clears both failures; the failed read after it
  // must then leave this refusal standing.
  await page.command(() => Promise.reject(new Error('KELVO_REFUSED')));
  await page.load();
  expect(store.get()).toMatchObject({ failure: 'KELVO_REFUSED', readFailure: expect.any(String) });
  await page.load();
  expect(store.get()).toMatchObject({ failure: 'KELVO_REFUSED', readFailure: null });
  // A successful command clears the old refusal too, as clearing happens at the start.
  await page.command(async () => {});
  expect(store.get().failure).toBeNull();
});
