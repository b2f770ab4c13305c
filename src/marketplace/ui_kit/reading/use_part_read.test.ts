import { act, renderHook } from '@testing-library/react-native';
import { noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { phone, resetPhone } from '../../../test_kit/phone';
import { useAnswerFoundElsewhere, usePanelRead } from './use_part_read';

beforeEach(async () => {
  await resetPhone();
  jest.useFakeTimers();
  jest.spyOn(Math, 'random').mockReturnValue(0.5);
});
afterEach(() => jest.useRealTimers());

const pass = (seconds: number) => act(() => jest.advanceTimersByTimeAsync(seconds * 1000));

/** A panel that has read once, and fails with this from now on. */
async function panel(failure: Error) {
  const read = jest.fn(async () => 'shown');
  const { api } = runtimeBench();
  const { result, rerender } = renderHook(
    (isPageFree: boolean) => {
      const shown = usePanelRead({ api, key: 'panel', enabled: true, read });
      useAnswerFoundElsewhere(api, shown.reader, isPageFree);
      return shown;
    },
    { initialProps: true },
  );
  await pass(0);
  const wasRead = read.mock.calls.length;
  read.mockRejectedValue(failure);
  await act(result.current.reader.refresh);
  /** How many reads each of these waits brings. */
  async function readsIn(...waits: number[]): Promise<number[]> {
    const counts: number[] = [];
    for (const seconds of waits) {
      read.mockClear();
      await pass(seconds);
      counts.push(read.mock.calls.length);
    }
    return counts;
  }
  const turnPage = (isPageFree: boolean) => act(async () => rerender(isPageFree));
  return { read, openWrite: api.openWrite, wasRead, readsIn, turnPage };
}

test.each([
  ['a lost connection', noConnection(), [1, 1, 1, 1, 1, 1, 1]],
  ['an error of the server', refusal(500), [1, 1, 1, 1, 1, 1, 1]],
  ['a refusal', refusal(403), [0, 0, 0, 0, 1, 1, 1]],
])('after %s a panel reads again in its own time', async (_, failure, wanted) => {
  const { readsIn } = await panel(failure);
  expect(await readsIn(1, 2, 4, 8, 16, 30, 30)).toEqual(wanted);
});

test('it reads at once when the network is back, then every half minute, and never beside a write', async () => {
  phone.network.off();
  const { read, openWrite, readsIn } = await panel(noConnection());
  openWrite.setState({ isSending: true });
  expect(await readsIn(1, 2, 4)).toEqual([0, 0, 0]);
  openWrite.setState({ isSending: false });
  expect(await readsIn(8)).toEqual([1]);
  read.mockReset().mockResolvedValue('shown');
  await act(async () => phone.network.on());
  expect(read).toHaveBeenCalledTimes(1);
  expect(await readsIn(29, 1, 29, 1)).toEqual([0, 1, 0, 1]);
});

test('what no longer counts, or was read while an answer was lost, is read again once the page is free', async () => {
  const { read, openWrite, wasRead, turnPage } = await panel(noConnection());
  expect(wasRead).toBe(1);
  read.mockReset().mockResolvedValue('shown');
  for (const [lost, reads] of [
    [null, 1],
    [null, 1],
    [{}, 2],
  ] as const) {
    await turnPage(false);
    openWrite.setState({ lost });
    openWrite.setState({ lost: null });
    await turnPage(true);
    expect(read).toHaveBeenCalledTimes(reads);
  }
});
