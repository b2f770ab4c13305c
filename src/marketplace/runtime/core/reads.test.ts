/*
 * Exercises reads, cooldowns, the server's clock, last known copies and the change observer
 * through a runtime bench, whose answer mock plays the server. Replies queued with a "Once" call
 * are used up first, in their order, and then the standing reply returns. The order of queueing
 * and asking is therefore part of each scenario.
 */
import { serverNow } from '../../../core_api/server_clock';
import { ACTOR, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';

// Runs after a failed test too, so fake timers do not leak into the next one.
afterEach(() => jest.useRealTimers());

test('equal reads are one request, and none outlives its binding or its person', async () => {
  const { runtime, answer, signIns, enter } = runtimeBench();
  // The first two share a key and so a request; the parameters of the third make another key.
  // Three calls, two requests.
  await Promise.all([runtime.read('/orders'), runtime.read('/orders'), runtime.read('/orders', { limit: 1 })]);
  expect(answer).toHaveBeenCalledTimes(2);

  // The read has taken its snapshot before the change is made. Entering raises the epoch and a
  // sign-in alters the auth generation; either one makes the reply stale.
  for (const change of [() => enter('SELLER'), () => (signIns.count += 1)]) {
    const reading = runtime.read('/orders');
    change();
    await expect(reading).rejects.toThrow('KELVO_RESPONSE_STALE');
  }
  // The entered scope still holds the generation from before the last sign-in, so the guard
  // refuses before anything is sent.
  await expect(runtime.read('/orders')).rejects.toThrow('KELVO_AUTH_CHANGED');
  // The generations still differ, but the guard looks at visibility first, hence the other error.
  runtime.leave();
  await expect(runtime.read('/orders')).rejects.toThrow('KELVO_CONTEXT_INACTIVE');
});

test('a family of work reads waits as long as the server asks', async () => {
  jest.useFakeTimers();
  const { runtime, answer } = runtimeBench('COURIER');
  answer.mockRejectedValueOnce(refusal(429, 'slow_down', { 'retry-after': '7' }));
  await runtime.read('/courier/me').catch(() => undefined);
  // One millisecond short of the 7000 that the server asked for.
  jest.advanceTimersByTime(6999);
  await expect(runtime.read('/courier/assignment')).rejects.toThrow('KELVO_WORK_READ_COOLDOWN');
  // Offers are a family of their own, so the cooldown of the state reads does not hold them up.
  await runtime.read('/courier/offers');
  jest.advanceTimersByTime(1);
  await expect(runtime.read('/courier/assignment')).resolves.toEqual({});
});

test("the server's clock stands for now on a phone that runs fast", async () => {
  // The phone is five minutes ahead. Thirty seconds after the reply the server's time is 10:00:30,
  // while the phone shows 10:05:30.
  jest.useFakeTimers({ now: Date.parse('2026-03-01T10:05:00Z') });
  const { runtime, answer } = runtimeBench();
  answer.mockResolvedValueOnce({ server_time: '2026-03-01T10:00:00Z' });
  await runtime.read('/basket');
  await runtime.read('/orders');
  jest.advanceTimersByTime(30_000);
  expect(serverNow()).toBe(Date.parse('2026-03-01T10:00:30Z'));
});

test('the last known map is served only for the same question, and only while the server is out of reach', async () => {
  const { runtime, answer } = runtimeBench();
  const ask = (city: string, cursor?: string) =>
    runtime.queryLastKnown('/commerce-map/query', { city, search_epoch: 2, cursor }, 'BUYER_PUBLIC');
  answer.mockResolvedValueOnce({ projection: 'BUYER_PUBLIC', items: [1], next_cursor: 'c' });
  await ask('one');
  // A later page is no copy of the whole list, nor does its refusal say anything about the first.
  answer.mockResolvedValueOnce({ projection: 'BUYER_PUBLIC', items: [2], next_cursor: null });
  await ask('one', 'c');
  answer.mockRejectedValueOnce(refusal(409));
  await expect(ask('one', 'c')).rejects.toThrow('409');
  // From here on the standing reply is a lost connection; only queued replies come before it.
  answer.mockRejectedValue(noConnection());
  await expect(ask('one', 'c')).rejects.toThrow('Network Error');
  // The copy's cursor is null although the answer had "c", so no later page is asked for on the
  // strength of a copy.
  expect(await ask('one')).toMatchObject({ items: [1], stale: true, last_known: true, next_cursor: null });
  await expect(ask('two')).rejects.toThrow('Network Error');
  // A refusal of the first page removes its copy, so the next ask without a connection has nothing
  // to fall back on.
  answer.mockRejectedValueOnce(refusal(403));
  await expect(ask('one')).rejects.toThrow('403');
  await expect(ask('one')).rejects.toThrow('Network Error');
});

test("a search's answer waits for no copy of it, nor does its copy's failure take it away", async () => {
  const { runtime, answer, storage } = runtimeBench();
  const ask = () => runtime.queryLastKnown('/commerce-map/query', {}, 'BUYER_PUBLIC');
  const writing = jest.spyOn(storage, 'setItem').mockRejectedValueOnce(new Error('disk_full'));
  answer.mockResolvedValue({ projection: 'BUYER_PUBLIC', items: [1] });
  expect(await ask()).toMatchObject({ items: [1] });
  // This write never settles: an answer that waited for it would hang until the test timed out.
  writing.mockImplementationOnce(() => new Promise(() => {}));
  expect(await ask()).toMatchObject({ items: [1] });
});

test("the map's observer tells of a new generation, and ends at an answer for somebody else", async () => {
  jest.useFakeTimers();
  const { runtime, answer } = runtimeBench();
  const [changed, lost] = [jest.fn(), jest.fn()];
  // A digit repeated 32 times is the shortest generation that the observer accepts.
  const tell = (digit: string, actor = ACTOR) =>
    answer.mockResolvedValue({ actor_user_id: actor, projection: 'BUYER_PUBLIC', generation: digit.repeat(32) });
  tell('1');
  runtime.observeCommerce({ projection: 'BUYER_PUBLIC', actor: ACTOR }, changed, lost);
  await jest.advanceTimersByTimeAsync(10_000);
  expect(changed).not.toHaveBeenCalled();
  tell('2');
  await jest.advanceTimersByTimeAsync(10_000);
  tell('3', 'another');
  await jest.advanceTimersByTimeAsync(60_000);
  // Polls at 0, 5 and 10 seconds see "1", those at 15 and 20 see "2", and the one at 25 meets
  // another actor and ends the observer. That is six requests, one change and one loss, however
  // long the time runs on.
  expect([changed.mock.calls.length, lost.mock.calls.length, answer.mock.calls.length]).toEqual([1, 1, 6]);
});

test('an identifier stays one segment of the path', async () => {
  const { api, sent } = runtimeBench();
  await api.ownEvidenceThumbnail('../../users/me?x');
  // Percent-encoding leaves dots alone, so ".." would still climb the path. It is refused before
  // sending, and the list below holds one request.
  await expect(api.ownEvidenceThumbnail('..')).rejects.toThrow('KELVO_PATH_SEGMENT_REQUIRED');
  expect(sent()).toEqual(['GET /kelvo/onboarding/evidence/..%2F..%2Fusers%2Fme%3Fx/thumbnail']);
});
