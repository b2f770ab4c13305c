import { fieldsOf } from '../toolkit/lenient_values';

export type SafeApiFailureDiagnostic = {
  status: number | null;
  code: string | null;
  requestId: string | null;
  transportCode: string | null;
};

function field(value: unknown, key: string): unknown {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>)[key] : undefined;
}

function safeToken(value: unknown, longest: number): string | null {
  if (typeof value !== 'string' && typeof value !== 'number') return null;
  const token = String(value).trim();
  return token.length <= longest && /^[A-Za-z0-9][A-Za-z0-9._:-]*$/.test(token) ? token : null;
}

/** The HTTP status of any failure that carries a reply. */
export function failureStatus(error: unknown): number | null {
  const status = field(field(error, 'response'), 'status');
  return Number.isInteger(status) && Number(status) >= 100 && Number(status) <= 599 ? Number(status) : null;
}

/** Whether a request failed, answered or not, rather than something in the app. */
export function isRequestFailure(error: unknown): boolean {
  return failureStatus(error) !== null || field(error, 'isAxiosError') === true;
}

/** Whether the same request may work later: no answer has come, or the server couldn't give one. */
export function mayWorkLater(error: unknown): boolean {
  // The `PassengerSessionRecoveryError` of a request whose session couldn't be renewed yet.
  if (field(error, 'kind') === 'retryable') return true;
  return isRequestFailure(error) && !isRefusal(error);
}

/** The server has said no. A time-out or a limit says nothing of what it did. */
export const isDefiniteStatus = (status: number | null): boolean =>
  status !== null && status >= 400 && status < 500 && ![408, 425, 429].includes(status);

/** Whether the server has refused the request itself. After any other failure it may still take effect. */
export const isRefusal = (error: unknown): boolean => isDefiniteStatus(failureStatus(error));

/** With these the server says that an idempotency key has a past, not that nothing happened. */
const KEY_CONFLICTS: readonly unknown[] = [
  'idempotency_result_unresolved',
  'idempotency_key_reuse_conflict',
  'idempotency_in_progress',
  'cannot_replay_response',
];

/** Whether a write that was sent under a key has surely changed nothing. The server may put its code in any of these places. */
export function isDefiniteRefusal(error: unknown): boolean {
  const data = fieldsOf(field(field(error, 'response'), 'data'));
  const records = [data, fieldsOf(data.detail), fieldsOf(data.error)];
  const said = [data.detail, data.error, ...records.flatMap(({ code, error_code }) => [code, error_code])];
  return isRefusal(error) && !said.some((code) => KEY_CONFLICTS.includes(code));
}

/** The `detail` of the reply body: a text, or a record with a code. */
export function failureDetail(error: unknown): unknown {
  return field(field(field(error, 'response'), 'data'), 'detail');
}

/** What may be shown or logged of a failure of the core API, whatever form it has. Never fails. */
export function toSafeApiFailureDiagnostic(error: unknown): SafeApiFailureDiagnostic {
  const response = field(error, 'response');
  const data = field(response, 'data');
  const detail = failureDetail(error);
  const detailCode = typeof detail === 'string' ? detail : (field(detail, 'error_code') ?? field(detail, 'code'));
  const requestId =
    field(field(response, 'headers'), 'x-request-id') ?? field(data, 'request_id') ?? field(detail, 'request_id');
  return {
    status: failureStatus(error),
    code: safeToken(field(data, 'error_code') ?? field(data, 'code') ?? detailCode, 96),
    requestId: safeToken(requestId, 128),
    transportCode: safeToken(field(error, 'code'), 64),
  };
}

/** The error's own words, which are for the code alone: `failureText` has those for a person. */
export function failureMessage(error: unknown): string {
  const message = field(error, 'message');
  return typeof message === 'string' ? message : '';
}
