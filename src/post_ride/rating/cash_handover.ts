/*
 * Settles whether a passenger's cash payment to the driver counts as confirmed, and gives a result
 * only with evidence. The expected amount and currency are normalised first, then the request goes
 * out, then the ride is read. The read is judged before the reply, and both pass the same check of
 * ride, acknowledgement, amount and currency before their own status rules. If neither proves the
 * handover, the caller gets the request's failure or an error code, which the last function turns
 * into text for the passenger.
 */
import { failureDetail } from '../../core_api/api_failure';
import { type Ride, readRideRecord } from '../../core_api/endpoints/ride';
import { normalizeCurrencyCode } from '../../localisation/exact_money';
import { isSentence } from '../../localisation/failure_text';
import { type Fields, fieldsOf, textOf, textOrNull, trimmed } from '../../toolkit/lenient_values';
import { type ExactMoneyText, moneyText, positiveAmount } from '../exact_money_text';
import { lowerWord } from '../ride_words';

export type CashHandoverProof = { projection: Ride; proofSource: 'RIDE_READ' | 'MUTATION_RESPONSE' };

type Proves = (projection: unknown, rideId: string, expectedAmount: unknown, expectedCurrency: unknown) => boolean;

/** A first value that is there but wrong is not made good by the second. */
export function resolvePassengerExactCashRemainderAmount(primary: unknown, fallback?: unknown): ExactMoneyText | null {
  const amount = moneyText(primary ?? fallback);
  return positiveAmount(amount) ? amount : null;
}

/** What all the stated values say, when they say the same. */
function agreed(values: unknown[], read: (value: unknown) => string | null): string | null {
  // Absent values are left out, but one that is present and unreadable stays in as null and spoils
  // the agreement: a good amount beside an unreadable one gives null. No values at all also give
  // null. The arrow hands over one argument on purpose, since map's index would otherwise land in
  // the amount reader's fallback.
  const [first = null, ...others] = values.filter((value) => value != null).map((value) => read(value));
  return others.every((other) => other === first) ? first : null;
}

function exactCashTruth(ride: Fields) {
  if (lowerWord(ride.payment_method) !== 'cash') return null;
  if (trimmed(ride.cash_confirmation_scope) !== 'cash_card_remainder_only') return null;
  const state = fieldsOf(ride.payment_state);
  const remainder = fieldsOf(state.cash_card_remainder);
  const amount = agreed([ride.cash_card_amount, remainder.required_amount], resolvePassengerExactCashRemainderAmount);
  const currency = agreed([ride.cash_card_currency, state.currency_code, state.currency], normalizeCurrencyCode);
  if (!amount || !currency) return null;
  // A blocker code holds back readiness even when the ready flag is true.
  return {
    amount,
    currency,
    terminalReady: remainder.terminal_truth_ready === true && remainder.blocker_code == null,
    remainderStatus: lowerWord(remainder.status),
    receiptStatus: lowerWord(ride.cash_card_status),
    paymentStatus: lowerWord(ride.payment_status),
  };
}

/** The cash truth of a projection that acknowledges this very ride, amount and currency. */
function acknowledgedTruth(...[projection, rideId, amount, currency]: Parameters<Proves>) {
  const ride = fieldsOf(projection);
  const truth = exactCashTruth(ride);
  // Without a truth the optional chain yields undefined, which does not equal the null of an
  // unreadable expectation, so two missing amounts are no match.
  const isThisHandover =
    trimmed(ride.ride_id ?? ride.id) === rideId.trim() &&
    ride.passenger_cash_acknowledged === true &&
    truth?.amount === resolvePassengerExactCashRemainderAmount(amount) &&
    truth?.currency === normalizeCurrencyCode(currency);
  return isThisHandover ? truth : null;
}

export const doesPassengerCashHandoverRideReadProveAction: Proves = (...handover) => {
  const truth = acknowledgedTruth(...handover);
  if (!truth?.terminalReady) return false;
  const { paymentStatus, remainderStatus } = truth;
  // The two statuses must fit each other: a completed payment beside a remainder that is still due
  // proves nothing.
  return (
    (paymentStatus === 'cash_pending' && remainderStatus === 'cash_due_to_driver') ||
    (paymentStatus === 'completed' && remainderStatus === 'completed')
  );
};

export const doesPassengerCashHandoverResponseProveAction: Proves = (...handover) => {
  const truth = acknowledgedTruth(...handover);
  // A reply is judged by its receipt status and, unlike a read, needs no terminal readiness.
  return truth?.receiptStatus === 'cash_due_to_driver' && ['cash_pending', 'completed'].includes(truth.paymentStatus);
};

/** Sends the confirmation and then reads the ride whatever came of it: a lost reply may hide a success. */
export async function reportPassengerCashHandoverWithReconciliation(handover: {
  rideId: string;
  expectedAmount: unknown;
  expectedCurrency: unknown;
  request: () => Promise<unknown>;
  readRide: () => Promise<unknown>;
}): Promise<CashHandoverProof> {
  const rideId = handover.rideId.trim();
  if (!rideId) throw new Error('passenger_cash_handover_ride_required');
  const amount = resolvePassengerExactCashRemainderAmount(handover.expectedAmount);
  const currency = normalizeCurrencyCode(handover.expectedCurrency);
  if (!amount || !currency) throw new Error('passenger_cash_handover_truth_required');

  // Both outcomes become plain objects, so a rejected request cannot skip the read below.
  const sent = await handover.request().then(
    (reply) => ({ reply }),
    (failure: unknown) => ({ failure }),
  );
  const read = await handover.readRide().catch(() => null);
  if (doesPassengerCashHandoverRideReadProveAction(read, rideId, amount, currency)) {
    return { projection: readRideRecord(read) ?? {}, proofSource: 'RIDE_READ' };
  }
  // The request's own failure is thrown only after the read has had its chance, and unchanged, so
  // that its detail can still be shown.
  if ('failure' in sent) throw sent.failure;
  if (doesPassengerCashHandoverResponseProveAction(sent.reply, rideId, amount, currency)) {
    return { projection: readRideRecord(sent.reply) ?? {}, proofSource: 'MUTATION_RESPONSE' };
  }
  throw new Error('passenger_cash_handover_outcome_not_proved');
}

export function passengerCashHandoverErrorMessage(failure: unknown, fallback: string): string {
  const detail = failureDetail(failure);
  // The detail may be the text itself or an object with a message. A code such as cash_not_due is
  // no sentence and gives way to the fallback.
  const text = textOf(detail) || (textOrNull(fieldsOf(detail).message) ?? '');
  return isSentence(text) ? text : fallback;
}
