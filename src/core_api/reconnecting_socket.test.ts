import * as sockets from '../platform/socket';
import type { SocketHandlers } from '../platform/socket.types';
import { setAccessToken } from './core_client';
import { keepSocketOpen } from './reconnecting_socket';

let opened: (SocketHandlers & { token: string | null; close: jest.Mock })[] = [];
const onMessage = jest.fn();
const onOpenChange = jest.fn();
const keep = () => keepSocketOpen({ url: 'ws://core/room', onMessage, onOpenChange });

beforeEach(() => {
  jest.useFakeTimers();
  setAccessToken('first');
  opened = [];
  jest.spyOn(Math, 'random').mockReturnValue(1);
  jest.spyOn(sockets, 'openSocket').mockImplementation((_url, token, handlers) => {
    const socket = { ...handlers, token, isOpen: false, send() {}, close: jest.fn() };
    opened.push(socket);
    return socket;
  });
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
  setAccessToken(null);
});

async function delayAfterLoss(): Promise<number> {
  const [lost, lostAt] = [opened.at(-1), Date.now()];
  lost?.onError?.();
  lost?.onClose?.({ code: 1006, reason: '' });
  expect(jest.getTimerCount()).toBe(1);
  await jest.runOnlyPendingTimersAsync();
  return Date.now() - lostAt;
}

test('a lost socket is opened again, later each time, with the token of that moment', async () => {
  const end = keep();
  await jest.advanceTimersByTimeAsync(0);
  setAccessToken('second');
  const delays = [];
  for (let loss = 0; loss < 7; loss++) delays.push(await delayAfterLoss());
  expect(delays).toEqual([1200, 2400, 4800, 9600, 19_200, 30_000, 30_000]);

  opened.at(-1)?.onOpen?.();
  expect([opened.at(-1)?.token, onOpenChange.mock.lastCall]).toEqual(['second', [true]]);
  opened[0]?.onMessage?.('of a former socket');
  opened.at(-1)?.onMessage?.('news');
  expect(onMessage.mock.calls).toEqual([['news']]);
  expect(await delayAfterLoss()).toBe(1200);
  end();
});

test('nothing is opened or kept after the end, also when it came during the wait for the token', async () => {
  keep()();
  await jest.advanceTimersByTimeAsync(0);
  expect(opened).toEqual([]);

  const end = keep();
  await jest.advanceTimersByTimeAsync(0);
  end();
  opened[0]?.onOpen?.();
  opened[0]?.onClose?.({ code: 1000, reason: '' });
  expect(opened[0]?.close).toHaveBeenCalled();
  expect([onOpenChange.mock.lastCall, jest.getTimerCount()]).toEqual([[false], 0]);
});
