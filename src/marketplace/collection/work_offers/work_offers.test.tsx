/*
 * Tests the countdown and preparation rules as plain functions, the card by rendering it, and the
 * inbox store against a bench with scripted replies. Fake timers drive them all, so time passes
 * only when a test advances it. The inbox tests share inboxOf, whose replies object is read at
 * each request: changing it midway changes what the server says next. What counts as proof there
 * is mostly the list of POST requests sent and the state of the store.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { clock } from '../../../platform/clock';
import { ACTOR, idOf, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import type { KelvoOwner } from '../../runtime/owner';
import { createOfferInbox, type InboxRole } from './offer_inbox';
import { offerCountdown, preparationOfferAccepted, type WorkOffer, workOfferRecord } from './work_offer';
import { WorkOfferCard } from './work_offer_card';

/**
 * The deadline is 60 s after the server's time, which the expected countdowns below rely on.
 */
const OFFER = {
  id: idOf(1),
  generation: 1,
  state: 'OFFERED',
  family: 'SELLER',
  actor_user_id: ACTOR,
  is_current_generation: true,
  can_accept: true,
  can_decline: true,
  server_now: '2030-01-01T10:00:00Z',
  deadline: '2030-01-01T10:01:00Z',
  binding: { business_id: idOf(2), portion_id: idOf(3), order_revision: 7 },
};
/**
 * Its ids and order revision match the binding of OFFER; the cases below break that match on
 * purpose.
 */
const PORTION = { id: idOf(3), business_id: idOf(2), order_revision: 7, work_offer: OFFER, lines: [{}] };

/**
 * Parses the offer as if it had just arrived. Without a third argument the arrival is the current
 * reading of the clock, so the full time is left apart from the round trip.
 */
const arrived = (round_trip_ms: number | null, change = {}, received_monotonic_ms = clock.monotonic()) =>
  workOfferRecord.parse({ ...OFFER, ...change, client_clock: { received_monotonic_ms, round_trip_ms } });

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.clearAllTimers());

// Each row is round trip, time since arrival and seconds left. The first leaves 60,000 - 500 -
// 1200 = 58,300 ms, rounded up to 59. The second has overrun by 500 ms and stays at 0. Rows three
// and four sit on either side of the 2000 ms limit, and the last reads the clock before the
// arrival.
test.each([
  [500, 1200, 59],
  [500, 60_000, 0],
  [2000, 0, 58],
  [2001, 0, null],
  [null, 0, null],
  [500, -1, null],
])('after a round trip of %s ms and %s ms more, %s seconds are left', (roundTrip, elapsed, left) => {
  expect(offerCountdown(arrived(roundTrip, {}, 100), 100 + elapsed)).toBe(left);
});

/**
 * Without venue_kind in the binding the accepted offer counts as a shop's.
 */
const taken = (by: string, binding: object) => ({ state: 'ACCEPTED', actor_user_id: by, binding });
test.each([
  ['outside a venue group', { venue_group_id: null }, true],
  ['before the business has accepted', { work_offer: OFFER }, false],
  ['at a market, having accepted', { work_offer: taken(ACTOR, { venue_kind: 'MARKET' }) }, true],
  ['at a market, for another', { work_offer: taken('other', { venue_kind: 'MARKET' }) }, false],
  ['in a shop without an own offer', { work_offer: taken(ACTOR, {}) }, false],
  [
    'in a shop with one',
    { work_offer: taken('other', {}), merchant_staff_offer: taken(ACTOR, { portion_id: 'p' }) },
    true,
  ],
])('preparing %s', (_name, portion, may) => {
  // The portion is p in a venue group unless the row overrides it, and the person asking is ACTOR.
  expect(preparationOfferAccepted({ id: 'p', venue_group_id: 'g', ...portion }, ACTOR)).toBe(may);
});

test('a card counts down, tells of its arrival once, and at the deadline only asks to read', async () => {
  const host = { onDecision: jest.fn(), onRefresh: jest.fn(), onVisibility: jest.fn(async () => ({})) };
  const courier = {
    family: 'COURIER',
    executor_family: 'COURIER',
    executor_detail: { earnings: '18.505', currency: 'TJS' },
  };
  // The translator returns the key itself, so buttons can be found by words in their keys.
  const card = (offer: WorkOffer) => <WorkOfferCard offer={offer} actor={ACTOR} t={(key) => key} {...host} />;
  await render(card(arrived(0, courier)));
  expect(screen.getByText('18.505 TJS')).toBeTruthy();
  expect(screen.queryByRole('button', { name: /decline/i })).toBeNull();
  // A new object of the same generation must not mount the card anew, or DELIVERED would be sent
  // twice.
  await screen.rerender(card(arrived(0, courier)));
  // Of the 60 s, 51 have passed, which leaves 0:09.
  await act(() => jest.advanceTimersByTimeAsync(51_000));
  expect(screen.getByText('0:09')).toBeTruthy();
  // getByRole fails when it finds more than one button, so this also confirms that accept stands
  // alone.
  await fireEvent.press(screen.getByRole('button'));
  // Now 71 s have passed. The second press must add no decision, and the extra seconds at zero
  // must not ask for another refresh.
  await act(() => jest.advanceTimersByTimeAsync(20_000));
  await fireEvent.press(screen.getByRole('button'));
  expect(host.onDecision.mock.calls).toEqual([['accept', { generation: 1, reason: 'EXECUTOR_EXPLICIT_ACCEPT' }]]);
  expect(host.onRefresh).toHaveBeenCalledTimes(1);
  // The mocked reply carries no stage, so delivery is never confirmed and SHOWN must not follow.
  expect(host.onVisibility.mock.calls).toEqual([['DELIVERED']]);
});

describe('the inbox', () => {
  const poll = () => jest.advanceTimersByTimeAsync(5000);

  // Replies are looked up by the last segment of the URL. A path with no entry gets an empty list,
  // and an Error is thrown as a failed request.
  async function inboxOf(role: InboxRole, replies: Record<string, unknown>) {
    const bench = runtimeBench(role);
    bench.answer.mockImplementation(async ({ url = '' }) => {
      const reply = replies[url.split('/').at(-1) ?? ''] ?? [];
      if (reply instanceof Error) throw reply;
      return reply;
    });
    const owner = { ...bench, authGeneration: () => bench.signIns.count } as unknown as KelvoOwner;
    const onAccepted = jest.fn();
    const seat = { owner, actor: ACTOR, generation: 1, role, onAccepted };
    // Can be called again to put a second inbox on the same bench. Advancing by 0 ms lets the
    // first read finish before the prompt is picked up.
    async function open() {
      const inbox = createOfferInbox({ ...seat, goodsOf: (portion) => portion });
      const stop = inbox.start();
      await jest.advanceTimersByTimeAsync(0);
      return { inbox, stop, shown: inbox.get().prompted as WorkOffer };
    }
    const writes = () => bench.sent().filter((line) => line.startsWith('POST'));
    return { ...bench, ...(await open()), open, writes, onAccepted };
  }

  // The second inbox opens while the first still runs and must show nothing. The third opens after
  // the first was dismissed and stopped: it stays empty too, so a dismissal outlasts the inbox it
  // was made in, until generation 2 arrives.
  test('only one polls, and a closed offer comes back only as a new generation', async () => {
    const replies = { 'work-offers': [OFFER] };
    const { inbox, shown, stop, open } = await inboxOf('SELLER', replies);
    expect((await open()).shown).toBeNull();
    inbox.dismiss(shown);
    stop();
    const next = await open();
    expect(next.shown).toBeNull();
    replies['work-offers'] = [{ ...OFFER, generation: 2 }];
    await poll();
    expect(next.inbox.get().prompted?.generation).toBe(2);
  });

  const revised = { ...OFFER, binding: { ...OFFER.binding, order_revision: 8 } };
  // Each row gives the replies at the opening, those that replace them before the press, and the
  // number of POST requests expected.
  test.each<[string, object, object, number]>([
    ['nothing has changed', {}, {}, 1],
    ['the goods come only after a lost answer', { fulfillment: noConnection() }, { fulfillment: PORTION }, 1],
    ['the goods are of another revision', { fulfillment: { ...PORTION, order_revision: 6 } }, {}, 0],
    ['the person only takes the money', { fulfillment: { ...PORTION, cashier_only: true } }, {}, 0],
    [
      'the terms have changed since',
      {},
      { 'work-offers': [revised], fulfillment: { ...PORTION, order_revision: 8 } },
      0,
    ],
    ['the right is gone', {}, { 'work-offers': [{ ...OFFER, can_accept: false }] }, 0],
    ['the last read failed', {}, { 'work-offers': noConnection() }, 0],
  ])('a seller accepts when %s', async (_name, first, later, sent) => {
    const replies = { 'work-offers': [OFFER], fulfillment: PORTION, ...first };
    const { inbox, shown, writes } = await inboxOf('SELLER', replies);
    Object.assign(replies, later);
    await poll();
    // Two presses at once: even where accepting is allowed, just one request may go out. The offer
    // passed is the one first shown, so with revised terms the goods match the new revision and
    // still nothing is sent.
    await Promise.all([inbox.decide(shown, 'accept'), inbox.decide(shown, 'accept')]);
    expect(writes()).toHaveLength(sent);
  });

  test('a decision whose answer is lost holds the window until its result is known', async () => {
    const replies: Record<string, unknown> = { 'work-offers': [OFFER], fulfillment: PORTION, accept: noConnection() };
    const { inbox, shown, writes, records, onAccepted } = await inboxOf('SELLER', replies);
    await inbox.decide(shown, 'accept');
    // While the first decision is unsettled, the opposite one must not be sent, hence the single
    // write below.
    await inbox.decide(shown, 'decline');
    expect([inbox.get().unsettled, inbox.get().prompted, writes().length]).toEqual([true, shown, 1]);
    // It was accepted, and is offered no more.
    replies['work-offers'] = [{ ...OFFER, state: 'ACCEPTED', can_accept: false, can_decline: false }];
    // The server already reports the offer as accepted, yet the record of the write is still
    // there. So the window stays, and onAccepted waits.
    await poll();
    expect(onAccepted).not.toHaveBeenCalled();
    expect(inbox.get()).toMatchObject({ unsettled: true, prompted: { id: OFFER.id, can_accept: false } });
    // With the record gone, the next poll settles the write and lets the window close.
    records.clear();
    await poll();
    expect(inbox.get()).toMatchObject({ unsettled: false, prompted: null });
    // One more poll shows that onAccepted isn't repeated.
    await poll();
    expect(onAccepted).toHaveBeenCalledTimes(1);
  });

  test('a refused decision says so in its window, which stays though the offer is gone', async () => {
    const replies: Record<string, unknown> = { 'work-offers': [OFFER], fulfillment: PORTION, accept: refusal(409) };
    const { inbox, shown } = await inboxOf('SELLER', replies);
    // The list is emptied before the decision, so reads after the refusal no longer find the
    // offer.
    replies['work-offers'] = [];
    await inbox.decide(shown, 'accept');
    await poll();
    expect(inbox.get()).toMatchObject({ unsettled: false, refusal: expect.any(String), prompted: { id: OFFER.id } });
    // Closing the window clears the refusal together with the offer.
    inbox.dismiss(shown);
    expect(inbox.get()).toMatchObject({ refusal: null, prompted: null });
  });

  test("a market shopper's competing offer has its own list and its own door", async () => {
    const offer = { ...OFFER, family: 'ZEMRA', competition: true };
    // A competing offer found in the ordinary list is not prompted, and the inbox reports itself
    // stale.
    expect((await inboxOf('ZEMRA', { 'work-offers': [offer] })).inbox.get()).toMatchObject({
      stale: true,
      prompted: null,
    });
    const { inbox, shown, writes } = await inboxOf('ZEMRA', { 'competing-offers': [offer] });
    await inbox.decide(shown, 'decline');
    expect(writes()).toEqual([`POST /kelvo/zemra/competing-offers/${OFFER.id}/decline`]);
  });

  test('a courier decides only in the context of the press', async () => {
    const { inbox, shown, answer, writes } = await inboxOf('COURIER', {
      offers: [{ ...OFFER, executor_family: 'COURIER' }],
    });
    inbox.set({ courierContext: 3 });
    // Deliberately not awaited: the context changes from 3 to 4 while the decision is under way,
    // and it must then send nothing.
    const overtaken = inbox.decide(shown, 'accept');
    inbox.set({ courierContext: 4 });
    await overtaken;
    expect(writes()).toEqual([]);
    // Pressed again in context 4, the decision goes out and carries that number.
    await inbox.decide(shown, 'accept');
    expect(answer.mock.calls.find(([{ method }]) => method === 'POST')?.[0].data).toMatchObject({
      context_generation: 4,
    });
  });
});
