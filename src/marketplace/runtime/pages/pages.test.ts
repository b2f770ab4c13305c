/*
 * Drives the hooks behind a page with a simulated phone, fake timers and a server whose answers
 * are queued one by one. The sessions come first: when a person is bound, kept or let go as the
 * network, the app's state and the sign-in change. Then come the guards that let one write run at
 * a time, and last the sending again of a write whose answer was lost. Queued answers are used up
 * in the order of the requests, so an added request shifts every later answer of its test.
 */
import { act, renderHook } from '@testing-library/react-native';
import { createStore } from 'zustand/vanilla';
import { createGeneration } from '../../../core_api/session/generation';
import * as region from '../../../localisation/commerce_region';
import { photoLibrary } from '../../../platform/photo_library';
import { duringSystemDialog } from '../../../platform/system_dialogs';
import { ACTOR, idOf, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { phone } from '../../../test_kit/phone';
import type { KelvoContext } from '../core/scope';
import type { KelvoOwner } from '../owner';
import { useOwnedMutation } from './owned_mutation';
import { useProtocolMutation } from './protocol_mutation';
import { sendAgain } from './send_again';
import { useKelvoSession } from './session';

/**
 * With 0 no time passes, but promises that are already settled get their turn, and the state they
 * set is drawn.
 */
const pass = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms));

beforeAll(() => jest.useFakeTimers());
// Past whatever dialog the test before has shown.
beforeEach(() => jest.advanceTimersByTime(2000));

describe('a session', () => {
  function bench() {
    const { runtime, api, signIns, records } = runtimeBench();
    const changes = createGeneration();
    const currentUser = jest.fn(async () => ({ id: ACTOR, role: 'passenger' }));
    const owner = { runtime, api, currentUser, authGeneration: () => signIns.count, subscribeAuth: changes.subscribe };
    const open = async (context: KelvoContext = 'BUYER') => {
      const page = renderHook(() => useKelvoSession(owner as unknown as KelvoOwner, context));
      await pass();
      return page;
    };
    // The count goes up before the listeners hear of it: a session that asks for the generation in
    // its listener must find the new one.
    const signInAgain = () => {
      signIns.count += 1;
      changes.raise();
    };
    return { runtime, records, currentUser, open, signInAgain };
  }

  test.each([
    ['a passenger on a page for couriers', 'COURIER', null],
    ['a refused user', 'BUYER', refusal(403)],
  ] as const)('denies %s, and asks no more', async (_, context, failure) => {
    // The passenger's user is read without trouble and fails on the role alone, while the refused
    // one fails on the 403. In both cases a minute passes without a second question, unlike after
    // a lost connection.
    const { runtime, currentUser, open } = bench();
    if (failure) currentUser.mockRejectedValue(failure);
    const { result } = await open(context);
    await pass(60_000);
    expect([result.current.error, runtime.visible, currentUser.mock.calls.length]).toEqual(['kelvo.denied', false, 1]);
  });

  test('takes a bad network for no denial, and tries again by itself', async () => {
    const { currentUser, open } = bench();
    // A 503 counts as a bad connection just as no answer does. The waits after the two failures
    // add up to 9000 ms: nobody is bound at 8999, and the person is at 9000.
    currentUser.mockRejectedValueOnce(noConnection()).mockRejectedValueOnce(refusal(503));
    const { result } = await open();
    await pass(8999);
    expect(result.current).toMatchObject({ actor: null, error: 'KELVO_CONNECTION_RECONCILE_REQUIRED' });
    await pass(1);
    expect(result.current).toMatchObject({ actor: ACTOR, error: null });
  });

  test('binds as soon as the network is back', async () => {
    const { currentUser, open } = bench();
    currentUser.mockRejectedValue(noConnection());
    phone.network.off();
    const { result } = await open();
    await pass(50_000);
    currentUser.mockReset().mockResolvedValue({ id: ACTOR, role: 'passenger' });
    // No timer is moved on here, so it is the returning network that causes the question, and not
    // a retry that happened to be due.
    await act(async () => phone.network.on());
    expect(result.current).toMatchObject({ actor: ACTOR, error: null });
  });

  test('binds afresh after the background, but not after a dialog of its own', async () => {
    const { runtime, open } = bench();
    const { result } = await open();
    const seen = jest.fn();
    const end = phone.app.subscribe(seen);
    // The permission dialog sends the app to the background and back, as the recorded states show,
    // yet the binding is still the first.
    await act(() => photoLibrary.requestPermission());
    end();
    await pass(2000);
    expect([seen.mock.calls, result.current.revision]).toEqual([[['background'], ['active']], 1]);

    // The person leaves from the share sheet, which Android has answered for at once.
    await duringSystemDialog(async () => phone.background());
    // The dialog's grace lasts 2000 ms. A person who is still away by then has really left, so the
    // runtime is hidden and the return makes binding number 2.
    await pass(1999);
    expect(runtime.visible).toBe(true);
    await pass(1);
    expect([runtime.visible, result.current.active]).toEqual([false, false]);
    await act(async () => phone.foreground());
    expect(result.current).toMatchObject({ active: true, revision: 2 });
  });

  test('back in the app without a connection, the person stays bound, and is asked for again', async () => {
    const { runtime, currentUser, open, signInAgain } = bench();
    const { result } = await open();
    await act(async () => phone.background());
    await pass(2000);
    // Only the question after the return fails. The same person was bound before and no sign-in
    // came between, so they stay.
    currentUser.mockRejectedValueOnce(noConnection());
    await act(async () => phone.foreground());
    expect(result.current).toMatchObject({ actor: ACTOR, active: true, error: null, revision: 2 });
    // A binding from the start would call the result of a write that is on its way unknown.
    const { epoch } = runtime.guard();
    // The repeated question succeeds and counts as revision 3, while the epoch stays as it was, so
    // operations that noted it at their start still hold.
    await pass(3000);
    expect([result.current.revision, runtime.guard().epoch]).toEqual([3, epoch]);

    // After a new sign-in the earlier person may be somebody else. The same failure therefore
    // leaves nobody bound.
    currentUser.mockRejectedValueOnce(noConnection());
    await act(async () => signInAgain());
    expect([result.current.actor, runtime.visible]).toEqual([null, false]);
  });

  test('a person kept without a connection is let go once the server refuses them', async () => {
    const { runtime, currentUser, open } = bench();
    const { result } = await open();
    await act(async () => phone.background());
    await pass(2000);
    // The lost connection keeps the person for the time being. The 403 to the repeated question,
    // 3000 ms later, is a definite answer and ends that.
    currentUser.mockRejectedValueOnce(noConnection()).mockRejectedValueOnce(refusal(403));
    await act(async () => phone.foreground());
    expect(runtime.visible).toBe(true);
    await pass(3000);
    expect(result.current).toMatchObject({ error: 'kelvo.denied', revision: 3 });
    expect(runtime.visible).toBe(false);
  });

  test('drops a user that was read before the latest sign-in', async () => {
    const { runtime, currentUser, open, signInAgain } = bench();
    const { result } = await open();
    // The first sign-in's user takes 500 ms and the second's comes at once, so the older answer
    // arrives last. It must replace neither the page's actor nor the runtime's.
    currentUser.mockImplementationOnce(
      () => new Promise((late) => setTimeout(late, 500, { id: 'first', role: 'passenger' })),
    );
    currentUser.mockResolvedValueOnce({ id: 'second', role: 'passenger' });
    act(signInAgain);
    act(signInAgain);
    await pass(500);
    expect([result.current.actor, runtime.current()?.actor]).toEqual(['second', 'second']);
  });

  test('tells the region of a courier at work, and of no buyer', async () => {
    const bindWorkViewer = jest.fn();
    const outside = { enabled: false, hint: null, country: null, bindCountry: () => () => {}, bindWorkViewer };
    const reading = jest.spyOn(region, 'useCommerceRegion').mockReturnValue(outside);
    const { currentUser, open, signInAgain } = bench();
    currentUser.mockResolvedValue({ id: ACTOR, role: 'driver' });
    for (const context of ['BUYER', 'COURIER'] as const) (await open(context)).unmount();
    // Both pages have been opened, but only the courier's has left a call. Its second value goes
    // from 1 to 2 with the sign-in further down.
    expect(bindWorkViewer.mock.calls).toEqual([[ACTOR, 1]]);
    await open('ZEMRA');
    act(signInAgain);
    await pass();
    expect(bindWorkViewer.mock.lastCall).toEqual([ACTOR, 2]);
    reading.mockRestore();
  });

  test('of a closing page leaves the one that has just opened alone', async () => {
    const { runtime, open } = bench();
    // Both pages share one runtime. Hiding it belongs to the page that bound it last, so the first
    // unmount changes nothing and the second hides it.
    const [closing, opened] = [await open(), await open()];
    closing.unmount();
    expect(runtime.visible).toBe(true);
    opened.unmount();
    expect(runtime.visible).toBe(false);
  });
});

test('two presses before the next drawing are one write, and another identity starts idle', async () => {
  const { result, rerender } = renderHook(useOwnedMutation, { initialProps: 'one' });
  const write = jest.fn(() => new Promise((done) => setTimeout(done, 100)));
  // Taken once, as two presses on the same drawing would have it. `busy` can't stop the second,
  // since it changes only with the next drawing; the note inside the runs does.
  const { run } = result.current;
  await act(async () => {
    void run(write);
    expect(await run(write)).toBe(false);
  });
  await pass(50);
  rerender('two');
  // The first write runs from 0 to 100 ms and this one from 50 to 150. At 100 the first ends, but
  // the run is no longer its own, so `busy` stays true until 150.
  act(() => void run(write));
  await pass(50);
  expect([write.mock.calls.length, result.current.busy]).toEqual([2, true]);
  await pass(50);
  expect(result.current.busy).toBe(false);
});

describe('a protocol page', () => {
  const PATH = `/courier/offers/${idOf(1)}/accept`;

  async function open(records?: Map<string, string>) {
    const bench = runtimeBench('COURIER', records);
    // Stands in for the state of the page's read, which the hook watches.
    const read = createStore(() => ({ fresh: true }));
    const reader = { isVisible: () => true, refresh: jest.fn(async () => {}), state: read };
    const callbacks = { api: bench.api, reader, changed: jest.fn(), failed: jest.fn() };
    const { result, rerender } = renderHook((identity: string) => useProtocolMutation(identity, true, callbacks), {
      initialProps: 'one',
    });
    // Answers with the error's message instead of rejecting, so a test can compare a refusal and a
    // success in the same way.
    const write = () => result.current.run(() => bench.runtime.mutate(PATH, {})).catch(({ message }) => message);
    // Goes through false and back to true, as a read that is renewed does. Setting true over true
    // would show no change.
    const reread = () =>
      act(async () => {
        read.setState({ fresh: false });
        read.setState({ fresh: true });
      });
    return { ...bench, ...callbacks, result, rerender, write, reread };
  }

  test.each([
    [refusal(409), false],
    [refusal(429), true],
    [noConnection(), true],
  ])('is unresolved after %s: %s', async (failure, unknown) => {
    // A 409 is a definite answer: the journal is empty again and the next write goes out. After a
    // 429 or a lost connection the write may or may not have been applied, so the next one is
    // refused until that is settled.
    const { answer, failed, write } = await open();
    answer.mockRejectedValueOnce(failure);
    await act(write);
    expect(failed.mock.calls).toEqual([[unknown]]);
    expect(await act(write)).toEqual(unknown ? 'PROTOCOL_ORIGINAL_OPERATION_REQUIRED' : {});
  });

  test('finds a write of an earlier run, and is released only by an empty journal', async () => {
    const killed = runtimeBench('COURIER');
    await killed.loseReply(PATH);
    // The new bench gets the records of the old one, as a restarted app finds its storage.
    const { result, reader, reread, api, answer } = await open(killed.records);
    await reread();
    const { recover } = result.current.wayOut;
    // A recovery that does nothing returns without an error, but the journal still holds the
    // write. The page goes by the journal and stays unresolved.
    await act(() => recover(async () => {}));
    expect(result.current.unknown).toBe(true);
    // The answer has to name the same person, key and path as the write in the journal to count as
    // an answer about it.
    const echo = { actor_user_id: ACTOR, operation_key: 'key-1', operation_path: PATH, mutation_replayed: false };
    answer.mockResolvedValueOnce({ ...echo, state: 'COMPLETED', original_request_hash_verified: true });
    await act(() => recover(api.reconcile));
    expect([result.current.unknown, reader.refresh.mock.calls.length]).toEqual([false, 2]);
  });

  test("is busy while another page's write is on its way, and unknown only once its answer is lost", async () => {
    const { result, runtime, answer, reread, write } = await open();
    const standing = () => [result.current.busy, result.current.unknown];
    // A placeholder until the request is made, when the promise puts its own reject here.
    let lose = (_: unknown) => {};
    answer.mockImplementationOnce(() => new Promise((_, fail) => (lose = fail)));
    const sent = runtime.mutate('/elsewhere', {}).catch(() => undefined);
    // Lets the write get as far as the server. Before that `lose` does nothing, and the answer
    // would never be lost.
    await act(async () => {});
    await reread();
    // The journal already holds the write, but its sending hasn't ended: the page has to wait, and
    // there is nothing to recover yet.
    expect(standing()).toEqual([true, false]);
    expect(await act(write)).toBe('PROTOCOL_ORIGINAL_OPERATION_REQUIRED');
    lose(noConnection());
    await act(() => sent);
    await act(async () => {});
    expect(standing()).toEqual([false, true]);
  });

  test('is not touched by the failure of a write for another order', async () => {
    const { result, rerender, answer, write, failed } = await open();
    // The refusal comes after 100 ms, when the page already shows the identity 'two'. It must
    // neither call `failed` nor change what the new identity shows.
    answer.mockImplementationOnce(() => new Promise((_, fail) => setTimeout(fail, 100, refusal(409))));
    act(() => void write());
    rerender('two');
    await pass(100);
    expect([result.current.busy, result.current.unknown, failed.mock.calls]).toEqual([false, false, []]);
  });
});

/** A write whose answer is lost, and of which the next question finds no trace. */
async function lostConfirm() {
  // `loseReply` has done its work here, so it is left out of what the tests get.
  const { loseReply, ...bench } = runtimeBench();
  const operation_path = `/baskets/${idOf(1)}/confirm`;
  await loseReply(operation_path);
  const echo = { actor_user_id: ACTOR, operation_key: 'key-1', operation_path, mutation_replayed: false };
  const absent = { ...echo, original_absence_verified: true, original_retry_authorized: true };
  // Queued for one question only. The answers that a test adds come after it, so their order has
  // to follow that of the requests.
  bench.answer.mockResolvedValueOnce({ ...absent, state: 'UNKNOWN_NOT_FOUND' });
  return { ...bench, absent };
}

test.each([
  ['still not there is given up, so that others can be sent', { state: 'UNKNOWN_NOT_FOUND' }, 'Status 409'],
  [
    'there after all is settled',
    { state: 'COMPLETED', original_request_hash_verified: true, result: { id: 'a' } },
    null,
  ],
])('a write that is refused when it is sent again, and is %s', async (_, now, failure) => {
  const { api, answer, record, absent } = await lostConfirm();
  // The requests run in this order: the question finds no trace, the sending again is refused with
  // a 409, and a second question decides. Still no trace gives the write up and passes the 409 on;
  // COMPLETED returns the result. The journal is empty in both cases.
  answer.mockRejectedValueOnce(refusal(409));
  answer.mockResolvedValueOnce({ ...absent, ...now });
  const outcome = await sendAgain(api).catch((error: Error) => error.message);
  expect([outcome, record('pending')]).toEqual([failure ?? { id: 'a' }, null]);
});

test('a lost write is not given up when only the question about it is refused', async () => {
  const { api, answer, record } = await lostConfirm();
  // Uses up the queued answer that finds no trace, so that the next question meets the refusal
  // below.
  await expect(api.reconcile()).rejects.toThrow();
  // Here the 403 answers the question and not the write, of which it proves nothing. The journal
  // must keep the write, or one that was applied after all could be sent a second time.
  answer.mockRejectedValue(refusal(403));
  await expect(sendAgain(api)).rejects.toThrow('Status 403');
  expect(record('pending')).not.toBeNull();
});
