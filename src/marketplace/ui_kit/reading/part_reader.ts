import { createStore } from 'zustand/vanilla';
import { failureStatus } from '../../../core_api/api_failure';
import { clock } from '../../../platform/clock';
import { LONGEST_TIMER_MS } from '../../../toolkit/back_off';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { errorCode } from '../format/error_code';
import type { RecoveryKind } from '../recovery/recovery_copy';
import { recoveryKind } from '../recovery/recovery_kind';
import { contextChanged, remainingValidity } from './validity';

/** Where in a list a page stands. A cursor holds only within the generation that gave it out. */
export type PagePosition = { cursor: string | null; generation: string | null };
const FIRST_PAGE: PagePosition = { cursor: null, generation: null };

/** A turn of the page may be paid for by the megabyte, and the person can turn again. */
const MOST_PASSED = 5;

export type ReadSource<Value> = {
  /** Throws unless the answer echoes the request. `restarted`: the cursor before was refused. */
  read: (cursor: string | null, restarted: boolean) => Promise<Value>;
  onRead?: () => void;
  /** Whether a failure means that what is shown may no longer be seen. */
  forbids?: (failure: unknown) => boolean;
  /** A next page that the server refuses leads to the first page too. */
  restartsNextPage?: boolean;
  /** Of a page on which nothing would show: a turn to the next page goes on behind it. */
  passesOver?: (value: Value) => boolean;
  /** The code for a later page of another generation. */
  movedCode?: string;
};

type PartState<Value> = {
  value: Value | null;
  position: PagePosition;
  /** On the monotonic clock. */
  arrivedAt: number;
  /** The last read succeeded and nothing has been heard of since. Only then may a panel act. */
  fresh: boolean;
  /** What is shown has outlived its time, has changed since, or couldn't be read again. */
  stale: boolean;
  /** The code of the last failure, and its kind. */
  error: string | null;
  failure: RecoveryKind | null;
  /** A read for which the person waits. */
  loading: boolean;
  /** Any read, also one that nobody asked for. */
  reading: boolean;
};

type Found<Value> = { value: Value; position: PagePosition; askedAt: number };
type Run = { isAskedAgain: boolean; ended: Promise<unknown> };

const GONE = { value: null, stale: false };
const AT_REST = { fresh: false, loading: false, reading: false };

const isPrivate = (failure: unknown) => ['auth', 'privacy'].includes(recoveryKind(failure));

class GenerationMoved extends Error {}

/**
 * What a part of a page shows of one question. One read at a time: whatever asks during it makes one more, as the runtime
 * would give an equal read beside it the same answer. A failed read leaves the last value on screen.
 */
export class PartReader<Value> {
  readonly state;
  private isOpen = false;
  private running: Run | null = null;
  /** Rises when something outdates the answer that is on its way. */
  private epoch = 0;
  private expiry: ReturnType<typeof setTimeout> | undefined;
  /** When the value's own time is over, on the monotonic clock: no timer runs during a pause. */
  private dueAt = Number.POSITIVE_INFINITY;

  constructor(
    private readonly source: () => ReadSource<Value>,
    position = FIRST_PAGE,
  ) {
    const empty = { value: null, arrivedAt: 0, stale: false, error: null, failure: null, ...AT_REST };
    this.state = createStore<PartState<Value>>(() => ({ ...empty, position }));
  }

  /** False during a pause, in which nothing is read. */
  isVisible = () => this.isOpen;

  open = (): void => {
    this.isOpen = true;
  };

  /** What is shown stays: a pause is not an end. */
  pause = (): void => {
    this.isOpen = false;
    this.abandon();
  };

  /** Changes nothing on screen until it has the answer. Ends with a read that began after this call. */
  refresh = async (): Promise<void> => {
    if (!this.isOpen) return;
    const { value, position, error } = this.state.getState();
    this.begin(value === null && error === null);
    if (this.running) this.running.isAskedAgain = true;
    else void this.run(position, true);
    await this.running?.ended;
  };

  retry = () => this.ask(this.state.getState().position, true);

  first = () => this.ask(FIRST_PAGE, false);

  /** True when the page has turned. */
  next = (cursor: string) => {
    const { generation } = this.state.getState().position;
    return this.ask({ cursor, generation }, this.source().restartsNextPage ?? false, MOST_PASSED);
  };

  /** What was read no longer counts, nor does the answer that is on its way. */
  invalidate = (clears = false): void => {
    this.epoch += 1;
    this.state.setState(({ value }) => ({ fresh: false, stale: value !== null, ...(clears && GONE) }));
  };

  /** Drops what may no longer be seen; the place in the list stays. */
  stop = (error: string): void => {
    this.abandon();
    this.state.setState({ ...GONE, error, failure: recoveryKind(error) });
  };

  private abandon(): void {
    this.running = null;
    clearTimeout(this.expiry);
    this.state.setState(AT_REST);
  }

  /** The person's own read waits for no other. */
  private async ask(wanted: PagePosition, restarts: boolean, mostPassed = 0): Promise<boolean> {
    if (!this.isOpen) return false;
    this.begin(true);
    return this.run(wanted, restarts, mostPassed);
  }

  private begin(asked: boolean): void {
    const isDue = clock.monotonic() >= this.dueAt;
    this.state.setState(({ value, stale }) => ({
      fresh: false,
      reading: true,
      stale: stale || (value !== null && isDue),
      ...(asked && { loading: true, error: null, failure: null }),
    }));
  }

  private run(wanted: PagePosition, restarts: boolean, mostPassed = 0): Promise<boolean> {
    const own: Run = { isAskedAgain: false, ended: Promise.resolve() };
    this.running = own;
    const arrival = this.readOnce(own, wanted, restarts, mostPassed);
    own.ended = this.readWhileAsked(own, arrival);
    return arrival;
  }

  private async readWhileAsked(own: Run, arrival: Promise<unknown>): Promise<void> {
    await arrival;
    while (own.isAskedAgain && this.running === own) {
      own.isAskedAgain = false;
      await this.readOnce(own, this.state.getState().position, true);
    }
    if (this.running !== own) return;
    this.running = null;
    // Still so after an answer that was outdated on its way.
    if (this.state.getState().reading) this.state.setState({ loading: false, reading: false });
  }

  /** True when its answer is on screen. */
  private async readOnce(own: Run, wanted: PagePosition, restarts: boolean, mostPassed = 0): Promise<boolean> {
    const { epoch } = this;
    const isWanted = () => this.running === own && this.epoch === epoch;
    let found: Found<Value> | null = null;
    try {
      found = await this.fetch(wanted, false).catch((failure) => {
        const isRefused = failure instanceof GenerationMoved || failureStatus(failure) === 409;
        if (!isWanted() || !wanted.cursor || !restarts || !isRefused) throw failure;
        return this.fetch(FIRST_PAGE, true);
      });
      for (let passed = 0; passed < mostPassed && isWanted(); passed += 1) {
        const cursor = textOf(fieldsOf(found.value).next_cursor);
        if (!cursor || !this.source().passesOver?.(found.value)) break;
        found = await this.fetch({ ...found.position, cursor }, false);
      }
      if (!isWanted()) return false;
      this.show(found, own.isAskedAgain);
      this.source().onRead?.();
      return true;
    } catch (failure) {
      if (!isWanted()) return false;
      // On a bad network the pages passed until now needn't be passed again.
      if (found) this.show(found, own.isAskedAgain);
      this.fail(failure, own.isAskedAgain);
      return false;
    }
  }

  private async fetch({ cursor, generation: expected }: PagePosition, restarted: boolean): Promise<Found<Value>> {
    const askedAt = clock.monotonic();
    const value = await this.source().read(cursor, restarted);
    const generation = textOf(fieldsOf(value).generation) || null;
    if (cursor && generation !== expected)
      throw new GenerationMoved(this.source().movedCode ?? contextChanged().message);
    return { value, position: { cursor, generation }, askedAt };
  }

  private show({ value, position, askedAt }: Found<Value>, reading: boolean): void {
    const arrivedAt = clock.monotonic();
    const fields = fieldsOf(value);
    const remaining = fields.valid_until ? remainingValidity(fields, arrivedAt - askedAt) : Number.POSITIVE_INFINITY;
    const stale = remaining <= 0 || fields.state === 'STALE_REFRESH_REQUIRED' || fields.last_known === true;
    clearTimeout(this.expiry);
    this.dueAt = arrivedAt + remaining;
    if (!stale && Number.isFinite(remaining)) {
      this.expiry = setTimeout(this.expire, Math.min(remaining, LONGEST_TIMER_MS));
    }
    const answered = { error: null, failure: null, loading: false, fresh: !reading, reading };
    this.state.setState({ value, position, arrivedAt, stale, ...answered });
  }

  private expire = (): void => {
    this.state.setState({ stale: true });
    void this.refresh();
  };

  private fail(failure: unknown, reading: boolean): void {
    clearTimeout(this.expiry);
    const isForbidden = (this.source().forbids ?? isPrivate)(failure);
    this.state.setState(({ value }) => ({
      stale: value !== null,
      ...(isForbidden && GONE),
      error: errorCode(failure),
      failure: recoveryKind(failure),
      loading: false,
      reading,
    }));
  }
}
