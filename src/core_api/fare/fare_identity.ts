import { contractFailure } from '../contract_failure';
import { isPassengerContinuationCurrencyAmount } from './exact_decimal';
import {
  fareFields,
  isPassengerFareCurrencyCode,
  isPassengerFareIsoInstant,
  isPassengerFareNonemptyIdentity,
  isPassengerFareNonnegativeInteger,
  isPassengerFareSha256,
  isPassengerFareUuid,
} from './fare_forms';

export type PassengerFareQuote = {
  snapshot_id: string;
  quote_hash: string;
  economic_terms_hash: string;
  total_exact: string;
  currency_code: string;
  expires_at: string;
};

/** The quote a change starts from; its terms and expiry no longer matter. */
export type PassengerFarePreviousQuote = Omit<PassengerFareQuote, 'economic_terms_hash' | 'expires_at'> &
  Partial<PassengerFareQuote>;

export type PassengerPreparedFareReceipt = {
  status: 'PREPARED';
  ride_id: string;
  expected_version: number;
  prepared_receipt_id: string;
  prepared_receipt_hash: string;
  proposed_quote: PassengerFareQuote;
};

export type PassengerFareOpenStatus = 'PREPARED' | 'PAYMENT_PENDING' | 'UNKNOWN';
export type PassengerFareTerminalStatus =
  PassengerFareOpenStatus | 'EXECUTED' | 'ACCEPTED' | 'DECLINED' | 'FAILED' | 'EXPIRED';

export type PassengerFareTerminalReply = {
  status: PassengerFareTerminalStatus;
  payment_adjustment_status: string | null;
  ride_id: string;
  expected_version: number;
  prepared_receipt_id: string;
  prepared_receipt_hash: string;
  quote_snapshot_id: string;
  quote_hash: string;
  economic_terms_hash: string;
  accepted_total_exact: string;
  currency_code: string;
  resulting_version: number | null;
  terminal_receipt_id: string | null;
  terminal_receipt_hash: string | null;
  reason_code: string | null;
  safe_next?: unknown;
  /** Status reads carry these too; the presentations prove them. */
  previous_quote?: unknown;
  proposed_quote?: unknown;
  payment_composition?: unknown;
};

export function isPassengerFareOpenStatus(status: unknown): status is PassengerFareOpenStatus {
  return status === 'PREPARED' || status === 'PAYMENT_PENDING' || status === 'UNKNOWN';
}

export function assertPassengerFarePreparedQuote(
  quote: unknown,
  { requireEconomicTerms, requireExpiry }: { requireEconomicTerms: boolean; requireExpiry: boolean },
): asserts quote is PassengerFarePreviousQuote {
  const fields = fareFields(quote);
  const valid =
    isPassengerFareUuid(fields.snapshot_id) &&
    isPassengerFareSha256(fields.quote_hash) &&
    (!requireEconomicTerms || isPassengerFareSha256(fields.economic_terms_hash)) &&
    isPassengerContinuationCurrencyAmount(fields.total_exact) &&
    isPassengerFareCurrencyCode(fields.currency_code) &&
    (!requireExpiry || isPassengerFareIsoInstant(fields.expires_at));
  if (!valid) throw contractFailure('fare_reconsent_quote_identity_mismatch');
}

/** Returns `prepared` itself, proved to be a complete receipt of this ride and version. */
export function assertPassengerFarePreparedIdentity({
  prepared,
  rideId,
  expectedVersion,
}: {
  prepared: unknown;
  rideId: unknown;
  expectedVersion: unknown;
}): PassengerPreparedFareReceipt {
  const fields = fareFields(prepared);
  assertPassengerFarePreparedQuote(fields.proposed_quote, { requireEconomicTerms: true, requireExpiry: true });
  const valid =
    fields.status === 'PREPARED' &&
    isPassengerFareUuid(fields.ride_id) &&
    fields.ride_id === String(rideId) &&
    isPassengerFareNonnegativeInteger(fields.expected_version) &&
    fields.expected_version === expectedVersion &&
    isPassengerFareUuid(fields.prepared_receipt_id) &&
    isPassengerFareSha256(fields.prepared_receipt_hash);
  if (!valid) throw contractFailure('fare_reconsent_prepared_identity_mismatch');
  return prepared as PassengerPreparedFareReceipt;
}

/** Returns `terminal` itself, proved to report on exactly the prepared receipt. */
export function assertPassengerFareTerminalIdentity({
  terminal,
  prepared,
  expectedStatus,
}: {
  terminal: unknown;
  prepared: PassengerPreparedFareReceipt;
  expectedStatus?: PassengerFareTerminalStatus;
}): PassengerFareTerminalReply {
  const fields = fareFields(terminal);
  const valid =
    (expectedStatus === undefined || fields.status === expectedStatus) &&
    echoesPreparedReceipt(fields, prepared) &&
    (fields.reason_code === null || isPassengerFareNonemptyIdentity(fields.reason_code)) &&
    agreesWithItsStatus(fields, prepared.expected_version);
  if (!valid) throw contractFailure('fare_reconsent_terminal_identity_mismatch');
  return terminal as PassengerFareTerminalReply;
}

function echoesPreparedReceipt(fields: Record<string, unknown>, prepared: PassengerPreparedFareReceipt): boolean {
  const quote = prepared.proposed_quote;
  return (
    isPassengerFareUuid(fields.ride_id) &&
    fields.ride_id === prepared.ride_id &&
    isPassengerFareNonnegativeInteger(fields.expected_version) &&
    fields.expected_version === prepared.expected_version &&
    isPassengerFareUuid(fields.prepared_receipt_id) &&
    fields.prepared_receipt_id === prepared.prepared_receipt_id &&
    isPassengerFareSha256(fields.prepared_receipt_hash) &&
    fields.prepared_receipt_hash === prepared.prepared_receipt_hash &&
    isPassengerFareUuid(fields.quote_snapshot_id) &&
    fields.quote_snapshot_id === quote.snapshot_id &&
    isPassengerFareSha256(fields.quote_hash) &&
    fields.quote_hash === quote.quote_hash &&
    isPassengerFareSha256(fields.economic_terms_hash) &&
    fields.economic_terms_hash === quote.economic_terms_hash &&
    isPassengerContinuationCurrencyAmount(fields.accepted_total_exact) &&
    fields.accepted_total_exact === quote.total_exact &&
    isPassengerFareCurrencyCode(fields.currency_code) &&
    fields.currency_code === quote.currency_code
  );
}

function agreesWithItsStatus(fields: Record<string, unknown>, preparedVersion: number): boolean {
  const adjustment = fields.payment_adjustment_status;
  const settled =
    isPassengerFareUuid(fields.terminal_receipt_id) && isPassengerFareSha256(fields.terminal_receipt_hash);
  const refused = settled && fields.resulting_version === null;
  switch (fields.status) {
    case 'PREPARED':
    case 'PAYMENT_PENDING':
    case 'UNKNOWN':
      return (
        adjustment === (fields.status === 'PREPARED' ? null : fields.status) &&
        fields.resulting_version === null &&
        fields.terminal_receipt_id === null &&
        fields.terminal_receipt_hash === null &&
        fields.reason_code === null &&
        fields.safe_next === 'WAIT_FOR_RECONCILIATION'
      );
    case 'EXECUTED':
    case 'ACCEPTED':
      return (
        settled &&
        (adjustment === 'SUCCEEDED' || adjustment === 'NOT_REQUIRED') &&
        fields.resulting_version === preparedVersion + 1 &&
        fields.reason_code === null
      );
    case 'DECLINED':
      return refused && adjustment === 'NOT_REQUIRED' && fields.reason_code === 'PASSENGER_DECLINED';
    case 'FAILED':
      return refused && adjustment === 'FAILED' && fields.reason_code !== null;
    case 'EXPIRED':
      return refused && adjustment === 'EXPIRED' && fields.reason_code === 'PREPARED_EXPIRED';
    default:
      return false;
  }
}
