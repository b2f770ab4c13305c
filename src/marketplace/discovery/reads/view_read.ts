import { createStore } from 'zustand/vanilla';
import { failureStatus } from '../../../core_api/api_failure';
import { clock } from '../../../platform/clock';
import { LONGEST_TIMER_MS } from '../../../toolkit/back_off';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { errorCode } from '../../ui_kit/format/error_code';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';
import { contextChanged, remainingValidity } from './validity';

/** Where in a list a page stands. A cursor holds only within the generation that gave it out. */
export type PagePosition = { cursor: string | null; generation: string | null };
export const FIRST_PAGE: PagePosition = { cursor: null, generation: null };

export type ReadSource<Page> = {
  /** Throws unless the answer echoes the request. `restarted`: the cursor before was refused. */
  read: (cursor: string | null, restarted: boolean) => Promise<Page>;
  /** Whether a failure means that what is shown may no longer be seen. */
  forbids?: (failure: unknown) => boolean;
  /** A next page that the server refuses leads to the first page too. */
  restartsNextPage?: boolean;
  /** The code for a later page of another generation. */
  movedCode?: string;
};

export type ViewReadState<Page> = {
  page: Page | null;
  position: PagePosition;
  /** On the monotonic clock. */
  arrivedAt: number;
  stale: boolean;
  error: string | null;
  /** A read for which the person waits. */
  loading: boolean;
  /** Any read, also one that nobody asked for. */
  reading: boolean;
};

const isPrivate = (failure: unknown) => ['auth', 'privacy'].includes(recoveryKind(failure));

class GenerationMoved extends Error {}

/** The one page that a view shows of one question. Only its newest read may change it. */
export class ViewRead<Page> {
  readonly store;
  private number = 0;
  private expiry: ReturnType<typeof setTimeout> | undefined;
  /** When the page's own time is over, on the monotonic clock: no timer runs during a pause. */
  private dueAt = Number.POSITIVE_INFINITY;

  constructor(
    private readonly source: () => ReadSource<Page>,
    position = FIRST_PAGE,
  ) {
    const empty = { page: null, arrivedAt: 0, stale: false, error: null, loading: false, reading: false };
    this.store = createStore<ViewReadState<Page>>(() => ({ ...empty, position }));
  }

  /** Reads the page that is on screen and changes nothing until it has the answer. */
  refresh = async (): Promise<void> => {
    const { page, position, loading, error } = this.store.getState();
    // The person's own turn of the page goes first.
    if (!(loading && page)) await this.load(position, { asked: !page && error === null, restarts: true });
  };

  retry = () => this.load(this.store.getState().position, { asked: true, restarts: true });

  first = () => this.load(FIRST_PAGE, { asked: true, restarts: false });

  /** True when the page has turned. */
  next = (cursor: string) => {
    const { generation } = this.store.getState().position;
    return this.load({ cursor, generation }, { asked: true, restarts: this.source().restartsNextPage ?? false });
  };

  /** Reads no more until it is asked again. What is shown stays: a pause is not an end. */
  pause = (): void => {
    this.number += 1;
    clearTimeout(this.expiry);
    this.store.setState({ loading: false, reading: false });
  };

  /** Drops what may no longer be seen; the place in the list stays. */
  stop = (error: string | null = null): void => {
    this.pause();
    this.store.setState({ page: null, stale: false, error });
  };

  private async load(wanted: PagePosition, { asked, restarts }: { asked: boolean; restarts: boolean }) {
    const number = ++this.number;
    const startedAt = clock.monotonic();
    this.store.setState(({ page, stale }) => ({
      reading: true,
      stale: stale || (page !== null && startedAt >= this.dueAt),
      ...(asked && { loading: true, error: null }),
    }));
    try {
      const found = await this.fetch(wanted, false).catch((failure) => {
        const isRefused = failure instanceof GenerationMoved || failureStatus(failure) === 409;
        if (number !== this.number || !wanted.cursor || !restarts || !isRefused) throw failure;
        return this.fetch(FIRST_PAGE, true);
      });
      if (number !== this.number) return false;
      this.show(found, startedAt);
      return true;
    } catch (failure) {
      if (number === this.number) this.fail(failure);
      return false;
    }
  }

  private async fetch({ cursor, generation: expected }: PagePosition, restarted: boolean) {
    const page = await this.source().read(cursor, restarted);
    const generation = textOf(fieldsOf(page).generation) || null;
    if (cursor && generation !== expected)
      throw new GenerationMoved(this.source().movedCode ?? contextChanged().message);
    return { page, position: { cursor, generation } };
  }

  private show(found: { page: Page; position: PagePosition }, startedAt: number): void {
    const arrivedAt = clock.monotonic();
    const fields = fieldsOf(found.page);
    const remaining = fields.valid_until ? remainingValidity(fields, arrivedAt - startedAt) : Number.POSITIVE_INFINITY;
    const stale = remaining <= 0 || fields.state === 'STALE_REFRESH_REQUIRED' || fields.last_known === true;
    clearTimeout(this.expiry);
    this.dueAt = arrivedAt + remaining;
    if (!stale && Number.isFinite(remaining)) {
      this.expiry = setTimeout(this.expire, Math.min(remaining, LONGEST_TIMER_MS));
    }
    this.store.setState({ ...found, arrivedAt, stale, error: null, loading: false, reading: false });
  }

  private expire = (): void => {
    this.store.setState({ stale: true });
    void this.refresh();
  };

  private fail(failure: unknown): void {
    const error = errorCode(failure);
    clearTimeout(this.expiry);
    if ((this.source().forbids ?? isPrivate)(failure)) this.stop(error);
    else this.store.setState(({ page }) => ({ error, stale: page !== null, loading: false, reading: false }));
  }
}
