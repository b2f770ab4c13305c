import { z } from 'zod';

import { isDefiniteStatus } from './api_failure';
import { UUID_PATTERN } from './uuid';

const dispatchType = z.enum(['single_offer', 'airport_matching', 'reservation']);
const paymentMethod = z.enum(['cash', 'phone_transfer']);
/** In the order in which they are offered. */
export const RIDE_CLASSES = ['ECONOMY', 'XL', 'PREMIUM'] as const;

const rideType = z.string().trim().toUpperCase().pipe(z.enum(RIDE_CLASSES));

const rideCreateResult = z.discriminatedUnion('result', [
  z.object({
    result: z.literal('CREATED'),
    ride_id: z.string().trim().regex(UUID_PATTERN),
    ride_status: z
      .string()
      .trim()
      .toLowerCase()
      .regex(/^[a-z][a-z0-9_]{2,63}$/),
    dispatch_type: dispatchType,
    ride_type: rideType,
    country_code: z
      .string()
      .trim()
      .toUpperCase()
      .regex(/^[A-Z]{2}$/),
    payment_method: paymentMethod,
    request_hash: z
      .string()
      .trim()
      .toLowerCase()
      .regex(/^[0-9a-f]{64}$/),
  }),
  z.object({
    result: z.literal('TERMINAL_REQUIRES_NEW_KEY'),
    error_code: z
      .string()
      .trim()
      .toLowerCase()
      .regex(/^[a-z][a-z0-9_]{2,79}$/),
    retry_same_key_only: z.literal(false),
  }),
  z.object({
    result: z.literal('UNKNOWN'),
    reason: z
      .string()
      .trim()
      .toUpperCase()
      .regex(/^[A-Z][A-Z0-9_]{2,95}$/),
    retry_same_key_only: z.literal(true),
  }),
]);

export type CoreRideCreateResult = z.infer<typeof rideCreateResult>;
export type RideDispatchType = z.infer<typeof dispatchType>;
export type RideClass = z.infer<typeof rideType>;
export type SelectablePaymentMethod = z.infer<typeof paymentMethod>;

/** What the server did with a ride request, read by its idempotency key; null when the reply breaks the contract. */
export function parseCoreRideCreateResult(reply: unknown): CoreRideCreateResult | null {
  return rideCreateResult.safeParse(reply).data ?? null;
}

export function isSelectablePaymentMethod(value: unknown): value is SelectablePaymentMethod {
  return paymentMethod.safeParse(value).success;
}

/** What the ride request was made for, as far as it takes part in the reconciliation. */
export type RideCreateIntentTerms = {
  owner_passenger_id: string;
  country_code: string;
  auth_generation: number;
  payment_method: string;
  ride_type: string;
  dispatch_type: string;
};

export type PassengerRideCreateRuntimeScope = { passengerId: string; countryCode: string; authGeneration: number };

export type PassengerRideCreateReconciliation =
  | { status: 'CREATED'; rideId: string; rideStatus: string; dispatchType: RideDispatchType; rideType: RideClass }
  /** Nothing was ordered and nothing will be under this key. */
  | { status: 'TERMINAL_REQUIRES_NEW_KEY'; errorCode: string }
  /** A ride may exist: only the same key may be asked about again. */
  | { status: 'UNKNOWN'; reason: string };

export function reconcilePassengerRideCreateResult(input: {
  intent: RideCreateIntentTerms;
  scope: PassengerRideCreateRuntimeScope;
  result: CoreRideCreateResult;
}): PassengerRideCreateReconciliation {
  const { intent, scope, result } = input;
  if (
    intent.owner_passenger_id !== scope.passengerId ||
    intent.country_code !== scope.countryCode ||
    intent.auth_generation !== scope.authGeneration
  ) {
    return { status: 'UNKNOWN', reason: 'RIDE_CREATE_RUNTIME_SCOPE_CHANGED' };
  }
  if (result.result === 'UNKNOWN') return { status: 'UNKNOWN', reason: result.reason };
  if (result.result === 'TERMINAL_REQUIRES_NEW_KEY') {
    return { status: 'TERMINAL_REQUIRES_NEW_KEY', errorCode: result.error_code };
  }
  if (
    result.country_code !== intent.country_code ||
    result.payment_method !== intent.payment_method ||
    result.ride_type !== intent.ride_type ||
    result.dispatch_type !== intent.dispatch_type
  ) {
    return { status: 'UNKNOWN', reason: 'RIDE_CREATE_RESULT_SCOPE_MISMATCH' };
  }
  return {
    status: 'CREATED',
    rideId: result.ride_id,
    rideStatus: result.ride_status,
    dispatchType: result.dispatch_type,
    rideType: result.ride_type,
  };
}

/** The server has seen no request under this key. */
export const REQUEST_NOT_OBSERVED = 'RIDE_CREATE_REQUEST_NOT_OBSERVED';

/** The server refused the request for good and never recorded it, so the intent may be closed. */
export function isDefinitiveUnobservedRideCreateRejection(input: {
  reconciliationReason: unknown;
  responseStatus: unknown;
}): boolean {
  const status = Number(input.responseStatus);
  return input.reconciliationReason === REQUEST_NOT_OBSERVED && Number.isInteger(status) && isDefiniteStatus(status);
}

export function isPassengerRideCreateTerminalStatus(status: unknown): boolean {
  return ['completed', 'cancelled', 'canceled'].includes(String(status).trim().toLowerCase());
}
