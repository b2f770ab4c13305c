import { contractFailure } from '../contract_failure';
import { api, uuidv4 } from '../core_client';
import {
  getPassengerDispatchContinuationPreparedPresentation,
  normalizePassengerDispatchContinuationPrepared,
  type PassengerContinuationOptionKind,
  type PassengerDispatchContinuationPrepared,
} from './dispatch_continuation_prepared';
import {
  fareFields,
  isPassengerFareNonemptyIdentity,
  isPassengerFareNonnegativeInteger,
  isPassengerFareUuid,
  type PassengerFareRideClass,
} from './fare_forms';
import {
  assertPassengerFarePreparedIdentity,
  assertPassengerFareTerminalIdentity,
  isPassengerFareOpenStatus,
  type PassengerFareQuote,
  type PassengerFareTerminalReply,
  type PassengerFareTerminalStatus,
  type PassengerPreparedFareReceipt,
} from './fare_identity';
import {
  assertPassengerContinuationPaymentComposition,
  assertPassengerFarePreparePresentation,
} from './payment_composition';
import {
  assertPassengerRouteQuoteIdentity,
  buildPassengerFareReconsentPreparedPresentation,
  type PassengerClassRebindPresentation,
  type PassengerFarePresentationKind,
  type PassengerRouteQuotePresentation,
} from './prepared_presentation';
import { assertPassengerRouteMutationProjection, type PassengerRouteMutationType } from './route_mutation_projection';

export type PassengerRouteMutation =
  | { lat: number; lon: number; address: string | null; label: string | null }
  | { to_lat: number; to_lon: number; to_address: string | null }
  | { stop_id: string };

/** The server's word on a prepare that left no receipt. */
export type PassengerFarePrepareMissing = {
  status: 'ABSENT' | 'IN_PROGRESS' | 'PREPARE_FAILED' | 'FAILED';
  ride_id: string;
  expected_version: number;
  reason?: 'NOT_FOUND' | 'RIDE_CHANGED';
  safe_next?: 'PREPARE_AGAIN' | 'WAIT_FOR_PREPARE';
  failure_code?: string;
};

export type PassengerFarePrepareLookup =
  PassengerFarePrepareMissing | (PassengerFareTerminalReply & { reason?: undefined });

type ReceiptOfRide = { rideId: string; prepared: PassengerPreparedFareReceipt };
type Decision = ReceiptOfRide & { idempotencyKey?: string };
type VersionedDecision = Decision & { expectedVersion: number };
type Prepare = { rideId: string; expectedVersion: number; idempotencyKey?: string };

const SAFE_NEXT_WITHOUT_RECEIPT: Record<string, string> = {
  ABSENT: 'PREPARE_AGAIN',
  IN_PROGRESS: 'WAIT_FOR_PREPARE',
  PREPARE_FAILED: 'PREPARE_AGAIN',
};

/** Every reply is proved against what was asked before a caller sees it; nothing here retries. */
export const fareChangeOperations = {
  async prepareRetryDispatchFare({
    rideId,
    expectedVersion,
    rideType,
    idempotencyKey,
  }: Prepare & { rideType: PassengerFareRideClass }): Promise<PassengerClassRebindPresentation> {
    const reply = await post(
      `${ridePath(rideId)}/retry-dispatch/prepare`,
      { expected_version: expectedVersion, ride_type: rideType },
      idempotencyKey,
    );
    assertPassengerFarePreparedIdentity({ prepared: reply, rideId, expectedVersion });
    assertPassengerFarePreparePresentation(reply);
    if (fareFields(reply).requested_ride_type !== rideType) {
      throw contractFailure('fare_reconsent_requested_ride_type_mismatch');
    }
    return reply as PassengerClassRebindPresentation;
  },

  executeRetryDispatchFare({ rideId, expectedVersion, prepared, idempotencyKey }: VersionedDecision) {
    return decide({
      path: '/retry-dispatch/execute',
      body: acceptBody,
      expectedStatus: 'EXECUTED',
      rideId,
      expectedVersion,
      prepared,
      idempotencyKey,
    });
  },

  async prepareRouteQuote({
    rideId,
    expectedVersion,
    mutationType,
    mutation,
    idempotencyKey,
  }: Prepare & {
    mutationType: PassengerRouteMutationType;
    mutation: PassengerRouteMutation;
  }): Promise<PassengerRouteQuotePresentation> {
    const reply = await post(
      `${ridePath(rideId)}/route-quote/prepare`,
      { expected_version: expectedVersion, mutation_type: mutationType, mutation },
      idempotencyKey,
    );
    assertPassengerFarePreparedIdentity({ prepared: reply, rideId, expectedVersion });
    assertPassengerFarePreparePresentation(reply);
    assertPassengerRouteMutationProjection(fareFields(reply).mutation_projection, mutationType);
    assertPassengerRouteQuoteIdentity(reply, mutationType);
    return reply as PassengerRouteQuotePresentation;
  },

  acceptRouteQuote({
    rideId,
    expectedVersion,
    prepared,
    idempotencyKey,
  }: VersionedDecision & { prepared: PassengerRouteQuotePresentation }) {
    return decide({
      path: '/route-quote/accept',
      body: () => ({
        ...acceptBody(prepared),
        mutation_hash: prepared.mutation_hash,
        route_hash: prepared.route_hash,
      }),
      expectedStatus: 'ACCEPTED',
      rideId,
      expectedVersion,
      prepared,
      idempotencyKey,
    });
  },

  declineFareReconsent({ rideId, prepared, idempotencyKey }: Decision) {
    return decide({
      path: `/fare-reconsent/${receiptSegment(prepared)}/decline`,
      body: declineBody,
      expectedStatus: 'DECLINED',
      rideId,
      prepared,
      idempotencyKey,
    });
  },

  async getFareReconsentStatus({
    rideId,
    prepared,
    kind,
  }: ReceiptOfRide & { kind: PassengerFarePresentationKind }): Promise<PassengerFareTerminalReply> {
    const reply = await readReceipt('fare-reconsent', { rideId, prepared });
    if (isPassengerFareOpenStatus(reply.status)) {
      const presentation = buildPassengerFareReconsentPreparedPresentation({ status: reply, kind });
      if (!isSameQuote(presentation.proposed_quote, prepared.proposed_quote)) {
        throw contractFailure('fare_reconsent_quote_identity_mismatch');
      }
    }
    return reply;
  },

  async getFareReconsentPrepareStatus({
    rideId,
    prepareIdempotencyKey,
    expectedVersion,
    kind,
  }: {
    rideId: string;
    prepareIdempotencyKey: string;
    expectedVersion: number;
    kind: PassengerFarePresentationKind;
  }): Promise<PassengerFarePrepareLookup> {
    const mismatch = () => contractFailure('fare_reconsent_prepare_lookup_identity_mismatch');
    const askable =
      isPassengerFareUuid(rideId) &&
      isPassengerFareUuid(prepareIdempotencyKey) &&
      isPassengerFareNonnegativeInteger(expectedVersion);
    if (!askable) throw mismatch();

    const actionFamily = passengerFareReconsentActionFamily(kind);
    const reply = await get(`${ridePath(rideId)}/fare-reconsent/prepare-status`, {
      prepare_idempotency_key: prepareIdempotencyKey,
      expected_version: expectedVersion,
      action_family: actionFamily,
    });
    const fields = fareFields(reply);
    const answersTheQuestion =
      fields.ride_id === rideId &&
      fields.expected_version === expectedVersion &&
      fields.action_family === actionFamily &&
      fields.prepare_idempotency_key === prepareIdempotencyKey;
    if (!answersTheQuestion) throw mismatch();

    const { status } = fields;
    if (status === 'ABSENT' || status === 'IN_PROGRESS' || status === 'PREPARE_FAILED') {
      const namesFailure = status !== 'PREPARE_FAILED' || isPassengerFareNonemptyIdentity(fields.failure_code);
      if (fields.safe_next !== SAFE_NEXT_WITHOUT_RECEIPT[status] || !namesFailure) throw mismatch();
      return reply as PassengerFarePrepareMissing;
    }
    const prepared = buildPassengerFareReconsentPreparedPresentation({ status: reply, kind });
    return assertPassengerFareTerminalIdentity({ terminal: reply, prepared }) as PassengerFarePrepareLookup;
  },

  async prepareDispatchContinuation({
    rideId,
    expectedVersion,
    optionKind,
    customTotalExact = null,
    idempotencyKey,
  }: Prepare & {
    optionKind: PassengerContinuationOptionKind;
    customTotalExact?: string | null;
  }): Promise<PassengerDispatchContinuationPrepared> {
    const reply = await post(
      `${ridePath(rideId)}/dispatch-continuation/prepare`,
      {
        expected_version: expectedVersion,
        option_kind: optionKind,
        custom_total_exact: optionKind === 'CUSTOM' ? customTotalExact : null,
      },
      idempotencyKey,
    );
    return normalizePassengerDispatchContinuationPrepared({
      data: reply,
      rideId,
      expectedVersion,
      expectedOptionKind: optionKind,
      expectedCustomTotalExact: customTotalExact,
    });
  },

  confirmDispatchContinuation({ rideId, prepared, idempotencyKey }: Decision) {
    return decide({
      path: `/dispatch-continuation/${receiptSegment(prepared)}/confirm`,
      body: acceptBody,
      expectedStatus: 'EXECUTED',
      rideId,
      prepared,
      idempotencyKey,
    });
  },

  declineDispatchContinuation({ rideId, prepared, idempotencyKey }: Decision) {
    return decide({
      path: `/dispatch-continuation/${receiptSegment(prepared)}/decline`,
      body: declineBody,
      expectedStatus: 'DECLINED',
      rideId,
      prepared,
      idempotencyKey,
    });
  },

  async getDispatchContinuationStatus({ rideId, prepared }: ReceiptOfRide): Promise<PassengerFareTerminalReply> {
    const reply = await readReceipt('dispatch-continuation', { rideId, prepared });
    if (!reply.previous_quote || !reply.proposed_quote || !reply.payment_composition) {
      throw contractFailure('dispatch_continuation_status_invalid');
    }
    assertContinuationReplyAddsUp(reply);
    return reply;
  },

  async getDispatchContinuationPrepareStatus({
    rideId,
    prepareIdempotencyKey,
    expectedVersion,
    optionKind,
    customTotalExact,
  }: {
    rideId: string;
    prepareIdempotencyKey: string;
    expectedVersion: number;
    optionKind: PassengerContinuationOptionKind;
    customTotalExact?: string | null;
  }): Promise<PassengerFarePrepareLookup> {
    const identityInvalid = () => contractFailure('dispatch_continuation_prepare_identity_invalid');
    if (!isPassengerFareUuid(prepareIdempotencyKey)) throw identityInvalid();

    const reply = await get(`${ridePath(rideId)}/dispatch-continuation/prepare-status`, {
      prepare_idempotency_key: prepareIdempotencyKey,
      expected_version: expectedVersion,
    });
    const fields = fareFields(reply);
    if ((fields.status === 'ABSENT' || fields.status === 'FAILED') && 'reason' in fields) {
      const answersTheQuestion =
        fields.ride_id === rideId &&
        fields.expected_version === expectedVersion &&
        (fields.reason === 'NOT_FOUND' || fields.reason === 'RIDE_CHANGED');
      if (!answersTheQuestion) throw identityInvalid();
      return reply as PassengerFarePrepareMissing;
    }

    const refused = fields.status === 'DECLINED' || fields.status === 'FAILED' || fields.status === 'EXPIRED';
    const prepared = getPassengerDispatchContinuationPreparedPresentation({
      status: reply,
      optionKind,
      customTotalExact,
      validatePaymentComposition: !refused,
    });
    const receipt = assertPassengerFareTerminalIdentity({ terminal: reply, prepared });
    const prepareStatus = receipt.status === 'PREPARED' ? 'READY' : 'FAILED';
    if (!receipt.previous_quote || !receipt.payment_composition || fields.prepare_status !== prepareStatus) {
      throw contractFailure('dispatch_continuation_prepare_status_invalid');
    }
    if (!refused) assertContinuationReplyAddsUp(receipt);
    return receipt as PassengerFarePrepareLookup;
  },
};

export function passengerFareReconsentActionFamily(
  kind: Pick<PassengerFarePresentationKind, 'type'>,
): 'CLASS_REBIND' | 'ROUTE_QUOTE' {
  return kind.type === 'RIDE_TYPE_REBIND' ? 'CLASS_REBIND' : 'ROUTE_QUOTE';
}

async function decide({
  path,
  body,
  expectedStatus,
  rideId,
  prepared,
  expectedVersion = prepared.expected_version,
  idempotencyKey,
}: Decision & {
  path: string;
  body: (prepared: PassengerPreparedFareReceipt) => object;
  expectedStatus: PassengerFareTerminalStatus;
  expectedVersion?: number;
}): Promise<PassengerFareTerminalReply> {
  assertPassengerFarePreparedIdentity({ prepared, rideId, expectedVersion });
  const terminal = await post(`${ridePath(rideId)}${path}`, body(prepared), idempotencyKey);
  return assertPassengerFareTerminalIdentity({ terminal, prepared, expectedStatus });
}

async function readReceipt(
  family: 'fare-reconsent' | 'dispatch-continuation',
  { rideId, prepared }: ReceiptOfRide,
): Promise<PassengerFareTerminalReply> {
  assertPassengerFarePreparedIdentity({ prepared, rideId, expectedVersion: prepared.expected_version });
  const terminal = await get(`${ridePath(rideId)}/${family}/${receiptSegment(prepared)}`);
  return assertPassengerFareTerminalIdentity({ terminal, prepared });
}

/** Consent names the very quote that was shown, field by field as it was received. */
function acceptBody(prepared: PassengerPreparedFareReceipt) {
  const quote = prepared.proposed_quote;
  return {
    expected_version: prepared.expected_version,
    prepared_receipt_id: prepared.prepared_receipt_id,
    prepared_receipt_hash: prepared.prepared_receipt_hash,
    accepted_quote_snapshot_id: quote.snapshot_id,
    accepted_quote_hash: quote.quote_hash,
    accepted_economic_terms_hash: quote.economic_terms_hash,
    accepted_total_exact: quote.total_exact,
    currency_code: quote.currency_code,
  };
}

function declineBody(prepared: PassengerPreparedFareReceipt) {
  return { expected_version: prepared.expected_version, prepared_receipt_hash: prepared.prepared_receipt_hash };
}

function isSameQuote(a: PassengerFareQuote, b: PassengerFareQuote): boolean {
  return (
    a.snapshot_id === b.snapshot_id &&
    a.quote_hash === b.quote_hash &&
    a.economic_terms_hash === b.economic_terms_hash &&
    a.total_exact === b.total_exact &&
    a.currency_code === b.currency_code &&
    a.expires_at === b.expires_at
  );
}

function assertContinuationReplyAddsUp(reply: PassengerFareTerminalReply): void {
  assertPassengerContinuationPaymentComposition({
    payment: reply.payment_composition,
    previousTotal: fareFields(reply.previous_quote).total_exact,
    proposedTotal: reply.accepted_total_exact,
    currencyCode: reply.currency_code,
  });
}

function ridePath(rideId: string): string {
  return `/rides/${encodeURIComponent(rideId)}`;
}

function receiptSegment(prepared: PassengerPreparedFareReceipt): string {
  return encodeURIComponent(prepared.prepared_receipt_id);
}

async function post(path: string, body: object, idempotencyKey = uuidv4()): Promise<unknown> {
  return (await api.post<unknown>(path, body, { headers: { 'Idempotency-Key': idempotencyKey } })).data;
}

async function get(path: string, params?: object): Promise<unknown> {
  return (await api.get<unknown>(path, { params })).data;
}
