import { contractFailure } from '../contract_failure';
import { fareFields, isPassengerFareRideClass, isPassengerFareSha256, type PassengerFareRideClass } from './fare_forms';
import {
  assertPassengerFarePreparedIdentity,
  type PassengerFarePreviousQuote,
  type PassengerPreparedFareReceipt,
} from './fare_identity';
import { assertPassengerFarePreparePresentation, type PassengerFarePaymentComposition } from './payment_composition';
import {
  assertPassengerRouteMutationProjection,
  type PassengerRouteMutationProjection,
  type PassengerRouteMutationType,
} from './route_mutation_projection';

type PreparedChange = PassengerPreparedFareReceipt & {
  previous_quote: PassengerFarePreviousQuote;
  payment_composition: PassengerFarePaymentComposition;
};

export type PassengerClassRebindPresentation = PreparedChange & {
  requested_ride_type: PassengerFareRideClass;
  mutation_type?: undefined;
};

export type PassengerRouteQuotePresentation = PreparedChange & {
  requested_ride_type?: undefined;
  mutation_type: PassengerRouteMutationType;
  mutation_hash: string;
  route_hash: string;
  mutation_projection: PassengerRouteMutationProjection;
};

export type PassengerFarePreparedPresentation = PassengerClassRebindPresentation | PassengerRouteQuotePresentation;

export type PassengerFarePresentationKind =
  | { type: 'RIDE_TYPE_REBIND'; requested_ride_type: PassengerFareRideClass }
  | { type: 'ROUTE_QUOTE'; mutation_type: PassengerRouteMutationType };

type StatusReply = { status: unknown; kind: PassengerFarePresentationKind };

/** Turns a status reply back into the prepared change it reports on, checked as strictly as a prepare reply. */
export function buildPassengerFareReconsentPreparedPresentation({
  status,
  kind,
}: StatusReply): PassengerFarePreparedPresentation {
  const reply = fareFields(status);
  assertNestedQuoteAgrees(reply);
  const receipt = {
    status: 'PREPARED',
    ride_id: reply.ride_id,
    expected_version: reply.expected_version,
    prepared_receipt_id: reply.prepared_receipt_id,
    prepared_receipt_hash: reply.prepared_receipt_hash,
    proposed_quote: reply.proposed_quote,
  };
  assertPassengerFarePreparedIdentity({
    prepared: receipt,
    rideId: reply.ride_id,
    expectedVersion: reply.expected_version,
  });
  const money = { previous_quote: reply.previous_quote, payment_composition: reply.payment_composition };
  const presentation =
    kind.type === 'RIDE_TYPE_REBIND'
      ? { ...receipt, ...classRebindFields(reply, kind.requested_ride_type), ...money }
      : { ...receipt, ...routeQuoteFields(reply, kind.mutation_type), ...money };
  assertPassengerFarePreparePresentation(presentation);
  return presentation as PassengerFarePreparedPresentation;
}

export function getPassengerFareReconsentReceiptPresentation(reply: StatusReply): PassengerFarePreparedPresentation {
  return buildPassengerFareReconsentPreparedPresentation(reply);
}

function assertNestedQuoteAgrees(reply: Record<string, unknown>): void {
  const quote = fareFields(reply.proposed_quote);
  const agrees =
    quote.snapshot_id === reply.quote_snapshot_id &&
    quote.quote_hash === reply.quote_hash &&
    quote.economic_terms_hash === reply.economic_terms_hash &&
    quote.total_exact === reply.accepted_total_exact &&
    quote.currency_code === reply.currency_code;
  if (!agrees) throw contractFailure('fare_reconsent_quote_identity_mismatch');
}

function classRebindFields(reply: Record<string, unknown>, requested: PassengerFareRideClass) {
  const routeFields = [reply.mutation_type, reply.mutation_hash, reply.route_hash, reply.mutation_projection];
  const valid =
    isPassengerFareRideClass(requested) &&
    reply.requested_ride_type === requested &&
    routeFields.every((field) => field == null);
  if (!valid) throw contractFailure('fare_reconsent_requested_ride_type_mismatch');
  return { requested_ride_type: requested };
}

function routeQuoteFields(reply: Record<string, unknown>, requested: PassengerRouteMutationType) {
  const { mutation_type, mutation_hash, route_hash, mutation_projection } = reply;
  if (reply.requested_ride_type != null) {
    throw contractFailure('fare_reconsent_route_identity_mismatch');
  }
  assertPassengerRouteQuoteIdentity(reply, requested);
  assertPassengerRouteMutationProjection(mutation_projection, requested);
  return { mutation_type, mutation_hash, route_hash, mutation_projection };
}

export function assertPassengerRouteQuoteIdentity(reply: unknown, requested: PassengerRouteMutationType): void {
  const { mutation_type, mutation_hash, route_hash } = fareFields(reply);
  const valid =
    mutation_type === requested && isPassengerFareSha256(mutation_hash) && isPassengerFareSha256(route_hash);
  if (!valid) throw contractFailure('fare_reconsent_route_identity_mismatch');
}
