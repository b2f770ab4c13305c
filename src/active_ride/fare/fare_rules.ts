/*
 * Decides what a server answer, a ride read or a held record means for a fare change, and returns
 * a verdict or a yes or no for the caller to act on. Nothing here writes state or storage. A
 * change is held first as a preparing record, known by its key, and then as a pending record with
 * a receipt; separate rules judge each of them alone and both together. Identity checks on ride,
 * version and receipt keep an answer about one change from settling another.
 */
import {
  getPassengerDispatchContinuationPreparedPresentation,
  type PassengerDispatchContinuationPrepared,
} from '../../core_api/fare/dispatch_continuation_prepared';
import type { DispatchContinuationProjection } from '../../core_api/fare/dispatch_continuation_projection';
import { passengerFareExactEquationMatches } from '../../core_api/fare/exact_decimal';
import { getPassengerFareReconsentErrorDetail } from '../../core_api/fare/fare_change_failure';
import { getPassengerFareRideVersion, type PassengerFareRideClass } from '../../core_api/fare/fare_forms';
import type { PassengerFareTerminalReply, PassengerPreparedFareReceipt } from '../../core_api/fare/fare_identity';
import type { PassengerTextKey } from '../../localisation/text_keys';
import { fieldsOf } from '../../toolkit/lenient_values';
import { offeredContinuationTotal } from './continuation_choices';
import {
  type PassengerFareReconsentKind,
  type PassengerFareReconsentPending,
  type PassengerFareReconsentPreparing,
  pendingKindOf,
} from './records/fare_records';
import { isSameRecord, type RideOwner } from './records/ride_files';
import { isRideOf, statusWord } from './ride_facts';

type Pending = PassengerFareReconsentPending;
type Projection = DispatchContinuationProjection | null;
type ContinuationKind = Extract<PassengerFareReconsentKind, { type: 'DISPATCH_CONTINUATION' }>;

/** Every change of the fare asks this before it writes anything: a cancellation may be under way or still unread. */
export const isPassengerFarePrepareBlockedByCancellation = (isCancellationPending: boolean): boolean =>
  isCancellationPending;

/** Whether a ride read is of this ride and shows the change that the server reported. */
export function showsResultingVersion(candidate: unknown, owner: RideOwner, resultingVersion: unknown): boolean {
  // Both versions must be readable: in JavaScript null >= null is true, so without the null checks
  // two missing versions would count as proof. A later version is enough, so a ride read at 8
  // shows a change reported as 7.
  const version = getPassengerFareRideVersion(fieldsOf(candidate).version);
  const wanted = getPassengerFareRideVersion(resultingVersion);
  return isRideOf(candidate, owner) && version !== null && wanted !== null && version >= wanted;
}

/**
 * A serverVerifiedAtMs of 0 fails whatever the candidate shows. The held record serves as the
 * owner too, so its identity fields are what the ride read is checked against.
 */
export const isPassengerFareRideTruthReconciled = (
  held: RideOwner & { candidate: unknown; resultingVersion: unknown; serverVerifiedAtMs: number },
): boolean => held.serverVerifiedAtMs > 0 && showsResultingVersion(held.candidate, held, held.resultingVersion);

/** Choices offered again for this very version prove that no earlier change can still take effect. */
export function isPassengerUnreadableChoiceRecoveryAuthorized({
  rideServerFresh,
  rideStatus,
  rideId,
  rideVersion,
  projection,
}: {
  rideServerFresh: boolean;
  rideStatus: unknown;
  rideId: string;
  rideVersion: number | null;
  projection: Projection;
}): boolean {
  // The version must be equal, not merely recent: choices made for version 6 say nothing about a
  // ride now at 7. The status limits this to a ride that is still looking for a driver.
  return (
    rideServerFresh &&
    ['requested', 'matching'].includes(statusWord(rideStatus)) &&
    projection?.available === true &&
    projection.ride_id === rideId &&
    projection.expected_version === rideVersion
  );
}

/** The totals are compared as they are written. */
export function passengerClassRebindOneTapConsentMatches({
  projection,
  rideId,
  expectedVersion,
  requestedRideType,
  preparedTotalExact,
  preparedCurrencyCode,
}: {
  projection: Projection;
  rideId: string;
  expectedVersion: number;
  requestedRideType: PassengerFareRideClass;
  preparedTotalExact: string;
  preparedCurrencyCode: string;
}): boolean {
  // A projection of another ride or version may show the same price by chance, so identity is
  // settled before any total is looked at.
  if (!projection?.available || projection.ride_id !== rideId || projection.expected_version !== expectedVersion) {
    return false;
  }
  const offer = projection.alternative_classes.find((entry) => entry.vehicle_class === requestedRideType);
  // A class that is not listed leaves the offer undefined, which gives false. Since the strings
  // must be identical, an offered 12.5 does not cover a prepared 12.50.
  return (
    offer?.available === true &&
    offer.total_exact === preparedTotalExact &&
    offer.currency_code === preparedCurrencyCode
  );
}

/** A tap on a priced class or option is consent to that price alone: the one that the projection shows. */
export function isOneTapConsent({ kind, prepared }: Pick<Pending, 'kind' | 'prepared'>, shown: Projection): boolean {
  const { ride_id: rideId, expected_version: expectedVersion } = prepared;
  const { total_exact, currency_code } = prepared.proposed_quote;
  if (kind.type === 'RIDE_TYPE_REBIND') {
    return passengerClassRebindOneTapConsentMatches({
      projection: shown,
      rideId,
      expectedVersion,
      requestedRideType: kind.requested_ride_type,
      preparedTotalExact: total_exact,
      preparedCurrencyCode: currency_code,
    });
  }
  const isOfReceipt = shown?.ride_id === rideId && shown.expected_version === expectedVersion;
  // A route quote is refused even when ride and version fit, so its consent cannot come from a tap
  // on a shown price.
  if (!shown?.available || !isOfReceipt || kind.type === 'ROUTE_QUOTE') return false;
  // By value: a passenger types "12" where the server writes "12.00".
  const tapped = offeredContinuationTotal(shown, kind.option_kind, kind.custom_total_exact);
  // The equation has a single term, so it holds when the tapped total alone equals the prepared
  // one. The currency is checked separately because the equation sees nothing but amounts.
  return shown.currency_code === currency_code && passengerFareExactEquationMatches([{ value: tapped }], total_exact);
}

/**
 * Judges the status of a change that already has a receipt. The order of the checks matters:
 * endings without effect come first, then anything not yet final, and only then are the kind and
 * the passenger's decision weighed.
 */
export function passengerFareReconsentStatusDisposition({
  decision,
  kind,
  status,
}: {
  decision: Pending['decision'];
  kind: PassengerFareReconsentKind['type'];
  status: string;
}): 'CLEAR_NO_EFFECT' | 'KEEP_PENDING' | 'CONTRADICTION' | 'REFRESH_CONTRADICTION' | 'REFRESH_RIDE_TRUTH' {
  if (['DECLINED', 'FAILED', 'EXPIRED'].includes(status)) return 'CLEAR_NO_EFFECT';
  // A status this rule does not recognise also keeps the record, so an unfamiliar word cannot
  // discard a change that may still take effect.
  if (status !== 'EXECUTED' && status !== 'ACCEPTED') return 'KEEP_PENDING';
  // For a DISPATCH_CONTINUATION the completing word is EXECUTED, so ACCEPTED returns CONTRADICTION
  // here, whatever the decision was.
  if (status !== (kind === 'ROUTE_QUOTE' ? 'ACCEPTED' : 'EXECUTED')) return 'CONTRADICTION';
  // A change that went through although the passenger declined is marked apart. AWAITING_DECISION
  // is treated like ACCEPT.
  return decision === 'DECLINE' ? 'REFRESH_CONTRADICTION' : 'REFRESH_RIDE_TRUTH';
}

/**
 * Judges a prepare key when no receipt is on file. ABSENT is kept apart from the failures, so that
 * a caller can tell a prepare the server does not hold from one that ended badly.
 */
export function passengerFarePrepareRecoveryDisposition(
  status: string,
): 'CLEAR_PREPARING' | 'CLEAR_PREPARING_FAILED' | 'KEEP_PREPARING' | 'REFRESH_RIDE_TRUTH' | 'PROMOTE_TO_PENDING' {
  if (status === 'ABSENT') return 'CLEAR_PREPARING';
  if (['PREPARE_FAILED', 'DECLINED', 'FAILED', 'EXPIRED'].includes(status)) return 'CLEAR_PREPARING_FAILED';
  if (['IN_PROGRESS', 'PAYMENT_PENDING', 'UNKNOWN'].includes(status)) return 'KEEP_PREPARING';
  // This is the fallback for every status not named above, PREPARED among them. A new status that
  // must not lead to a pending record therefore needs its own line before this one.
  return status === 'EXECUTED' || status === 'ACCEPTED' ? 'REFRESH_RIDE_TRUTH' : 'PROMOTE_TO_PENDING';
}

/** Whether both records are of one change. The auth generation says nothing: it starts anew in every process. */
export const passengerFarePreparingMatchesPending = (
  preparing: PassengerFareReconsentPreparing,
  pending: Pending,
): boolean =>
  preparing.ride_id === pending.ride_id &&
  preparing.owner_passenger_id === pending.owner_passenger_id &&
  preparing.country_code === pending.country_code &&
  preparing.expected_version === pending.prepared.expected_version &&
  isSameRecord(pendingKindOf(preparing.kind), pending.kind);

/**
 * EVALUATE_DURABLE_RECEIPT is not a final verdict: it leaves the choice to the comparison of
 * receipts in passengerFareDualReceiptReconciliationDisposition. The other two pass through that
 * function unchanged.
 */
type DualLookupDisposition = 'RETRY_LOOKUP' | 'LOCK_RECEIPT_CONFLICT' | 'EVALUATE_DURABLE_RECEIPT';

/** What the answer about a prepare key means while a receipt of that change is on file too. */
export function passengerFareDualPrepareLookupDisposition({
  status,
  reason,
}: {
  status: string;
  reason?: string;
}): DualLookupDisposition {
  // The prepare may still produce a receipt, so nothing can be concluded yet, not even a conflict.
  if (status === 'IN_PROGRESS') return 'RETRY_LOOKUP';
  // These answers deny that the key led to a receipt, which cannot be squared with the one on
  // file. FAILED does so only with the two reasons named; with another reason or none, the change
  // may have failed after its receipt was made.
  const hasNoReceipt =
    status === 'ABSENT' ||
    status === 'PREPARE_FAILED' ||
    (status === 'FAILED' && (reason === 'RIDE_CHANGED' || reason === 'NOT_FOUND'));
  return hasNoReceipt ? 'LOCK_RECEIPT_CONFLICT' : 'EVALUATE_DURABLE_RECEIPT';
}

export function passengerFareDualReceiptReconciliationDisposition({
  lookupDisposition,
  receiptMatchesPending,
}: {
  lookupDisposition: DualLookupDisposition;
  receiptMatchesPending: boolean;
}): 'RETRY_LOOKUP' | 'LOCK_RECEIPT_CONFLICT' | 'CLEAR_PREPARING_TO_RECONCILE_PENDING' {
  // The match counts only once the lookup allows it. IN_PROGRESS stays a retry even when the
  // receipts differ, and ABSENT stays a conflict even when they agree.
  if (lookupDisposition !== 'EVALUATE_DURABLE_RECEIPT') return lookupDisposition;
  // With the same receipt on both sides the preparing record adds nothing, so it can go and the
  // pending one is settled on its own.
  return receiptMatchesPending ? 'CLEAR_PREPARING_TO_RECONCILE_PENDING' : 'LOCK_RECEIPT_CONFLICT';
}

/** What a pending record keeps of a prepared change. */
export function receiptOf(prepared: PassengerPreparedFareReceipt): PassengerPreparedFareReceipt {
  const { ride_id, expected_version, prepared_receipt_id, prepared_receipt_hash } = prepared;
  const { snapshot_id, quote_hash, economic_terms_hash, total_exact, currency_code, expires_at } =
    prepared.proposed_quote;
  // The status is written as PREPARED whatever the argument carried, and fields not picked above
  // are left out. Two receipts of one change thus compare alike even if one came with fuller
  // quotes or a later status.
  return {
    status: 'PREPARED',
    ride_id,
    expected_version,
    prepared_receipt_id,
    prepared_receipt_hash,
    proposed_quote: { snapshot_id, quote_hash, economic_terms_hash, total_exact, currency_code, expires_at },
  };
}

/**
 * Only the lookup's answer is cut down here. The pending side is compared as stored, so records
 * must be saved in the form that receiptOf gives.
 */
export const passengerFareLookupMatchesPending = (
  presentation: PassengerPreparedFareReceipt,
  pending: Pending,
): boolean => isSameRecord(receiptOf(presentation), pending.prepared);

/** Null when the reply lacks the quotes; throws when it doesn't fit the chosen option. */
export function passengerDispatchContinuationPreparedFromStatus(
  status: unknown,
  kind: ContinuationKind,
): PassengerDispatchContinuationPrepared | null {
  const { previous_quote, proposed_quote, payment_composition } = fieldsOf(status);
  // One missing part is enough for null. The check stands before the strict reading below, so an
  // incomplete reply is told apart from one that contradicts the chosen option.
  if (!previous_quote || !proposed_quote || !payment_composition) return null;
  return getPassengerDispatchContinuationPreparedPresentation({
    status,
    optionKind: kind.option_kind,
    customTotalExact: kind.custom_total_exact,
  });
}

/**
 * Both fields are needed: FAILED with another reason is an ordinary failure, and the reason under
 * another status does not count.
 */
export const isPassengerRouteProposalSupersededByDriverArrival = (
  reply: Pick<PassengerFareTerminalReply, 'status' | 'reason_code'>,
): boolean => reply.status === 'FAILED' && reply.reason_code === 'RIDE_DRIVER_ARRIVAL_SUPERSEDED_ROUTE_QUOTE';

/**
 * The first pattern that fits wins, so the specific ones stand above the broad ones. For example,
 * payment_status_unknown is told as reconciling, because unknown is tried before payment; with the
 * last two swapped it would read as payment unavailable. The patterns are in lower case and do not
 * ignore case.
 */
const FAILURE_TEXTS: [RegExp, PassengerTextKey][] = [
  [/expired/, 'activeRide.fareReconsent.expired'],
  [/version|quote_changed/, 'activeRide.fareReconsent.rideChanged'],
  [/wallet.*insufficient|insufficient.*wallet/, 'activeRide.fareReconsent.walletInsufficient'],
  [/bonus/, 'activeRide.fareReconsent.bonusUnavailable'],
  [/reconciliation|unknown/, 'activeRide.fareReconsent.paymentReconciling'],
  [/payment|authorization/, 'activeRide.fareReconsent.paymentUnavailable'],
];

export function passengerFareReconsentErrorKey(failure: unknown): PassengerTextKey {
  // A failure that carries no code fits none of the patterns and gets the same general text as an
  // unfamiliar code, so a caller can pass whatever it caught.
  const code = getPassengerFareReconsentErrorDetail(failure)?.code ?? '';
  return FAILURE_TEXTS.find(([words]) => words.test(code))?.[1] ?? 'activeRide.fareReconsent.failed';
}

export const passengerFareReconsentErrorMessage = (failure: unknown, t: (key: PassengerTextKey) => string): string =>
  t(passengerFareReconsentErrorKey(failure));
