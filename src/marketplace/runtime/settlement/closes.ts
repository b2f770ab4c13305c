/*
 * Ends the local wait for a journaled write whose outcome is unknown, without sending that write
 * again. Each exported closing function takes a guard snapshot, reads the pending intent and
 * refuses any intent that isn't of its own kind. Two of them then ask the server to prove that the
 * write is absent; the third relies on a verdict that the runtime already holds. All three end in
 * the same step, which reads the journal again, stores a note and only then removes the pending
 * record.
 */
import type { Fields } from '../../../toolkit/lenient_values';
import { pending } from '../core/journal';
import type { RuntimeState } from '../core/runtime_state';
import { isWorkContext, type KelvoGuardSnapshot, type KelvoPendingIntent } from '../core/scope';
import { holds, LIFECYCLE_READBACK } from './families';
import { preferredZemraCommand, TABLETOP_PATH, taskCommand } from './recognisers';
import { ABSENCE_PROVED, askReadback, isOwnIntent } from './reconcile';

const CLOSED = { state: 'ABSENT_ORIGINAL_LOCAL_WAIT_CLOSED', mutation_replayed: false } as const;

/** Takes the write out of the journal, unsent, and leaves a note of it. `changed` is thrown when it is another by now. */
function closeWait(
  runtime: RuntimeState,
  snapshot: KelvoGuardSnapshot,
  intent: KelvoPendingIntent,
  changed: string,
  note: Fields,
): Promise<void> {
  const { scope } = snapshot;
  return runtime.cacheWrite(async () => {
    const held = await runtime.proved(snapshot, pending(runtime));
    // Time has passed since the caller read the intent, so the journal is compared again inside
    // the queued cache write. An empty journal turns into the text "null" and fails here too.
    if (JSON.stringify(held) !== JSON.stringify(intent) || runtime.writes.size > 0) throw new Error(changed);
    const record = {
      actor: scope.actor,
      operation_key: intent.key,
      operation_path: intent.path,
      method: intent.method,
    };
    // The note is spread last so that it can overrule the defaults: abandoning passes
    // `server_proved_absence: false`, which replaces the `true` written here.
    const text = JSON.stringify({ ...record, server_proved_absence: true, mutation_replayed: false, ...note });
    // The note goes first. If storing it fails, the pending record is still there and the wait can
    // be closed later.
    await runtime.proved(snapshot, runtime.storage.setItem(runtime.key('last_absent_original', scope), text));
    await runtime.proved(snapshot, runtime.storage.deleteItem(runtime.key('pending', scope)));
    runtime.noteLost(scope, null);
  });
}

async function isProvedAbsent(
  runtime: RuntimeState,
  snapshot: KelvoGuardSnapshot,
  intent: KelvoPendingIntent,
  terms: Fields,
): Promise<boolean> {
  const reply = await runtime.proved(snapshot, askReadback(runtime, LIFECYCLE_READBACK, intent));
  const echo = { actor_user_id: snapshot.scope.actor, operation_key: intent.key, operation_path: intent.path };
  // A reply counts only when every one of these fields is present and strictly equal; the caller's
  // terms come on top of the actor, key and path.
  return holds(reply, { ...echo, ...ABSENCE_PROVED, mutation_replayed: false, ...terms });
}

/** For a market shopper's task command that never arrived and that the server won't take any more. */
export async function closeProvedAbsentLifecycle(runtime: RuntimeState) {
  const snapshot = runtime.guard();
  const intent = await runtime.proved(snapshot, pending(runtime));
  // With an empty journal the method is undefined, so that case is refused here as well.
  if (intent?.method !== 'POST' || !taskCommand(intent.path) || runtime.writes.size > 0) {
    throw new Error('EXACT_RETAINED_ORIGINAL_WAIT_REQUIRED');
  }
  const terms = {
    original_retry_authorized: false,
    retained_original_read_only: true,
    ordinary_work_authority_restored: false,
  };
  if (!(await isProvedAbsent(runtime, snapshot, intent, terms)))
    throw new Error('RETAINED_ORIGINAL_ABSENCE_PROOF_REQUIRED');
  await closeWait(runtime, snapshot, intent, 'RETAINED_ORIGINAL_WAIT_CHANGED', {
    external_transfer_not_reconciled: true,
  });
  return { ...CLOSED, ordinary_work_authority_restored: false, financial_settlement: false };
}

/** For two commands that never arrived and that the person doesn't want sent again. */
export async function closeProvedAbsentPilot(runtime: RuntimeState, path: string, method: string) {
  const snapshot = runtime.guard();
  const { context } = snapshot.scope;
  const intent = await runtime.proved(snapshot, pending(runtime));
  // A PUT has to be a seller's preferred-zemra command; with any other method it has to be the
  // tabletop path, from a work context.
  const isPilotCommand =
    method === 'PUT'
      ? context === 'SELLER' && preferredZemraCommand(path) !== null
      : isWorkContext(context) && path === TABLETOP_PATH;
  if (intent?.path !== path || intent.method !== method || !isOwnIntent(intent, snapshot) || !isPilotCommand) {
    throw new Error('PILOT_EXACT_LOCAL_WAIT_REQUIRED');
  }
  if (!(await isProvedAbsent(runtime, snapshot, intent, { original_retry_authorized: true }))) {
    throw new Error('PILOT_ORIGINAL_ABSENCE_NOT_PROVED');
  }
  const untouched = { work_cancelled: false, memory_location_changed: false };
  await closeWait(runtime, snapshot, intent, 'PILOT_PENDING_CHANGED', { local_wait_only: true, ...untouched });
  return { ...CLOSED, ...untouched };
}

export const mayAbandonOriginal = (runtime: RuntimeState): boolean =>
  runtime.openWrite.getState().verdict !== null && runtime.writes.size === 0 && runtime.admission === null;

/** The person's way out of a write that no readback will ever settle; else it would bar all their writes for good. */
export async function abandonUnsettledOriginal(runtime: RuntimeState): Promise<void> {
  const snapshot = runtime.guard();
  const intent = await runtime.proved(snapshot, pending(runtime));
  const refusal = 'KELVO_ORIGINAL_NOT_ABANDONABLE';
  // Without an intent and without a lost write both keys are undefined and compare equal, which is
  // why the next line still tests the intent itself.
  const isJudged = intent?.key === runtime.openWrite.getState().lost?.key && mayAbandonOriginal(runtime);
  if (!intent || !isOwnIntent(intent, snapshot) || !isJudged) throw new Error(refusal);
  await closeWait(runtime, snapshot, intent, refusal, { server_proved_absence: false, person_abandoned: true });
}
