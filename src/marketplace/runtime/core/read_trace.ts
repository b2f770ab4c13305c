/*
 * Turns the progress of a read into small diagnostic events, and reduces a failure to a code, a
 * status and a request id. A ReadTrace is bound to one context and two generations; its read and
 * guard methods remember the stage and go through event, which builds the record and hands it to
 * the sink. The sink made by boundedReadDiagnosticSink limits how many events reach the log.
 * Failures of a reader or a guard are thrown on to the caller, while those of a sink or a log are
 * swallowed.
 */
import { failureDetail } from '../../../core_api/api_failure';
import { clock } from '../../../platform/clock';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { KELVO_CONTEXTS } from './scope';
import { tellUncoded } from './wrong_shape';

/**
 * Labels with placeholders, so that an event names its endpoint without the identifiers of the
 * actual read. The keys are also the ReadStage type: a new stage starts here.
 */
const ENDPOINTS = {
  selection: '/api/kelvo/basket/context',
  profile: '/api/kelvo/onboarding/me',
  basket: '/api/kelvo/basket-or-baskets/:basket',
  order: '/api/kelvo/orders/:order',
  recipient: '/api/kelvo/orders/:order/recipient',
  map: '/api/kelvo/orders/:order/commerce-map',
  expenses: '/api/kelvo/orders/:order/expenses',
  quotes: '/api/kelvo/orders/:order/service-quotes',
  plan: '/api/kelvo/orders/:order/payment-plan',
  pending: 'LOCAL_ORIGINAL_INTENT',
  history: '/api/kelvo/orders',
  participant: '/api/kelvo/assignments/:assignment/participant-payments',
  pickup: '/api/kelvo/assignments/:assignment/pickup',
  refusal: '/api/kelvo/orders/:order/refusal-resolution',
  delivery: '/api/kelvo/assignments/:assignment/delivery',
  other: 'BOUNDED_SUPPORTING_READ',
} as const;

export type ReadStage = keyof typeof ENDPOINTS;
type Outcome = 'START' | 'READ_OK' | 'FAILED' | `GUARD_${'ACCEPTED' | 'REJECTED'}` | `HTTP_${'RECEIVED' | 'REJECTED'}`;
type RevisionCheck = 'NOT_CHECKED' | 'ACCEPTED' | 'REJECTED';

export type ReadFailureSummary = { code: string; status: number | null; request_id: string | null };

/**
 * Unlike in a ReadFailureSummary, the code may be null here: that is an event without a failure.
 */
export type ReadDiagnosticEvent = Omit<ReadFailureSummary, 'code'> & {
  timestamp: string;
  stage: ReadStage;
  endpoint: string;
  outcome: Outcome;
  context: string;
  auth_generation: number;
  read_generation: number;
  code: string | null;
  revision_check: RevisionCheck;
};

export type ReadDiagnosticSink = (event: ReadDiagnosticEvent) => void;

/**
 * Takes the place of a code whenever a failure carries no usable one.
 */
export const CONNECTION_FAILURE = 'KELVO_CONNECTION_RECONCILE_REQUIRED';

/** A word that looks like a code, the status and the request's id: nothing else of a reply may be shown or logged. */
export function safeReadFailure(error: unknown): ReadFailureSummary {
  const { message, response } = fieldsOf(error);
  const detail = failureDetail(error);
  // The whole message must be such a code, so free text like "Network Error" is not taken for one.
  const ownCode = /^(KELVO_[A-Z_]+|BUYER_PROFILE_ACTOR_SCOPE_INVALID)$/.test(textOf(message)) ? message : undefined;
  // A detail that is text comes first, then the code inside a detail, then the error's own. A
  // detail of plain prose therefore hides an own code, and the result is CONNECTION_FAILURE.
  const candidate = textOf(typeof detail === 'string' ? detail : (fieldsOf(detail).code ?? ownCode));
  // Without a response this is NaN, which the integer check below turns into null.
  const status = Number(fieldsOf(response).status);
  const headers = fieldsOf(fieldsOf(response).headers);
  const requestId = textOf(headers['x-request-id'] || headers['x-correlation-id']);
  // "slow_down" passes; "Forbidden" has no underscore and "Not found" has a space, so both are
  // replaced.
  const isCode = /^[A-Za-z][A-Za-z_]{2,100}$/.test(candidate) && candidate.includes('_');
  if (!isCode) tellUncoded(error);
  return {
    code: isCode ? candidate : CONNECTION_FAILURE,
    status: Number.isInteger(status) && status >= 100 && status <= 599 ? status : null,
    request_id: /^[0-9a-f]{8}-[0-9a-f-]{27}$/i.test(requestId) ? requestId : null,
  };
}

const WINDOW_MS = 60_000;
const MOST_IN_WINDOW = 80;
const MOST_OF_A_KIND = 3;

/**
 * When disabled it gives undefined, which a ReadTrace takes as having no sink, so no event is even
 * built.
 */
export function boundedReadDiagnosticSink(
  enabled: boolean,
  log: ReadDiagnosticSink,
  now: () => number = clock.now,
): ReadDiagnosticSink | undefined {
  if (!enabled) return undefined;
  let window = { start: now(), kinds: [] as string[] };
  return (event) => {
    // The window is fixed, not sliding: it starts anew with the first event that comes 60 seconds
    // or more after its start, and all counts begin again at zero.
    if (now() - window.start >= WINDOW_MS) window = { start: now(), kinds: [] };
    // Time, context, generations and request id are left out, so the same failure met by ten
    // retries is one kind and is logged three times in a window.
    const kind = JSON.stringify([event.stage, event.outcome, event.status, event.code, event.revision_check]);
    const { kinds } = window;
    if (kinds.length >= MOST_IN_WINDOW || kinds.filter((seen) => seen === kind).length >= MOST_OF_A_KIND) return;
    // Counted before the log is called, so an event whose log throws uses up its place too.
    kinds.push(kind);
    try {
      log(event);
    } catch {
      // A log is no reason for a read to fail.
    }
  };
}

/**
 * The first match wins. A single order allows one segment after "/orders/", so
 * "/orders/7/expenses" passes it by and finds its own line. The paths are those given to
 * RuntimeState.request, before it puts "/kelvo" in front.
 */
const STAGES: [RegExp, ReadStage][] = [
  [/^\/onboarding\/me$/, 'profile'],
  [/^\/basket(s\/[^/]+)?$/, 'basket'],
  [/^\/orders$/, 'history'],
  [/^\/orders\/[^/]+$/, 'order'],
  [/^\/orders\/.+\/recipient$/, 'recipient'],
  [/^\/orders\/.+\/commerce-map$/, 'map'],
  [/^\/orders\/.+\/expenses$/, 'expenses'],
  [/^\/orders\/.+\/service-quotes$/, 'quotes'],
  [/^\/orders\/.+\/payment-plan$/, 'plan'],
];

export const stageForReadPath = (path: string): ReadStage | null =>
  STAGES.find(([form]) => form.test(path))?.[1] ?? null;

/**
 * A context outside this list is reported as UNKNOWN, which keeps unexpected text out of the
 * events.
 */
const KNOWN_CONTEXTS: readonly string[] = [...KELVO_CONTEXTS, 'PASSENGER', 'TAXI'];

/** Follows one read through its stages. Without a sink it only remembers where it is, by which a page picks its recovery. */
export class ReadTrace {
  private stage: ReadStage = 'other';

  constructor(
    private readonly sink: ReadDiagnosticSink | undefined,
    private readonly context: string,
    private readonly auth: number,
    private readonly generation: number,
  ) {}

  currentStage(): ReadStage {
    return this.stage;
  }

  event(
    stage: ReadStage,
    outcome: Outcome,
    error?: unknown,
    check: RevisionCheck = 'NOT_CHECKED',
    response?: object,
  ): void {
    if (!this.sink) return;
    const failure = error ? safeReadFailure(error) : { status: null, code: null, request_id: null };
    // A response given beside an error supplies the status and request id, while the code stays
    // the error's: a stale reply is told as KELVO_RESPONSE_STALE with status 200. Both must follow
    // the spread of the failure below, or it would overwrite them.
    const { status, request_id } = response ? safeReadFailure({ response }) : failure;
    try {
      this.sink({
        timestamp: new Date(clock.now()).toISOString(),
        stage,
        endpoint: ENDPOINTS[stage],
        outcome,
        context: KNOWN_CONTEXTS.includes(this.context) ? this.context : 'UNKNOWN',
        auth_generation: this.auth,
        read_generation: this.generation,
        ...failure,
        status,
        request_id,
        revision_check: check,
      });
    } catch {
      // Nor is a sink.
    }
  }

  async read<T>(stage: ReadStage, reader: () => Promise<T>): Promise<T> {
    // Set before the reader starts, and with or without a sink, so currentStage is right while the
    // read is under way.
    this.stage = stage;
    this.event(stage, 'START');
    try {
      const result = await reader();
      this.event(stage, 'READ_OK');
      return result;
    } catch (failure) {
      // Others may have begun beside it.
      this.stage = stage;
      this.event(stage, 'FAILED', failure);
      throw failure;
    }
  }

  /**
   * The event goes out before the throw, so a rejection is recorded even if the caller swallows
   * it.
   */
  guard(stage: ReadStage, accepted: boolean, code: string): void {
    this.stage = stage;
    const failure = accepted ? undefined : new Error(code);
    this.event(stage, accepted ? 'GUARD_ACCEPTED' : 'GUARD_REJECTED', failure, accepted ? 'ACCEPTED' : 'REJECTED');
    if (failure) throw failure;
  }
}
