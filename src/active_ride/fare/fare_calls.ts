/*
 * Routes each step of a fare change to the server call of its kind: asking for a price, looking up
 * that request, reading the outcome and sending the decision. The arguments come from the stored
 * records or the priced change, not from the screen, so a step repeated after a restart names the
 * same ride, version and key. The functions hold no state and let failures reach the caller, which
 * must settle whether the call arrived.
 */
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import type { PassengerDispatchContinuationPrepared } from '../../core_api/fare/dispatch_continuation_prepared';
import type { PassengerFarePrepareLookup } from '../../core_api/fare/fare_change_api';
import type { PassengerFareTerminalReply } from '../../core_api/fare/fare_identity';
import {
  getPassengerFareReconsentReceiptPresentation,
  type PassengerFarePreparedPresentation,
  type PassengerRouteQuotePresentation,
} from '../../core_api/fare/prepared_presentation';
import { passengerDispatchContinuationPreparedFromStatus } from './fare_rules';
import {
  type PassengerFareDecision,
  type PassengerFareReconsentKind,
  type PassengerFareReconsentPending,
  type PassengerFareReconsentPreparing,
  pendingKindOf,
} from './records/fare_records';

/** A change of any of the three kinds with the price that the server has put on it. */
export type PreparedFareChange = PassengerFarePreparedPresentation | PassengerDispatchContinuationPrepared;

/**
 * Tells route quotes from the other prepared changes by a non-empty mutation_type. The change
 * sequence also relies on this to choose between the price card and the one-tap check.
 */
export const isRouteQuote = (prepared: PreparedFareChange): prepared is PassengerRouteQuotePresentation =>
  'mutation_type' in prepared && !!prepared.mutation_type;

/**
 * The idempotency key is the one on file, so sending the same record again doesn't pose as a new
 * request. There is no default case: with strict null checks, a further kind without a case is a
 * type error.
 */
export function sendPrepare(record: PassengerFareReconsentPreparing): Promise<PreparedFareChange> {
  const { kind, ride_id: rideId, expected_version: expectedVersion, prepare_idempotency_key: idempotencyKey } = record;
  const call = { rideId, expectedVersion, idempotencyKey };
  switch (kind.type) {
    case 'RIDE_TYPE_REBIND':
      return ridesAPI.prepareRetryDispatchFare({ ...call, rideType: kind.requested_ride_type });
    case 'DISPATCH_CONTINUATION':
      return ridesAPI.prepareDispatchContinuation({
        ...call,
        optionKind: kind.option_kind,
        customTotalExact: kind.custom_total_exact,
      });
    case 'ROUTE_QUOTE':
      return ridesAPI.prepareRouteQuote({ ...call, mutationType: kind.mutation_type, mutation: kind.mutation });
  }
}

/**
 * Asks by the key of the request, which works even when no priced reply ever came back. That is
 * how a refused prepare is checked before its record is dropped.
 */
export function readPrepareStatus(record: PassengerFareReconsentPreparing): Promise<PassengerFarePrepareLookup> {
  const kind = pendingKindOf(record.kind);
  const call = {
    rideId: record.ride_id,
    expectedVersion: record.expected_version,
    prepareIdempotencyKey: record.prepare_idempotency_key,
  };
  return kind.type === 'DISPATCH_CONTINUATION'
    ? ridesAPI.getDispatchContinuationPrepareStatus({
        ...call,
        optionKind: kind.option_kind,
        customTotalExact: kind.custom_total_exact,
      })
    : ridesAPI.getFareReconsentPrepareStatus({ ...call, kind });
}

/**
 * Needs the prepared change, so it serves once a price is on file; before that, readPrepareStatus
 * is the way to ask.
 */
export function readStatus(entry: PassengerFareReconsentPending): Promise<PassengerFareTerminalReply> {
  const { kind, ride_id: rideId, prepared } = entry;
  return kind.type === 'DISPATCH_CONTINUATION'
    ? ridesAPI.getDispatchContinuationStatus({ rideId, prepared })
    : ridesAPI.getFareReconsentStatus({ rideId, prepared, kind });
}

/** The change that a status reply reports on. Throws when the reply breaks its contract. */
export const preparedFromStatus = (status: unknown, kind: PassengerFareReconsentKind): PreparedFareChange | null =>
  kind.type === 'DISPATCH_CONTINUATION'
    ? passengerDispatchContinuationPreparedFromStatus(status, kind)
    : getPassengerFareReconsentReceiptPresentation({ status, kind });

export function sendDecision(
  kind: PassengerFareReconsentKind,
  prepared: PreparedFareChange,
  decision: PassengerFareDecision,
): Promise<PassengerFareTerminalReply> {
  // Ride and version are those the price was made for, even if the screen has moved on since.
  const call = { rideId: prepared.ride_id, expectedVersion: prepared.expected_version, prepared };
  if (kind.type === 'DISPATCH_CONTINUATION') {
    return decision === 'ACCEPT'
      ? ridesAPI.confirmDispatchContinuation(call)
      : ridesAPI.declineDispatchContinuation(call);
  }
  // Declining is one call for class changes and route quotes alike; only accepting differs between
  // them.
  if (decision === 'DECLINE') return ridesAPI.declineFareReconsent(call);
  // `prepared` is passed again because the check narrows this variable but not the wider type
  // already held in `call`.
  return isRouteQuote(prepared)
    ? ridesAPI.acceptRouteQuote({ ...call, prepared })
    : ridesAPI.executeRetryDispatchFare(call);
}
