import { readUntilAnswered } from './read_until_answered';
import { PassengerSessionRecoveryError } from './session/mobile_session';

const refusedWith = (status: number) => Object.assign(new Error(), { isAxiosError: true, response: { status } });

afterEach(() => jest.useRealTimers());

test.each<[string, unknown, number]>([
  ['a refusal ends the reads', refusedWith(403), 1],
  ['a limit does not', refusedWith(429), 2],
  ['nor a server that is down', refusedWith(503), 2],
  ['nor a session that could not be renewed yet', new PassengerSessionRecoveryError('retryable'), 2],
])('%s', async (_, failure, reads) => {
  jest.useFakeTimers();
  const read = jest.fn().mockRejectedValueOnce(failure).mockResolvedValue(true);
  const onFailure = jest.fn();
  const end = readUntilAnswered(read, onFailure);
  await jest.advanceTimersByTimeAsync(60_000);
  end();
  expect([read.mock.calls.length, onFailure.mock.calls.length]).toEqual([reads, 1]);
});
