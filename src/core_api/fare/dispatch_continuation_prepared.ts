/*
 * Turns the server's flat reply about a prepared continuation into a nested fare receipt and
 * refuses one that does not fit what was asked. The receipt is built first, then checked in turn
 * for identity, for the chosen option and its totals, and for the payment composition, so a reply
 * with several mismatches fails with the code of the first check it misses. A status reply takes
 * the same path once its expiry has been lifted out of the nested quote.
 */
import { contractFailure } from '../contract_failure';
import {
  isPassengerContinuationCurrencyAmount,
  isPassengerFareExactNonnegativeDecimal,
  passengerFareExactEquationMatches,
} from './exact_decimal';
import { fareFields } from './fare_forms';
import { assertPassengerFarePreparedIdentity, type PassengerPreparedFareReceipt } from './fare_identity';
import {
  assertPassengerContinuationPaymentComposition,
  type PassengerFarePaymentComposition,
} from './payment_composition';

export const passengerContinuationOptionKinds = [
  'STANDARD_1',
  'STANDARD_2',
  'STANDARD_3',
  'CUSTOM',
  'CONTINUE_CURRENT',
] as const;
export type PassengerContinuationOptionKind = (typeof passengerContinuationOptionKinds)[number];

export type PassengerDispatchContinuationPrepared = PassengerPreparedFareReceipt & {
  option_kind: PassengerContinuationOptionKind;
  uplift_percent: string;
  /**
   * Null for every option but CUSTOM; for CUSTOM it equals `proposed_total_exact` in value, though
   * the digits may be written differently.
   */
  custom_total_exact: string | null;
  current_total_exact: string;
  previous_total_exact: string;
  proposed_total_exact: string;
  payment_composition: PassengerFarePaymentComposition;
};

type ContinuationChoice = { optionKind: PassengerContinuationOptionKind; customTotalExact?: string | null };

/** Builds the receipt from the server's flat reply and proves it against the ride and the chosen option. */
export function normalizePassengerDispatchContinuationPrepared({
  data,
  rideId,
  expectedVersion,
  expectedOptionKind,
  expectedCustomTotalExact,
  validatePaymentComposition = true,
}: {
  data: unknown;
  rideId: unknown;
  expectedVersion: unknown;
  expectedOptionKind: PassengerContinuationOptionKind;
  expectedCustomTotalExact: string | null;
  validatePaymentComposition?: boolean;
}): PassengerDispatchContinuationPrepared {
  const reply = fareFields(data);
  // `status` is written here rather than copied, so the reply's own status, which may already be a
  // later one, does not reach the receipt.
  const receipt = {
    status: 'PREPARED',
    ride_id: reply.ride_id,
    expected_version: reply.expected_version,
    prepared_receipt_id: reply.prepared_receipt_id,
    prepared_receipt_hash: reply.prepared_receipt_hash,
    proposed_quote: {
      snapshot_id: reply.proposed_quote_snapshot_id,
      quote_hash: reply.proposed_quote_hash,
      economic_terms_hash: reply.economic_terms_hash,
      total_exact: reply.proposed_total_exact,
      currency_code: reply.currency_code,
      expires_at: reply.expires_at,
    },
    option_kind: reply.option_kind,
    uplift_percent: reply.uplift_percent,
    custom_total_exact: reply.custom_total_exact,
    current_total_exact: reply.current_total_exact,
    previous_total_exact: reply.previous_total_exact,
    proposed_total_exact: reply.proposed_total_exact,
    payment_composition: reply.payment_composition,
  };
  assertPassengerFarePreparedIdentity({ prepared: receipt, rideId, expectedVersion });
  if (!matchesChoice(reply, expectedOptionKind, expectedCustomTotalExact)) {
    throw contractFailure('dispatch_continuation_choice_mismatch');
  }
  if (validatePaymentComposition) {
    assertPassengerContinuationPaymentComposition({
      payment: receipt.payment_composition,
      previousTotal: receipt.previous_total_exact,
      proposedTotal: receipt.proposed_total_exact,
      currencyCode: receipt.proposed_quote.currency_code,
    });
  }
  // The cast rests on the checks above, since the fields come out of `reply` as unknown. With the
  // payment check off, `payment_composition` is typed but unproved.
  return receipt as PassengerDispatchContinuationPrepared;
}

/** The receipt that a status reply describes. */
export function getPassengerDispatchContinuationPreparedPresentation({
  status,
  optionKind,
  customTotalExact,
  validatePaymentComposition,
}: ContinuationChoice & {
  status: unknown;
  validatePaymentComposition?: boolean;
}): PassengerDispatchContinuationPrepared {
  const reply = fareFields(status);
  // Ride and version come from the reply itself, so matching them against the ride at hand is left
  // to the caller. An omitted `validatePaymentComposition` arrives as undefined and takes the
  // default, true.
  return normalizePassengerDispatchContinuationPrepared({
    data: { ...reply, expires_at: fareFields(reply.proposed_quote).expires_at },
    rideId: reply.ride_id,
    expectedVersion: reply.expected_version,
    expectedOptionKind: optionKind,
    expectedCustomTotalExact: customTotalExact ?? null,
    validatePaymentComposition,
  });
}

/**
 * Amounts are compared by value. For CUSTOM with 21.50 asked, a reply with custom 21.5 and
 * proposed 21.50 passes, while proposed 25.00 fails. The other options need null on both sides, so
 * an undefined custom total in the reply is refused.
 */
function matchesChoice(
  reply: Record<string, unknown>,
  optionKind: PassengerContinuationOptionKind,
  customTotal: string | null,
): boolean {
  const totals = [reply.current_total_exact, reply.previous_total_exact, reply.proposed_total_exact];
  return (
    reply.option_kind === optionKind &&
    passengerContinuationOptionKinds.includes(optionKind) &&
    isPassengerFareExactNonnegativeDecimal(reply.uplift_percent) &&
    totals.every(isPassengerContinuationCurrencyAmount) &&
    sameAmount(reply.current_total_exact, reply.previous_total_exact) &&
    (optionKind === 'CUSTOM'
      ? isPassengerContinuationCurrencyAmount(reply.custom_total_exact) &&
        isPassengerContinuationCurrencyAmount(customTotal) &&
        sameAmount(reply.custom_total_exact, customTotal) &&
        sameAmount(reply.custom_total_exact, reply.proposed_total_exact)
      : reply.custom_total_exact === null && customTotal === null)
  );
}

/**
 * An equation with a single term, so 21.5 equals 21.50; text that does not parse on either side
 * gives false.
 */
function sameAmount(a: unknown, b: unknown): boolean {
  return passengerFareExactEquationMatches([{ value: a }], b);
}
