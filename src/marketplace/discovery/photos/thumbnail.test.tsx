/*
 * Tests the photo rules, the shared read limit and the life of a photo on screen. The first two
 * call the functions directly; the last renders a thumbnail under fake timers, and real ones
 * return after each test so that the fake clock can't reach the next.
 */
import { act, render, screen } from '@testing-library/react-native';
import { noConnection, runtimeBench } from '../../../test_kit/marketplace';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { AutomaticReadProvider } from '../../ui_kit/frame/automatic_read';
import { SourceThumbnail } from './source_thumbnail';
import { limitedRead, validThumbnail } from './thumbnail';

/**
 * The values fit each other: 4 bytes need ceil(4 / 3) * 4 = 8 base64 characters, the width is the
 * largest allowed, and the photo lives for 50 seconds.
 */
const photo = {
  source_type: 'REGISTERED_SELLER',
  source_id: 'offer',
  source_revision: 4,
  photo_evidence_id: 'photo',
  evidence_renewed: false,
  content_type: 'image/jpeg',
  width: 384,
  height: 1,
  byte_length: 4,
  content_base64: 'AAAAAA==',
  server_time: '2026-01-01T00:00:00Z',
  valid_until: '2026-01-01T00:00:50Z',
};

afterEach(() => jest.useRealTimers());

test.each([
  { source_revision: 3 },
  { source_id: 'other' },
  { photo_purpose: 'SUPPLEMENTAL_PRESENTATION' },
  { evidence_renewed: true },
  { width: 385 },
  { byte_length: 3 },
  { valid_until: photo.server_time },
])('a photo with %j is refused', (change) => {
  const binding = { kind: 'REGISTERED_SELLER', id: 'offer', revision: 4, photo: 'photo' };
  // Must pass unchanged, so that each refusal below is due to its one change.
  validThumbnail(photo, binding);
  expect(() => validThumbnail({ ...photo, ...change }, binding)).toThrow('PHOTO_THUMBNAIL_UNAVAILABLE');
});

// Two running and twenty-four waiting make 26, so the 27th read, at index 26, is the one refused.
test('two reads run, twenty-four wait, and the next fails at once', async () => {
  const job = jest.fn(async () => {});
  const reads = Array.from({ length: 27 }, () => limitedRead(job));
  expect(job).toHaveBeenCalledTimes(2);
  const ends = await Promise.allSettled(reads);
  expect(ends.map(({ status }) => status).indexOf('rejected')).toBe(26);
});

test('a photo outlives a failed automatic read, but not its own time', async () => {
  jest.useFakeTimers();
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
  const { api, answer } = runtimeBench();
  // The first read brings the photo, every later one fails.
  answer.mockRejectedValue(noConnection()).mockResolvedValueOnce(photo);
  const source = { id: 'offer', revision: 4, name: 'Apples', primary_photo_current: true, photo_evidence_id: 'photo' };
  render(
    <BuyerShoppingContext value="en">
      <AutomaticReadProvider>
        <SourceThumbnail api={api} source={source} scopeKey="view" enabled visible t={String} />
      </AutomaticReadProvider>
    </BuyerShoppingContext>,
  );
  await pass(31_000);
  expect(answer).toHaveBeenCalledTimes(2);
  screen.getByLabelText('Apples');
  // 51 seconds in all, one past the photo's 50.
  await pass(20_000);
  screen.getByLabelText('Photo not available');
});
