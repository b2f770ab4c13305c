/*
 * Checks reservations from three sides: the rules on status, cancelling and order, the texts made
 * from a record, and the live list against a simulated phone and server. The first two call plain
 * functions with small records. The list tests share one reservation that beforeAll adds to the
 * bench, and set up faults just before the action that should meet them. Passing String as t makes
 * each translated text equal its key, so expectations name keys and not wording.
 */
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import type { AppLanguage } from '../../localisation/languages';
import * as navigation from '../../navigation/passenger_navigation';
import { paidRidesBench, untilState } from '../../test_kit/paid_rides';
import { phone } from '../../test_kit/phone';
import { createReservationList } from './reservation_list';
import {
  canCancelReservation,
  getReservationUiStatus,
  sortReservationsByScheduledAtAsc,
  sortReservationsForList,
} from './reservation_rules';
import { reservationTexts, resolveDriverAvatarUrl } from './reservation_texts';

const bench = paidRidesBench();
const NOW = '2026-05-05T12:00:00Z';
/**
 * Due one second after NOW, so the base record can still be cancelled and a row below changes only
 * what it is about.
 */
const open = { dispatch_type: 'reservation', status: 'scheduled', scheduled_at: '2026-05-05T12:00:01Z' };

// Each row gives the fields laid over the base record, the expected status and whether a cancel is
// allowed at NOW. A time equal to NOW is already too late, the unreadable 'soon' does not block,
// and a dispatch type in the wrong case is no reservation at all. Rows with contradicting fields
// pin down which one wins.
test.each([
  [{}, 'waiting_for_driver_commit', true],
  [{ scheduled_at: NOW }, 'waiting_for_driver_commit', false],
  [{ scheduled_at: 'soon' }, 'waiting_for_driver_commit', true],
  [{ dispatch_type: 'Reservation' }, 'waiting_for_driver_commit', false],
  [{ status: 'IN_PROGRESS' }, 'waiting_for_driver_commit', true],
  [{ reservation_status: ' Confirmed ' }, 'driver_committed', true],
  [{ reservation_locked: true }, 'driver_committed', true],
  [{ reservation_driver_id: 'one' }, 'driver_committed', true],
  [{ status: 'driver_arrived', reservation_locked: true }, 'in_progress', true],
  [{ status: 'ongoing', reservationStatus: 'completed' }, 'completed', false],
  [{ reservation_executed_at: NOW }, 'completed', false],
  [{ status: 'cancelled', reservation_locked: true, reservation_executed_at: NOW }, 'cancelled', false],
])('a reservation with %j is %s, and can be cancelled: %s', (fields, status, cancellable) => {
  const ride = { ...open, ...fields };
  expect([getReservationUiStatus(ride), canCancelReservation(ride, Date.parse(NOW))]).toEqual([status, cancellable]);
});

test('by their time, reservations without one come last and equals keep their order', () => {
  // The id is the place in this array. Entries 0 and 2 have no readable time and go last in that
  // order; 1 and 4 share a day and must not swap.
  const times = [undefined, '2026-05-09', 'then', '2026-05-02', '2026-05-09'];
  const sorted = sortReservationsByScheduledAtAsc(times.map((scheduled_at, id) => ({ id, scheduled_at })));
  expect(sorted.map(({ id }) => id)).toEqual([3, 1, 4, 0, 2]);
});

test('open reservations come first, and in each section the newest', () => {
  // The ids are the expected places, and the input runs backwards so that an unsorted result
  // fails. Ride 1 has an unreadable creation time and counts by its scheduled 2 May, a day after
  // ride 2; ride 3 has no time, counts as 0 and closes the open section.
  const listed = sortReservationsForList([
    { id: 5, status: 'cancelled', created_at: '2026-05-09' },
    { id: 4, status: 'completed', created_at: '2026-05-08' },
    { id: 3 },
    { id: 2, createdAt: '2026-05-01' },
    { id: 1, created_at: 'then', scheduled_at: '2026-05-02' },
  ]);
  expect(listed.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5]);
});

test('a price is shown only with a currency that the record agrees on', () => {
  const price = (ride: Record<string, unknown>) =>
    reservationTexts(ride, { t: String, language: 'en', mobileContext: null }).price;
  // 12.345 is rounded to two decimals. In the second record a price of 0 wins over the fare of 5
  // and leaves a dash; in the third USD and TJS contradict each other, so no amount appears.
  expect([
    price({ fare: '12.345', currency: 'usd' }),
    price({ price: 0, fare: 5, currency: 'USD' }),
    price({ price: 5, currency: 'USD', pricing_snapshot: { currency: 'TJS' } }),
  ]).toEqual(['12.35 USD', '-', 'Currency not confirmed']);
});

test("a transfer is named in the passenger's language, and in English as the server writes it", () => {
  const payment = (language: AppLanguage) =>
    reservationTexts({ payment_method: 'phone_transfer' }, { t: String, language, mobileContext: null }).payment;
  // The key stands for a translated text here; the English one is built from the server's word.
  expect([payment('en'), payment('tg')]).toEqual(['Phone Transfer', 'phoneTransfer.method']);
});

test('a driver is shown once they have accepted, with whatever the record says of them', () => {
  // This record names a driver but lacks the signs of acceptance, so on its own it must yield
  // none.
  const named = { driver_id: 'd1', driver_name: 'Elena Brook', vehicle: { make: 'Kia', year: 2019, plate: '77' } };
  const driverIn = (ride: Record<string, unknown>) =>
    reservationTexts(ride, { t: String, language: 'en', mobileContext: null }).driver;
  expect(driverIn(named)).toBeNull();
  expect(driverIn({ ...named, reservation_driver_id: 'd1' })).toMatchObject({
    name: 'Elena Brook',
    vehicle: '2019 Kia - 77',
  });
  expect(driverIn({ driver_snapshot: {} })).toMatchObject({ name: 'reservations.driverAssigned', vehicle: '' });
});

test("a driver's picture is found on the origin or under the API", () => {
  // The base ends in /api, which must neither be doubled for '/api/a.png' nor kept for
  // '/uploads/a.png'. A full address passes unchanged and a blank one gives null.
  expect(
    ['/uploads/a.png', '/api/a.png', 'a.png', 'https://cdn.test/a.png', ' '].map((path) =>
      resolveDriverAvatarUrl(path, 'https://core.test/api'),
    ),
  ).toEqual([
    'https://core.test/uploads/a.png',
    'https://core.test/api/a.png',
    'https://core.test/api/a.png',
    'https://cdn.test/a.png',
    null,
  ]);
});

describe('the list', () => {
  const LIST = 'GET /api/passengers/*/rides';
  const focusOn = (list: ReturnType<typeof createReservationList>) =>
    list.gainFocus({ passengerId: bench.maya().id, countryCode: 'US', t: String });
  // Without the reservation dispatch type the list would filter this ride out.
  beforeAll(() => {
    bench.operate('add_ride');
    Object.assign(bench.newest(), { dispatchType: 'reservation', status: 'scheduled' });
  });

  test('counts when its own request renewed the token', async () => {
    // The list request meets an expired token, which is renewed on the way. The rides are stored
    // only if the scope key is the same before and after, so a renewal must not count as a new
    // sign-in.
    bench.meet({ match: LIST, expireTokens: true });
    const list = createReservationList();
    const leave = focusOn(list);
    await untilState(list, (s) => !s.loading);
    // Also stops the refresh timer, which would otherwise go on after the test.
    leave();
    expect(list.get().reservations).toMatchObject([{ id: bench.newest().id }]);
  });

  test('a cancel of which nothing is known says so, not that the reservation stands', async () => {
    // This list is never given focus, so no timer runs and no list read mixes with the cancel.
    const list = createReservationList();
    phone.network.off();
    list.askToCancel(bench.newest().id, { t: String, language: 'ru' });
    phone.dialogs.press('reservations.cancelAction');
    // cancel clears cancellingId as its last step, so the alert is already up when this wait ends.
    await untilState(list, (s) => s.cancellingId === null);
    phone.network.on();
    expect(phone.dialogs.current()?.message).toBe('reservations.cancelUnknownMessage');
    phone.dialogs.press('OK');

    // The same message is due with the network up: the cancel is refused with 503, and the
    // question about its result brings only PENDING and no result.
    bench.meet({ match: 'PATCH /api/rides/*/cancel', refuse: { status: 503 } });
    const undecided = { reconciliation_status: 'PENDING', receipt_status: 'PENDING', result: null };
    bench.meet({ match: 'GET /api/rides/*/cancel-result', refuse: { status: 200, body: undecided } });
    list.askToCancel(bench.newest().id, { t: String, language: 'ru' });
    phone.dialogs.press('reservations.cancelAction');
    await untilState(list, (s) => s.cancellingId === null);
    expect(phone.dialogs.current()?.message).toBe('reservations.cancelUnknownMessage');
    phone.dialogs.press('OK');
  });

  test('the question about a cancel is void once the reservation has become the ride on screen', async () => {
    const list = createReservationList();
    const { id } = bench.newest();
    const cancels = jest.spyOn(ridesAPI, 'cancelRide').mockResolvedValue({});
    // The route changes between the question and the answer, as when the ride becomes due while
    // the dialog is open.
    const answer = (name: string, rideId: string) => {
      list.askToCancel(id, { t: String, language: 'en' });
      jest.spyOn(navigation, 'shownPassengerRoute').mockReturnValue({ name, params: { rideId } });
      phone.dialogs.press('reservations.cancelAction');
    };
    answer('ActiveRide', id);
    answer('ActiveRideChatScreen', id);
    // Both screens of this very ride stop the cancel before it starts; a different ride on screen,
    // as below, does not.
    expect([cancels.mock.calls.length, list.get().cancellingId]).toEqual([0, null]);
    answer('ActiveRide', 'another');
    expect(cancels).toHaveBeenCalledTimes(1);
    await untilState(list, (s) => s.cancellingId === null);
    phone.dialogs.clear();
  });

  test('a cancelled reservation shows as such, though its reply was lost and the list can not be read', async () => {
    const list = createReservationList();
    const leave = focusOn(list);
    await untilState(list, (s) => !s.loading);
    // The read after the cancel is refused as well, so the cancelled status expected at the end
    // has to come from the list's own copy.
    bench.meet({ match: LIST, refuse: { status: 503 }, times: 9 });
    bench.meet({ match: 'PATCH /api/rides/*/cancel', dropReply: true });
    list.askToCancel(bench.newest().id, { t: String, language: 'en' });
    phone.dialogs.press('reservations.cancelAction');
    await untilState(list, (s) => s.cancellingId === null);
    leave();
    expect(phone.dialogs.current()?.title).toBe('reservations.cancelledTitle');
    phone.dialogs.press('OK');
    expect(list.get().reservations).toMatchObject([{ id: bench.newest().id, status: 'cancelled' }]);
  });

  test('takes no reply, and tells no failure, once the screen is left', async () => {
    // A spy without a replacement lets the real reads through and keeps their promises, which the
    // test waits for.
    const reads = jest.spyOn(ridesAPI, 'getPassengerRides');
    const list = createReservationList();
    // Enters and leaves at once, with the read still on its way.
    focusOn(list)();
    await reads.mock.results[0]?.value;
    bench.meet({ match: LIST, refuse: { status: 503 } });
    focusOn(list)();
    // The rejection is caught here only to wait for it. That there is a second read at all shows
    // that leaving freed the list to ask again.
    await reads.mock.results[1]?.value.catch(String);
    expect([list.get().reservations, phone.dialogs.current()]).toEqual([null, null]);
  });
});
