/*
 * Tests the readers of payment states, receipts, cash handovers and phone transfers against
 * records from a simulated local service. A test brings a ride to some state through the bench or
 * by writing to its settlement, builds the record anew and gives it to a reader. It then breaks
 * one field at a time through overlooked and expects an empty list, which means that each break
 * was refused. The helpers fetch the world from the one shared bench at each use, so a change to a
 * ride shows in the next read.
 */
import { paymentState, receiptRecord } from '../../local_service/payments/payment_records';
import { settlementOf } from '../../local_service/payments/settlement';
import { fourDecimals } from '../../local_service/rides/fares';
import type { Ride } from '../../local_service/rides/ride';
import { cancelRide, goOnUntil } from '../../local_service/rides/ride_life';
import { rideRecord } from '../../local_service/rides/ride_record';
import { rides } from '../../local_service/rides/rides';
import { ridesAPI } from '../core_api/endpoints/rides_api';
import { paidRidesBench } from '../test_kit/paid_rides';
import { moneyText } from './exact_money_text';
import { parsePassengerHistoryPaymentTruth } from './history/payment_truth';
import {
  doesPassengerCashHandoverResponseProveAction,
  doesPassengerCashHandoverRideReadProveAction,
} from './rating/cash_handover';
import { type PassengerReceipt, parsePassengerReceiptReadModel, parsePilotReceipt } from './receipt/receipt_read_model';
import { receiptView } from './receipt/receipt_view';
import {
  normalizePassengerPhoneTransferSettlement,
  shouldInvalidatePassengerPhoneTransferReadFailure,
} from './transfer/settlement_record';

const bench = paidRidesBench();
/**
 * A well-formed id, so that a refusal comes from the mismatch and not from the form.
 */
const OTHER_ID = '11111111-1111-4111-8111-111111111111';

/**
 * The keys are dotted paths into the record, with array positions as plain numbers.
 */
type Changes = Record<string, unknown>;

/** A copy with the fields at these dotted paths changed; undefined removes one. */
function changed<T>(record: T, changes: Changes): T {
  // The round trip through JSON copies deeply, so the valid record stays whole for the next break.
  const copy = JSON.parse(JSON.stringify(record));
  for (const [path, value] of Object.entries(changes)) {
    const names = path.split('.');
    const last = names.pop() as string;
    // Walks to the object that holds the last name, then sets it there. For
    // 'receipt.line_items.0.amount' it goes through receipt, line_items and item 0, and replaces
    // amount. The objects on the way must exist or this throws; an index one past the end appends
    // an item.
    names.reduce((holder, name) => holder[name], copy)[last] = value;
  }
  // The second round trip drops the keys that were set to undefined, so they are really absent and
  // not just empty.
  return JSON.parse(JSON.stringify(copy));
}

/** Breaks one field at a time, and names those that the reader lets through. */
const overlooked = <T>(valid: T, read: (record: T) => unknown, breaks: Changes) => {
  // Without this check a reader that refuses everything would pass, since an empty list would then
  // prove nothing.
  expect(read(valid)).not.toBeNull();
  // Each break starts from the valid record, so a refusal can be laid to that one field. A truthy
  // result puts the path in the list, and a failing test thus names the field.
  return Object.entries(breaks).flatMap(([path, value]) => (read(changed(valid, { [path]: value })) ? [path] : []));
};

const stateOf = (ride: Ride) => paymentState(bench.world(), ride);
/**
 * The payment state is replaced inside an otherwise valid ride record, and the ride's own
 * passenger does the asking.
 */
const truthOf = (ride: Ride, payment_state: unknown = stateOf(ride)) =>
  parsePassengerHistoryPaymentTruth({ ...rideRecord(bench.world(), ride), payment_state }, ride.personId);
/**
 * The status can be given apart from the ride, to test a receipt against a status that does not
 * fit it.
 */
const receiptOf = (ride: Ride, reply: unknown = receiptRecord(bench.world(), ride), rideStatus: string = ride.status) =>
  parsePassengerReceiptReadModel(reply, { rideId: ride.id, passengerId: ride.personId, rideStatus });

/**
 * Writes the report straight into the settlement. For a ride without a transfer the changes land
 * in a throwaway object and nothing happens.
 */
function reportTransfer(ride: Ride): void {
  const { transfer } = settlementOf(bench.world(), ride);
  Object.assign(transfer ?? {}, { state: 'PASSENGER_REPORTED_SENT', reportedAt: ride.updatedAt, revision: 2 });
}

test('only plain decimal text is an amount', () => {
  // Blanks around the text are trimmed and decimals are padded: ' 3.1 ' gives the parts 3 and 1,
  // and so 3.1000.
  expect(['12', ' 3.1 ', '0', '0.0001'].map(moneyText)).toEqual(['12.0000', '3.1000', '0.0000', '0.0001']);
  // filter keeps what moneyText accepts, so the empty list means that all were refused: '01' for
  // its leading zero, '1.23456' for its fifth decimal, 12.5 for being a number.
  expect(['01', '1.', '.5', '-1', '1e3', '1.23456', '', 12.5, null].filter(moneyText)).toEqual([]);
});

describe('what the history says was paid', () => {
  test('cash is confirmed only by the driver, and by figures that all agree', () => {
    const ride = bench.endedRide('cash');
    const total = fourDecimals(ride.total);
    // Before the driver confirms, the truth is already there, only unconfirmed.
    expect(truthOf(ride)).toMatchObject({ totalPayableAmount: total, nonBonusFiatConfirmed: false });
    // A confirmed amount on unconfirmed cash contradicts itself, even though the figure is the
    // right one.
    expect(truthOf(ride, changed(stateOf(ride), { 'non_bonus_fiat_remainder.confirmed_amount': total }))).toBeNull();
    // The breaks below need this confirmed state: only now is a confirmed amount of null an error.
    settlementOf(bench.world(), ride).cash = 'received';
    expect(truthOf(ride)).toMatchObject({ paymentMethod: 'cash', currency: 'USD', nonBonusFiatConfirmed: true });
    expect(parsePassengerHistoryPaymentTruth(rideRecord(bench.world(), ride), OTHER_ID)).toBeNull();
    // Most breaks change one side of a pair, such as the method at the top but not in the receipt.
    // The total is sent as a number of the right value and must fail for its type alone. The added
    // remainder line repeats the correct amount, but a second line with such a code leaves no
    // single amount to compare.
    expect(
      overlooked(stateOf(ride), (state) => truthOf(ride, state), {
        schema: 'unified_ride_payment_state_v2',
        version: '1',
        ride_id: OTHER_ID,
        passenger_id: OTHER_ID,
        ride_status: 'cancelled',
        read_only: 'true',
        no_ledger_movement: false,
        frontend_financial_truth_allowed: true,
        payment_method: 'card',
        payment_method_status: 'paid',
        currency: 'TJS',
        is_split_ride: true,
        phone_transfer_settlement: {},
        'final_fare.amount': '0.01',
        'non_bonus_fiat_remainder.required_amount': '0.01',
        'non_bonus_fiat_remainder.confirmed_amount': null,
        'non_bonus_fiat_remainder.terminal_truth_ready': false,
        'non_bonus_fiat_remainder.blocker_code': 'FARE_OPEN',
        'non_bonus_fiat_remainder.payment_method': 'card',
        'non_bonus_fiat_remainder.status': ' ',
        'receipt.receipt_kind': 'estimate',
        'receipt.receipt_available': false,
        'receipt.receipt_status': 'pending',
        'receipt.ride_cancelled': true,
        'receipt.total_payable_amount': ride.total / 100,
        'receipt.phone_transfer_party_confirmed': true,
        'receipt.line_items.0.amount': '0.01',
        'receipt.line_items.1.amount': '0.01',
        'receipt.line_items.2': { code: 'cash_card_remainder', amount: total },
      }),
    ).toEqual([]);
  });

  test('a transfer goes through its states, and its recipient stays hidden', () => {
    // The Bonus of 2 makes this a split ride, so the expected money part at the end is the total
    // less 200 cents.
    const ride = bench.endedRide('phone_transfer', { bonus: 2 });
    // Each truth is taken before the next step, because the ride moves on and an earlier state
    // cannot be read again.
    const seen = [truthOf(ride)];
    reportTransfer(ride);
    seen.push(truthOf(ride));
    bench.operate('driver_disputes_transfer');
    seen.push(truthOf(ride));
    bench.operate('driver_confirms_payment');
    // The last truth is read here, after the driver's confirmation; a dispute before it does not
    // stand in the way.
    expect([...seen, truthOf(ride)]).toMatchObject([
      { phoneTransferState: 'AWAITING_TRANSFER', nonBonusFiatConfirmed: false, passengerBonusDebit: '2.0000' },
      { phoneTransferState: 'PASSENGER_REPORTED_SENT', nonBonusFiatConfirmed: false },
      { phoneTransferState: 'PROBLEM_REPORTED', nonBonusFiatConfirmed: false },
      { nonBonusFiatConfirmed: true, nonBonusFiatAmount: fourDecimals(ride.total - 200) },
    ]);
    // The transfer is confirmed by now, so a missing stamp, a false terminal flag or a reported
    // problem each contradict its state. The whole fare as expected amount is too much by the
    // Bonus. The map puts the settlement's path before each name.
    const masked = Object.entries({
      schema: 'ride_phone_transfer_settlement_v2',
      version: 2,
      settlement_id: ' ',
      ride_id: OTHER_ID,
      payment_method: 'CASH',
      country_code: 'USA',
      terminal_truth_ready: false,
      recipient_revealed_for_exact_settlement: true,
      currency_code: 'TJS',
      expected_amount: fourDecimals(ride.total),
      revision: 0,
      terminal: false,
      party_confirmed: false,
      'recipient.identifier': '+12695550199',
      transfer_comment: 'Ride',
      passenger_reported_sent_at: null,
      driver_confirmed_received_at: null,
      problem_reported_at: ride.updatedAt,
      problem_code: 'OTHER',
    }).map(([path, value]) => [`phone_transfer_settlement.${path}`, value]);
    // These breaks lie outside the settlement, in the remainder and receipt that have to agree
    // with it. The amount 1.5 is refused for being a number, whatever line it stands on.
    expect(
      overlooked(stateOf(ride), (state) => truthOf(ride, state), {
        ...Object.fromEntries(masked),
        'non_bonus_fiat_remainder.status': 'passenger_reported_sent',
        'non_bonus_fiat_remainder.confirmed_amount': '0.01',
        'receipt.phone_transfer_party_confirmed': false,
        'receipt.line_items.2.amount': 1.5,
        'receipt.line_items.3.amount': '0',
      }),
    ).toEqual([]);
  });

  test('a captured card is never called confirmed', () => {
    // Starts from cash that the driver has not confirmed, so the confirmed amount is empty, as the
    // card needs it to be.
    const ride = bench.endedRide('cash');
    // Method and status change wherever they are repeated, since a change in one place would be
    // refused. The differing case of CARD and card, captured and Captured, shows that words are
    // normalised before they are compared.
    const card = changed(stateOf(ride), {
      payment_method: 'CARD',
      payment_method_status: 'captured',
      'receipt.payment_method': 'card',
      'receipt.payment_method_status': 'Captured',
      'non_bonus_fiat_remainder.payment_method': 'card',
      'non_bonus_fiat_remainder.status': 'card_captured',
    });
    expect(truthOf(ride, card)).toMatchObject({ paymentMethod: 'card', nonBonusFiatConfirmed: false });
    // A captured payment with a deferred remainder tells two stories and is refused.
    expect(truthOf(ride, changed(card, { 'non_bonus_fiat_remainder.status': 'card_deferred' }))).toBeNull();
  });

  test('a cancelled ride tells only the Bonus that came back', () => {
    // The order matters: the ride must exist before its payment is set, and the Bonus must be set
    // aside before the cancellation can give it back.
    bench.operate('add_ride');
    bench.operate('ride_is_paid_by', { method: 'cash', bonus: 1.5 });
    const ride = bench.newest();
    cancelRide(rides(bench.world()), ride, 'passenger', 'passenger_cancelled');
    // toEqual allows no further fields, so a fare or a currency on a cancelled ride would fail
    // here.
    expect(truthOf(ride)).toEqual({ status: 'cancelled_release', bonusReleasedAmount: '1.5000' });
    // The receipt reader gives null for the same ride.
    expect(receiptOf(ride)).toBeNull();
    // The state has no receipt yet, so its line items must stay empty and a single fare line is
    // enough for refusal.
    expect(
      overlooked(stateOf(ride), (state) => truthOf(ride, state), {
        'receipt.receipt_status': 'available_backend_read_model',
        'receipt.ride_cancelled': false,
        'receipt.line_items': [{ code: 'ride_fare', amount: '1' }],
      }),
    ).toEqual([]);
    // Builds the other permitted shape, a cancelled split ride with a receipt. Its line says '1.5'
    // while the refund says 1.5000, and the two must count as equal.
    const withReceipt = changed(stateOf(ride), {
      'receipt.receipt_available': true,
      'receipt.receipt_status': 'available_backend_read_model',
      'receipt.is_split_ride': true,
      'receipt.payment_method': 'cash',
      'receipt.phone_transfer_party_confirmed': false,
      'receipt.line_items': [{ code: 'bonus_released_unused', amount: '1.5' }],
    });
    // A refund of 2 no longer matches the line of 1.5. The unused authorization must be an amount
    // of zero, so null fails as well. Removing receipt_available takes away the field that chooses
    // between the receipt shapes.
    expect(
      overlooked(withReceipt, (state) => truthOf(ride, state), {
        'cancellation_refund.bonus_release_status': 'not_released',
        'cancellation_refund.bonus_released_amount': '2',
        'cancellation_refund.cash_card_refund_status': 'provider_refund_unavailable',
        'cancellation_refund.unused_authorization_released_amount': null,
        'cancellation_refund.unused_authorization_release_status': 'released',
        'cancellation_refund.provider_refund_status': 'refunded',
        'cancellation_refund.ride_cancelled': false,
        'cancellation_refund.bonus_release_no_ledger': false,
        'cancellation_refund.no_fake_refund_success': false,
        is_split_ride: false,
        'receipt.receipt_available': undefined,
        'receipt.receipt_status': 'cancelled_no_payment_receipt',
        'receipt.ride_cancelled': false,
        'receipt.is_split_ride': false,
        'receipt.payment_method': 'card',
        'receipt.phone_transfer_party_confirmed': true,
      }),
    ).toEqual([]);
  });

  test("every ride of the ready passenger's past has its truth", () => {
    // The filter keeps the rides that the reader refuses, so a failure shows which they are.
    const history = rides(bench.world()).historyOf(bench.maya());
    expect(history.filter((ride) => !truthOf(ride))).toEqual([]);
  });
});

describe('receipts', () => {
  // t gives back the last part of a key, so 'rides.receipt.baseFare' would become baseFare, and
  // rows can be looked up without real translations.
  const reader = { t: (key: string) => key.replace(/.*\./, ''), language: 'en', mobileContext: null } as const;
  // The cast hides a null, so the changes given here must leave a receipt that the reader still
  // accepts. A record passed as the third argument replaces the ride's record entirely.
  const viewOf = (ride: Ride, changes: Changes = {}, record: Changes = rideRecord(bench.world(), ride)) => {
    const receipt = receiptOf(ride, changed(receiptRecord(bench.world(), ride), changes)) as PassengerReceipt;
    return receiptView(receipt, record, ride.id, reader);
  };
  // If a label occurs twice, the last row wins.
  const byLabel = (rows: { label: string; value: string }[]) =>
    Object.fromEntries(rows.map(({ label, value }) => [label, value]));

  // The third value holds the breaks that fit only that method, since the lines of the two
  // receipts differ.
  test.each([
    ['cash', 0, { 'line_items.1.amount': '0.01', 'line_items.2': { code: 'bonus_fare_portion', amount: '0' } }],
    ['phone_transfer', 2, { 'line_items.1.amount': '0', 'line_items.4.code': 'tip' }],
  ] as const)('one paid by %s with %d Bonus is refused for any field that is off', (method, bonus, own) => {
    const ride = bench.endedRide(method, { bonus });
    // undefined makes the default reply apply, so only the status is wrong here.
    expect(receiptOf(ride, undefined, 'cancelled')).toBeNull();
    // bonus === 0 is the opposite of the true split flag in both rows: true for the ride without
    // Bonus, false for the one with 2. The first line's amount has the right value but is a
    // number, and is refused for that.
    expect(
      overlooked<unknown>(receiptRecord(bench.world(), ride), (reply) => receiptOf(ride, reply), {
        ...own,
        schema: 'ride_payment_receipt_read_model_v2',
        generated_from_backend_truth: false,
        ride_id: OTHER_ID,
        passenger_id: OTHER_ID,
        ride_cancelled: true,
        receipt_available: undefined,
        payment_method: 'wallet',
        payment_method_status: ' ',
        is_split_ride: bonus === 0,
        total_payable_amount: '0.01',
        'pricing_details.currency': 'US',
        'line_items.0.amount': ride.total / 100,
      }),
    ).toEqual([]);
  });

  test("a company's ride must add up to the last decimal", () => {
    const ride = bench.endedRide('phone_transfer', { bonus: 2, isPilot: true });
    // Unlike the other receipt reader, this one takes the whole ride record and finds the ids and
    // status there.
    const read = (reply: unknown) => parsePilotReceipt(reply, rideRecord(bench.world(), ride));
    const valid = receiptRecord(bench.world(), ride);
    expect(read(valid)?.currency).toBe('USD');
    // The same receipt is refused while the ride is still in progress.
    expect(parsePilotReceipt(valid, { ...rideRecord(bench.world(), ride), status: 'in_progress' })).toBeNull();
    // The Bonus of 2.0001 is off by the smallest step that four decimals can show. A currency in
    // small letters and an approval of 1 instead of true are refused too, so this reader does not
    // mend such values.
    expect(
      overlooked<unknown>(valid, read, {
        schema: 'ride_payment_receipt_read_model_v1',
        passenger_id: OTHER_ID,
        total_payable_amount: '0.00',
        ride_id: OTHER_ID,
        payment_mode: 'cash',
        'pricing_details.currency': 'usd',
        'pilot_funding.approved': 1,
        'pilot_funding.accounting_ready': false,
        'pilot_funding.passenger_paid_amount': '1.0000',
        'pilot_funding.model_version': 1,
        'pilot_funding.bonus_fiat': '2.0001',
        'pilot_funding.bonus_amount': '0.0000',
        'pilot_funding.bonus_state': 'HELD',
        'pilot_funding.passenger_payable_amount': '1.0000',
      }),
    ).toEqual([]);
    // The schema name ending in v1 is refused above when it is changed alone. Together with a
    // company part equal to the whole fare it is accepted.
    const first = {
      schema: 'ride_payment_receipt_read_model_v1',
      'pilot_funding.company_funded_amount': fourDecimals(ride.total),
    };
    expect(read(changed(valid, first))).not.toBeNull();
  });

  test('the parts of a fare with a paid wait make the final fare', () => {
    const ride = bench.endedRide('cash', { waited: 130 });
    const fare = byLabel(viewOf(ride).fare);
    // parseFloat reads the number before the currency, so '0.50 USD' gives 50 cents. Rounding is
    // needed because 0.29 * 100 is 28.999999999999996 in floating point. A missing row gives NaN,
    // which fails the comparison.
    const cents = (label: string) => Math.round(Number.parseFloat(fare[label] ?? '') * 100);
    expect(fare).toMatchObject({ paidWaitFare: '0.50 USD', fareChange: '0.50 USD' });
    // The 50 is the fare for the paid wait in cents, and the parts are added as whole cents.
    expect(cents('baseFare') + cents('distanceFare') + cents('timeFare') + 50).toBe(ride.total);
    // The accepted fare does not contain the wait yet, so it is 50 cents below the final one.
    expect([cents('acceptedFare') + 50, cents('finalFare')]).toEqual([ride.total, ride.total]);
  });

  test('the split that a passenger agrees to for a new stop is the one on the receipt', async () => {
    bench.operate('add_ride', { status: 'accepted' });
    bench.operate('ride_is_paid_by', { method: 'cash', bonus: 2 });
    const ride = bench.newest();
    // Id and version are taken once, before the quote, and used both to prepare it and to accept
    // it.
    const change = { rideId: ride.id, expectedVersion: ride.version };
    const mutation = { lat: ride.pickup.lat - 0.004, lon: ride.pickup.lon, address: null, label: 'Passenger stop' };
    const prepared = await ridesAPI.prepareRouteQuote({ ...change, mutationType: 'ADD_STOP', mutation });
    await ridesAPI.acceptRouteQuote({ ...change, prepared });
    // The ride has to be completed before there is a receipt to compare with the quote.
    goOnUntil(rides(bench.world()), ride, 'completed');
    // The cash row must repeat the exact text from the quote, so a difference in rounding would
    // show. Without a split the list is empty and the test fails.
    expect(byLabel(viewOf(ride).split ?? [])).toEqual({
      cashRemainder: `${prepared.payment_composition.next_amount_exact} USD`,
      bonusUsed: '2.00 Bonus',
    });
  });

  test('what the server leaves out shows as missing, and a shortfall as it is stated', () => {
    const ride = bench.endedRide('cash');
    // The broken pricing details are accepted and only show as gaps. The waiting lines add up: 0.7
    // and 0.1050 make 0.8050, shown as 0.81 USD.
    const view = viewOf(
      ride,
      {
        pricing_details: { currency: 'usd', final_fare: 'soon', paid_wait_seconds: 119 },
        'line_items.2': { code: 'waiting_fee', amount: '0.7' },
        'line_items.3': { code: 'paid_stop_wait_fee_included', amount: '0.1050' },
        'line_items.4': { code: 'platform_bonus_fee', amount: '1.0050' },
        'line_items.5': { code: 'toll', label: 'Bridge', amount: '1.0050' },
        terminal_reconciliation: { status: 'RECONCILIATION_REQUIRED', shortfall_amount: '1.5' },
      },
      {
        duration_seconds: 90,
        country_code: 'TJ',
        distance_meters: '1500',
        vehicle_plate: '01 AB',
        driver_name: 'Ali Vali',
      },
    );
    // A final fare of 'soon' is no amount, so the row shows the receipt's total instead.
    expect(byLabel(view.fare)).toMatchObject({ baseFare: '-', serviceFee: '-', finalFare: view.total });
    // The minutes are not rounded alike: a ride of 90 seconds shows as 2 min, a wait of 119
    // seconds as 1 min.
    expect(byLabel(view.tiles)).toEqual({ distance: '1.5 km', time: '2 min', wait: '1 min\n0.81 USD' });
    expect(byLabel(view.details)).toMatchObject({ driver: 'Ali', vehicle: '01 AB', completed: '-' });
    // The same 1.0050 shows as 1.00 in Bonus but 1.01 in money, so the two formats must not be
    // swapped. A line with an unknown code appears under its own label.
    expect(byLabel(view.summary)).toMatchObject({ platformBonusFee: '1.00 Bonus', Bridge: '1.01 USD' });
    // The shortfall is the one figure given, and the missing ones are not worked out from it.
    expect(byLabel(view.check?.rows ?? [])).toEqual({
      cashRequired: '-',
      cashConfirmed: '-',
      paymentDifference: '1.50 USD',
    });
  });
});

test('cash is handed over only when a record says so of this ride, amount and currency', () => {
  // With 2 Bonus the cash part is 200 cents below the total, so a reader that compared the whole
  // fare would fail.
  const ride = bench.endedRide('cash', { bonus: 2 });
  settlementOf(bench.world(), ride).cash = 'handed_over';
  const record = { ...rideRecord(bench.world(), ride), ride_id: ride.id };
  // These are the arguments after the record, in order. The currency in small letters must still
  // match the one in the record.
  const handover = [ride.id, fourDecimals(ride.total - 200), 'usd'] as const;
  // Both readers have to refuse these; each gets its own additions below.
  const breaks = {
    ride_id: OTHER_ID,
    payment_method: 'card',
    passenger_cash_acknowledged: 'true',
    cash_confirmation_scope: 'full_fare',
    cash_card_amount: '0.01',
    cash_card_currency: 'TJS',
    payment_status: 'failed',
  };
  const remainder = 'payment_state.cash_card_remainder';
  // The readers answer true or false, and || null turns false into null because overlooked takes
  // only null for a refusal of the valid record.
  expect(
    overlooked(record, (read) => doesPassengerCashHandoverRideReadProveAction(read, ...handover) || null, {
      ...breaks,
      [`${remainder}.required_amount`]: '0.01',
      [`${remainder}.terminal_truth_ready`]: false,
      [`${remainder}.blocker_code`]: 'FARE_OPEN',
      [`${remainder}.status`]: 'open',
    }),
  ).toEqual([]);
  // The reply to the action is judged by its own status field, where the ride read looks into the
  // remainder.
  expect(
    overlooked(record, (reply) => doesPassengerCashHandoverResponseProveAction(reply, ...handover) || null, {
      ...breaks,
      cash_card_status: 'open',
    }),
  ).toEqual([]);
});

test('the details of a transfer are shown whole or not at all', () => {
  const ride = bench.endedRide('phone_transfer');
  // The country is passed with blanks and in small letters, so the reader has to normalise it
  // before comparing.
  const read = (record: unknown) => normalizePassengerPhoneTransferSettlement(record, ride.id, ' us ');
  // The masked settlement that the history accepts is refused here, because its recipient is
  // hidden.
  expect(read(stateOf(ride).phone_transfer_settlement)).toBeNull();
  // The third argument of paymentState gives the record with its details. A currency in small
  // letters and an amount with two decimals are refused, so these must arrive exactly as stored. A
  // state changed alone also fails, as the actions and stamps beside it still belong to the old
  // one.
  expect(
    overlooked<unknown>(paymentState(bench.world(), ride, true).phone_transfer_settlement, read, {
      schema: 'ride_phone_transfer_settlement_v2',
      version: '1',
      ride_id: OTHER_ID,
      payment_method: 'CASH',
      settlement_id: 'one',
      state: 'PASSENGER_REPORTED_SENT',
      revision: 1.5,
      problem_code: 'OTHER',
      country_code: 'TJ',
      currency_code: 'usd',
      expected_amount: '12.50',
      'recipient.identifier_type': 'CARD_NUMBER',
      'recipient.identifier': '12695550199',
      'recipient.mask': ' ',
      public_ride_reference: ' ',
      transfer_comment: ' ',
      instruction_template_version: ' ',
      requires_passenger_action: false,
      requires_driver_action: true,
      passenger_safe_next_action: 'NONE_REQUIRED',
      driver_safe_next_action: 'NONE_REQUIRED',
      terminal: true,
      party_confirmed: true,
      unresolved_settlement_must_remain_reachable: false,
      rating_available: false,
      frontend_calculation_allowed: true,
      bank_confirmed: true,
      provider_confirmed: true,
      orva_verified_bank_recipient: true,
      no_automatic_refund: false,
      recipient_revealed_for_exact_settlement: false,
      terminal_truth_ready: false,
      terminal_truth_blocker_code: 'FARE_OPEN',
    }),
  ).toEqual([]);
});

test('a failed read takes the details away only when they are no longer ours', () => {
  const drops = shouldInvalidatePassengerPhoneTransferReadFailure;
  // 408, 425, 429 and 500 may pass with another try, so the details stay on the screen. 403, 404
  // and 409 say that this passenger can no longer rely on them.
  expect([403, 404, 408, 409, 425, 429, 500].filter((status) => drops({ response: { status } }))).toEqual([
    403, 404, 409,
  ]);
  // Without a response the message decides: a lost network keeps the details, a scope mismatch
  // drops them.
  expect([new Error('Network Error'), new Error('scope_mismatch')].map(drops)).toEqual([false, true]);
});
