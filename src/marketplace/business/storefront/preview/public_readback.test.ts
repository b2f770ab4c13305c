/*
 * Runs the public readback on a fake clock and checks whether its store calls a card current,
 * stale or unavailable. watch starts a readback on a mocked offer call, and each kindAfter moves
 * the clock further, so times within a test add up.
 */
import { noConnection, refusal } from '../../../../test_kit/marketplace';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { createPublicReadback } from './public_readback';

/**
 * The published revision is 4 and the current one 5. A card at 4 is accepted and one at 5 is not,
 * so the match is with what was published.
 */
const own = { id: 'apples', status: 'PUBLISHED', current_revision: 5, published_revision: 4 };
const scope = { country: 'TJ', city: 'dushanbe', venue: 'bazaar', business: 'shop', point: 'stall' };
const card = {
  id: 'apples',
  source_type: 'REGISTERED_SELLER',
  business_id: 'shop',
  trading_point_id: 'stall',
  market_id: 'bazaar',
  country_code: 'TJ',
  city_id: 'dushanbe',
  revision: 4,
  status: 'PUBLISHED',
  orderable: true,
  unit_price: '12.50',
  currency_code: 'TJS',
  unit: 'kg',
  name: 'Apples',
  seller_name: 'Bahor',
  point_label: 'A-1',
  server_time: '2026-06-01T12:00:00Z',
};

let stop = () => {};
beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  // Stopped before real timers return, so that any timer it clears still belongs to the fake
  // clock.
  stop();
  jest.useRealTimers();
});

function watch(offer: jest.Mock) {
  const readback = createPublicReadback({ offer } as unknown as KelvoAPI, own, scope);
  stop = readback.start();
  async function kindAfter(ms: number) {
    // The async form also lets promise callbacks run, so 0 ms is enough for a ready reply to reach
    // the store.
    await jest.advanceTimersByTimeAsync(ms);
    return readback.store.getState().kind;
  }
  return { kindAfter, read: readback.read };
}
const after = (ms: number, reply: object) => () => new Promise((answer) => setTimeout(answer, ms, reply));

test.each([
  [{}, 'current'],
  [{ revision: 5 }, 'unavailable'],
  [{ id: 'pears' }, 'unavailable'],
  [{ trading_point_id: 'another' }, 'unavailable'],
  [{ status: 'ARCHIVED' }, 'unavailable'],
  [{ unit_price: '12,5' }, 'unavailable'],
  [{ next_validity_boundary: card.server_time }, 'stale'],
])('a public record with %j is %s', async (change, kind) => {
  expect(await watch(jest.fn().mockResolvedValue({ ...card, ...change })).kindAfter(0)).toBe(kind);
});

test('an answer after eight seconds is too late', async () => {
  expect(await watch(jest.fn(after(8001, card))).kindAfter(9000)).toBe('unavailable');
});

test('a card ends at its boundary, less the time that the answer took, and is read again', async () => {
  const offer = jest.fn(after(2000, { ...card, next_validity_boundary: '2026-06-01T12:00:05Z' }));
  const { kindAfter } = watch(offer);
  // The boundary is 5 s after the server's time and the answer took 2 s, which leaves 3 s. The
  // card therefore holds at 4.9 s and is stale at 5.1 s, with the second request already sent.
  expect(await kindAfter(4900)).toBe('current');
  expect(await kindAfter(200)).toBe('stale');
  expect(offer).toHaveBeenCalledTimes(2);
});

test.each([
  [noConnection(), 'current'],
  [refusal(404), 'unavailable'],
])('after %s a card on screen is %s', async (failure, kind) => {
  const { kindAfter, read } = watch(jest.fn().mockResolvedValueOnce(card).mockRejectedValue(failure));
  await kindAfter(0);
  await read();
  expect(await kindAfter(0)).toBe(kind);
});
