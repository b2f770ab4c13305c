/*
 * Checks the cancellation rules and the fee message on plain objects and stubbed calls, with no
 * server or files. The fixtures agree on ride, passenger, country and sign-in, and the cases then
 * break that agreement or change a status to see which proof still holds.
 */
import {
  beginPassengerRideCancellationFinalization,
  claimPassengerRideCancellationExitOwner,
  executePassengerRideCancellationAttempt,
  isPassengerFareCancellationAvailable,
} from './cancellation_rules';
import { waitCompensationMessage } from './wait_compensation';

const scope = { screenEpoch: 3, rideId: 'r', passengerId: 'p', countryCode: 'TJ', authGeneration: 1 };
const intent = {
  ride_id: 'r',
  owner_passenger_id: 'p',
  country_code: 'TJ',
  auth_generation: 1,
  recorded_at: '2026-01-01T00:00:00Z',
  cancellation_idempotency_key: 'k',
};
const rideThat = (status: string, more = {}) => ({ id: 'r', passenger_id: 'p', region: 'TJ', status, ...more });
const receipt = { ride_id: 'r', passenger_id: 'p', country_code: 'TJ', mutation_replayed: false };
const done = { ...receipt, reconciliation_status: 'COMPLETED' };
const committed = { ...done, receipt_status: 'COMMITTED', result: 'CANCELLED', event_id: 'e', event_version: 2 };
const rejected = { ...done, receipt_status: 'NOT_FOUND', result: 'REJECTED' };

// Columns are receipt, ride, expected disposition and source. 'UNREADABLE' marks a receipt that
// isn't accepted for this intent, so the ride isn't even read. With event_version '2' the receipt
// is the intent's but gives no verdict, so even a cancelled ride stays 'UNKNOWN'.
test.each([
  [committed, rideThat(' Canceled '), 'CANCELLED', 'RECEIPT'],
  [committed, rideThat('matching'), 'UNKNOWN', 'RECEIPT'],
  [committed, rideThat('ongoing'), 'UNKNOWN', 'RECEIPT'],
  [committed, rideThat('cancelled', { passenger_id: 'other' }), 'UNKNOWN', 'RECEIPT'],
  [committed, rideThat('cancelled', { country_code: 'UZ' }), 'UNKNOWN', 'RECEIPT'],
  [{ ...committed, event_version: '2' }, rideThat('cancelled'), 'UNKNOWN', 'RECEIPT'],
  [{ ...committed, mutation_replayed: true }, rideThat('cancelled'), 'UNKNOWN', 'UNREADABLE'],
  [{ ...committed, ride_id: 'other' }, rideThat('cancelled'), 'UNKNOWN', 'UNREADABLE'],
  [rejected, rideThat('ongoing'), 'NO_LONGER_PERMITTED', 'RECEIPT'],
  [rejected, rideThat('cancelled'), 'CANCELLED', 'RECEIPT'],
  [rejected, rideThat('accepted'), 'UNKNOWN', 'RECEIPT'],
])('a reply that proves nothing leaves it to receipt and ride (%#)', async (read, ride, disposition, source) => {
  const outcome = await executePassengerRideCancellationAttempt({
    intent,
    scope,
    // The right ride, but not cancelled, so the reply is passed over. A cancelled one would end
    // the attempt with source 'PATCH' and leave both readers uncalled.
    cancelRide: async () => rideThat('ongoing'),
    readCancellationResult: async () => read,
    readRide: async () => ride,
  });
  expect(outcome).toMatchObject({ disposition, source });
});

test('the exit belongs to one step, and moves only forward', () => {
  const step = { intent, scope };
  const claim = { ...step, currentOwner: null, candidate: rideThat('cancelled') };
  expect(claimPassengerRideCancellationExitOwner({ ...claim, candidate: rideThat('accepted') })).toBeNull();
  const owner = claimPassengerRideCancellationExitOwner(claim);
  // Same key, but epoch 4 against the owner's 3: the later step gets null and doesn't take the
  // exit over.
  const later = { ...claim, currentOwner: owner, scope: { ...scope, screenEpoch: 4 } };
  expect(claimPassengerRideCancellationExitOwner(later)).toBeNull();
  const finalizing = beginPassengerRideCancellationFinalization({ ...step, owner });
  expect(finalizing?.phase).toBe('FINALIZING');
  // The phase is no longer 'CLAIMED', so a second start yields null and the finalization can't run
  // twice.
  expect(beginPassengerRideCancellationFinalization({ ...step, owner: finalizing })).toBeNull();
});

test('only a ride that has not started can be cancelled', () => {
  // The order matters: the first five are the ones that may be cancelled, so 'driver_arrived'
  // passes while 'arrived', 'ongoing' and the empty status don't.
  const statuses = ['requested', 'matching', 'matched', 'accepted', 'driver_arrived', 'arrived', 'ongoing', ''];
  const isAvailable = (rideStatus: string) =>
    isPassengerFareCancellationAvailable({ rideServerFresh: true, cancelRideBusy: false, rideStatus });
  expect(statuses.filter(isAvailable)).toEqual(statuses.slice(0, 5));
});

test('a fee from the card names both amounts, and no Bonus is no fee', () => {
  // The two amounts differ so that the test shows which one is told: 2.5 becomes '2.50 TJS', and
  // the 9 must not appear.
  const fee = { charged_amount: 2.5, paid_wait_fee: 9, currency: 'TJS' };
  const card = { status: 'compensated', collection_source: 'Card', ...fee };
  expect(waitCompensationMessage({ ...card, amount_bonus: '3' })?.values).toEqual({
    amount: '2.50 TJS',
    bonus: '3.00',
  });
  expect(waitCompensationMessage({ ...card, amount_bonus: 0 })).toBeNull();
});
