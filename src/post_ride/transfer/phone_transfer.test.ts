/*
 * Runs createPhoneTransfer against a bench in which requests can be refused, held back or robbed
 * of their reply, and checks what the passenger is shown, which keys were posted and what is left
 * in the secure store. The setup makes a new ended ride and a spy that lets the report call
 * through; open then starts a transfer on that ride and waits until it has stopped loading.
 * Opening again over the same store plays a restart. Where a receipt and a rating must live side
 * by side, the shared close variable is swapped by hand, because open ends whatever close points
 * to.
 */
import { waitFor } from '@testing-library/react-native';
import { settlementOf } from '../../../local_service/payments/settlement';
import type { Ride } from '../../../local_service/rides/ride';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { secureStore } from '../../platform/secure_store';
import { passengerPaymentMethodsAPI } from '../../ride_request/payment/payment_methods_api';
import { fillDisk } from '../../test_kit/full_disk';
import { pause } from '../../test_kit/home_screen';
import { paidRidesBench, untilState } from '../../test_kit/paid_rides';
import {
  buildPassengerPhoneTransferActionIntent,
  clearPassengerPhoneTransferActionIntent,
  loadPassengerPhoneTransferActionIntent,
  type PhoneTransferActionIntent,
  savePassengerPhoneTransferActionIntent,
} from './action_intent';
import { createPhoneTransfer, shownTransfer } from './phone_transfer';

const bench = paidRidesBench();
const REPORT = 'POST /api/passenger/rides/*/phone-transfer/report-sent';
const READ = 'GET /api/passenger/rides/*/payment-state';
const down = { status: 503 };
const OTHER_ID = '11111111-1111-4111-8111-111111111111';

let ride: Ride;
let close = () => {};
let reports: jest.SpiedFunction<typeof passengerPaymentMethodsAPI.reportPhoneTransferSent>;
beforeEach(() => {
  ride = bench.endedRide('phone_transfer');
  reports = jest.spyOn(passengerPaymentMethodsAPI, 'reportPhoneTransferSent');
});
afterEach(() => close());

const { meet } = bench;
/**
 * Must stay the same as the key under which action_intent stores its record, since the tests read
 * and damage that record directly.
 */
const storeKey = () => `passenger.phone-transfer-action.v1.${ride.personId}.${ride.id}`;
/**
 * A missing record is parsed from the text 'null', so a null here means that nothing is stored.
 */
const stored = async () => JSON.parse((await secureStore.getItem(storeKey())) ?? 'null');
/**
 * Refused posts and those with a lost reply count too, because the spy notes the call and not its
 * outcome.
 */
const sentKeys = () => reports.mock.calls.map(([{ idempotencyKey }]) => idempotencyKey);

/** As after a restart: nothing but the secure store is left of the one before. */
async function open() {
  close();
  const transfer = createPhoneTransfer({ rideId: ride.id, countryCode: 'US', passengerId: ride.personId });
  close = transfer.start();
  // The shown loading also covers the first look into the store, so both that and the first read
  // have ended here, even if the read failed.
  await untilState(transfer, (state) => !shownTransfer(state).loading);
  return { ...transfer, shown: () => shownTransfer(transfer.get()) };
}

/** The five seconds to the next read that nobody asked for. */
function passWait(waits: jest.SpiedFunction<typeof setTimeout>): void {
  // The spy must be in place before the timer is set, or there is no 5000 to find; lastIndexOf
  // then gives -1 and nothing happens. The real timer is cleared before its callback is run by
  // hand, so that it can't fire a second time later.
  const next = waits.mock.calls.map(([, ms]) => ms).lastIndexOf(5000);
  clearTimeout(waits.mock.results[next]?.value);
  waits.mock.calls[next]?.[0]();
}

/**
 * Only the post is refused. The read that follows it succeeds and still awaits the transfer, so
 * the error stays on screen and the report stays stored for the next press.
 */
async function leaveUnsentReport() {
  meet({ match: REPORT, refuse: { status: 503 } });
  const transfer = await open();
  await transfer.reportSent();
  return transfer;
}

test('a report is stored before it is sent, and a double tap sends one', async () => {
  const transfer = await open();
  const held = bench.world().switches.hold({ match: REPORT });
  // Both calls start before either has awaited anything through: the first sets submitting at once
  // and the second returns on seeing it.
  const taps = Promise.all([transfer.reportSent(), transfer.reportSent()]);
  await held.arrived;
  // The post is still held here, so a record found now was written before the reply. Its key is
  // the one posted, and revision 1 is the one the passenger saw.
  expect(await stored()).toMatchObject({ expected_revision: 1, idempotency_key: sentKeys()[0] });
  held.release();
  await taps;
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
  expect([sentKeys().length, await stored()]).toEqual([1, null]);
});

test('a report that arrives is told as sent on a full phone too, and as no new one after a restart', async () => {
  const before = await open();
  const answer = bench.world().switches.hold({ match: REPORT });
  const reporting = before.reportSent();
  await answer.arrived;
  // The disk fills up after the post has arrived and before its reply, so the removal of the
  // record is what meets the full disk.
  const secrets = await fillDisk();
  answer.release();
  await reporting;
  const sent = { settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null };
  expect(before.shown()).toMatchObject(sent);
  secrets.endProcess();
  // No error was shown, so the removal counted as done, yet the record is back once the process
  // has ended. The restart therefore begins with a report that has already arrived.
  expect(await stored()).not.toBeNull();
  const after = await open();
  // Loading ends before a read has dealt with the stored report. Awaiting a whole refresh makes
  // sure that the record has been judged and removed.
  await after.refresh();
  expect(after.shown()).toMatchObject(sent);
  expect([sentKeys().length, await stored()]).toEqual([1, null]);
});

test('a report whose reply is lost is proved after a restart, without a second post', async () => {
  const before = await open();
  meet({ match: REPORT, dropReply: true });
  // The read that should prove the report fails as well, so the transfer can't yet tell a lost
  // reply from a lost report.
  meet({ match: READ, refuse: { status: 503 } });
  await before.reportSent();
  expect(before.shown()).toMatchObject({ settlement: { state: 'AWAITING_TRANSFER' }, errorCode: expect.any(String) });
  expect(await stored()).not.toBeNull();

  const after = await open();
  // The read on opening already shows the report, so this press finds nothing awaited and posts
  // nothing.
  await after.reportSent();
  await after.refresh();
  expect(after.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
  expect([sentKeys().length, await stored()]).toEqual([1, null]);
});

// Both fates look the same at first: an awaited transfer and an error. Only the later read tells
// them apart: the first error goes away, the second is put back although that read succeeded.
test.each([
  ['arrived', { dropReply: true }, { settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null }],
  ['never left', { refuse: down }, { settlement: { state: 'AWAITING_TRANSFER' }, errorCode: expect.any(String) }],
])('a report that %s in a tunnel is told so while nobody touches the screen', async (_name, fate, told) => {
  const transfer = await open();
  const waits = jest.spyOn(globalThis, 'setTimeout');
  meet({ match: REPORT, ...fate });
  meet({ match: READ, refuse: down });
  await transfer.reportSent();
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'AWAITING_TRANSFER' }, errorCode: expect.any(String) });
  const reads = bench.seen(/payment-state$/).length;
  passWait(waits);
  // Nothing in the test calls refresh, so a further read can only come from the timer.
  await waitFor(() => expect(bench.seen(/payment-state$/).length).toBeGreaterThan(reads));
  await untilState(transfer, (state) => !shownTransfer(state).loading);
  expect(transfer.shown()).toMatchObject(told);
  expect(sentKeys()).toHaveLength(1);
});

test('a report that arrives is not told as failed by a read that began before it', async () => {
  const transfer = await leaveUnsentReport();
  const waits = jest.spyOn(globalThis, 'setTimeout');
  meet({ match: READ, refuse: down });
  // The refused read is what sets the five-second timer that passWait needs.
  await transfer.refresh();
  const [read, report] = [READ, REPORT].map((match) => bench.world().switches.hold({ match }));
  passWait(waits);
  await read?.arrived;
  const reporting = transfer.reportSent();
  await report?.arrived;
  // The order matters: the read began before the report and ends while the report is still held,
  // so it brings an awaited transfer in the middle of a submission.
  read?.release();
  await untilState(transfer, (state) => !shownTransfer(state).loading);
  // Loading ends before readAgain takes its last step, the one that can put an old failure back.
  // The pause lets that step run before the report is answered.
  await pause(0);
  report?.release();
  await reporting;
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
});

test.each([
  ['arrived', { dropReply: true }, 1],
  ['never left', { refuse: down }, 2],
])('a report from the receipt that %s is known to the rating below it', async (_name, fate, sent) => {
  const rating = await open();
  const closeRating = close;
  // With close emptied, the second open leaves the rating running; its own close is kept aside and
  // put back once the receipt has ended.
  close = () => {};
  const receipt = await open();
  meet({ match: REPORT, ...fate });
  // One refusal is for the receipt's read after its failed report, the other for the rating's
  // refresh below.
  meet({ match: READ, refuse: down, times: 2 });
  await receipt.reportSent();
  close();
  close = closeRating;
  // Spying only now leaves the receipt's timer out, so passWait can find only the rating's.
  const waits = jest.spyOn(globalThis, 'setTimeout');
  await rating.refresh();
  expect(rating.shown().errorCode).not.toBeNull();
  passWait(waits);
  await untilState(rating, (state) => shownTransfer(state).errorCode === null);
  await rating.reportSent();
  expect(rating.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
  // If the report arrived, the rating's press posts nothing: one post, one key. If it never left,
  // the rating sends the stored report again: two posts, still one key.
  expect([sentKeys().length, new Set(sentKeys()).size]).toEqual([sent, 1]);
});

// In the first case the rating remembers a report that has since arrived, and must take up the
// newer one from the store. In the second it still holds the settlement from before the reopening,
// while the stored report is for a later one.
test.each([
  ['knows one from before the transfer was reopened', ['lose', 'look', 'report', 'reopen', 'lose']],
  ['has not heard that the transfer was reopened', ['report', 'reopen', 'lose', 'miss']],
])('a report from the receipt that never left is sent by the rating below it, which %s', async (_name, steps) => {
  const rating = await open();
  const closeRating = close;
  close = () => {};
  const receipt = await open();
  const acts: Record<string, () => unknown> = {
    report: receipt.reportSent,
    lose() {
      meet({ match: REPORT, refuse: down });
      return receipt.reportSent();
    },
    look: rating.refresh,
    reopen() {
      bench.operate('transfer_reopened');
      return receipt.refresh();
    },
    async miss() {
      meet({ match: READ, refuse: down });
      // This read is refused, so the press after it works from the outdated settlement. It must
      // neither send nor remove the stored report, which the final refresh and press still need.
      await rating.refresh();
      await rating.reportSent();
    },
  };
  for (const step of steps) await acts[step]?.();
  close();
  close = closeRating;
  await rating.refresh();
  await rating.reportSent();
  expect(rating.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
});

test('details whose first read fails come by themselves', async () => {
  meet({ match: READ, refuse: { status: 503 } });
  const transfer = await open();
  expect(transfer.shown().settlement).toBeNull();
  // Here the five seconds really pass, as passWait isn't used; hence the longer time limit of this
  // test.
  await untilState(transfer, (state) => shownTransfer(state).settlement !== null);
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'AWAITING_TRANSFER' }, errorCode: null });
}, 30_000);

test('a token renewed by another request hides no details and holds up no report', async () => {
  const transfer = await open();
  bench.world().operations.run('expire_tokens');
  // Renewing a token must not count as another sign-in, or shownTransfer would hide the settlement
  // and reportSent would return at once.
  await usersAPI.getMe();
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'AWAITING_TRANSFER' }, errorCode: null });
  await transfer.reportSent();
  expect(transfer.shown().settlement?.state).toBe('PASSENGER_REPORTED_SENT');
});

test('a report that never arrived goes again under its own key, and only on a press', async () => {
  await leaveUnsentReport();
  const transfer = await open();
  // Opening loads the stored report and reads the settlement, but posts nothing by itself.
  expect(sentKeys()).toHaveLength(1);
  await transfer.reportSent();
  expect(sentKeys()).toEqual([sentKeys()[0], sentKeys()[0]]);
  expect(settlementOf(bench.world(), ride).transfer?.state).toBe('PASSENGER_REPORTED_SENT');
});

test("a report that never arrived goes again also while the phone's store can't be read", async () => {
  const transfer = await leaveUnsentReport();
  const read = jest.spyOn(secureStore, 'getItem').mockRejectedValue(new Error('busy'));
  // The report is still in memory, so an unreadable store doesn't block it and it goes out under
  // the same key.
  await transfer.reportSent();
  read.mockRestore();
  // With the store readable again, this read judges the arrived report once more and takes its
  // record away.
  await transfer.refresh();
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
  expect([sentKeys().length, new Set(sentKeys()).size, await stored()]).toEqual([2, 1, null]);
});

test('a stored report makes way for no other, and only its own proof removes it', async () => {
  const [passengerId, rideId] = [ride.personId, ride.id];
  const reportWith = (idempotencyKey: string) =>
    buildPassengerPhoneTransferActionIntent({
      passengerId,
      rideId,
      countryCode: ' us ',
      settlementId: OTHER_ID,
      expectedRevision: 1,
      idempotencyKey,
      recordedAt: '2026-05-05T12:00:00Z',
    }) as PhoneTransferActionIntent;
  // The two reports differ only in their key, so the key alone decides which of them the store
  // accepts or removes.
  const [first, second] = [reportWith(OTHER_ID), reportWith(rideId)];
  const save = savePassengerPhoneTransferActionIntent;
  const clear = clearPassengerPhoneTransferActionIntent;
  // Saving the same report twice is fine. The second is turned away while the first is stored, and
  // can't clear it either.
  expect([await save(first), await save(first), await save(second), await clear(second)]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  const load = () => loadPassengerPhoneTransferActionIntent({ passengerId, rideId });
  expect(await load()).toEqual({ status: 'PENDING', intent: first });
  // Clearing a report that is already gone also succeeds, so a repeated clear does no harm.
  expect([await clear(first), await clear(first), await load()]).toEqual([true, true, { status: 'ABSENT' }]);
  await secureStore.setItem(storeKey(), '{');
  // Text that isn't JSON counts as a store failure and not as INVALID_INTENT, so the transfer
  // looks again at the next press instead of treating the record as invalid for good.
  expect(await load()).toEqual({ status: 'UNREADABLE', reason: 'STORAGE_UNAVAILABLE' });
});

test('nothing is sent when the report cannot be stored', async () => {
  const transfer = await open();
  // The write reports success but keeps nothing. Saving must notice this, because a report that
  // isn't stored couldn't be repeated under its key after a restart.
  jest.spyOn(secureStore, 'setItem').mockResolvedValue();
  await transfer.reportSent();
  expect([sentKeys(), transfer.shown().errorCode]).toEqual([[], 'phone_transfer_action_memory_unavailable']);
});

test('a reported transfer is never asked for again by a read that met the report', async () => {
  const transfer = await open();
  const body = { ride_id: ride.id, phone_transfer_settlement: transfer.shown().settlement };
  // The late reply carries the settlement as it was before the report, with the lower revision.
  const slowRead = bench.world().switches.hold({ match: READ, refuse: { status: 200, body } });
  const slowReport = bench.world().switches.hold({ match: REPORT });
  const reporting = transfer.reportSent();
  await slowReport.arrived;
  const reading = transfer.refresh();
  await slowRead.arrived;
  slowReport.release();
  await reporting;
  expect(transfer.shown().settlement?.state).toBe('PASSENGER_REPORTED_SENT');
  // The old settlement arrives last and must not replace the reported one; the refresh after it
  // confirms this with a current read.
  slowRead.release();
  await reading;
  await transfer.refresh();
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
});

test("after one failure of the phone's store the next press reports", async () => {
  const read = jest.spyOn(secureStore, 'getItem').mockRejectedValueOnce(new Error('busy'));
  const transfer = await open();
  read.mockRestore();
  await transfer.reportSent();
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });

  bench.operate('transfer_reopened');
  await transfer.refresh();
  // The failed write leaves no report in memory, so nothing is posted. The next press lifts the
  // block, makes a report and stores it.
  const write = jest.spyOn(secureStore, 'setItem').mockRejectedValueOnce(new Error('busy'));
  await transfer.reportSent();
  expect(transfer.shown().settlement?.state).toBe('AWAITING_TRANSFER');
  write.mockRestore();
  await transfer.reportSent();
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
});

const reported = {
  state: 'PASSENGER_REPORTED_SENT',
  requires_passenger_action: false,
  requires_driver_action: true,
  passenger_safe_next_action: 'WAIT_FOR_DRIVER_CONFIRMATION',
  driver_safe_next_action: 'CONFIRM_RECEIVED_OR_REPORT_PROBLEM',
};
// The passenger saw revision 1. The first reply has revision 2 but still awaits the transfer; the
// second says reported but is still at revision 1. Either alone is enough to reject it.
test.each([
  ['still awaits it', { revision: 2 }],
  ['is as old as what the passenger saw', reported],
])('a reply that %s is no success', async (_name, changes) => {
  const transfer = await open();
  meet({ match: REPORT, refuse: { status: 200, body: { ...transfer.shown().settlement, ...changes } } });
  await transfer.reportSent();
  expect(transfer.shown().errorCode).toBe('phone_transfer_stale_action_response');
  // Such a reply proves nothing, so the report must stay stored for another try under the same
  // key.
  expect(await stored()).not.toBeNull();
});

test.each([
  ['an outdated report makes way', {}, true, null],
  ['so does a damaged one that is outdated', { idempotency_key: 'torn' }, true, null],
  ['a damaged one that may still count blocks', { idempotency_key: 'torn' }, false, 'memory_unavailable'],
  ['one of another settlement blocks', { settlement_id: OTHER_ID }, true, 'scope_mismatch'],
  ['one of another country blocks', { country_code: 'TJ' }, true, 'scope_mismatch'],
  ['one from a later revision blocks', { expected_revision: 9 }, true, 'scope_mismatch'],
])('%s', async (_name, damage, isReopened, code) => {
  await leaveUnsentReport();
  // Overlays the damage on a real record, so that only the named field is wrong.
  await secureStore.setItem(storeKey(), JSON.stringify({ ...(await stored()), ...damage }));
  if (isReopened) bench.operate('transfer_reopened');
  const transfer = await open();
  await transfer.refresh();
  await transfer.reportSent();
  expect(transfer.shown()).toMatchObject({
    errorCode: code && `phone_transfer_action_${code}`,
    settlement: { state: code ? 'AWAITING_TRANSFER' : 'PASSENGER_REPORTED_SENT' },
  });
  // The first post always adds one key. A report that makes way is followed by a new one with its
  // own key, giving two; a blocked press posts nothing, leaving one.
  expect(new Set(sentKeys()).size).toBe(code ? 1 : 2);
});

test('a token renewed by the read or by the report leaves the settlement on screen', async () => {
  meet({ match: READ, expireTokens: true });
  const transfer = await open();
  expect(transfer.shown().settlement?.state).toBe('AWAITING_TRANSFER');
  // The sign-in is compared before and after the request, so a renewal in the middle of it must
  // leave that number alone.
  meet({ match: REPORT, expireTokens: true });
  await transfer.reportSent();
  expect(transfer.shown()).toMatchObject({ settlement: { state: 'PASSENGER_REPORTED_SENT' }, errorCode: null });
});

test('a busy server leaves the details, a refusal takes them away', async () => {
  const transfer = await open();
  // A 429 leaves the settlement held and only adds its code, while the 404 below makes refresh
  // drop what was held.
  meet({ match: READ, refuse: { status: 429, body: { detail: { error_code: 'SLOW_DOWN' } } } });
  await transfer.refresh();
  expect(transfer.shown()).toMatchObject({ errorCode: 'SLOW_DOWN', unresolved: true });
  meet({ match: READ, refuse: { status: 404 } });
  await transfer.refresh();
  expect(transfer.shown().settlement).toBeNull();
});
