import { failureDetail, type SafeApiFailureDiagnostic, toSafeApiFailureDiagnostic } from '../../core_api/api_failure';
import type { PassengerRideCreateRuntimeScope } from '../../core_api/ride_create_result';
import type { PassengerRideCreateIntentLoadResult, RideCreateIntentFault } from './ride_create_intent_store';

export type PassengerRideCreateIntentState = 'HYDRATING' | 'NONE' | 'SENDING' | 'RECONCILING' | 'UNKNOWN';

/** The screen's state of one ride request, as far as these rules read it. */
export type RideCreateRuntime = {
  creatingRide: boolean;
  inFlight: boolean;
  intentState: PassengerRideCreateIntentState;
  createdRideId: string | null;
  /** The ride belongs to the screen of the running ride now. */
  ownershipTransferred: boolean;
};

/** While it holds, nothing about the request can be edited. */
export function passengerRideCreateInteractionLocked(runtime: RideCreateRuntime): boolean {
  const { creatingRide, inFlight, intentState, createdRideId, ownershipTransferred } = runtime;
  return creatingRide || inFlight || intentState !== 'NONE' || !!createdRideId || ownershipTransferred;
}

/** "RETRY_PENDING" settles the held request again under its own key; "BLOCKED" does nothing. */
export type RideCreatePrimaryAction = 'SUBMIT_NEW' | 'RETRY_PENDING' | 'BLOCKED';

export function passengerRideCreatePrimaryAction(
  runtime: RideCreateRuntime & { hasPersistedIntent: boolean },
): RideCreatePrimaryAction {
  const { creatingRide, inFlight, intentState, createdRideId, ownershipTransferred, hasPersistedIntent } = runtime;
  if (creatingRide || inFlight || createdRideId || ownershipTransferred) return 'BLOCKED';
  if (intentState === 'NONE' && !hasPersistedIntent) return 'SUBMIT_NEW';
  return intentState === 'UNKNOWN' && hasPersistedIntent ? 'RETRY_PENDING' : 'BLOCKED';
}

export function passengerRideCreateSearchHandoffVisible(
  runtime: RideCreateRuntime & {
    hasPersistedIntent: boolean;
    hasServerSearchWindow: boolean;
    presentationAuthorized: boolean;
  },
): boolean {
  const { creatingRide, inFlight, intentState, createdRideId, ownershipTransferred } = runtime;
  const isPending =
    intentState === 'SENDING' ||
    intentState === 'RECONCILING' ||
    (intentState === 'UNKNOWN' && runtime.hasPersistedIntent);
  return (
    runtime.hasServerSearchWindow &&
    (creatingRide ||
      inFlight ||
      (runtime.presentationAuthorized && isPending) ||
      !!createdRideId ||
      ownershipTransferred)
  );
}

/** Whose ride request a step belongs to; taken before every wait and proved after it. */
export type PassengerRideCreateOperationBinding = PassengerRideCreateRuntimeScope & {
  lifecycleGeneration: number;
  /** The idempotency key, or what is done while there is none. */
  intentKey: string;
};

export const PRE_INTENT_PREPARATION = 'PRE_INTENT_PREPARATION';
export const LOCAL_STORAGE_LOAD = 'LOCAL_STORAGE_LOAD';

export function buildPassengerRideCreateOperationBinding(operation: {
  lifecycleGeneration: number;
  scope: PassengerRideCreateRuntimeScope;
  intentKey: string;
}): PassengerRideCreateOperationBinding {
  const { passengerId, countryCode, authGeneration } = operation.scope;
  const { lifecycleGeneration, intentKey } = operation;
  return { lifecycleGeneration, passengerId, countryCode, authGeneration, intentKey };
}

export function passengerRideCreateOperationCanCommit(current: {
  binding: PassengerRideCreateOperationBinding;
  lifecycleGeneration: number;
  scope: PassengerRideCreateRuntimeScope | null;
}): boolean {
  const { binding, lifecycleGeneration, scope } = current;
  return (
    scope !== null &&
    binding.lifecycleGeneration === lifecycleGeneration &&
    binding.passengerId === scope.passengerId &&
    binding.countryCode === scope.countryCode &&
    binding.authGeneration === scope.authGeneration
  );
}

export type RideCreateLoadDecision = {
  intentState: 'NONE' | 'UNKNOWN';
  recoveryReason: 'PENDING_RECONCILIATION' | RideCreateIntentFault | null;
  shouldReconcile: boolean;
};

export function passengerRideCreateLoadDecision(loaded: PassengerRideCreateIntentLoadResult): RideCreateLoadDecision {
  switch (loaded.status) {
    case 'ABSENT':
      return { intentState: 'NONE', recoveryReason: null, shouldReconcile: false };
    case 'PENDING':
      return { intentState: 'UNKNOWN', recoveryReason: 'PENDING_RECONCILIATION', shouldReconcile: true };
    case 'UNREADABLE':
      return { intentState: 'UNKNOWN', recoveryReason: loaded.reason, shouldReconcile: false };
  }
}

/** A request that led to no ride leaves the screen free for the next one. */
export const passengerRideCreateTerminalRuntimeReset = (): RideCreateRuntime & { recoveryReason: null } => ({
  creatingRide: false,
  inFlight: false,
  createdRideId: null,
  ownershipTransferred: false,
  intentState: 'NONE',
  recoveryReason: null,
});

function stableCode(value: unknown): string | null {
  const code = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return /^[a-z][a-z0-9_]{0,95}$/.test(code) ? code : null;
}

/** Codes in lower case, so that one table of texts serves them all. */
export function passengerRideCreateFailureDiagnostic(failure: unknown): SafeApiFailureDiagnostic {
  const { status, code, requestId, transportCode } = toSafeApiFailureDiagnostic(failure);
  return {
    status,
    code: stableCode(code) ?? stableCode(failureDetail(failure)),
    requestId,
    transportCode: stableCode(transportCode),
  };
}

/** Adds the reference by which support finds the request. */
export const appendRideCreateRequestReference = (
  message: string,
  requestId: string | null | undefined,
  template: string,
): string => (requestId ? `${message}\n${template.replaceAll('{id}', () => requestId)}` : message);
