/*
 * Checks the local records through the runtime of `runtimeBench`, whose `records` map shows what
 * really lies in storage, and the draft writer with fake timers. The tests turn on timing: saves
 * are started and not awaited while the runtime leaves, enters again or changes its sign-in.
 * Others cover which photos an application accepts, what a sign-out leaves behind and how damaged
 * records read.
 */
import { ACTOR, idOf, runtimeBench } from '../../../test_kit/marketplace';
import { phone, resetPhone } from '../../../test_kit/phone';
import { startDraftWriter } from './draft_writer';

const draft = { base_revision: 2, profile: { full_name: 'Iris', password: 'secret', saved_addresses: [] } };

// Fake timers would otherwise leak from the last test into others, even when it fails halfway.
afterEach(() => {
  jest.useRealTimers();
  return resetPhone();
});

test('a draft keeps the facts of a profile alone, and lands even as the app leaves', async () => {
  const { runtime, records, enter } = runtimeBench();
  const saving = runtime.saveBuyerProfileDraft(draft);
  // Leaves while the save is still open: the save compares person and context, not the epoch, so
  // it must land.
  runtime.leave();
  await saving;
  enter();
  expect(await runtime.loadBuyerProfileDraft()).toMatchObject({ base_revision: 2, profile: { full_name: 'Iris' } });
  expect([...records.values()].join()).not.toContain('secret');
});

test('what a buyer chose is kept while another page takes over, and never for the next person', async () => {
  const { runtime, enter, signIns } = runtimeBench();
  const saving = runtime.saveBuyerBrowsing({ infoSeen: true });
  runtime.leave();
  enter();
  await saving;
  expect(await runtime.loadBuyerBrowsing()).toMatchObject({ infoSeen: true });
  const late = runtime.saveBuyerBrowsing({ country: 'TJ' });
  // A new sign-in of the same actor is enough to refuse the open save. The country stays null, as
  // the first save left it.
  signIns.count += 1;
  enter();
  await expect(late).rejects.toThrow('KELVO_AUTH_CHANGED');
  expect(await runtime.loadBuyerBrowsing()).toMatchObject({ country: null });
});

const photo = {
  content_base64: 'AAAA',
  sha256: 'a'.repeat(64),
  capture_provenance: 'DEVICE_APP_CAMERA',
  app_capture: { source: 'CURRENT_APP_CAMERA', captured_at: '2026-03-01T10:00:00Z' },
};

// The two lengths lie on both sides of the limit: 2,796,204 is allowed, and 2,796,208 is the next
// multiple of four, so it fails for its length and not for its form. 'A=AA' has a valid length,
// but padding before its last two characters.
test.each<[string, object, boolean]>([
  ['of the app camera', {}, true],
  ['of two MiB', { content_base64: 'A'.repeat(2_796_204) }, true],
  ['of more', { content_base64: 'A'.repeat(2_796_208) }, false],
  ['that is no Base64', { content_base64: 'A=AA' }, false],
  ['from the gallery', { capture_provenance: 'GALLERY' }, false],
  ['without a time', { app_capture: { source: 'CURRENT_APP_CAMERA', captured_at: 'yesterday' } }, false],
])('an application is kept with a photo %s: %#', async (_, fields, isKept) => {
  const { runtime } = runtimeBench('ZEMRA');
  const application = { profile: {}, market_id: idOf(1), photos: { WORKING_PORTRAIT: { ...photo, ...fields } } };
  const refusal = await runtime.saveWorkApplicationDraft(application).catch(({ message }) => message);
  // A save that succeeds resolves to undefined, so `refusal` holds a message only when it was
  // refused.
  expect(refusal).toBe(isKept ? undefined : 'WORK_APPLICATION_DRAFT_INVALID');
  expect((await runtime.loadWorkApplicationDraft())?.photos).toEqual(isKept ? application.photos : undefined);
});

test('a sign-out deletes what was typed, and keeps the journal and the city', async () => {
  const { runtime, records, loseReply } = runtimeBench();
  await runtime.saveBuyerProfileDraft(draft);
  await runtime.saveBuyerBrowsing({ country: 'TJ', city: idOf(1) });
  // Leaves a write without its answer, which puts the `pending` record into the journal.
  await loseReply('/basket/context');
  await runtime.logout();
  expect([...records.keys()].sort()).toEqual([`test_${ACTOR}_buyer_browsing`, `test_${ACTOR}_pending`]);
});

test('records that are no JSON read as absent', async () => {
  const names = ['buyer_browsing', 'buyer_profile_draft', 'reference_BUYER'];
  // The text breaks off in the middle of a key, as a record that was cut short would.
  const { runtime } = runtimeBench('BUYER', new Map(names.map((name) => [`test_${ACTOR}_${name}`, '{"a'])));
  const read = [runtime.loadBuyerBrowsing(), runtime.loadBuyerProfileDraft(), runtime.restore('BUYER')];
  expect(await Promise.all(read)).toEqual([null, null, null]);
});

test('only the newest draft is written: after a pause, and on leaving the foreground', () => {
  jest.useFakeTimers();
  const save = jest.fn(async (_: string) => {});
  const writer = startDraftWriter(save, () => {});
  for (const text of ['I', 'Ir']) writer.change(text);
  jest.advanceTimersByTime(400);
  writer.change('Iris');
  phone.background();
  // 'I' is replaced before its pause is over, 'Ir' is written after 400 ms, and 'Iris' is written
  // by leaving, without a pause. Nothing is owed by then, so `end` adds no third call.
  expect(save.mock.calls).toEqual([['Ir'], ['Iris']]);
  writer.end();
  expect(save).toHaveBeenCalledTimes(2);
});
