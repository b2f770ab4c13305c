/*
 * Asks a query and keeps its first page on the phone, to be returned as stale when the same
 * question later fails in transport. A signature over the projection, the person, the sign-in, the
 * context, the business and the question ties the copy to whoever asked. The guard snapshot taken
 * at the start accompanies the request, the write and the fallback, so that each is held against
 * the binding it began under. A failure with a status, or an answer of the wrong projection,
 * removes the copy.
 */
import { failureMessage, failureStatus } from '../../../core_api/api_failure';
import { canonicalJson } from '../../../toolkit/canonical_json';
import { type Fields, fieldsOf, readJson } from '../../../toolkit/lenient_values';
import { readRecordText } from '../../../toolkit/secure_chunk_storage';
import { query } from '../core/reads';
import type { KelvoStorageKey, RuntimeState } from '../core/runtime_state';
import type { KelvoScope } from '../core/scope';

const LONGEST_RECORD = 131_072;
const WRONG_PROJECTION = 'KELVO_CACHE_PROJECTION_REQUIRED';
const TRANSPORT_CODES: readonly unknown[] = ['ERR_NETWORK', 'ECONNABORTED', 'ETIMEDOUT'];

/**
 * A projection that isn't listed may be asked for in whatever context is current. `logout` goes
 * through these names to delete the copies, so a listed projection is also one that is forgotten
 * at sign-out.
 */
export const PROJECTION_CONTEXTS: Readonly<Record<string, string>> = {
  BUYER_PUBLIC: 'BUYER',
  SELLER_OWN_ONLY: 'SELLER',
};

export const lastKnownKey = (runtime: RuntimeState, projection: string, scope: KelvoScope): KelvoStorageKey =>
  runtime.key(`last_known_${projection}`, scope);

/**
 * Either a known code or a request that got no response counts.
 */
function isTransportFailure(failure: unknown): boolean {
  const { code, request, response } = fieldsOf(failure);
  return TRANSPORT_CODES.includes(code) || (request !== undefined && !response);
}

/**
 * A query whose last answer stays on the phone, and is served as stale when the same question finds no network. A later
 * page goes past that copy, which would pass it off as the whole list.
 */
export async function queryLastKnown(
  runtime: RuntimeState,
  path: string,
  body: object,
  projection: string,
): Promise<unknown> {
  const snapshot = runtime.guard();
  const { actor, authGeneration, context, business = null } = snapshot.scope;
  if ((PROJECTION_CONTEXTS[projection] ?? context) !== context) throw new Error('KELVO_CACHE_CONTEXT_REQUIRED');
  // Neither field is part of the signature: a new search epoch still finds the copy of the same
  // question, and is handed back with it as `cache_request_epoch`.
  const { search_epoch, cursor, ...question } = body as Fields;
  // With `authGeneration` in it, a copy from an earlier sign-in doesn't match, even for the same
  // person. A missing business is signed as null.
  const signature = JSON.stringify({
    projection,
    actor,
    authGeneration,
    context,
    business,
    query: JSON.parse(canonicalJson(question)),
  });
  const { storage } = runtime;
  const key = lastKnownKey(runtime, projection, snapshot.scope);
  async function ask(): Promise<unknown> {
    const value = await runtime.proved(snapshot, query(runtime, path, body));
    if (fieldsOf(value).projection !== projection) throw new Error(WRONG_PROJECTION);
    return value;
  }
  if (cursor) return ask();

  // Behind the answer: a copy has up to 75 parts, and a store that is full takes nothing from the page.
  const keep = (text: string) =>
    runtime
      .cacheWrite(async () => {
        // Checked at the moment of writing, because the page doesn't wait for the copy and may
        // have moved on since the answer.
        runtime.currentEpoch(snapshot.epoch);
        // An answer that is too long removes the older copy, which would otherwise be served in
        // its place.
        await (text.length <= LONGEST_RECORD ? storage.setItem(key, text) : storage.deleteItem(key));
      })
      .catch(() => undefined);

  try {
    const value = await ask();
    void keep(JSON.stringify({ signature, value }));
    return value;
  } catch (failure) {
    runtime.currentEpoch(snapshot.epoch);
    // Here the server did answer, so the copy no longer stands for what it would say. A deletion
    // that fails is swallowed, so that the caller gets the original failure.
    if (failureStatus(failure) !== null || failureMessage(failure) === WRONG_PROJECTION) {
      await runtime.cacheWrite(() => storage.deleteItem(key)).catch(() => undefined);
      throw failure;
    }
    if (!isTransportFailure(failure)) throw failure;
    const reading = runtime.cacheWrite(() => readRecordText(storage, key));
    const text = (await runtime.proved(snapshot, reading)) ?? '';
    const kept = fieldsOf(text.length <= LONGEST_RECORD ? readJson(text) : null);
    const value = fieldsOf(kept.value);
    // No copy, a damaged one or that of another question: the caller sees the transport failure
    // itself, not one about the cache.
    if (kept.signature !== signature || value.projection !== projection) throw failure;
    // `next_cursor` is cleared because only the first page is kept, and there is nothing to
    // continue from.
    return { ...value, last_known: true, stale: true, next_cursor: null, cache_request_epoch: search_epoch };
  }
}
