import { failureDetail, toSafeApiFailureDiagnostic } from '../../../core_api/api_failure';
import type { TextKey, TranslateText } from '../../../localisation/text_keys';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import {
  appendRideCreateRequestReference,
  passengerRideCreateFailureDiagnostic,
} from '../../create/ride_create_controls';
import { isPassengerPaymentMethodAvailabilityErrorCode } from '../../payment/payment_catalog';

/** The pickup is too far from where the phone is. */
export const REMOTE_PICKUP_ERROR_CODES: ReadonlySet<string> = new Set([
  'pickup_outside_allowed_radius',
  'cash_remote_pickup_not_allowed',
  'remote_pickup_not_available',
]);

export const PICKUP_LOCATION_PROOF_ERROR_CODES: ReadonlySet<string> = new Set([
  'pickup_location_proof_required',
  'pickup_location_coordinate_invalid',
  'pickup_location_accuracy_insufficient',
  'pickup_location_timestamp_invalid',
  'pickup_location_timestamp_future',
  'pickup_location_proof_stale',
  'pickup_location_platform_invalid',
  'pickup_location_mocked',
  'pickup_location_mock_signal_required',
  'pickup_location_mock_signal_invalid',
  'pickup_location_source_invalid',
  'pickup_location_dev_preset_not_allowed',
  'pickup_location_dev_preset_invalid',
]);

/** How the server refuses a fix that the phone dated by a clock ahead of or behind the true time. */
const WRONG_CLOCK_CODES = ['pickup_location_timestamp_future', 'pickup_location_proof_stale'];
const TOLERATED_CLOCK_ERROR_MS = 5000;

const TOKEN_CODES = ['token_expired', 'token_invalid', 'missing_token', 'bad_token_claims'];
const TRANSPORT_CODES = ['err_network', 'econnaborted', 'etimedout'];

const createFailureKeys = new Map<string, TextKey>([
  ['session_not_found', 'payments.quoteExpired'],
  ['pricing_missing', 'payments.quoteUnavailable'],
  ['pre_ride_quote_review_required', 'payments.quoteNeedsRefresh'],
  ['active_ride_exists', 'payments.activeRideExists'],
  ['insufficient_balance', 'payments.insufficientBalance'],
  ['dropoff_destination_required', 'payments.dropoffRequired'],
  ['pre_ride_session_route_mismatch', 'payments.updatingRouteAndPrice'],
]);

const banKeys = new Map<string, TextKey>([
  ['paid_wait_cancel_abuse', 'payments.passengerBlockedPaidWaitCancelAbuse'],
  ['paid_wait_cancel_uncollected_fraud', 'payments.passengerBlockedUncollectedFraud'],
]);

const bonusFailureKeys = new Map<string, TextKey>([
  ['no_bonus_account', 'home.bonusUnavailableMessage'],
  ['insufficient_bonus', 'home.bonusUnavailableMessage'],
  ['bonus_amount_invalid', 'home.bonusUnavailableMessage'],
  ['active_bonus_authorization_exists', 'home.bonusActiveHeld'],
  ['minimum_fare_bonus_forbidden', 'home.bonusMinimumForbidden'],
]);

/** A refusal of the screen's own, in the form of the server's, so that one reader serves both. */
export const createRideRequestError = (code: string): Error =>
  Object.assign(new Error(code), { response: { data: { detail: code, error_code: code } } });

export const pickupPolicyErrorCode = (failure: unknown): string =>
  passengerRideCreateFailureDiagnostic(failure).code ?? '';

export const isRemotePickupFailure = (failure: unknown): boolean =>
  REMOTE_PICKUP_ERROR_CODES.has(pickupPolicyErrorCode(failure));

export const isPickupPolicyCode = (code: string): boolean =>
  REMOTE_PICKUP_ERROR_CODES.has(code) || PICKUP_LOCATION_PROOF_ERROR_CODES.has(code);

export const isPickupPolicyFailure = (failure: unknown): boolean => isPickupPolicyCode(pickupPolicyErrorCode(failure));

/** `clockErrorMs` is how far the phone's clock is from the server's: trying again doesn't set it right. */
export const pickupPolicyFailureKey = (failure: unknown, clockErrorMs: number): TextKey =>
  WRONG_CLOCK_CODES.includes(pickupPolicyErrorCode(failure)) && Math.abs(clockErrorMs) > TOLERATED_CLOCK_ERROR_MS
    ? 'home.phoneClockWrong'
    : 'home.locationProofUnavailable';

/** The core API client renews the session or ends it; the screen has nothing to say. */
export function isTokenFailure(failure: unknown): boolean {
  const { status, code } = toSafeApiFailureDiagnostic(failure);
  return status === 401 && TOKEN_CODES.includes(code ?? '');
}

export function quoteFailureCode(failure: unknown): string {
  const detail = failureDetail(failure);
  return textOf(detail) || textOf(fieldsOf(detail).code) || textOf(fieldsOf(failure).code) || 'pricing_unavailable';
}

export function routeErrorKey(routeErrorCode: string | null): TextKey | null {
  const code = routeErrorCode?.trim().toLowerCase();
  if (!code) return null;
  if (code === 'routing_graph_outside_coverage') return 'home.routeOutsideCoverage';
  if (code === 'routing_profile_unconfigured' || code === 'unsupported_country')
    return 'home.routingProfileUnavailable';
  return code.startsWith('pricing_') ? 'home.countryPricingUnavailable' : 'home.routeUnavailable';
}

export const bonusPreviewFailureKey = (failure: unknown): TextKey =>
  bonusFailureKeys.get(pickupPolicyErrorCode(failure)) ?? 'home.bonusUnavailableNow';

function rideCreateFailureKey(failure: unknown, clockErrorMs: number): TextKey {
  const { status, code, transportCode } = passengerRideCreateFailureDiagnostic(failure);
  const known = createFailureKeys.get(code ?? '');
  if (known) return known;
  if (isPassengerPaymentMethodAvailabilityErrorCode(code)) return 'payments.methodUnavailable';
  if (isPickupPolicyFailure(failure)) return pickupPolicyFailureKey(failure, clockErrorMs);
  if (code === 'passenger_blocked') {
    const reply = fieldsOf(fieldsOf(fieldsOf(failure).response).data);
    const reason = textOf(reply.ban_reason ?? fieldsOf(reply.detail).ban_reason);
    return banKeys.get(reason.trim().toLowerCase()) ?? 'payments.passengerBlockedGeneric';
  }
  const isUnanswered = TRANSPORT_CODES.includes(transportCode ?? '') || (status === null && code === null);
  return isUnanswered ? 'payments.coreUnavailable' : 'payments.requestRideFailed';
}

export function describeRideCreateFailure(failure: unknown, t: TranslateText, clockErrorMs: number): string {
  const { requestId } = passengerRideCreateFailureDiagnostic(failure);
  return appendRideCreateRequestReference(
    t(rideCreateFailureKey(failure, clockErrorMs)),
    requestId,
    t('payments.requestReference'),
  );
}
