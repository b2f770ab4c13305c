/*
 * Runs the rating screen's store against a simulated ride service, without drawing a screen. A
 * test ends a ride, lays down what coming requests will meet (a refusal, a lost reply, a held
 * answer), starts the store and waits until its state shows the effect. What the passenger would
 * see is then compared with what the service received. Because these answers are used up by
 * matching requests, the order in which they are laid down matters. The last tests check the pure
 * rules and the way home.
 */
import { settlementOf } from '../../../local_service/payments/settlement';
import type { Ride } from '../../../local_service/rides/ride';
import { rideRecord } from '../../../local_service/rides/ride_record';
import { relationshipsOf } from '../../../local_service/trusted_drivers/relationships';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { paidRidesBench, untilState } from '../../test_kit/paid_rides';
import { phone } from '../../test_kit/phone';
import type { PhoneTransferSettlement } from '../transfer/settlement_record';
import { createRating } from './rating';
import {
  canSubmit,
  cashDue,
  mergeCompletedRidePaymentSnapshot,
  offersWayHome,
  relationshipResultKey,
  returnDelayMs,
  rideStage,
} from './rating_rules';

const bench = paidRidesBench();
const { meet } = bench;
const CONFIRM = 'POST /api/rides/*/cash/passenger-confirm';
const readOf = (ride: Ride) => `GET /api/rides/${ride.id}`;
const down = { status: 503 };

/**
 * Holds the ending function of the latest start, so that a screen left open by one test does not
 * go on reading during the next.
 */
let close = () => {};
afterEach(() => close());

/**
 * The stored error is a function of the translator. Passing the identity function makes errorText
 * give the bare text key, or null when there is no error.
 */
function start(ride: Ride, initialRideSnapshot?: Record<string, unknown>, resetToHome = () => {}) {
  const rating = createRating({ rideId: ride.id, openedFromCompletedRide: true, initialRideSnapshot }, resetToHome);
  close = rating.start();
  return { ...rating, errorText: () => rating.get().error?.((key) => key) ?? null };
}

async function open(ride: Ride) {
  const rating = start(ride);
  // Failed reads are counted too, so this also returns when the first read was refused.
  await untilState(rating, (s) => s.reads === 1);
  return rating;
}

/** Lets the screen's pause before its next read of the ride end now. */
function endPause() {
  // Works only where the test has spied on setTimeout before the wait began. It looks for the
  // latest timer of 5000 ms, which must equal READ_AGAIN_MS in rating.ts, clears the real one so
  // that it cannot fire a second time, and runs its callback at once.
  const { calls, results } = jest.mocked(setTimeout).mock;
  const wait = calls.map(([, ms]) => ms).lastIndexOf(5000);
  clearTimeout(results[wait]?.value);
  calls[wait]?.[0]();
}

describe('the cash gate', () => {
  // A complete ride record that acknowledges the cash, in which a single case can then spoil one
  // field.
  const acknowledged = (ride: Ride, changes: object = {}) => ({
    status: 200,
    body: { ...rideRecord(bench.world(), ride), passenger_cash_acknowledged: true, ...changes },
  });
  const failed = 'rides.rating.cashConfirmFailed';

  // The columns are the name, what the confirmation meets, whether the read after it succeeds, and
  // the error expected. A case with a differing amount keeps payment_state, so the ride
  // contradicts itself; the one for another amount removes payment_state, so the ride agrees with
  // itself but not with the sum that was due. In the same way, 1 instead of true shows that a
  // merely truthy acknowledgement is not enough.
  test.each<[string, (ride: Ride) => object, boolean, string | null]>([
    ['the read proves what a lost reply hid', () => ({ dropReply: true }), true, null],
    ['the reply proves it when the read fails', () => ({}), false, null],
    ['neither comes', () => ({ dropReply: true }), false, failed],
    ['a bare 200 proves nothing', () => ({ refuse: { status: 200, body: { ok: true } } }), true, failed],
    [
      'nor one without the word',
      (r) => ({ refuse: acknowledged(r, { passenger_cash_acknowledged: 1 }) }),
      true,
      failed,
    ],
    ['nor one for another ride', (r) => ({ refuse: acknowledged(r, { ride_id: 'other' }) }), true, failed],
    ['nor one whose amounts differ', (r) => ({ refuse: acknowledged(r, { cash_card_amount: '1' }) }), true, failed],
    [
      'nor one for another amount',
      (r) => ({ refuse: acknowledged(r, { cash_card_amount: '1', payment_state: null }) }),
      true,
      failed,
    ],
    [
      'nor one for another currency',
      (r) => ({ refuse: acknowledged(r, { cash_card_currency: 'TJS', payment_state: null }) }),
      true,
      failed,
    ],
    ['a code is not shown', () => ({ refuse: { status: 409, body: { detail: 'cash_not_due' } } }), true, failed],
    [
      'a sentence is',
      () => ({ refuse: { status: 409, body: { detail: { message: ' Too soon. ' } } } }),
      true,
      'Too soon.',
    ],
  ])('%s', async (_name, reply, isReadable, error) => {
    const ride = bench.endedRide('cash', { bonus: 2 });
    const rating = await open(ride);
    // The total is in hundredths and the bonus of 2 covers 200 of them: a total of 1500 would
    // leave 13.00 USD in cash.
    expect(cashDue(rating.get())).toMatchObject({
      amountText: `${((ride.total - 200) / 100).toFixed(2)} USD`,
      bonusText: '2.00 Bonus',
    });
    // Laid down only after the first read, which had to succeed for the amount to be known.
    meet({ match: CONFIRM, ...reply(ride) });
    if (!isReadable) meet({ match: readOf(ride), refuse: down });
    await rating.confirmCashPaid();
    // The gate stays shut exactly when there is an error, and the rating can be sent exactly when
    // there is none.
    expect([rideStage(rating.get()).cashGate, rating.errorText()]).toEqual([error !== null, error]);
    expect(canSubmit(rating.get())).toBe(error === null);
  });

  test('a double press sends one confirmation, and a slow read from before it does not ask again', async () => {
    const ride = bench.endedRide('cash');
    const before = rideRecord(bench.world(), ride);
    // The first read will answer with the ride as it was before the cash was confirmed, and not
    // until it is released.
    const slow = bench.world().switches.hold({ match: readOf(ride), refuse: { status: 200, body: before } });
    const reads = jest.spyOn(ridesAPI, 'getRide');
    const rating = start(ride, before);
    await slow.arrived;
    // The first call sets confirmingCash before it waits for anything, so the second returns at
    // once.
    await Promise.all([rating.confirmCashPaid(), rating.confirmCashPaid()]);
    slow.release();
    // The first result is the promise of the held read. Waiting for it and then for one turn of
    // the event loop lets the store handle the stale answer before the check, which would
    // otherwise pass too early.
    await reads.mock.results[0]?.value;
    await new Promise(setImmediate);
    expect(rideStage(rating.get()).cashGate).toBe(false);
    expect(bench.seen(/passenger-confirm$/)).toHaveLength(1);
  });

  test('without its truth it reads again, sends nothing, and after three reads lets the passenger go', async () => {
    const ride = bench.endedRide('cash');
    jest.spyOn(globalThis, 'setTimeout');
    meet({ match: readOf(ride), refuse: down, times: 3 });
    // The snapshot says cash but gives no amount or currency, so the confirmation has nothing to
    // be checked against.
    const rating = start(ride, { id: ride.id, status: 'completed', payment_method: 'cash' });
    await untilState(rating, (s) => s.reads === 1);
    await rating.confirmCashPaid();
    expect(bench.seen(/^POST/)).toEqual([]);
    // Coming back to the foreground triggers a read without waiting for the pause to end.
    phone.background();
    phone.foreground();
    await untilState(rating, (s) => s.reads === 2);
    expect(offersWayHome(rating.get())).toBe(false);
    endPause();
    await untilState(rating, (s) => s.reads === 3);
    expect(offersWayHome(rating.get())).toBe(true);
    // The three refusals are used up, so this read succeeds. With the amount known, the way home
    // is withdrawn in favour of confirming the cash.
    phone.background();
    phone.foreground();
    await untilState(rating, (s) => cashDue(s).ready);
    expect(offersWayHome(rating.get())).toBe(false);
  });
});

test('a ride that was handed over without its payment is read until it has told it', async () => {
  const ride = bench.endedRide('phone_transfer');
  jest.spyOn(globalThis, 'setTimeout');
  meet({ match: readOf(ride), refuse: down });
  const rating = start(ride, { id: ride.id, status: 'completed' });
  await untilState(rating, (s) => s.reads === 1);
  endPause();
  // The trusted list needs the country and city of the ride, which the snapshot lacks, so its
  // arrival shows that a full read came through.
  await untilState(rating, (s) => s.trustedList);
  expect(rideStage(rating.get()).transferMode).toBe(true);
});

test('no rating leaves before the ride has been asked whether there is cash to hand over', async () => {
  const ride = bench.endedRide('cash');
  meet({ match: readOf(ride), refuse: down });
  const rating = start(ride, { id: ride.id, status: 'completed' });
  await untilState(rating, (s) => s.reads === 1);
  // The payment is still unknown, so the submission reads the ride first. That read finds cash
  // due, and the submission ends without sending a rating.
  await Promise.all([rating.submit(), rating.submit()]);
  expect([rideStage(rating.get()).cashGate, rating.get().submitting]).toEqual([true, false]);
  expect(bench.seen(/\/rate$/)).toEqual([]);
  close();

  // Both the opening read and the one made by the submission fail. A payment that stays unknown
  // does not hold the rating back.
  meet({ match: readOf(ride), refuse: down, times: 2 });
  const again = start(ride, { id: ride.id, status: 'completed' });
  await untilState(again, (s) => s.reads === 1);
  await again.submit();
  expect(again.get().rated).toBe(true);
  close();

  // Where the payment is known, nothing waits for a slow read.
  const transfer = bench.endedRide('phone_transfer');
  const slow = bench.world().switches.hold({ match: readOf(transfer) });
  const known = start(transfer, { id: transfer.id, status: 'completed', payment_method: 'phone_transfer' });
  // The opening read has arrived but is still held. The check below finds no finished read of the
  // ride, so the rating did not wait for one.
  await slow.arrived;
  await known.submit();
  expect([known.get().rated, bench.seen(new RegExp(`^GET .*/${transfer.id}$`)).length]).toEqual([true, 0]);
  slow.release();
});

test('a press whose answer and look are lost is found to have arrived while nobody touches the screen', async () => {
  jest.spyOn(globalThis, 'setTimeout');
  const ride = bench.endedRide('cash');
  const rating = await open(ride);
  meet({ match: CONFIRM, dropReply: true });
  // One refusal is for the read that checks the handover, the other for the read that follows the
  // failure.
  meet({ match: readOf(ride), refuse: down, times: 2 });
  await rating.confirmCashPaid();
  await untilState(rating, (s) => s.readFailed);
  expect(rating.errorText()).toBe('rides.rating.cashConfirmFailed');
  // The next read finds the cash acknowledged. That closes the gate, and closing the gate clears
  // the error.
  endPause();
  await untilState(rating, (s) => !s.error);
  expect(rideStage(rating.get()).cashGate).toBe(false);

  await untilState(rating, (s) => s.trustedList);
  // The list is full, so adding this driver means naming one to be replaced.
  rating.toggleAdd();
  rating.chooseReplacement(relationshipsOf(bench.world(), bench.maya())[0]?.id ?? '');
  meet({ match: 'POST /api/rides/*/rate', dropReply: true });
  meet({ match: readOf(ride), refuse: down });
  await rating.submit();
  expect([rating.get().rated, rating.errorText()]).toEqual([false, 'rides.rating.submitFailed']);
  // This time the read finds the rating. What happened to the trusted list was told only in the
  // lost reply, so the passenger gets the message for an unknown outcome.
  endPause();
  await untilState(rating, (s) => s.rated);
  expect([rating.errorText(), rating.get().relationshipResult]).toEqual([
    null,
    'trusted_driver.rating.saved_relationship_refresh',
  ]);
});

test('a second press that is lost after the first has counted tells no failure on the next page', async () => {
  const ride = bench.endedRide('cash');
  const rating = await open(ride);
  meet({ match: CONFIRM, dropReply: true });
  meet({ match: readOf(ride), refuse: down });
  await rating.confirmCashPaid();
  // The failed first press has started a read in the background. The second press is held so that
  // this read can close the gate while the press is still on its way.
  const held = bench.world().switches.hold({ match: CONFIRM, refuse: down });
  const second = rating.confirmCashPaid();
  await untilState(rating, (s) => !rideStage(s).cashGate);
  // Laid down only after the background read has succeeded, so that it hits the second press's own
  // check and leaves that press without proof.
  meet({ match: readOf(ride), refuse: down });
  await held.arrived;
  held.release();
  await second;
  expect([rating.errorText(), rating.get().confirmingCash]).toEqual([null, false]);
});

test('a ride that cannot be read or is cancelled offers the way home', async () => {
  const ride = bench.endedRide('cash');
  // Without a snapshot, a failed first read leaves no ride to show at all. The other case is a
  // ride that was read but is cancelled.
  for (const refuse of [down, { status: 200, body: { id: ride.id, status: 'canceled' } }]) {
    meet({ match: readOf(ride), refuse });
    expect(offersWayHome((await open(ride)).get())).toBe(true);
    close();
  }
});

test('a refused rating can be left or repeated; one whose reply is lost counts', async () => {
  const rating = await open(bench.endedRide('phone_transfer'));
  meet({ match: 'POST /api/rides/*/rate', refuse: down });
  await rating.submit();
  expect([rating.get().rated, offersWayHome(rating.get()), canSubmit(rating.get())]).toEqual([false, true, true]);
  // The service records this rating although its reply is lost, and the read that follows finds
  // it.
  meet({ match: 'POST /api/rides/*/rate', dropReply: true });
  await rating.submit();
  await untilState(rating, (s) => s.rated);
  expect([rating.errorText(), canSubmit(rating.get())]).toEqual([null, false]);
});

test('a rating whose reply and read are lost counts at the next press, and leaves open what became of the driver', async () => {
  const ride = bench.endedRide('phone_transfer');
  const rating = await open(ride);
  await untilState(rating, (s) => s.trustedList);
  rating.toggleAdd();
  rating.chooseReplacement(relationshipsOf(bench.world(), bench.maya())[0]?.id ?? '');
  meet({ match: 'POST /api/rides/*/rate', dropReply: true });
  // Enough refusals to keep the ride unreadable through both presses, so that the second must be
  // judged by its answer alone.
  meet({ match: readOf(ride), refuse: down, times: 9 });
  await rating.submit();
  expect([rating.get().rated, rating.errorText()]).toEqual([false, 'rides.rating.submitFailed']);
  // The service has the first rating and refuses this one. After a lost attempt that refusal is
  // taken as a sign that the first one counted.
  await rating.submit();
  expect([rating.get().rated, rating.errorText()]).toEqual([true, null]);
  expect(rating.get().relationshipResult).toBe('trusted_driver.rating.saved_relationship_refresh');
});

test('a refusal after a lost attempt is no rating when the ride has none', async () => {
  const rating = await open(bench.endedRide('phone_transfer'));
  meet({ match: 'POST /api/rides/*/rate', refuse: down });
  await rating.submit();
  // Here the ride can be read after the refusal and shows no rating, which outweighs the guess
  // that a 409 would otherwise allow.
  meet({ match: 'POST /api/rides/*/rate', refuse: { status: 409 } });
  await rating.submit();
  expect([rating.get().rated, canSubmit(rating.get())]).toEqual([false, true]);
});

test('who cannot confirm the cash can leave', async () => {
  const rating = await open(bench.endedRide('cash'));
  expect(offersWayHome(rating.get())).toBe(false);
  meet({ match: CONFIRM, refuse: down });
  // The failed press opens the way home, yet the gate stays, since the cash is still unconfirmed.
  await rating.confirmCashPaid();
  expect([rideStage(rating.get()).cashGate, offersWayHome(rating.get())]).toEqual([true, true]);
});

test('a full list takes the driver only in place of one that the passenger names', async () => {
  const ride = bench.endedRide('phone_transfer');
  const own = () => relationshipsOf(bench.world(), bench.maya());
  const [first, second, third] = own();
  // The first request for the list fails, so the list that arrives below comes from a repeated
  // one.
  meet({ match: 'GET /api/passengers/me/trusted-drivers', refuse: down });
  const rating = await open(ride);
  await untilState(rating, (s) => s.trustedList);
  rating.toggleAdd();
  rating.chooseReplacement(first?.id ?? '');
  // Fewer than five stars drop the wish to add the driver along with the chosen replacement, and
  // going back to five does not restore them.
  rating.chooseStars(4);
  rating.chooseStars(5);
  expect(rating.get()).toMatchObject({ addTicked: false, replacementId: null });
  rating.toggleAdd();
  // The add is ticked but no replacement is named, so nothing may be sent. The missing stars at
  // the service confirm it.
  await rating.submit();
  expect(settlementOf(bench.world(), ride).stars).toBeNull();

  rating.chooseReplacement(second?.id ?? '');
  await Promise.all([rating.submit(), rating.submit()]);
  expect(rating.get().relationshipResult).toBe('trusted_driver.rating.added');
  // The second driver is gone and the driver of this ride stands at the end.
  expect(own().map(({ driver }) => driver)).toEqual([first?.driver, third?.driver, ride.driver]);
  expect(bench.seen(/\/rate$/)).toHaveLength(1);
});

test('a read keeps what it lacks of the payment from before, and a completed ride stays completed', () => {
  const before = {
    status: 'Completed',
    payment_method: 'cash',
    payment_status: 'completed',
    payment_state: { version: 1 },
    passenger_cash_acknowledged: true,
  };
  const whole = {
    status: 'cancelled',
    payment_method: 'card',
    payment_status: 'pending',
    payment_state: { version: 2 },
    passenger_cash_acknowledged: false,
  };
  const merge = mergeCompletedRidePaymentSnapshot;
  // A failed read changes nothing, and a read with only an id keeps the whole payment from before.
  expect([merge(null, before), merge({ id: '1' }, before)]).toEqual([before, { ...before, id: '1' }]);
  // A read that states its payment in full replaces the old one, even turning the acknowledgement
  // back to false. Cancelled also replaces completed.
  expect([merge(whole, before), merge(whole, null)]).toEqual([whole, whole]);
  // A read that lags behind cannot reopen a completed ride, whose status also comes out in lower
  // case.
  expect(merge({ status: 'in_progress' }, { status: 'Completed' })).toEqual({ status: 'completed' });
  expect(merge({ status: 'in_progress' }, { status: 'matched' })).toEqual({ status: 'in_progress' });
});

// Null means that the screen does not leave by itself, as when a transfer has yet to be reported
// or has a problem.
test.each([
  ['cash', undefined, 5000],
  ['phone_transfer', undefined, null],
  ['phone_transfer', 'AWAITING_TRANSFER', null],
  ['phone_transfer', 'PROBLEM_REPORTED', null],
  ['phone_transfer', 'PASSENGER_REPORTED_SENT', 1800],
  ['phone_transfer', 'DRIVER_CONFIRMED_RECEIVED', 1800],
])('once rated, a ride paid by %s whose transfer is %s leaves after %s ms', async (payment_method, state, delay) => {
  // The store is not started, so no read can change the snapshot that the rule is judged on.
  const rating = createRating(
    { rideId: 'one', initialRideSnapshot: { status: 'completed', payment_method } },
    () => {},
  );
  const transfer = state ? ({ state } as PhoneTransferSettlement) : null;
  expect(returnDelayMs(rating.get(), transfer)).toBeNull();
  rating.set({ rated: true });
  expect(returnDelayMs(rating.get(), transfer)).toBe(delay);
});

test('what became of the trusted list is told only when there is something to tell', () => {
  const told = (status: string, hasDecided: boolean) =>
    relationshipResultKey({ trusted_relationship_result: { status } }, hasDecided);
  // Nothing is told without a result, when nothing changed, or when the list was changed without
  // the passenger having asked for it here. A conflict is told in either case.
  expect([relationshipResultKey({}, true), told('no_change', true), told('applied', false)]).toEqual([
    null,
    null,
    null,
  ]);
  expect([told('applied', true), told('revision_conflict', false)]).toEqual([
    'trusted_driver.rating.added',
    'trusted_driver.rating.saved_relationship_refresh',
  ]);
});

test('the way home is taken once', async () => {
  const home = jest.fn();
  const rating = start(bench.endedRide('cash'), undefined, home);
  // The store has been started, because a closed one does not reset to home.
  await Promise.all([rating.goHome(), rating.goHome()]);
  expect(home).toHaveBeenCalledTimes(1);
});
