import { type Fields, fieldsOf, isRecord } from '../../../toolkit/lenient_values';
import { deleteRecord, pending, send } from '../core/journal';
import { query, read } from '../core/reads';
import type { RuntimeState } from '../core/runtime_state';
import type { KelvoGuardSnapshot, KelvoPendingIntent } from '../core/scope';
import { keepDraftBesideSave } from '../records/local_records';
import { holds, questionFor, READBACK_FAMILIES, READBACK_UNSUPPORTED, type RetryPermission } from './families';

export const NOT_FOUND = 'UNKNOWN_NOT_FOUND';
export const ABSENCE_PROVED = { state: NOT_FOUND, original_absence_verified: true };

/** Describes the write whole, so that the server can tell it from another one under the same key. */
type KelvoReadbackRequest = Pick<KelvoPendingIntent, 'method' | 'body'> & {
  operation_key: string;
  operation_path: string;
};
/** Beside these it repeats what names the write, which each family checks. */
type KelvoReadbackReply = Fields & {
  state?: unknown;
  original_request_hash_verified?: unknown;
  result?: unknown;
};

export async function askReadback(
  runtime: RuntimeState,
  path: string,
  { key, method, path: operation_path, body }: KelvoPendingIntent,
): Promise<KelvoReadbackReply> {
  const request: KelvoReadbackRequest = { operation_key: key, method, operation_path, body };
  return fieldsOf(await query(runtime, path, request));
}

export const isOwnIntent = (intent: KelvoPendingIntent, { scope }: KelvoGuardSnapshot): boolean =>
  intent.scope?.actor === scope.actor && intent.scope.context === scope.context;

/**
 * Asks the server what became of the journaled write. Proved applied, it leaves the journal and its result is returned;
 * proved absent, it is sent again if `permission` is that of its family. Anything else fails and leaves it as it is.
 */
export async function reconcile(runtime: RuntimeState, permission?: RetryPermission): Promise<unknown> {
  const snapshot = runtime.guard();
  const { actor, context } = snapshot.scope;
  const intent = await runtime.proved(snapshot, pending(runtime));
  if (!intent) throw new Error('KELVO_NO_PENDING_INTENT');
  if (!intent.scope) throw new Error('KELVO_PENDING_INTENT_SCOPE_REQUIRED');
  if (!isOwnIntent(intent, snapshot)) throw new Error('KELVO_PENDING_INTENT_CONTEXT_REQUIRED');

  const { isSending, count } = runtime.openWrite.getState();
  const unsettled = (code: string, isFinal: boolean) => {
    // That there was no trace before a sending had ended says nothing about it.
    const isAfterAll = !isSending && count === runtime.openWrite.getState().count;
    if (isAfterAll) runtime.openWrite.setState({ verdict: isFinal ? code : null });
    return new Error(code);
  };

  for (const family of READBACK_FAMILIES) {
    const readback = family(questionFor(intent, actor, context));
    if (!readback) continue;
    if (readback.refused) throw new Error(readback.refused);
    const asking = readback.isRead
      ? read(runtime, readback.path).then(fieldsOf)
      : askReadback(runtime, readback.path, intent);
    const reply = await runtime.proved(snapshot, asking);
    const isCompleted = reply.state === 'COMPLETED';
    const isEchoed = holds(reply, { ...readback.echo, actor_user_id: actor, operation_key: intent.key });
    if (!isEchoed && (isCompleted || readback.echoesAlways)) throw new Error(readback.wrongScope);

    if (isCompleted) {
      const isSameRequest = readback.isRead || reply.original_request_hash_verified === true;
      const isItsResult = !readback.provesResult || (isRecord(reply.result) && readback.provesResult(reply.result));
      if (!isSameRequest || !isItsResult) throw new Error(readback.wrongScope);
      await runtime.proved(snapshot, forget(runtime, snapshot, intent));
      keepDraftBesideSave(runtime, snapshot, intent, reply.result).catch(() => undefined);
      return reply.result;
    }
    // While the server was asked, the person may have closed the wait.
    if ((await runtime.proved(snapshot, pending(runtime)))?.key !== intent.key)
      throw new Error('KELVO_NO_PENDING_INTENT');
    if (!readback.unresolved) continue;

    const { retry, retryAvailable } = readback;
    const isAbsent = retryAvailable
      ? holds(reply, { ...ABSENCE_PROVED, original_retry_authorized: true })
      : reply.state === NOT_FOUND;
    if (isAbsent && retry && retry === permission) return send(runtime, intent, snapshot);
    if (isAbsent && retryAvailable) throw unsettled(retryAvailable, true);
    throw unsettled(readback.unresolved, reply.state === NOT_FOUND);
  }
  throw unsettled(READBACK_UNSUPPORTED, true);
}

/** A slow readback must not take out the record of a later write. */
async function forget(runtime: RuntimeState, snapshot: KelvoGuardSnapshot, intent: KelvoPendingIntent): Promise<void> {
  if ((await pending(runtime))?.key !== intent.key) return;
  await deleteRecord(runtime, snapshot);
  runtime.noteLost(snapshot.scope, null);
}
