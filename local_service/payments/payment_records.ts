/*
 * Turns a ride and its settlement into the payment records that clients read: the payment state,
 * the receipt, the transfer and the fields on the ride's own record. figuresOf derives the shared
 * amounts and statuses from the fare total and the settlement, and the builders take them from
 * there. paymentState nests the transfer record and the receipt, and paymentFields nests
 * paymentState. Amounts are counted in hundredths until they are formatted. Nothing here moves
 * money, though settlementOf stores a blank settlement for a ride that has none yet.
 */
import { exactMoney, fourDecimals } from '../rides/fares';
import type { Ride } from '../rides/ride';
import type { World } from '../world';
import { bonusFeeOf, bonusPortion, paidWaits, type Settlement, settlementOf, type Transfer } from './settlement';

/**
 * For each state of a transfer, what either side is told to do next and the word for the money
 * still to pay. The Record type makes the compiler demand an entry here when a state is added.
 */
const NEXT_ACTIONS: Record<Transfer['state'], { passenger: string; driver: string; remainder: string }> = {
  AWAITING_TRANSFER: {
    passenger: 'REPORT_TRANSFER_SENT',
    driver: 'WAIT_FOR_PASSENGER_REPORT',
    remainder: 'awaiting_phone_transfer',
  },
  PASSENGER_REPORTED_SENT: {
    passenger: 'WAIT_FOR_DRIVER_CONFIRMATION',
    driver: 'CONFIRM_RECEIVED_OR_REPORT_PROBLEM',
    remainder: 'passenger_reported_sent',
  },
  DRIVER_CONFIRMED_RECEIVED: {
    passenger: 'NONE_REQUIRED',
    driver: 'NONE_REQUIRED',
    remainder: 'driver_confirmed_received',
  },
  PROBLEM_REPORTED: { passenger: 'CONTACT_SUPPORT', driver: 'WAIT_FOR_GOVERNED_REVIEW', remainder: 'problem_reported' },
};

/** The figures from which every record of a ride's payment is written, so that they all agree. */
function figuresOf(world: World, ride: Ride) {
  const settlement = settlementOf(world, ride);
  const bonus = bonusPortion(ride, settlement);
  // Cash that is merely handed over doesn't count as paid; the driver's word does. A company's
  // programme owes the driver nothing through the passenger, so its rides count as paid at once.
  const isPaid =
    settlement.isPilot || settlement.cash === 'received' || settlement.transfer?.state === 'DRIVER_CONFIRMED_RECEIVED';
  // Used once completedAt is set: a finished cash ride reads cash_pending until the driver has the
  // money, and a disputed transfer stays at phone_transfer_pending.
  const whenCompleted = isPaid ? 'completed' : `${ride.paymentMethod}_pending`;
  const otherwise = ride.status === 'cancelled' ? 'cancelled' : 'pending';
  // Before completion the bonus is what would be taken from the fare as it stands, afterwards what
  // was captured. A fare of 2000 with a bonus of 500 leaves a remainder of 1500, or 0 under a
  // company's programme. The method changes to company_pilot only at completion; until then the
  // ride's own method shows.
  return {
    ride,
    settlement,
    bonus,
    currency: ride.town.currency.code,
    method: settlement.isPilot && settlement.completedAt ? 'company_pilot' : ride.paymentMethod,
    isSplit: bonus > 0 && !settlement.isPilot,
    remainder: settlement.isPilot ? 0 : ride.total - bonus,
    status: settlement.completedAt ? whenCompleted : otherwise,
  };
}
type Figures = ReturnType<typeof figuresOf>;

/** Only the passenger's own read of the payment tells where the money goes. */
export function transferRecord(world: World, ride: Ride, revealed: boolean) {
  const { settlement, remainder, currency } = figuresOf(world, ride);
  const { transfer } = settlement;
  // settle opens a transfer at the end of a ride paid by phone transfer, unless a company's
  // programme pays, so other rides yield null.
  if (!transfer) return null;
  const { state } = transfer;
  // A driver's confirmation and a dispute share the answeredAt field. The state and the problem
  // decide below which of the two dates it fills, and a confirmation after a dispute clears the
  // problem and with it the problem's date.
  const isConfirmed = state === 'DRIVER_CONFIRMED_RECEIVED';
  // Without a driver the number is empty and the mask shows no digits. With one, the last four
  // digits show even when the full number is held back.
  const phone = ride.driver?.phone ?? '';
  // A ride id that begins with ab12cd34 gives a reference that ends in AB12CD.
  const reference = `ORVA-${ride.id.slice(0, 6).toUpperCase()}`;
  return {
    schema: 'ride_phone_transfer_settlement_v1',
    version: 1,
    ride_id: ride.id,
    settlement_id: transfer.id,
    payment_method: 'PHONE_TRANSFER',
    state,
    revision: transfer.revision,
    problem_code: transfer.problem,
    country_code: ride.town.countryCode,
    currency_code: currency,
    expected_amount: fourDecimals(remainder),
    recipient: {
      identifier_type: 'PHONE_NUMBER',
      identifier: revealed ? phone : null,
      mask: `•••• ${phone.slice(-4)}`,
    },
    recipient_revealed_for_exact_settlement: revealed,
    public_ride_reference: reference,
    transfer_comment: revealed ? `Ride ${reference}` : null,
    instruction_template_version: 'transfer-1',
    passenger_reported_sent_at: transfer.reportedAt,
    driver_confirmed_received_at: isConfirmed ? transfer.answeredAt : null,
    problem_reported_at: transfer.problem ? transfer.answeredAt : null,
    requires_passenger_action: state === 'AWAITING_TRANSFER',
    requires_driver_action: state === 'PASSENGER_REPORTED_SENT',
    passenger_safe_next_action: NEXT_ACTIONS[state].passenger,
    driver_safe_next_action: NEXT_ACTIONS[state].driver,
    terminal: isConfirmed,
    party_confirmed: isConfirmed,
    unresolved_settlement_must_remain_reachable: !isConfirmed,
    rating_available: true,
    frontend_calculation_allowed: false,
    bank_confirmed: false,
    provider_confirmed: false,
    orva_verified_bank_recipient: false,
    no_automatic_refund: true,
    terminal_truth_ready: true,
    terminal_truth_blocker_code: null,
  };
}

/**
 * Splits the fare into components that add up to the total again: whatever base, time, distance
 * and waits don't explain goes into the distance or into the adjustment.
 */
function pricingDetails({ ride, currency }: Figures) {
  const { town, route, total } = ride;
  const waits = paidWaits(ride);
  // The total already holds these fees, so the accepted fare is the total less them; adding them
  // to the total would charge the waits twice.
  const waitFee = waits.pickupFee + waits.stopFee;
  const base = Math.round(town.fare.base * 100);
  const time = Math.round(town.fare.perMinute * (route.durationS / 60) * 100);
  const distance = Math.round(town.fare.perKm * (route.distanceM / 1000) * 100);
  // What a higher class or an agreed uplift adds; a hundredth of rounding goes with the distance.
  const rest = total - waitFee - base - time - distance;
  // With base 250, time 300 and distance 600, a total of 1151 leaves a rest of 1, which makes the
  // distance 601 and the adjustment 0. A total of 1725 leaves 575, which is no rounding and shows
  // whole as the adjustment.
  const rounding = Math.abs(rest) <= 1 ? rest : 0;
  return {
    currency,
    accepted_fare: fourDecimals(total - waitFee),
    final_fare: fourDecimals(total),
    change_amount: fourDecimals(waitFee),
    distance_unit: town.units.distance,
    duration_minutes: route.durationS / 60,
    paid_wait_seconds: waits.seconds,
    components: {
      base_fare: fourDecimals(base),
      distance_fare: fourDecimals(distance + rounding),
      time_fare: fourDecimals(time),
      paid_wait_fare: fourDecimals(waitFee),
      trusted_pickup_fare: fourDecimals(0),
      service_fee: fourDecimals(0),
      other_pricing_adjustment: fourDecimals(rest - rounding),
    },
  };
}

function lineItems({ ride, settlement, bonus, remainder, isSplit }: Figures) {
  const { pickupFee, stopFee } = paidWaits(ride);
  const line = (code: string, hundredths: number) => ({ code, amount: fourDecimals(hundredths) });
  const ifAny = (code: string, hundredths: number) => (hundredths > 0 ? [line(code, hundredths)] : []);
  // With 800 authorized and a fare of 600, 599 is captured, the fee is 60, 201 is released and the
  // remainder is 1. These lines view the same money from several sides, so adding up the list
  // doesn't give the fare.
  const bonusLines = [
    line('bonus_fare_portion', bonus),
    line('platform_bonus_fee', bonusFeeOf(bonus)),
    line('passenger_bonus_debit', bonus),
    ...ifAny('bonus_released_unused', settlement.authorizedBonus - bonus),
  ];
  return [
    line('ride_fare', ride.total),
    ...ifAny('paid_pickup_wait_fee_included', pickupFee),
    ...ifAny('paid_stop_wait_fee_included', stopFee),
    ...(isSplit ? bonusLines : []),
    line('non_bonus_fiat_remainder', remainder),
  ];
}

/**
 * The company pays what Bonus doesn't: of a fare of 2000 with 500 in Bonus it funds 1500. The
 * passenger's amounts are zero because they count money, not Bonus. held_bonus keeps the
 * authorized amount even after a smaller one was captured.
 */
const pilotFunding = ({ ride, settlement, bonus }: Figures) => ({
  approved: true,
  model_version: 2,
  accounting_ready: settlement.completedAt !== null,
  bonus_state: settlement.completedAt ? 'CAPTURED' : 'HELD',
  authoritative_fare: fourDecimals(ride.total),
  company_funded_amount: fourDecimals(ride.total - bonus),
  bonus_amount: fourDecimals(bonus),
  bonus_fiat: fourDecimals(bonus),
  held_bonus: fourDecimals(settlement.authorizedBonus),
  passenger_paid_amount: fourDecimals(0),
  passenger_payable_amount: fourDecimals(0),
});

export function receiptRecord(world: World, ride: Ride) {
  const figures = figuresOf(world, ride);
  const { settlement } = figures;
  const isCancelled = ride.status === 'cancelled';
  const frame = {
    schema: 'ride_payment_receipt_read_model_v1',
    receipt_kind: 'backend_read_model',
    generated_from_backend_truth: true,
    ride_id: ride.id,
    passenger_id: ride.personId,
    ride_cancelled: isCancelled,
  };
  // The test is the settlement's completedAt and not the ride's status, because the captured
  // amounts are fixed only once settle has run.
  if (!settlement.completedAt) {
    const status = isCancelled ? 'cancelled_no_payment_receipt' : 'ride_not_completed';
    return { ...frame, receipt_available: false, receipt_status: status, line_items: [] };
  }
  // The spread for a company's programme must stay last: it replaces the schema and the total
  // payable set above it. For other rides it spreads false, which adds nothing.
  return {
    ...frame,
    receipt_available: true,
    receipt_status: 'available_backend_read_model',
    payment_method: figures.method,
    payment_method_status: figures.status,
    is_split_ride: figures.isSplit,
    phone_transfer_party_confirmed: settlement.transfer?.state === 'DRIVER_CONFIRMED_RECEIVED',
    total_payable_amount: fourDecimals(ride.total),
    pricing_details: pricingDetails(figures),
    line_items: lineItems(figures),
    ...(settlement.isPilot && {
      schema: 'ride_payment_receipt_read_model_v2',
      payment_mode: 'company_pilot',
      total_payable_amount: fourDecimals(0),
      pilot_funding: pilotFunding(figures),
    }),
  };
}

/**
 * The transfer is looked at before the cash, since a ride paid by transfer keeps its cash at due
 * and would otherwise read as owing cash. Cash that is handed over but not yet confirmed still
 * reads as due to the driver.
 */
function remainderStatus({ completedAt, transfer, cash, isPilot }: Settlement): string {
  if (!completedAt) return 'pending';
  if (transfer) return NEXT_ACTIONS[transfer.state].remainder;
  return isPilot || cash === 'received' ? 'completed' : 'cash_due_to_driver';
}

/**
 * Follows the Bonus from held to captured or released. Cancellation is tested first, because a
 * cancelled ride has no completedAt and would otherwise read as held. Of 599 captured, the
 * driver's portion is 539 after the fee of 60.
 */
function bonusPayment({ ride, settlement, bonus, remainder, currency }: Figures) {
  const authorization = { authorized_bonus_amount: fourDecimals(settlement.authorizedBonus) };
  if (ride.status === 'cancelled') {
    const release = { released_bonus_amount: fourDecimals(settlement.authorizedBonus) };
    return { authorization, hold: { status: 'released' }, release };
  }
  if (!settlement.completedAt) return { authorization, hold: { status: 'held' } };
  return {
    authorization,
    hold: { status: 'captured' },
    capture: { capture_status: 'captured', captured_bonus_amount: fourDecimals(bonus) },
    final_fare_adjustment: {
      final_passenger_bonus_debit: fourDecimals(bonus),
      final_driver_bonus_portion: fourDecimals(bonus - bonusFeeOf(bonus)),
      final_cash_card_amount: fourDecimals(remainder),
      currency,
    },
  };
}

/**
 * Bonus is debited in settle at completion, so a cancelled ride has no debit to pay back. The
 * record says that the authorized amount is let go, and that no outside refund takes place.
 */
const cancellationRefund = ({ ride, settlement }: Figures) => ({
  ride_cancelled: true,
  bonus_release_no_ledger: true,
  no_fake_refund_success: true,
  provider_refund_status: 'unavailable',
  cash_card_refund_status:
    ride.paymentMethod === 'cash' ? 'not_applicable_for_cash' : 'not_applicable_external_party_transfer',
  unused_authorization_release_status: 'not_applicable_cancelled',
  unused_authorization_released_amount: fourDecimals(0),
  bonus_released_amount: fourDecimals(settlement.authorizedBonus),
  bonus_release_status: settlement.authorizedBonus > 0 ? 'released' : 'not_released',
});

/**
 * The recipient stays masked unless the caller asks for it. paymentFields leaves the default, so
 * the ride's record doesn't carry the driver's full number.
 */
export function paymentState(world: World, ride: Ride, revealed = false) {
  const figures = figuresOf(world, ride);
  const { settlement, currency, method, status } = figures;
  // One object serves two keys of the record below, so both give the same figures.
  // confirmed_amount stays null until the payment counts as completed.
  const remainder = {
    required_amount: fourDecimals(figures.remainder),
    confirmed_amount: status === 'completed' ? fourDecimals(figures.remainder) : null,
    currency,
    payment_method: method,
    status: remainderStatus(settlement),
    terminal_truth_ready: settlement.completedAt !== null,
    blocker_code: null,
  };
  return {
    schema: 'unified_ride_payment_state_v1',
    version: 1,
    ride_id: ride.id,
    passenger_id: ride.personId,
    ride_status: ride.status,
    read_only: true,
    no_ledger_movement: true,
    frontend_financial_truth_allowed: false,
    payment_method: method,
    payment_method_status: status,
    currency_code: currency,
    currency,
    final_fare: { amount: fourDecimals(ride.total) },
    is_split_ride: figures.isSplit,
    non_bonus_fiat_remainder: remainder,
    cash_card_remainder: remainder,
    bonus_payment: figures.isSplit ? bonusPayment(figures) : null,
    pilot_funding: settlement.isPilot ? pilotFunding(figures) : null,
    phone_transfer_settlement: transferRecord(world, ride, revealed),
    cancellation_refund: ride.status === 'cancelled' ? cancellationRefund(figures) : null,
    receipt: receiptRecord(world, ride),
  };
}

/** What the ride's record says of its payment and its rating. */
export function paymentFields(world: World, ride: Ride) {
  const { settlement, method, status, remainder, currency } = figuresOf(world, ride);
  // passenger_cash_acknowledged turns true as soon as the passenger says the cash was handed over,
  // before the driver confirms. The cash fields need a finished ride whose method is still cash,
  // which leaves out rides paid by a company's programme.
  return {
    payment_method: method,
    payment_status: status,
    payment_state: paymentState(world, ride),
    passenger_cash_acknowledged: settlement.cash !== 'due',
    has_passenger_rated: settlement.stars !== null,
    completed_at: settlement.completedAt,
    ...(method === 'cash' &&
      settlement.completedAt && {
        cash_confirmation_scope: 'cash_card_remainder_only',
        cash_card_amount: exactMoney(remainder),
        cash_card_currency: currency,
        cash_card_status: remainderStatus(settlement),
      }),
  };
}
