/*
 * Tests the shared poll under fake timers, then the facts and notices drawn from a snapshot at a
 * given age. The poll's tests cover sharing, going stale and a listener who joins while an older
 * read is under way. The second part is a table that needs no timers, since the time is passed in
 * as a number.
 */
import { noConnection, refusal } from '../../../test_kit/marketplace';
import { type OrderTrackingSnapshot, type TrackingState, watchOrderTracking } from './order_tracking';
import { compactNotices, fullNotices, trackingFacts } from './tracking_facts';

/**
 * A courier under way with a fresh position; the cases below change only what they are about.
 */
const driving: OrderTrackingSnapshot = {
  order_id: 'order',
  order_revision: 2,
  tracking_active: true,
  courier_position: { status: 'CURRENT', position: { lat: 38.5, lon: 68.7 } },
  eta: { status: 'CURRENT_REMAINING_ROAD_ESTIMATE', road_minutes: '3.2' },
  current_route: { source: 'server', polyline: '??' },
};

describe('the poll', () => {
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());

  function polled() {
    const api = { orderMap: jest.fn<Promise<unknown>, [string]>(async () => driving) };
    const states: TrackingState[] = [];
    return { api, states, watch: () => watchOrderTracking(api, 'scope', 'order', 2, (state) => states.push(state)) };
  }

  test('is shared, and ends with its last listener', async () => {
    const { api, watch } = polled();
    const ends = [watch(), watch()];
    // Reads fall at 0, 5 and 10 seconds, which makes three calls for two listeners rather than
    // six.
    await jest.advanceTimersByTimeAsync(10_000);
    expect(api.orderMap).toHaveBeenCalledTimes(3);
    for (const end of ends) end();
    // Neither the next read nor the stale mark may outlive the last listener.
    expect(jest.getTimerCount()).toBe(0);
  });

  test.each([
    ['a lost connection', () => Promise.reject(noConnection()), driving],
    ['silence', () => new Promise(() => {}), driving],
    ['a refusal', () => Promise.reject(refusal(403)), undefined],
    ['another revision', async () => ({ ...driving, order_revision: 1 }), undefined],
  ])('is stale after %s', async (_, answer, kept) => {
    const { api, states, watch } = polled();
    const end = watch();
    // The first read has already been asked by now, so it still brings the good snapshot; the new
    // answer applies from the read at 5 seconds.
    api.orderMap.mockImplementation(answer);
    // Silence needs the full 15 seconds: the second read starts at 5 and is marked stale 10
    // seconds later.
    await jest.advanceTimersByTimeAsync(15_000);
    expect([states.at(-1)?.stale, states.at(-1)?.value]).toEqual([true, kept]);
    end();
  });

  test('gives a new listener no answer that was asked for before it came', async () => {
    const { api, states, watch } = polled();
    api.orderMap.mockResolvedValueOnce({ ...driving, collected_venue_count: 9 });
    // Joins and leaves at once, with the first read still unanswered. Its count of 9 must not
    // reach the next listener.
    watch()();
    const end = watch();
    await jest.advanceTimersByTimeAsync(1);
    expect(states.flatMap(({ value }) => value ?? [])).toEqual([driving]);
    end();
  });
});

/**
 * Of the 4 seconds, one is left at an age of 3 and none at an age of 4, where the wait turns into
 * expired.
 */
const waiting = { eta: null, recipient_wait: { state: 'FREE_WAIT', remaining_seconds: 4 } };

test.each<[string, Partial<OrderTrackingSnapshot>, number, boolean, string[], string[]]>([
  ['under way', {}, 9, true, ['eta'], []],
  ['ten seconds old', {}, 10, false, [], ['stale']],
  [
    'a position past its time',
    { courier_position: { status: 'CURRENT', valid_for_seconds: 3 } },
    3,
    false,
    ['position'],
    [],
  ],
  ['no estimate', { eta: { status: 'CURRENT_REMAINING_ROAD_ESTIMATE', road_minutes: -1 } }, 0, true, ['position'], []],
  ['before the start', { tracking_active: false }, 0, false, ['before'], ['before']],
  ['at the door', waiting, 3, true, ['arrived', 'wait', 'noFee'], ['arrived', 'wait']],
  ['the wait has run out', waiting, 4, true, ['arrived', 'expired', 'noFee'], ['arrived']],
])('%s', (_, changes, seconds, showsCourier, full, compact) => {
  // With receivedAt at 0, the row's seconds are the snapshot's age.
  const facts = trackingFacts(
    { ...driving, ...changes },
    { receivedAt: 0, stale: false, loading: false },
    seconds * 1000,
  );
  expect([facts.courier !== null, fullNotices(facts), compactNotices(facts, false)]).toEqual([
    showsCourier,
    full,
    compact,
  ]);
});
