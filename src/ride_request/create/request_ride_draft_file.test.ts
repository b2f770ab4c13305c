/*
 * Checks how draft writes, reads, deletions and retries for one passenger follow each other, and
 * that passengers do not hold each other up. Slow and failing storage is imitated by replacing
 * single calls of writeText.
 */
import { files } from '../../platform/files';
import { resetPhone } from '../../test_kit/phone';
import {
  clearPassengerRequestRideDraft as clear,
  readPassengerRequestRideDraft as read,
  retryPassengerRequestRideDraft as retry,
  writePassengerRequestRideDraft as write,
} from './request_ride_draft_file';

/**
 * Taken before any spy is set, so a replaced call can still reach the real write.
 */
const writeText = files.writeText.bind(files);

beforeEach(resetPhone);
afterEach(() => jest.restoreAllMocks());

test('a slow write never outlives the deletion after it, and a waiting one sees the request as it is by then', async () => {
  let goOn = () => {};
  const slow = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  jest.spyOn(files, 'writeText').mockImplementationOnce(async (path, text) => {
    await slow;
    await writeText(path, text);
  });
  let request: object | null = { stage: 'destination' };
  void write('p1', { stage: 'pickup' });
  const between = read('p1');
  // The padded id must lead to the same draft and the same queue as the plain one.
  void clear(' p1 ');
  void write('p1', () => request);
  // This finishes while the first write for p1 is still blocked, so the order is kept per
  // passenger.
  await write('p2', request);

  // Set before the queue moves on: the waiting write calls its function only at its turn, gets
  // null and writes nothing.
  request = null;
  goOn();
  expect(await between).toBe('{"stage":"pickup"}');
  expect(await read('p1')).toBeNull();
  expect(await read('p2')).toBe('{"stage":"destination"}');
});

test('a write that breaks off or has nothing to say leaves the previous draft', async () => {
  await write('p1', { stage: 'pickup' });
  jest.spyOn(files, 'writeText').mockImplementationOnce(async (path, text) => {
    // Five characters do reach the storage before the failure, yet the earlier draft must still be
    // read whole.
    await writeText(path, text.slice(0, 5));
    throw new Error('disk full');
  });
  await write('p1', { stage: 'destination' });
  await write('p1', () => null);
  expect(await read('p1')).toBe('{"stage":"pickup"}');
});

test('only a draft that found no room is written again, and never one that was deleted', async () => {
  const written = jest.spyOn(files, 'writeText');
  await write('p1', { stage: 'pickup' });
  await retry('p1');
  expect(written).toHaveBeenCalledTimes(1);

  const fullPhone = async () => Promise.reject(new Error('disk full'));
  // One failure meets the write and one the first retry, so only the second retry succeeds.
  written.mockImplementationOnce(fullPhone).mockImplementationOnce(fullPhone);
  await write('p1', { stage: 'destination' });
  await retry('p1');
  expect(await read('p1')).toBe('{"stage":"pickup"}');
  await retry('p1');
  expect(await read('p1')).toBe('{"stage":"destination"}');

  written.mockImplementationOnce(fullPhone);
  await write('p1', { stage: 'pickup' });
  await clear('p1');
  await retry('p1');
  expect(await read('p1')).toBeNull();
});
