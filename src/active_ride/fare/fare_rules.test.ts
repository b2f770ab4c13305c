/*
 * Pins down the verdict tables of the fare rules and the decimal handling of the continuation
 * choices. The rules are called directly with plain values, so no ride, storage or server is
 * needed. Each row is one case, and its last columns are the expected verdicts.
 */
import { formatContinuationUpliftPercent, isPassengerContinuationCustomTotalWithinRange } from './continuation_choices';
import {
  passengerFareDualPrepareLookupDisposition,
  passengerFareDualReceiptReconciliationDisposition,
  passengerFarePrepareRecoveryDisposition,
  passengerFareReconsentErrorKey,
  passengerFareReconsentStatusDisposition,
} from './fare_rules';

// ACCEPTED completes a route quote, while the other kinds are completed by EXECUTED; the opposite
// word is a contradiction. The second row has the right word for its kind, but the passenger had
// declined.
test.each([
  ['ROUTE_QUOTE', 'ACCEPT', 'ACCEPTED', 'REFRESH_RIDE_TRUTH'],
  ['ROUTE_QUOTE', 'DECLINE', 'ACCEPTED', 'REFRESH_CONTRADICTION'],
  ['ROUTE_QUOTE', 'ACCEPT', 'EXECUTED', 'CONTRADICTION'],
  ['RIDE_TYPE_REBIND', 'AWAITING_DECISION', 'EXECUTED', 'REFRESH_RIDE_TRUTH'],
  ['DISPATCH_CONTINUATION', 'ACCEPT', 'ACCEPTED', 'CONTRADICTION'],
  ['DISPATCH_CONTINUATION', 'ACCEPT', 'EXPIRED', 'CLEAR_NO_EFFECT'],
  ['RIDE_TYPE_REBIND', 'ACCEPT', 'PAYMENT_PENDING', 'KEEP_PENDING'],
] as const)('%s with %s that the server calls %s: %s', (kind, decision, status, expected) => {
  expect(passengerFareReconsentStatusDisposition({ kind, decision, status })).toBe(expected);
});

// The two verdict columns differ because a receipt on file changes what an answer means: ABSENT
// clears a lone preparing record but conflicts with a held receipt.
test.each([
  [{ status: 'ABSENT' }, 'CLEAR_PREPARING', 'LOCK_RECEIPT_CONFLICT'],
  [{ status: 'IN_PROGRESS' }, 'KEEP_PREPARING', 'RETRY_LOOKUP'],
  [{ status: 'UNKNOWN' }, 'KEEP_PREPARING', 'CLEAR_PREPARING_TO_RECONCILE_PENDING'],
  [{ status: 'FAILED', reason: 'RIDE_CHANGED' }, 'CLEAR_PREPARING_FAILED', 'LOCK_RECEIPT_CONFLICT'],
  [{ status: 'FAILED' }, 'CLEAR_PREPARING_FAILED', 'CLEAR_PREPARING_TO_RECONCILE_PENDING'],
  [{ status: 'EXECUTED' }, 'REFRESH_RIDE_TRUTH', 'CLEAR_PREPARING_TO_RECONCILE_PENDING'],
  [{ status: 'PREPARED' }, 'PROMOTE_TO_PENDING', 'CLEAR_PREPARING_TO_RECONCILE_PENDING'],
])('a prepare key that stands at %j: %s alone, %s beside its own receipt', (lookup, alone, beside) => {
  // The reason is not passed here, so both FAILED rows share a verdict alone and part only beside
  // a receipt.
  expect(passengerFarePrepareRecoveryDisposition(lookup.status)).toBe(alone);
  const dual = { lookupDisposition: passengerFareDualPrepareLookupDisposition(lookup), receiptMatchesPending: true };
  expect(passengerFareDualReceiptReconciliationDisposition(dual)).toBe(beside);
  const another = passengerFareDualReceiptReconciliationDisposition({ ...dual, receiptMatchesPending: false });
  // A receipt of another change turns every verdict but a retry into a conflict.
  expect(another).toBe(beside === 'RETRY_LOOKUP' ? beside : 'LOCK_RECEIPT_CONFLICT');
});

// The first two codes each fit two patterns, so they also fix the order: expired comes before
// version, and wallet before payment. The last code fits none and gets the general text.
test.each([
  ['version_expired', 'expired'],
  ['insufficient_wallet_payment', 'walletInsufficient'],
  ['fare_reconsent_payment_composition_mismatch', 'paymentUnavailable'],
  ['fare_reconsent_terminal_identity_mismatch', 'failed'],
])('the failure %s is told as %s', (code, key) => {
  const failure = { response: { data: { detail: { code } } } };
  expect(passengerFareReconsentErrorKey(failure)).toBe(`activeRide.fareReconsent.${key}`);
});

test('a price of their own is compared on its digits', () => {
  const isInside = (value: string) =>
    isPassengerContinuationCustomTotalWithinRange({ value, minimum: '10.5', maximum: '20' });
  // As a floating-point number, 20.000000000000000001 would round to 20 and pass. The entries 011
  // and 15 with a leading space have values inside the range and fail on their form alone.
  const typed = ['10.50', '20.000', '20.000000000000000001', '9.99', '011', '-15', '1e1', '15,5', ' 15'];
  expect(typed.filter(isInside)).toEqual(['10.50', '20.000']);
  // Zeros are dropped only after the decimal point, so 100 keeps both of its own.
  expect(['10.00', '12.50', '100'].map(formatContinuationUpliftPercent)).toEqual(['10', '12.5', '100']);
});
