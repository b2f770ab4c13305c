/*
 * Drives the shared protocol watch over fake sockets and fake timers, and the wake ledger by
 * itself. `listen` starts one subscription and returns the socket list, the sign-in counter and
 * the mocks, so that a test can feed frames or closes and see what pages are told. Waits are
 * measured on the fake clock, which is why real timers come back after each test.
 */
import '../../../test_kit/marketplace_edition';
import { getApiBaseUrl } from '../../../core_api/core_client';
import { createGeneration } from '../../../core_api/session/generation';
import * as platform from '../../../platform/socket';
import { idOf } from '../../../test_kit/marketplace';
import { fakeSockets } from '../../../test_kit/sockets';
import { createWakeLedger } from './protocol_changes';
import { createProtocolWatch } from './protocol_watch';

const ready = { type: 'orva.protocol.ready', last_event_id: 0 } as const;
const changed = (event_id: number, revision: number) =>
  ({
    type: 'orva.protocol.changed',
    event_id,
    object_id: idOf('A'),
    revision,
    version: 1,
    requires_readback: true,
  }) as const;

async function listen(baseURL = getApiBaseUrl()) {
  const sockets = fakeSockets();
  const signIns = createGeneration();
  const watch = createProtocolWatch({
    generation: signIns.get,
    subscribe: signIns.subscribe,
    token: () => 'token',
    enabled: () => true,
    baseURL: () => baseURL,
    socket: platform.openSocket,
  });
  const [receive, lost] = [jest.fn(), jest.fn()];
  const end = watch(receive, lost);
  // The socket opens only after the token has been awaited, so the pending promises have to run
  // before a test can use `sockets[0]`.
  await jest.advanceTimersByTimeAsync(0);
  return { sockets, signIns, watch, receive, lost, end };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('pages share one socket, which pings and closes with the last of them', async () => {
  const { sockets, watch, receive, end } = await listen();
  const second = jest.fn();
  const endSecond = watch(second, () => {});
  sockets[0]?.open();
  for (const frame of [{ type: 'pong' }, changed(1, 1)]) sockets[0]?.hear(frame);
  // The pong reaches neither page; the change reaches both.
  expect([receive.mock.calls, second.mock.calls]).toEqual([[[changed(1, 1)]], [[changed(1, 1)]]]);
  end();
  await jest.advanceTimersByTimeAsync(50_000);
  // 50,000 ms hold two ping intervals of 25,000 ms. The socket stays open because the second page
  // still listens.
  expect(sockets).toMatchObject([{ isClosed: false, sent: [{ type: 'ping' }, { type: 'ping' }] }]);
  endSecond();
  expect([sockets[0]?.isClosed, jest.getTimerCount()]).toEqual([true, 0]);
});

// Each frame breaks one rule. 2 ** 31 is one above the largest int32, and the padded frame is
// still valid JSON but one character over the limit of 2048.
test.each([
  ['a pong with more', { type: 'pong', at: 1 }],
  ['half an event', { ...ready, last_event_id: 1.5 }],
  ['too high a revision', changed(1, 2 ** 31)],
  ['business data', { ...changed(1, 1), total: '10.00' }],
  ['2049 characters', JSON.stringify(ready).padEnd(2049)],
])('%s closes the socket', async (_, frame) => {
  const { sockets, receive, lost } = await listen();
  sockets[0]?.hear(frame);
  expect([receive.mock.calls, lost.mock.calls, sockets[0]?.isClosed]).toEqual([[], [[undefined]], true]);
});

// 4401 with an unchanged sign-in is told without a code and followed by a reconnect, as is 1006
// with its code. 4403 and 1008 end the subscription, so the first socket remains the only one.
test.each([
  [1006, 1006, 2],
  [4401, undefined, 2],
  [4403, 4403, 1],
  [1008, 1008, 1],
])('a close with %d is told as %s and makes %d sockets in all', async (code, told, count) => {
  const { sockets, lost } = await listen();
  sockets[0]?.lose(code);
  await jest.advanceTimersByTimeAsync(60_000);
  expect([lost.mock.calls, sockets.length]).toEqual([[[told]], count]);
});

test('reconnects slow down and end, unless the server says that it is ready', async () => {
  const { sockets } = await listen();
  const waits = [];
  for (let loss = 0; loss < 9; loss += 1) {
    // The ready packet before the third loss starts the waits over: 1000 and 2000, then 1000 again
    // up to the second 15,000. The ninth loss finds no wait left, hence the 0, and eight
    // reconnects make nine sockets.
    if (loss === 2) sockets.at(-1)?.hear(ready);
    sockets.at(-1)?.lose();
    const start = Date.now();
    await jest.runOnlyPendingTimersAsync();
    waits.push(Date.now() - start);
  }
  expect([waits, sockets.length]).toEqual([[1000, 2000, 1000, 2000, 4000, 8000, 15_000, 15_000, 0], 9]);
});

test("another person hears nothing through the first one's socket", async () => {
  const { sockets, signIns, watch, receive, lost } = await listen();
  signIns.raise();
  expect([lost.mock.calls, sockets[0]?.isClosed]).toEqual([[[4401]], true]);
  const second = jest.fn();
  watch(second, () => {});
  await jest.advanceTimersByTimeAsync(0);
  // Both sockets speak, the closed one too, and only the new page may hear its own.
  for (const socket of sockets) socket.hear(ready);
  expect([receive.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
});

test('the token goes to no other server', async () => {
  const { sockets } = await listen('https://elsewhere.example/api');
  expect(sockets).toEqual([]);
});

// The ledger knows revision 3 from event 10. Revision 5 skips 4, so something was missed; event 9
// comes after 10, which counts as missed although its revision is news.
test.each([
  ['the next revision', changed(11, 4), { isNews: true, wasMissed: false }],
  ['a gap in revisions', changed(11, 5), { isNews: true, wasMissed: true }],
  ['a repeat', changed(11, 3), { isNews: false, wasMissed: false }],
  ['an event out of order', changed(9, 4), { isNews: true, wasMissed: true }],
])('a page notices %s', (_, packet, verdict) => {
  const enter = createWakeLedger();
  enter(changed(10, 3));
  expect(enter(packet)).toEqual(verdict);
});
