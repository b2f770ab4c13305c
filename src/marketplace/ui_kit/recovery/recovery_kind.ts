/*
 * Turns a failure code or a failed request into the kind of recovery to offer, from the HTTP
 * status and patterns in the code.
 */
import { safeReadFailure } from '../../runtime/core/read_trace';
import { isPaymentConfigurationCode, PHOTO_ALREADY_USED } from './eligibility';
import type { RecoveryKind } from './recovery_copy';

/** Sorts a code or a failed request. Many codes fit several rules: the first decides. */
export function recoveryKind(failure: unknown): RecoveryKind {
  const { code, status } = typeof failure === 'string' ? { code: failure, status: null } : safeReadFailure(failure);
  if (code === PHOTO_ALREADY_USED) return 'business';
  if (
    status === 401 ||
    /AUTH_CHANGED|SESSION_INACTIVE|TOKEN_EXPIRED|token_expired|mobile_session_inactive/.test(code)
  ) {
    return 'auth';
  }
  if (status === 403 || /PERMISSION_DENIED|privacy_denied|CONTEXT_INACTIVE/.test(code)) return 'privacy';
  if (isPaymentConfigurationCode(code)) return 'business';
  // CONTEXT_INACTIVE would match CONTEXT here too, so the privacy rule has to stay above this one.
  if (status === 409 || /REVISION|SCOPE|CONTEXT|STALE|BINDING/.test(code)) return 'revision';
  if (/UNKNOWN_RESULT|ORIGINAL_INTENT|RECONCILIATION_REQUIRED/.test(code)) return 'unknown';
  // TOKEN_EXPIRED and RECONCILIATION_REQUIRED fit this pattern as well; the rules above take them
  // first.
  if (/ELIGIBLE|REQUIRED|EXPIRED|SOLD_OUT|orderable/.test(code) && !code.startsWith('KELVO_CONNECTION'))
    return 'business';
  // A bare code has no status, so an unmatched string ends as 'connection', while an unmatched
  // response with status 500 ends as 'read'.
  return status === null ? 'connection' : 'read';
}
