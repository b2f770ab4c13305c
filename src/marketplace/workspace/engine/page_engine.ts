import { clock } from '../../../platform/clock';
import type { ScreenStore } from '../../../toolkit/screen/screen_store';
import { ReadTrace } from '../../runtime/core/read_trace';
import type { KelvoContext } from '../../runtime/core/scope';
import type { KelvoOwner } from '../../runtime/owner';
import type { KelvoSessionState } from '../../runtime/pages/session';
import { errorCode } from '../../ui_kit/format/error_code';
import type { RecoveryKind } from '../../ui_kit/recovery/recovery_copy';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';

const RETRY_AVAILABLE = 'LIFECYCLE_ORIGINAL_RESULT_NOT_FOUND_RETRY_AVAILABLE';

export type EngineState<Read> = {
  session: KelvoSessionState;
  /** The last accepted read. It shows only under the view that it was made for. */
  projection: { view: string; read: Read; readEpoch: number; lastReadAt: number } | null;
  loading: boolean;
  writing: boolean;
  failure: string | null;
  /** The journal holds a write whose result is unknown. */
  pending: boolean;
  /** The last read failed. */
  stale: boolean;
  recovery: { kind: RecoveryKind; view: string } | null;
};

export const AT_REST = {
  projection: null,
  loading: false,
  writing: false,
  failure: null,
  pending: false,
  stale: false,
  recovery: null,
};

export type Reading = { actor: string; trace: ReadTrace; isCurrent: () => boolean };

/** Thrown by a read that failed halfway, with as much as it has to show. The page is stale all the same. */
export class PartialRead<Read> extends Error {
  constructor(
    readonly read: Read,
    readonly failure: unknown,
  ) {
    super('KELVO_PARTIAL_READ');
  }
}

export type Run = <Reply>(
  write: () => Promise<Reply>,
  onWritten?: (reply: Reply) => unknown,
  allowUnsettled?: boolean,
  traceStage?: 'selection',
  precheck?: () => Promise<boolean>,
) => Promise<boolean>;

type Page<Read> = Pick<ScreenStore<EngineState<Read>>, 'get' | 'set' | 'react'> & {
  owner: KelvoOwner;
  context: KelvoContext;
  /** Names what the page shows, and to whom. */
  view: () => string;
  read: (reading: Reading) => Promise<Read>;
  /** The server no longer lets this person see the page. */
  onDenied: () => void;
};

/** The one read and the one write slot of a workspace, whatever its pages are. */
export function createPageEngine<Read>(page: Page<Read>) {
  const { owner, context, get, set } = page;
  let readCounter = 0;
  let running: { view: string; again: boolean; done?: Promise<void> } | null = null;
  let retryOriginalKey: string | null = null;

  /** A test that holds for as long as the person of this moment is bound. */
  function ownership(): () => boolean {
    const { actor, generation } = get().session;
    return () => {
      const scope = owner.runtime.current();
      return generation === owner.authGeneration() && scope?.actor === actor && scope.context === context;
    };
  }

  const isBound = () => get().session.active && ownership()();
  const traceOf = () => new ReadTrace(owner.readDiagnostic, context, owner.authGeneration(), readCounter);

  function dropReads(): void {
    running = null;
    set({ loading: false });
  }

  function fail(kind: RecoveryKind): void {
    if (kind === 'auth' || kind === 'privacy') {
      set({ projection: null });
      page.onDenied();
    }
    set({ recovery: { kind, view: page.view() } });
  }

  async function readView(own: NonNullable<typeof running>, actor: string): Promise<void> {
    const readEpoch = ++readCounter;
    const isOwned = ownership();
    const isCurrent = () => running === own && isOwned() && page.view() === own.view;
    const trace = traceOf();
    const stamped = (read: Read) => ({ view: own.view, read, readEpoch, lastReadAt: clock.now() });
    set({ loading: true, ...(get().failure !== RETRY_AVAILABLE && { failure: null }) });
    try {
      const read = await page.read({ actor, trace, isCurrent });
      const intent = await trace.read('pending', owner.api.pending);
      if (!isCurrent()) return;
      set({ projection: stamped(read), pending: Boolean(intent), stale: false, recovery: null });
      if (get().failure === RETRY_AVAILABLE && intent?.key !== retryOriginalKey) set({ failure: null });
    } catch (error) {
      if (!isCurrent()) return;
      const partial = error instanceof PartialRead ? (error as PartialRead<Read>) : null;
      set({ stale: true, ...(partial && { projection: stamped(partial.read) }) });
      fail(recoveryKind(partial ? partial.failure : error));
    } finally {
      if (running === own) {
        dropReads();
        if (own.again) void refresh();
      }
    }
  }

  /** Never rejects. Asked for again while the same view is being read, it reads once more afterwards. */
  async function refresh(): Promise<void> {
    const { actor } = get().session;
    if (!actor || !isBound()) return;
    const view = page.view();
    if (running?.view === view) {
      running.again = true;
      return;
    }
    const own: NonNullable<typeof running> = { view, again: false };
    running = own;
    own.done = readView(own, actor);
    await own.done;
  }

  async function noteFailure(error: unknown, isOwned: () => boolean): Promise<void> {
    // A journal that can't be read may hold the write.
    const intent = await owner.api.pending().catch(() => ({ key: null }));
    if (!isOwned()) return;
    const failure = errorCode(error);
    retryOriginalKey = (failure === RETRY_AVAILABLE && intent?.key) || null;
    set({ failure, pending: Boolean(intent) });
  }

  const run: Run = async (write, onWritten, allowUnsettled = false, traceStage = undefined, precheck = undefined) => {
    const { loading, writing, pending, stale } = get();
    const trace = traceStage && traceOf();
    const admitted = !writing && (!loading || precheck) && isBound() && (allowUnsettled || !(pending || stale));
    trace?.event('selection', admitted ? 'GUARD_ACCEPTED' : 'GUARD_REJECTED');
    if (!admitted) return false;
    const isOwned = ownership();
    const view = page.view();
    set({ writing: true, failure: null });
    try {
      if (precheck && !((await precheck()) && isOwned() && page.view() === view)) return false;
      const reply = await write();
      if (!isOwned()) return false;
      if (page.view() === view) onWritten?.(reply);
      // A read from before the write is out of date; a change of view starts the new one by itself.
      dropReads();
      page.react();
      await (running?.done ?? refresh());
      trace?.event('selection', 'READ_OK');
      return true;
    } catch (error) {
      trace?.event('selection', 'FAILED', error);
      await noteFailure(error, isOwned);
      return false;
    } finally {
      set({ writing: false });
    }
  };

  return {
    refresh,
    run,
    dropReads,
    ownership,
    isBound,
    /** Resolves when the read under way has ended. */
    readEnded: async () => running?.done,
    /** The wake socket closed with this code. */
    lose: (code?: number) => fail(code === 4401 ? 'auth' : code === 4403 || code === 1008 ? 'privacy' : 'connection'),
  };
}
