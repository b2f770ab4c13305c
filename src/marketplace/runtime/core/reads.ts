/*
 * Performs the runtime's GETs, its POSTs that only ask, its downloads of files and its position
 * reports. Each operation takes a snapshot from the guard first, sends through runtime.request,
 * and hands out the reply only while that snapshot holds. Equal reads and queries share one
 * flight, kept in runtime.reads. In a work context a 429 puts the whole family of the path on a
 * cooldown, which later reads check before they send anything.
 */
import { failureStatus } from '../../../core_api/api_failure';
import { serverNow } from '../../../core_api/server_clock';
import { clock } from '../../../platform/clock';
import { fieldsOf, trimmed } from '../../../toolkit/lenient_values';
import { clamp } from '../../../toolkit/numbers';
import { pathForm } from './path_forms';
import { ReadTrace, stageForReadPath } from './read_trace';
import type { RuntimeState } from './runtime_state';
import { isWorkContext, type KelvoGuardSnapshot, type QueryRecord } from './scope';

const BODY_LIMIT_MS = 20_000;
/** A photo inside a body needs longer on a bad network. */
const LONG_BODY = { characters: 100_000, limitMs: 120_000 };
const POSITION_LIMIT_MS = 5000;
/**
 * 12 MiB, and a file of exactly this size is still accepted.
 */
const LARGEST_FILE_BYTES = 12_582_912;

/**
 * The patterns do not overlap, so the order does not matter. A 429 for "/courier/me" also holds
 * back "/courier/assignment", but not "/courier/offers".
 */
const WORK_READS = {
  state: /^\/(courier\/(me|assignment)|zemra\/(me|tasks))$/,
  offers: /^\/(courier\/offers|zemra\/competing-offers)$/,
  history: /^\/courier\/assignments\/history$/,
  support:
    /^\/(courier\/assignments\/[^/]+\/pickup-navigation(\/review|\/history)?|zemra\/tasks\/[^/]+(\/payments|\/sourcing)?)$/,
};

/** Reads of one family share one cooldown. */
export const workReadFamily = (path: string): string | null =>
  Object.entries(WORK_READS).find(([, form]) => form.test(path))?.[0] ?? null;

/** A "Retry-After" of seconds or a date, as one second to one minute. */
export function boundedRetryAfter(value: unknown, now = serverNow()): number {
  const text = trimmed(value);
  // Digits are seconds; other text is read as a date and measured against the server's clock, as
  // the phone's may be wrong. "7" gives 7000 ms, "0" is raised to 1000, "3600" is cut to 60000, a
  // past date gives 1000, and so does text that is neither.
  const seconds = /^\d+(\.\d+)?$/.test(text) ? Number(text) : (Date.parse(text) - now) / 1000;
  return clamp(Number.isFinite(seconds) ? seconds : 1, 1, 60) * 1000;
}

export async function read(runtime: RuntimeState, path: string, params?: QueryRecord): Promise<unknown> {
  const snapshot = runtime.guard();
  // The guard has already run, so an inactive context fails even while an equal read is under way.
  // The key keeps the order of the parameters: the same ones in another order are a second
  // request.
  return runtime.reads(`GET:${path}${JSON.stringify(params ?? {})}`, () => get(runtime, snapshot, path, params));
}

async function get(runtime: RuntimeState, { epoch, scope }: KelvoGuardSnapshot, path: string, params?: QueryRecord) {
  const family = isWorkContext(scope.context) ? workReadFamily(path) : null;
  // Measured on the monotonic clock, so setting the phone's time neither shortens nor prolongs a
  // cooldown.
  const waitMs = family ? (runtime.readCooldown.get(family) ?? 0) - clock.monotonic() : 0;
  if (waitMs > 0) {
    // Shaped like the server's own 429, so that a caller can treat both alike. Rounded up: 6.2
    // seconds left become "7", and a caller who waits that long is not too early.
    const response = { status: 429, headers: { 'retry-after': String(Math.ceil(waitMs / 1000)) } };
    throw Object.assign(new Error('KELVO_WORK_READ_COOLDOWN'), { response });
  }
  const stage = stageForReadPath(path);
  // A path without a stage gets no sink, so the "other" used below never reaches one.
  const trace = new ReadTrace(stage ? runtime.diagnostic : undefined, scope.context, scope.authGeneration, epoch);
  const response = await runtime.request(path, { method: 'GET', params }).catch((failure) => {
    trace.event(stage ?? 'other', 'HTTP_REJECTED', failure);
    // A late 429 from an earlier epoch must not count: enter may have cleared the cooldowns for a
    // new identity, and this would hold back its reads.
    if (family && runtime.isCurrent(epoch) && failureStatus(failure) === 429) {
      runtime.readCooldown.set(
        family,
        clock.monotonic() + boundedRetryAfter(failure.response.headers?.['retry-after']),
      );
    }
    throw failure;
  });
  trace.event(stage ?? 'other', 'HTTP_RECEIVED', undefined, 'NOT_CHECKED', response);
  if (runtime.isCurrent(epoch)) return response.data;
  // Checked here instead of through runtime.proved, so that the rejection is traced, with the
  // status of the reply, before it is thrown.
  const stale = new Error('KELVO_RESPONSE_STALE');
  trace.event(stage ?? 'other', 'GUARD_REJECTED', stale, 'REJECTED', response);
  throw stale;
}

/**
 * Counts characters of the serialised body: 100,000 still get 20 seconds, one more gets 120.
 */
export const limitFor = (bodyText: string): number =>
  bodyText.length > LONG_BODY.characters ? LONG_BODY.limitMs : BODY_LIMIT_MS;

/** A POST that only asks: no journal, no key. One about a lost write repeats it, and needs as long. */
export async function query(
  runtime: RuntimeState,
  path: string,
  body: unknown,
  params?: QueryRecord,
): Promise<unknown> {
  const snapshot = runtime.guard();
  const text = JSON.stringify(body);
  // The body is part of the key, so two searches that differ in one filter are two requests. The
  // prefix keeps a query apart from a GET of the same path.
  return runtime.reads(`QUERY:${path}${text}${JSON.stringify(params ?? {})}`, async () => {
    const asking = runtime.request(path, { method: 'POST', data: body, params, timeout: limitFor(text) });
    return (await runtime.proved(snapshot, asking)).data;
  });
}

/**
 * The forms are compiled to regular expressions, hence the escaped dot here and the escaped
 * question mark below.
 */
const labelPath = pathForm('/businesses/{b}/labels/jobs/{job}/pdf', '/businesses/{b}/labels/calibration\\.pdf');
const exportPath = pathForm('/businesses/{b}/management/reports/export\\?format=(CSV|XLSX)');
const positionsPath = pathForm('/assignments/{a}/pickup/rendezvous/{r}/positions');

/**
 * The tag is compared because instanceof fails for a buffer that was made in another JavaScript
 * realm. An empty buffer passes; reportExport rules that out itself.
 */
const isFile = (data: unknown): data is ArrayBuffer =>
  Object.prototype.toString.call(data) === '[object ArrayBuffer]' &&
  (data as ArrayBuffer).byteLength <= LARGEST_FILE_BYTES;

export async function labelPDF(runtime: RuntimeState, path: string): Promise<ArrayBuffer> {
  const snapshot = runtime.guard();
  if (snapshot.scope.context !== 'SELLER' || !labelPath(path)) throw new Error('SCOPED_LABEL_PDF_PATH_REQUIRED');
  // Without this response type axios would hand over text or parsed JSON, which isFile refuses.
  const { data } = await runtime.proved(
    snapshot,
    runtime.request(path, { method: 'GET', responseType: 'arraybuffer' }),
  );
  if (!isFile(data)) throw new Error('LABEL_PDF_SIZE_OR_TYPE_INVALID');
  return data;
}

export async function reportExport(runtime: RuntimeState, path: string, body: unknown): Promise<ArrayBuffer> {
  const snapshot = runtime.guard();
  if (snapshot.scope.context !== 'SELLER' || !exportPath(path))
    throw new Error('SCOPED_MANAGEMENT_EXPORT_PATH_REQUIRED');
  const asking = runtime.request(path, { method: 'POST', data: body, responseType: 'arraybuffer' });
  const { data } = await runtime.proved(snapshot, asking);
  if (!isFile(data) || data.byteLength === 0) throw new Error('MANAGEMENT_EXPORT_SIZE_OR_TYPE_INVALID');
  return data;
}

export async function observeRendezvousPosition(runtime: RuntimeState, path: string, body: unknown): Promise<unknown> {
  const snapshot = runtime.guard();
  const { context } = snapshot.scope;
  // The participant named in the body must be the active context, so neither side of a pair can
  // report a position as the other.
  if (!positionsPath(path) || !isWorkContext(context) || fieldsOf(body).participant !== context) {
    throw new Error('EXACT_PAIR_POSITION_SCOPE_REQUIRED');
  }
  const telling = runtime.request(path, { method: 'POST', data: body, timeout: POSITION_LIMIT_MS });
  return (await runtime.proved(snapshot, telling)).data;
}
