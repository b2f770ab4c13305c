import { mayWorkLater } from '../../../core_api/api_failure';
import { clock } from '../../../platform/clock';
import type { ScreenStore } from '../../../toolkit/screen/screen_store';
import { CONNECTION_FAILURE, ReadTrace } from '../../runtime/core/read_trace';
import type { KelvoContext } from '../../runtime/core/scope';
import type { KelvoOwner } from '../../runtime/owner';
import { settleLost } from '../../runtime/pages/send_again';
import type { KelvoSessionState } from '../../runtime/pages/session';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { pressFailure } from '../../ui_kit/format/error_code';
import type { RecoveryKind } from '../../ui_kit/recovery/recovery_copy';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';

export type CameraRequest = {
  purpose: string;
  send: (photo: CameraPhotoPayload) => Promise<unknown>;
  onSent?: (reply: unknown) => void;
};

export type EngineState<Read> = {
  session: KelvoSessionState;
  /** The last accepted read. It shows only under the view that it was made for. */
  projection: {
    view: string;
    read: Read;
    isPart?: boolean;
    /** A write has taken effect since, and no read has shown it yet. */
    isOutdated?: boolean;
    readEpoch: number;
    lastReadAt: number;
  } | null;
  /**
   * There is nothing of this view on screen yet, not even why it couldn't be read. Any other read leaves the page usable.
   */
  loading: boolean;
  writing: boolean;
  /**
   * Why the last press came to nothing, until the next one; a lost connection is told until the next read. What a read
   * fails with is `recovery`.
   */
  failure: string | null;
  /** Counts the presses that were not let through for a reason that the page shows already. */
  refusals: number;
  /** The journal holds a write whose result is unknown. */
  pending: boolean;
  /** Another one means that the write was sent again, and its answer lost again. */
  sendings: number;
  /** The last read failed. */
  stale: boolean;
  recovery: { kind: RecoveryKind; view: string } | null;
  /** The frame shows its camera while there is one. */
  cameraRequest: CameraRequest | null;
};

const UNBOUND: KelvoSessionState = { actor: null, generation: null, error: null, active: false, revision: 0 };

export const AT_REST = {
  session: UNBOUND,
  projection: null,
  loading: false,
  writing: false,
  failure: null,
  refusals: 0,
  pending: false,
  sendings: 0,
  stale: false,
  recovery: null,
  cameraRequest: null,
};

export type Reading = { actor: string; trace: ReadTrace; isCurrent: () => boolean };

/** A write whose answer had been lost, and what it was answered with after all. */
export type SettledWrite = {
  path: string;
  reply: unknown;
  /** The person has asked for it, and waited on the same page. */
  isAwaited: boolean;
};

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
  /** Asked after a read that the write has waited for, in place of whether it brought what was on screen. */
  isStillMeant?: () => boolean,
) => Promise<boolean>;

type Page<Read> = Pick<ScreenStore<EngineState<Read>>, 'get' | 'set' | 'react'> & {
  owner: KelvoOwner;
  context: KelvoContext;
  /** Names what the page shows, and to whom. */
  view: () => string;
  read: (reading: Reading) => Promise<Read>;
  /** The server no longer lets this person see the page. */
  onDenied: () => void;
  /** A read that leaves the page empty: why it was closed to this person before is still the thing to say. */
  keepsRefusal?: (read: Read) => boolean;
  onSettled?: (write: SettledWrite) => unknown;
};

const isRefusal = (kind: RecoveryKind | undefined): boolean => kind === 'auth' || kind === 'privacy';

export const CHANGED_MEANWHILE = 'KELVO_PAGE_CHANGED_MEANWHILE';

/** The ids and revisions in what was read, each with its place: whatever a write may be about. */
function bindingsOf(read: unknown, place = ''): string[] {
  if (typeof read === 'object' && read !== null) {
    return Object.entries(read).flatMap(([name, value]) => bindingsOf(value, `${place}.${name}`));
  }
  return /[._](id|revision|generation)$/.test(place) ? [`${place}=${read}`] : [];
}

/** The one read and the one write slot of a workspace, whatever its pages are. */
export function createPageEngine<Read>(page: Page<Read>) {
  const { owner, context, get, set } = page;
  let readCounter = 0;
  let running: { view: string; again: boolean; done?: Promise<void> } | null = null;
  let lastView: string | null = null;
  /** The server has refused the press that `failure` tells of. */
  let isPressRefused = false;
  let isSending = false;

  /** A test that holds for as long as the person of this moment is bound. */
  function ownership(): () => boolean {
    const { actor, generation } = get().session;
    return () => {
      const scope = owner.runtime.current();
      return generation === owner.authGeneration() && scope?.actor === actor && scope.context === context;
    };
  }

  /** A write of this page or of a panel on it. */
  const isOnItsWay = () => isSending || owner.api.openWrite.getState().isSending;
  const isBound = () => get().session.active && ownership()();
  const traceOf = () => new ReadTrace(owner.readDiagnostic, context, owner.authGeneration(), readCounter);

  function dropReads(): void {
    running = null;
    set({ loading: false });
  }

  function fail(kind: RecoveryKind): void {
    if (isRefusal(kind)) {
      set({ projection: null, cameraRequest: null });
      page.onDenied();
    }
    set({ recovery: { kind, view: page.view() } });
  }

  /** Why the last read of this view has failed. The page says so. */
  function readFailure(): RecoveryKind | null {
    const { stale, recovery } = get();
    return stale && recovery?.view === page.view() ? recovery.kind : null;
  }

  async function readView(own: NonNullable<typeof running>, actor: string): Promise<void> {
    const readEpoch = ++readCounter;
    const isOwned = ownership();
    const isCurrent = () => running === own && isOwned() && page.view() === own.view;
    const trace = traceOf();
    const stamped = (read: Read) => ({ view: own.view, read, readEpoch, lastReadAt: clock.now() });
    const isShown = get().projection?.view === own.view;
    // What this read comes to says whether there is a connection, and of a lost answer the frame asks. A press that has
    // just failed reads, too, and is still to be told; that it was refused shows only once the page could be read.
    if (get().failure === null) isPressRefused = false;
    const isTold = !get().writing && !(isPressRefused && readFailure());
    const isOutdated = (get().failure === CONNECTION_FAILURE && isTold) || own.view !== lastView;
    set({ loading: !isShown && !readFailure(), ...(isOutdated && { failure: null }) });
    lastView = own.view;
    try {
      const read = await page.read({ actor, trace, isCurrent });
      await trace.read('pending', owner.api.unsettled);
      if (!isCurrent()) return;
      const projection = stamped(read);
      const { stale, recovery } = get();
      const keeps = page.keepsRefusal?.(read) === true;
      set({
        projection,
        stale: keeps && stale,
        recovery: keeps && isRefusal(recovery?.kind) ? recovery : null,
      });
      noteOpenWrite();
    } catch (error) {
      if (!isCurrent()) return;
      const partial = error instanceof PartialRead ? (error as PartialRead<Read>) : null;
      set({ stale: true, ...(partial && { projection: { ...stamped(partial.read), isPart: true } }) });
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

  /** Sent again, a write stays what it was until it is answered. Whoever has settled it: the page shows what was before. */
  function noteOpenWrite(): void {
    const { isSending: isUnanswered, lost, count } = owner.api.openWrite.getState();
    if (!isBound()) return;
    if (isUnanswered) {
      // Of a panel: its button was the next press.
      if (!get().writing) set({ failure: null });
      return;
    }
    const isSettled = get().pending && !lost;
    set({ pending: lost !== null, sendings: count, ...(isSettled && { failure: null }) });
    if (isSettled && !get().writing) void refresh();
  }

  function noteFailure(error: unknown, isOwned: () => boolean): void {
    if (!isOwned()) return;
    noteOpenWrite();
    const failure = pressFailure(owner.api, error);
    isPressRefused = failure === CONNECTION_FAILURE && !mayWorkLater(error);
    set({ failure });
  }

  /** Asks once what became of a lost write. False as long as no answer can be had. */
  async function askAfterLostWrite(): Promise<boolean> {
    if (get().writing || isOnItsWay() || !isBound()) return false;
    const isOwned = ownership();
    try {
      const intent = await owner.api.unsettled();
      if (intent && intent.scope?.context !== context) return true;
      const found = intent && (await settleLost(owner.api, async () => ({ reply: await owner.api.reconcile() })));
      if (!isOwned()) return true;
      noteOpenWrite();
      if (!found) return true;
      page.onSettled?.({ path: intent.path, reply: found.reply, isAwaited: false });
      // That may have emptied the page. Its read has begun before, and would leave it without a sign of that.
      void readAfterWrite();
    } catch (error) {
      if (mayWorkLater(error)) return false;
      noteFailure(error, isOwned);
    }
    return true;
  }

  /** Why no write may be sent from this page. */
  function obstacle(allowUnsettled: boolean): string | null {
    const { session, pending, stale } = get();
    if (!session.active) return 'INACTIVE';
    if (!session.actor) return 'NO_ACTOR';
    if (session.generation !== owner.authGeneration()) return 'AUTH_CHANGED';
    if (!ownership()()) return 'CONTEXT_CHANGED';
    if (allowUnsettled) return null;
    return pending ? 'PENDING' : stale ? 'STALE' : null;
  }

  async function send<Reply>(write: () => Promise<Reply>): Promise<Reply> {
    isSending = true;
    try {
      return await write();
    } finally {
      isSending = false;
    }
  }

  /** A read from before the write is out of date; a change of view starts the new one by itself. */
  async function readAfterWrite(): Promise<void> {
    dropReads();
    page.react();
    await (running?.done ?? refresh());
  }

  /** What the page has read since the press. A write that was meant for something else isn't sent. */
  function isUnchanged(before: EngineState<Read>['projection']): boolean {
    const shown = bindingsOf(before?.read);
    const now = new Set(bindingsOf(get().projection?.read));
    const isSame = shown.every((one) => now.has(one)) && (before?.isPart === true || now.size === shown.length);
    if (!isSame) set({ failure: CHANGED_MEANWHILE });
    return isSame;
  }

  const run: Run = async (
    write,
    onWritten,
    allowUnsettled = false,
    traceStage = undefined,
    isStillMeant = undefined,
  ) => {
    const trace = traceStage && traceOf();
    const reject = (why: string) => {
      if (why === 'STALE' || why === 'PENDING') set({ refusals: get().refusals + 1 });
      trace?.event('selection', 'GUARD_REJECTED', new Error(`KELVO_SELECTION_${why}`), 'REJECTED');
      return false;
    };
    trace?.event('selection', 'START');
    const why = get().loading || get().writing || isOnItsWay() ? 'BUSY' : obstacle(allowUnsettled);
    if (why && why !== 'STALE') return reject(why);
    trace?.event('selection', 'GUARD_ACCEPTED', undefined, 'ACCEPTED');
    const isOwned = ownership();
    const view = page.view();
    const before = get().projection;
    set({ writing: true, failure: null });
    try {
      if (!allowUnsettled && (running || why)) {
        await running?.done;
        // A pause drops the read, and the return begins another.
        if (get().projection === before) await running?.done;
        // On a bad network one of an order's many reads is often lost: a press makes one of its own.
        if (why && get().stale) await refresh();
        const whyNow = page.view() === view ? obstacle(false) : 'VIEW_CHANGED';
        if (whyNow) return reject(whyNow);
        if (!(isStillMeant ? isStillMeant() : isUnchanged(before))) return reject('CHANGED_MEANWHILE');
      }
      const reply = await send(write);
      if (!isOwned()) return reject('OWNER_CHANGED');
      if (page.view() === view) onWritten?.(reply);
      await readAfterWrite();
      trace?.event('selection', 'READ_OK');
      return true;
    } catch (error) {
      trace?.event('selection', 'FAILED', error);
      noteFailure(error, isOwned);
      // It was judged by something newer than the page shows, and so would be the next press.
      if (recoveryKind(error) === 'revision' && isOwned() && !get().pending && page.view() === view)
        await readAfterWrite();
      return false;
    } finally {
      set({ writing: false });
    }
  };

  /** Runs a way out of a lost write that the person has pressed. */
  function settle(wayOut: () => Promise<unknown>): Promise<boolean> {
    const path = owner.api.openWrite.getState().lost?.path ?? '';
    const isOwned = ownership();
    const view = page.view();
    return run(
      async () => {
        const found = await settleLost(owner.api, async () => ({ reply: await wayOut() }));
        if (found && isOwned()) page.onSettled?.({ path, reply: found.reply, isAwaited: page.view() === view });
      },
      undefined,
      true,
    );
  }

  /** The last read failed for a reason that may pass by itself. What the server refuses it would refuse again. */
  const isReadLost = () => ['connection', 'read'].includes(readFailure() ?? '');

  /** False as long as no read has succeeded. */
  async function repeatLostRead(): Promise<boolean> {
    if (get().writing || isOnItsWay()) return false;
    await (running?.done ?? refresh());
    return !get().stale;
  }

  /** Unlike `run` it rejects: the camera shows the failure and keeps the photo. */
  async function sendPhoto(photo: CameraPhotoPayload): Promise<void> {
    const request = get().cameraRequest;
    if (!request || get().writing || isOnItsWay() || obstacle(false)) throw new Error('KELVO_CURRENT_BINDING_REQUIRED');
    const isOwned = ownership();
    set({ writing: true, failure: null });
    try {
      const reply = await send(() => request.send(photo));
      if (!isOwned()) return;
      if (get().cameraRequest === request) {
        request.onSent?.(reply);
        set({ cameraRequest: null });
      }
      await readAfterWrite();
    } catch (error) {
      noteFailure(error, isOwned);
      throw error;
    } finally {
      set({ writing: false });
    }
  }

  return {
    refresh,
    run,
    settle,
    sendPhoto,
    closeCamera: () => set({ cameraRequest: null }),
    /** Without a session: the workspace isn't drawn any more. */
    follow: (session = UNBOUND) => set({ session, ...(!session.active && { cameraRequest: null }) }),
    view: page.view,
    context,
    dropReads,
    ownership,
    isBound,
    noteOpenWrite,
    askAfterLostWrite,
    isReadLost,
    repeatLostRead,
    isReading: () => running !== null,
    /** Resolves when the read under way has ended. */
    readEnded: async () => running?.done,
    /** The wake socket closed with this code. Only a read tells that the page itself is closed to this person. */
    lose(code?: number): void {
      const kind = code === 4401 ? 'auth' : code === 4403 || code === 1008 ? 'privacy' : 'connection';
      set({ ...(isRefusal(kind) && { projection: null, cameraRequest: null }), recovery: { kind, view: page.view() } });
    },
  };
}

export type PageEngine = ReturnType<typeof createPageEngine>;
