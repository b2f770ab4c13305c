/*
 * Stores what a person chose, typed and last opened, under keys made from their scope. Each
 * operation first checks the context through `guardIn`; preferences and drafts then go through
 * `cacheWrite` in an envelope that names its version and actor, and through a normaliser on the
 * way in and out. Loads are proved against the whole guard snapshot, while saves need only the
 * same person and context, so they survive a page change. `logout` clears the scope first and
 * deletes afterwards.
 */
import { type Fields, fieldsOf, isRecord, readJson } from '../../../toolkit/lenient_values';
import { readRecordText } from '../../../toolkit/secure_chunk_storage';
import type { RuntimeState } from '../core/runtime_state';
import {
  type KelvoContext,
  type KelvoGuardSnapshot,
  type KelvoPendingIntent,
  type KelvoScope,
  PERSON_PROFILE_PATH,
} from '../core/scope';
import {
  type BuyerBrowsingPreference,
  buyerBrowsingPreference,
  buyerProfileDraft,
  draftAfterSave,
  LONGEST_BROWSING_RECORD,
  workApplicationDraft,
} from './draft_forms';
import { lastKnownKey, PROJECTION_CONTEXTS } from './last_known';

/**
 * Throws before storage is touched. The snapshot it returns also fixes the scope, so later steps
 * build their keys from it and not from whatever the runtime is bound to by then.
 */
function guardIn(runtime: RuntimeState, contexts: readonly string[], failure: string): KelvoGuardSnapshot {
  const snapshot = runtime.guard();
  if (!contexts.includes(snapshot.scope.context)) throw new Error(failure);
  return snapshot;
}

/** Empty for a record that is missing, damaged, too long, of another version or of another person. */
async function readEnvelope(
  runtime: RuntimeState,
  name: string,
  scope: KelvoScope,
  longest = Number.POSITIVE_INFINITY,
): Promise<Fields> {
  const text = (await readRecordText(runtime.storage, runtime.key(name, scope))) ?? '';
  // The length is checked before parsing, so an oversized record costs no JSON work.
  const envelope = fieldsOf(text.length <= longest ? readJson(text) : null);
  return envelope.version === 1 && envelope.actor === scope.actor ? envelope : {};
}

/**
 * `content` is spread last and could override `version` or `actor`; the callers pass only `value`
 * or `draft`.
 */
const writeEnvelope = (runtime: RuntimeState, name: string, scope: KelvoScope, content: object) =>
  runtime.storage.setItem(runtime.key(name, scope), JSON.stringify({ version: 1, actor: scope.actor, ...content }));

const guardBrowsing = (runtime: RuntimeState) => guardIn(runtime, ['BUYER'], 'BUYER_BROWSING_CONTEXT_REQUIRED');

/**
 * An unusable envelope is empty, its `value` is undefined, and the form turns that into null.
 */
const readBrowsing = async (runtime: RuntimeState, scope: KelvoScope) =>
  buyerBrowsingPreference((await readEnvelope(runtime, 'buyer_browsing', scope, LONGEST_BROWSING_RECORD)).value);

export async function loadBuyerBrowsing(runtime: RuntimeState): Promise<BuyerBrowsingPreference | null> {
  const snapshot = guardBrowsing(runtime);
  return runtime.proved(
    snapshot,
    runtime.cacheWrite(() => readBrowsing(runtime, snapshot.scope)),
  );
}

/** The person and the context, not the epoch: what is saved as a page opens or the app leaves still lands. */
function proveSamePerson(runtime: RuntimeState, scope: KelvoScope): void {
  // After `logout` the runtime's scope is null, which matches no actor, so a late save can't bring
  // back a record that was just deleted.
  const isSamePerson = scope.authGeneration === runtime.authGeneration() && runtime.scope?.actor === scope.actor;
  if (!isSamePerson || runtime.scope?.context !== scope.context) throw new Error('KELVO_AUTH_CHANGED');
}

export async function saveBuyerBrowsing(runtime: RuntimeState, patch: Partial<BuyerBrowsingPreference>): Promise<void> {
  const { scope } = guardBrowsing(runtime);
  // Reading, merging and writing share one `cacheWrite`, because a patch holds only what changed.
  // With a held country of 'TJ', the patch `{ infoSeen: true }` keeps 'TJ'. With a held city as
  // well, a patch that only sets the country to null is refused, since a city needs its country.
  await runtime.cacheWrite(async () => {
    const held = await readBrowsing(runtime, scope);
    // Comes after the read, during which another person may have signed in.
    proveSamePerson(runtime, scope);
    const value = buyerBrowsingPreference({ country: null, city: null, infoSeen: false, ...held, ...patch });
    if (!value) throw new Error('BUYER_BROWSING_INVALID');
    await writeEnvelope(runtime, 'buyer_browsing', scope, { value });
  });
}

/**
 * `record` is the storage name, `normalise` guards both directions, and the two texts are the
 * messages of the errors thrown for a wrong context or an unusable draft.
 */
export type DraftKind<Draft> = {
  record: string;
  contexts: readonly KelvoContext[];
  normalise: (value: unknown) => Draft | null;
  wrongContext: string;
  invalid: string;
};

const profileDraft = (record: string, word: string, ...contexts: KelvoContext[]) => ({
  record,
  contexts,
  normalise: buyerProfileDraft,
  wrongContext: `${word}_DRAFT_CONTEXT_REQUIRED`,
  invalid: `${word}_DRAFT_INVALID`,
});

/**
 * `logout` walks this table, so a draft kind added here is also forgotten at sign-out. ZEMRA has
 * two records, a work profile and an application, under separate names.
 */
export const DRAFTS = {
  buyer: profileDraft('buyer_profile_draft', 'BUYER', 'BUYER'),
  business: profileDraft('business_profile_draft', 'BUSINESS', 'SELLER'),
  work: profileDraft('work_profile_draft', 'WORK', 'COURIER', 'ZEMRA'),
  application: {
    record: 'work_application_draft',
    contexts: ['ZEMRA'] as KelvoContext[],
    normalise: workApplicationDraft,
    wrongContext: 'WORK_APPLICATION_CONTEXT_REQUIRED',
    invalid: 'WORK_APPLICATION_DRAFT_INVALID',
  },
};

export async function saveDraft<Draft>(runtime: RuntimeState, kind: DraftKind<Draft>, given: unknown): Promise<void> {
  const { scope } = guardIn(runtime, kind.contexts, kind.wrongContext);
  // Normalising first means that an invalid draft throws and leaves the stored one as it was.
  const draft = kind.normalise(given);
  if (!draft) throw new Error(kind.invalid);
  await runtime.cacheWrite(async () => {
    proveSamePerson(runtime, scope);
    await writeEnvelope(runtime, kind.record, scope, { draft });
  });
}

export async function loadDraft<Draft>(runtime: RuntimeState, kind: DraftKind<Draft>): Promise<Draft | null> {
  const snapshot = guardIn(runtime, kind.contexts, kind.wrongContext);
  const reading = runtime.cacheWrite(() => readEnvelope(runtime, kind.record, snapshot.scope));
  // A stored draft that no longer fits its form reads as null, just like a missing one.
  return kind.normalise((await runtime.proved(snapshot, reading)).draft);
}

/** The page may be closed by the time that its save is known to have arrived, and the server holds a newer revision then. */
export async function keepDraftBesideSave(
  runtime: RuntimeState,
  { scope }: KelvoGuardSnapshot,
  { path, body }: KelvoPendingIntent,
  receipt: unknown,
): Promise<void> {
  // The application isn't among them: it has no `base_revision` to compare with a save.
  const kind = [DRAFTS.buyer, DRAFTS.business, DRAFTS.work].find(({ contexts }) => contexts.includes(scope.context));
  // A body that expects revision 4 counts as saved only by a receipt with the number 5. If the
  // body names no revision, the sum is NaN and the draft stays untouched.
  const isSaved = fieldsOf(receipt).revision === Number(fieldsOf(body).expected_revision) + 1;
  if (!kind || path !== PERSON_PROFILE_PATH || !isSaved) return;
  await runtime.cacheWrite(async () => {
    // Read anew instead of taken from the page, since the person may have typed on after sending.
    const draft = kind.normalise((await readEnvelope(runtime, kind.record, scope)).draft);
    const left = draft && draftAfterSave(draft, body);
    // True both when no draft is stored, as null equals null, and when the draft is based on
    // another revision. Neither needs a write.
    if (left === draft) return;
    if (left) await writeEnvelope(runtime, kind.record, scope, { draft: left });
    else await runtime.storage.deleteItem(runtime.key(kind.record, scope));
  });
}

export async function clearDraft(runtime: RuntimeState, kind: DraftKind<unknown>): Promise<void> {
  const { scope } = guardIn(runtime, kind.contexts, kind.wrongContext);
  await runtime.cacheWrite(() => runtime.storage.deleteItem(runtime.key(kind.record, scope)));
}

/** What was last open in a context, such as the buyer's order. */
export async function remember(runtime: RuntimeState, reference: Fields & { context: string }): Promise<void> {
  const snapshot = guardIn(runtime, [reference.context], 'KELVO_REFERENCE_CONTEXT_REQUIRED');
  const key = runtime.key(`reference_${reference.context}`, snapshot.scope);
  // Stored without an envelope: only the key, made from the scope, ties a reference to its person.
  await runtime.proved(snapshot, runtime.storage.setItem(key, JSON.stringify(reference)));
}

export async function restore(runtime: RuntimeState, context: string): Promise<Fields | null> {
  const snapshot = guardIn(runtime, [context], 'KELVO_REFERENCE_CONTEXT_REQUIRED');
  const reading = readRecordText(runtime.storage, runtime.key(`reference_${context}`, snapshot.scope));
  const reference = readJson((await runtime.proved(snapshot, reading)) ?? '');
  // JSON that parses to something other than a record, such as a number, also counts as absent.
  return isRecord(reference) ? reference : null;
}

/** Unbinds, and forgets what the person saw and typed. The journal, the city and the references stay theirs. */
export async function logout(runtime: RuntimeState): Promise<void> {
  // Taken before unbinding, because the keys to delete are built from it.
  const { scope, storage } = runtime;
  runtime.leave();
  runtime.scope = null;
  if (!scope) return;
  await runtime.cacheWrite(async () => {
    await Promise.all(
      Object.keys(PROJECTION_CONTEXTS).map((name) => storage.deleteItem(lastKnownKey(runtime, name, scope))),
    );
    for (const { record, contexts } of Object.values(DRAFTS)) {
      // Deletes only the drafts that belong to the context being left; with a BUYER scope that is
      // the buyer's profile draft alone.
      if (contexts.includes(scope.context)) await storage.deleteItem(runtime.key(record, scope));
    }
  });
}
