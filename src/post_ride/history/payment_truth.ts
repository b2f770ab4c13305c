/*
 * Turns a ride record into the figures of a completed payment, the Bonus released by a cancelled
 * one, or null. The entry function first matches ride, owner and status against the payment state,
 * then takes the path for that status. Each path checks shapes and fixed values with a zod schema
 * and then compares the fields with one another, where a single mismatch gives null. Amounts are
 * compared as four-decimal texts, without arithmetic. The label functions at the end translate an
 * accepted result into text keys.
 */
import { z } from 'zod';
import { normalizedRideStatus } from '../../core_api/endpoints/ride';
import { normalizeCurrencyCode } from '../../localisation/exact_money';
import type { PassengerTextKey } from '../../localisation/text_keys';
import { fieldsOf, trimmed } from '../../toolkit/lenient_values';
import {
  type ExactMoneyText,
  filledText,
  lineItemAmount,
  lineItems,
  money,
  moneyText,
  positiveAmount,
  RELEASED_BONUS_CODES,
  REMAINDER_CODES,
  sameAmount,
  ZERO_MONEY,
} from '../exact_money_text';
import { isSettledStatus, lowerWord, type PaymentMethod, paymentMethod, upperWord } from '../ride_words';
import {
  countryCode,
  type PhoneTransferState,
  problemCode,
  settlementFrame,
  stateTranslationKey,
  transferState,
} from '../transfer/settlement_record';

/**
 * Built only by parseCompleted, after its checks have passed, so a reader may rely on the links
 * between the fields.
 */
type AvailableTruth = {
  status: 'available';
  paymentMethod: PaymentMethod;
  paymentMethodStatus: string;
  currency: string;
  totalPayableAmount: ExactMoneyText;
  nonBonusFiatAmount: ExactMoneyText;
  /** The money part is proved received. */
  nonBonusFiatConfirmed: boolean;
  isSplitRide: boolean;
  /**
   * Null when the ride is not split, and above zero when it is.
   */
  passengerBonusDebit: ExactMoneyText | null;
  /**
   * Null for cash and card; a phone transfer without a state is refused as a whole.
   */
  phoneTransferState: PhoneTransferState | null;
};

/**
 * An amount of 0.0000 is valid here and means that no Bonus came back.
 */
type CancelledRelease = { status: 'cancelled_release'; bonusReleasedAmount: ExactMoneyText };

export type PassengerHistoryPaymentTruth = AvailableTruth | CancelledRelease;

/**
 * Words are normalised before the piped check compares them. A value that is not a string fails
 * before the transform runs.
 */
const lower = z.string().transform(lowerWord);
const upper = z.string().transform(upperWord);
/**
 * The filled check comes last, so a status of blanks is refused.
 */
const status = lower.pipe(filledText);
/**
 * Accepts anything, even a missing key; the code that compares the field decides what is allowed.
 */
const loose = z.unknown().optional();

/**
 * Ids and status are only normalised here, because their right values depend on the ride and are
 * compared by the caller. The literals are strict: a version of '1' as text fails. Keys not listed
 * are dropped from the output rather than refused.
 */
const stateFrame = z.object({
  schema: z.literal('unified_ride_payment_state_v1'),
  version: z.literal(1),
  ride_id: z.unknown().transform(trimmed),
  passenger_id: z.unknown().transform(trimmed),
  ride_status: z.unknown().transform(normalizedRideStatus),
  read_only: z.literal(true),
  no_ledger_movement: z.literal(true),
  frontend_financial_truth_allowed: z.literal(false),
  receipt: z.object({ receipt_kind: z.literal('backend_read_model') }),
});

/**
 * receipt_available chooses the receipt's shape: without a receipt the line items must be empty,
 * with one the ride must be split. The unused authorization may be written '0' or '0.00', since
 * money turns both into 0.0000 before the comparison. The cash or card refund status is any string
 * here because its right value depends on the method.
 */
const cancelledState = z.object({
  payment_method: paymentMethod,
  is_split_ride: loose,
  cancellation_refund: z.object({
    ride_cancelled: z.literal(true),
    bonus_release_no_ledger: z.literal(true),
    no_fake_refund_success: z.literal(true),
    provider_refund_status: z.literal('unavailable'),
    cash_card_refund_status: z.string(),
    unused_authorization_release_status: z.literal('not_applicable_cancelled'),
    unused_authorization_released_amount: money.pipe(z.literal(ZERO_MONEY)),
    bonus_released_amount: money,
    bonus_release_status: lower.pipe(z.enum(['released', 'not_released'])),
  }),
  receipt: z.discriminatedUnion('receipt_available', [
    z.object({
      receipt_available: z.literal(false),
      ride_cancelled: z.literal(true),
      receipt_status: z.literal('cancelled_no_payment_receipt'),
      line_items: z.tuple([]),
    }),
    z.object({
      receipt_available: z.literal(true),
      ride_cancelled: z.literal(true),
      receipt_status: z.literal('available_backend_read_model'),
      is_split_ride: z.literal(true),
      payment_method: paymentMethod,
      phone_transfer_party_confirmed: z.literal(false),
      line_items: z.array(z.unknown()),
    }),
  ]),
});

/**
 * blocker_code must be present as null; a missing key fails. The loose fields follow rules that
 * depend on other fields, such as a confirmed amount that is required or forbidden according to
 * the status, so parseCompleted and its helpers judge them.
 */
const completedState = z.object({
  payment_method: paymentMethod,
  payment_method_status: status,
  currency_code: loose,
  currency: loose,
  final_fare: z.object({ amount: money }),
  is_split_ride: loose,
  phone_transfer_settlement: loose,
  non_bonus_fiat_remainder: z.object({
    required_amount: money,
    confirmed_amount: loose,
    status,
    terminal_truth_ready: z.literal(true),
    blocker_code: z.null(),
    payment_method: paymentMethod,
  }),
  receipt: z.object({
    receipt_available: z.literal(true),
    receipt_status: z.literal('available_backend_read_model'),
    ride_cancelled: z.literal(false),
    payment_method: paymentMethod,
    payment_method_status: status,
    total_payable_amount: money,
    line_items: lineItems,
    is_split_ride: z.boolean(),
    phone_transfer_party_confirmed: z.boolean(),
  }),
});
type CompletedState = z.infer<typeof completedState>;

/**
 * Null or missing passes but blank text does not, so a plain truth test later tells whether the
 * event happened.
 */
const stamp = filledText.nullish();

/** The history never shows where the money goes, so a record that tells is not the one it asked for. */
const maskedSettlement = z.object({
  ...settlementFrame,
  settlement_id: filledText,
  ride_id: z.string().trim(),
  payment_method: upper.pipe(z.literal('PHONE_TRANSFER')),
  currency_code: z.string().transform(normalizeCurrencyCode),
  country_code: upper.pipe(countryCode),
  expected_amount: money,
  state: upper.pipe(transferState),
  recipient_revealed_for_exact_settlement: z.literal(false),
  recipient: z.object({ identifier: z.null() }),
  transfer_comment: z.null(),
  passenger_reported_sent_at: stamp,
  driver_confirmed_received_at: stamp,
  problem_reported_at: stamp,
  problem_code: upper.pipe(problemCode).nullish(),
});

/**
 * The Record type makes the compiler ask for an entry when a payment method is added.
 */
const REFUND_STATUSES: Record<PaymentMethod, string> = {
  cash: 'not_applicable_for_cash',
  phone_transfer: 'not_applicable_external_party_transfer',
  card: 'provider_refund_unavailable',
};

/**
 * The remainder has to tell the same state as the transfer, in its own words.
 */
const REMAINDER_STATUSES: Record<PhoneTransferState, string> = {
  AWAITING_TRANSFER: 'awaiting_phone_transfer',
  PASSENGER_REPORTED_SENT: 'passenger_reported_sent',
  DRIVER_CONFIRMED_RECEIVED: 'driver_confirmed_received',
  PROBLEM_REPORTED: 'problem_reported',
};

/** What was paid for a ride, when every figure of the server agrees with every other. It never computes an amount. */
export function parsePassengerHistoryPaymentTruth(
  record: unknown,
  passengerId: string,
): PassengerHistoryPaymentTruth | null {
  const ride = fieldsOf(record);
  const [rideId, owner, rideStatus] = [trimmed(ride.id), trimmed(ride.passenger_id), normalizedRideStatus(ride.status)];
  // Empty ids are refused first, since two empty owners would otherwise count as equal.
  if (!rideId || !owner || owner !== passengerId.trim()) return null;
  // A failed parse leaves frame undefined, and undefined differs from the non-empty rideId. That
  // first comparison therefore ends the function before the later ones read frame without a guard.
  const frame = stateFrame.safeParse(ride.payment_state).data;
  if (frame?.ride_id !== rideId || frame.passenger_id !== owner || frame.ride_status !== rideStatus) return null;
  // The raw state is passed on, because the parsed frame has lost the keys it does not list.
  if (rideStatus === 'cancelled') return parsePassengerCancellationRelease(ride.payment_state);
  return rideStatus === 'completed' ? parseCompleted(ride.payment_state, rideId) : null;
}

function parsePassengerCancellationRelease(value: unknown): CancelledRelease | null {
  const state = cancelledState.safeParse(value).data;
  if (!state) return null;
  const { cancellation_refund: refund, receipt } = state;
  const released = refund.bonus_released_amount;
  // Without a receipt there is nothing to compare. With one, exactly one release line must carry
  // the refund's amount: a line of '1.5' becomes 1.5000 and matches a refund of 1.5000, while two
  // such lines give null and fail.
  const receiptAgrees =
    !receipt.receipt_available ||
    (state.is_split_ride === true &&
      receipt.payment_method === state.payment_method &&
      lineItemAmount(receipt.line_items, RELEASED_BONUS_CODES) === released);
  // A release of zero may have either status, but a positive one must be marked as released.
  const agrees =
    receiptAgrees &&
    refund.cash_card_refund_status === REFUND_STATUSES[state.payment_method] &&
    (!positiveAmount(released) || refund.bonus_release_status === 'released');
  return agrees ? { status: 'cancelled_release', bonusReleasedAmount: released } : null;
}

function parseCompleted(value: unknown, rideId: string): AvailableTruth | null {
  const state = completedState.safeParse(value).data;
  if (!state) return null;
  const { receipt, non_bonus_fiat_remainder: remainder } = state;
  const { payment_method: method, total_payable_amount: total, line_items: lines, is_split_ride: isSplit } = receipt;
  // The fallback to currency applies only when currency_code is null or missing. If both are
  // given, they must normalise to the same code below.
  const currency = normalizeCurrencyCode(state.currency_code ?? state.currency);
  const bonusDebit = lineItemAmount(lines, ['passenger_bonus_debit']);
  // A missing top-level split flag counts as false. An unsplit fare of 12.0000 needs a remainder
  // of 12.0000 and no Bonus line; a split one needs a Bonus line above zero.
  const agrees =
    (state.currency == null || normalizeCurrencyCode(state.currency) === currency) &&
    state.payment_method === method &&
    remainder.payment_method === method &&
    state.payment_method_status === receipt.payment_method_status &&
    lineItemAmount(lines, ['ride_fare']) === total &&
    state.final_fare.amount === total &&
    lineItemAmount(lines, REMAINDER_CODES) === remainder.required_amount &&
    (state.is_split_ride === true) === isSplit &&
    (isSplit ? positiveAmount(bonusDebit) : bonusDebit === null && remainder.required_amount === total);
  if (!currency || !agrees) return null;

  // A phone transfer must bring a settlement that agrees, and the other methods must show that
  // there is none.
  const transfer = method === 'phone_transfer' ? parsePhoneTransferState(state, rideId, currency) : null;
  if (method === 'phone_transfer' ? !transfer : !isWithoutTransfer(state)) return null;
  // For a card transfer is null, so even a captured card stays unconfirmed.
  const isConfirmed =
    method === 'cash' ? isSettledStatus(receipt.payment_method_status) : transfer === 'DRIVER_CONFIRMED_RECEIVED';
  const { confirmed_amount: confirmed, required_amount: required } = remainder;
  // The confirmed amount was left raw by the schema, so it is normalised first: against a required
  // 8.0000, '8' passes and '7.99' gives null. While unconfirmed, any stated amount is a
  // contradiction.
  if (isConfirmed ? !sameAmount(moneyText(confirmed), required) : confirmed != null) return null;
  return {
    status: 'available',
    paymentMethod: method,
    paymentMethodStatus: receipt.payment_method_status,
    currency,
    totalPayableAmount: total,
    nonBonusFiatAmount: required,
    nonBonusFiatConfirmed: isConfirmed,
    isSplitRide: isSplit,
    passengerBonusDebit: bonusDebit,
    phoneTransferState: transfer,
  };
}

/**
 * Even an empty settlement object counts as a transfer. A card's remainder status must also follow
 * its payment status: captured when settled, deferred otherwise.
 */
function isWithoutTransfer({ phone_transfer_settlement, receipt, non_bonus_fiat_remainder }: CompletedState): boolean {
  if (phone_transfer_settlement != null || receipt.phone_transfer_party_confirmed) return false;
  const cardStatus = isSettledStatus(receipt.payment_method_status) ? 'card_captured' : 'card_deferred';
  return receipt.payment_method !== 'card' || non_bonus_fiat_remainder.status === cardStatus;
}

function parsePhoneTransferState(payment: CompletedState, rideId: string, currency: string): PhoneTransferState | null {
  const { receipt, non_bonus_fiat_remainder: remainder } = payment;
  const transfer = maskedSettlement.safeParse(payment.phone_transfer_settlement).data;
  if (!transfer) return null;
  const { state } = transfer;
  const isConfirmed = state === 'DRIVER_CONFIRMED_RECEIVED';
  const isProblem = state === 'PROBLEM_REPORTED';
  // Each state fixes which events have happened. PASSENGER_REPORTED_SENT needs the sent stamp, no
  // receipt or problem stamp, and a payment still pending. PROBLEM_REPORTED needs the sent stamp
  // too, plus a problem stamp and code.
  const agrees =
    transfer.ride_id === rideId &&
    transfer.currency_code === currency &&
    transfer.expected_amount === remainder.required_amount &&
    transfer.party_confirmed === isConfirmed &&
    transfer.terminal === isConfirmed &&
    !!transfer.passenger_reported_sent_at === (state !== 'AWAITING_TRANSFER') &&
    !!transfer.driver_confirmed_received_at === isConfirmed &&
    !!transfer.problem_reported_at === isProblem &&
    !!transfer.problem_code === isProblem &&
    remainder.status === REMAINDER_STATUSES[state] &&
    receipt.payment_method_status === (isConfirmed ? 'completed' : 'phone_transfer_pending') &&
    receipt.phone_transfer_party_confirmed === isConfirmed;
  return agrees ? state : null;
}

/**
 * Every method other than phone_transfer and card gets the cash label.
 */
export function passengerHistoryPaymentMethodLabelKey(method: string): PassengerTextKey {
  if (method === 'phone_transfer') return 'phoneTransfer.method';
  return method === 'card' ? 'payments.card' : 'payments.cash';
}

/**
 * The transfer state is looked at first, because a confirmed transfer would otherwise get the text
 * for confirmed cash.
 */
export function passengerHistoryPaymentStatusLabelKey(truth: PassengerHistoryPaymentTruth): PassengerTextKey | null {
  if (truth.status !== 'available') return null;
  if (truth.phoneTransferState) return stateTranslationKey(truth.phoneTransferState);
  return truth.nonBonusFiatConfirmed ? 'rides.receipt.cashConfirmed' : null;
}
