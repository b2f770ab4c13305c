import type { AxiosRequestConfig } from 'axios';
import { isDefiniteRefusal } from '../../../core_api/api_failure';
import { appendLocalFile, isLocalFileUri } from '../../../platform/http';
import { readJson } from '../../../toolkit/lenient_values';
import { readRecordText } from '../../../toolkit/secure_chunk_storage';
import { keepDraftBesideSave } from '../records/local_records';
import { isLooseId, pathForm } from './path_forms';
import { limitFor } from './reads';
import type { RuntimeState } from './runtime_state';
import {
  type KelvoGuardSnapshot,
  type KelvoPendingIntent,
  type LocalFile,
  type OpenWrite,
  pendingIntent,
} from './scope';

const RECEIPT_LIMIT_MS = 10_000;

const IMPORT_TYPES = ['text/csv', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'];

export const importPath = pathForm('/businesses/{business_id}/imports');

/** A record that is damaged can never be settled, and would bar every write: it is deleted. */
export async function pending(runtime: RuntimeState): Promise<KelvoPendingIntent | null> {
  const snapshot = runtime.guard();
  const key = runtime.key('pending', snapshot.scope);
  const known = runtime.openWrite.getState();
  const note = (lost: OpenWrite['lost']) => {
    // What has happened to the journal meanwhile was noted there.
    if (known === runtime.openWrite.getState() && !known.isSending) runtime.noteLost(snapshot.scope, lost);
  };
  try {
    const text = await runtime.proved(snapshot, readRecordText(runtime.storage, key));
    const intent = text === null ? null : (pendingIntent.safeParse(readJson(text)).data ?? null);
    if (text !== null && !intent && runtime.writes.size === 0)
      await runtime.proved(snapshot, runtime.storage.deleteItem(key));
    note(intent);
    return intent;
  } catch (failure) {
    if (runtime.isCurrent(snapshot.epoch)) note(known.lost ?? {});
    throw failure;
  }
}

/** The journaled write whose result is unknown. While a write is being sent there is none: its answer may still come. */
export async function unsettled(runtime: RuntimeState): Promise<KelvoPendingIntent | null> {
  const wasSending = runtime.writes.size > 0;
  const intent = await pending(runtime);
  return wasSending || runtime.writes.size > 0 ? null : intent;
}

/** One write at a time, on the phone's disk before it is sent. The guard's failures are thrown, not returned. */
export function mutate(
  runtime: RuntimeState,
  path: string,
  given: unknown,
  method: KelvoPendingIntent['method'] = 'POST',
  file?: LocalFile,
): Promise<unknown> {
  const snapshot = runtime.guard();
  const body: unknown = given === undefined ? undefined : JSON.parse(JSON.stringify(given));
  const signature = JSON.stringify([snapshot, method, path, body, file]);
  if (runtime.admission) {
    const isSecondTap = runtime.admission.signature === signature;
    return isSecondTap ? runtime.admission.promise : Promise.reject(new Error('KELVO_MUTATION_IN_PROGRESS'));
  }
  const admit = async () => {
    if (await pending(runtime)) throw new Error('KELVO_UNKNOWN_RESULT_RECONCILE_REQUIRED');
    const { actor, context } = snapshot.scope;
    const intent = {
      key: runtime.uuid(),
      method,
      path,
      body,
      file,
      state: 'PENDING',
      scope: { actor, context },
    } as const;
    return send(runtime, intent, snapshot, { isFirst: true });
  };
  const promise = admit().finally(() => {
    runtime.admission = null;
  });
  runtime.admission = { signature, promise };
  return promise;
}

/** Sends an intent under its own key; a send of that key that is under way is joined. */
export async function send(
  runtime: RuntimeState,
  intent: KelvoPendingIntent,
  snapshot: KelvoGuardSnapshot,
  { isFirst } = { isFirst: false },
): Promise<unknown> {
  runtime.currentEpoch(snapshot.epoch);
  runtime.guard();
  const underWay = runtime.writes.get(intent.key);
  if (underWay) return underWay;
  const sending = sendJournaled(runtime, intent, snapshot, isFirst).finally(() => {
    runtime.writes.delete(intent.key);
    runtime.openWrite.setState({ isSending: runtime.writes.size > 0 });
  });
  runtime.writes.set(intent.key, sending);
  runtime.openWrite.setState(({ count }) => ({ isSending: true, count: count + 1, verdict: null }));
  return sending;
}

/** Never fails: what the server said counts, and a record that stays is settled by the next look at it. */
export const deleteRecord = (runtime: RuntimeState, { scope }: KelvoGuardSnapshot): Promise<void> =>
  runtime.storage.deleteItem(runtime.key('pending', scope)).catch(() => undefined);

async function sendJournaled(
  runtime: RuntimeState,
  intent: KelvoPendingIntent,
  snapshot: KelvoGuardSnapshot,
  isFirst: boolean,
) {
  const { storage } = runtime;
  const record = runtime.key('pending', snapshot.scope);
  let hasLeft = false;
  try {
    await runtime.proved(snapshot, storage.setItem(record, JSON.stringify(intent)));
    const request = await runtime.proved(snapshot, requestFor(intent));
    hasLeft = true;
    const { data } = await runtime.proved(snapshot, runtime.request(intent.path, request, !isFirst));
    await runtime.proved(snapshot, deleteRecord(runtime, snapshot));
    runtime.noteLost(snapshot.scope, null);
    keepDraftBesideSave(runtime, snapshot, intent, data).catch(() => undefined);
    return data;
  } catch (failure) {
    const isRefused = intent.state !== 'UNKNOWN' && isDefiniteRefusal(failure) && runtime.isCurrent(snapshot.epoch);
    const hadNoEffect = hasLeft ? isRefused : isFirst;
    const unknown = JSON.stringify({ ...intent, state: 'UNKNOWN' });
    // Should the disk fail here too, the record stays as it was written, which bars other writes just as well.
    await (hadNoEffect ? deleteRecord(runtime, snapshot) : storage.setItem(record, unknown).catch(() => undefined));
    runtime.noteLost(snapshot.scope, hadNoEffect ? null : intent);
    throw failure;
  }
}

async function requestFor({ key, method, path, body, file }: KelvoPendingIntent): Promise<AxiosRequestConfig> {
  const text = JSON.stringify(body) ?? '';
  const timeout = limitFor(text);
  const headers = { 'Idempotency-Key': key };
  if (!file) return { method, headers, timeout, data: body };
  if (!importPath(path) || !isLocalFileUri(file.uri)) throw new Error('KELVO_LOCAL_IMPORT_FILE_REQUIRED');
  const form = new FormData();
  form.append('options', text);
  await appendLocalFile(form, 'file', file);
  return { method, headers: { ...headers, 'Content-Type': 'multipart/form-data' }, timeout, data: form };
}

export function uploadFile(
  runtime: RuntimeState,
  path: string,
  options: unknown,
  { uri, name, type }: LocalFile,
): Promise<unknown> {
  const isAcceptable =
    isLocalFileUri(uri) && uri.length <= 1500 && /^[\w.-]{1,100}$/.test(name) && IMPORT_TYPES.includes(type);
  if (!importPath(path) || !isAcceptable) throw new Error('KELVO_LOCAL_IMPORT_FILE_REQUIRED');
  return mutate(runtime, path, options, 'POST', { uri, name, type });
}

/** Tells that an offer reached the phone or the screen. It accepts nothing, so it runs beside the journal. */
export async function offerVisibility(
  runtime: RuntimeState,
  kind: 'WORK' | 'COURIER',
  offer: string,
  generation: number,
  stage: 'DELIVERED' | 'SHOWN',
): Promise<unknown> {
  const snapshot = runtime.guard();
  if (!isLooseId(offer) || !Number.isInteger(generation) || generation < 1)
    throw new Error('EXACT_OFFER_RECEIPT_REQUIRED');
  const telling = runtime.request(`${kind === 'WORK' ? '/work-offers' : '/courier/offers'}/${offer}/visibility`, {
    method: 'POST',
    data: { generation, stage, reason: 'CLIENT_RECEIPT_NO_WORK_ACCEPTANCE' },
    headers: { 'Idempotency-Key': runtime.uuid() },
    timeout: RECEIPT_LIMIT_MS,
  });
  return (await runtime.proved(snapshot, telling)).data;
}
