import { failureDetail, failureStatus } from '../../../core_api/api_failure';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { CONNECTION_FAILURE } from '../../runtime/core/read_trace';
import { tellUncoded } from '../../runtime/core/wrong_shape';

/** What the runtime and the pages throw beside their "KELVO_" codes. */
const OWN_CODES = new Set([
  'PERSON_PROFILE_ORIGINAL_NOT_SENT_RETRY_AVAILABLE',
  'PERSON_PROFILE_ORIGINAL_UNRESOLVED',
  'PERSON_PROFILE_ORIGINAL_SCOPE_REQUIRED',
  'EXACT_BUYER_PROFILE_ORIGINAL_REQUIRED',
  'MEMBERSHIP_GRANT_INTERVAL_INVALID',
  'MEMBERSHIP_FACILITY_SCOPE_DENIED',
  'MEMBERSHIP_MARKET_SCOPE_DENIED',
  'HELPER_DRAFT_SCOPE_REQUIRED',
  'CODE_DRAFT_REQUIRED',
  'SELLER_LISTING_FIELDS_REQUIRED',
  'PROFILE_ORIGINAL_RESULT_UNRESOLVED',
  'PROFILE_ORIGINAL_PENDING_INTENT_REQUIRED',
  'PROFILE_ORIGINAL_READBACK_SCOPE_REQUIRED',
  'MANAGEMENT_ORIGINAL_RESULT_UNRESOLVED',
  'MANAGEMENT_ORIGINAL_PENDING_INTENT_REQUIRED',
  'MANAGEMENT_ORIGINAL_READBACK_SCOPE_REQUIRED',
  'LIFECYCLE_ORIGINAL_RESULT_NOT_FOUND_RETRY_AVAILABLE',
]);

/** The one code that a page shows for a failure. Wider than `safeReadFailure`, whose codes may reach a log. */
export function errorCode(error: unknown): string {
  // A server that breaks down refuses nothing, whatever its reply says.
  const detail = Number(failureStatus(error)) >= 500 ? undefined : failureDetail(error);
  const sent = textOf(typeof detail === 'string' ? detail : fieldsOf(detail).code);
  if (/^[A-Za-z0-9_.-]{1,120}$/.test(sent)) return sent;
  const message = textOf(fieldsOf(error).message);
  if (/^KELVO_[A-Z_]+$/.test(message) || OWN_CODES.has(message)) return message;
  tellUncoded(error);
  return CONNECTION_FAILURE;
}

/** What the runtime says of a request that a pause of the app has broken off. Nobody has refused anything. */
const PAUSED = ['KELVO_RESPONSE_STALE', 'KELVO_CONTEXT_INACTIVE'];

/** Why a write has failed. Null if only its answer is missing: whoever offers the ways out of it says so. */
export function writeFailure(error: unknown, isHeld: boolean): string | null {
  const code = errorCode(error);
  return PAUSED.includes(code) || (isHeld && code === CONNECTION_FAILURE) ? null : code;
}

/**
 * Why a press has failed. Null for a pause, and for the verdict on a lost write, which shows for as long as it stands.
 */
export function pressFailure({ openWrite }: Pick<KelvoAPI, 'openWrite'>, error: unknown): string | null {
  const said = textOf(fieldsOf(error).message);
  return said === openWrite.getState().verdict || PAUSED.includes(said) ? null : errorCode(error);
}
