import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { KelvoAPI } from '../api/kelvo_api';

export type ProtocolCallbacks = {
  api: Pick<KelvoAPI, 'unsettled' | 'openWrite'>;
  /** What the page shows. With each new reading the journal is read, too: an earlier run may have left a write behind. */
  reader: {
    isVisible(): boolean;
    refresh(): Promise<unknown>;
    state: Pick<StoreApi<{ fresh: boolean }>, 'subscribe'>;
  };
  changed(): void;
  before?(): void;
  failed(isUnresolved: boolean): void;
};

type Page = { enabled: boolean; callbacks: ProtocolCallbacks };

type Lost = ReturnType<KelvoAPI['openWrite']['getState']>['lost'];

/** `own`: the lost write that this page has told of, because a press here has met it. */
const IDLE = { busy: false, own: null as Lost };

function createProtocolRuns(first: Page) {
  const state = createStore(() => IDLE);
  let page = first;
  let isMounted = false;
  /** Rises with every operation and at the end of an identity: only the newest may touch the state. */
  let turn = 0;

  const openWrite = () => page.callbacks.api.openWrite.getState();
  const isShown = () => page.enabled && page.callbacks.reader.isVisible();
  const mayAct = () => isMounted && isShown() && !state.getState().busy && !openWrite().isSending;

  async function operate<T>(operation: () => Promise<T>, isRecovery: boolean): Promise<T> {
    if (!mayAct() || (openWrite().lost && !isRecovery)) throw new Error('PROTOCOL_ORIGINAL_OPERATION_REQUIRED');
    const own = ++turn;
    state.setState({ busy: true });
    try {
      page.callbacks.before?.();
      const result = await operation();
      if (own !== turn) return result;
      if (openWrite().lost) page.callbacks.failed(true);
      if (isShown()) {
        page.callbacks.changed();
        await page.callbacks.reader.refresh();
      }
      return result;
    } catch (failure) {
      if (own === turn) {
        const { lost } = openWrite();
        if (!isRecovery) state.setState({ own: lost });
        page.callbacks.failed(lost !== null);
      }
      throw failure;
    } finally {
      if (own === turn) state.setState({ busy: false });
    }
  }

  return {
    state,
    follow(latest: Page): void {
      page = latest;
    },
    /** Begins an identity; the returned function ends it. */
    begin(): () => void {
      isMounted = true;
      state.setState(IDLE);
      return () => {
        isMounted = false;
        turn += 1;
      };
    },
    run: <T>(operation: () => Promise<T>) => operate(operation, false),
    recover: <T>(operation: () => Promise<T>) => operate(operation, true),
  };
}

/**
 * While the answer to a write is lost, whoever's it is, the page is `unknown`, and only its `wayOut` may act. While any
 * page's write is on its way it is busy.
 */
export function useProtocolMutation(identity: string, enabled: boolean, callbacks: ProtocolCallbacks) {
  const { api, reader } = callbacks;
  const [runs] = useState(() => createProtocolRuns({ enabled, callbacks }));
  useLayoutEffect(() => runs.follow({ enabled, callbacks }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity alone resets the runs.
  useLayoutEffect(() => runs.begin(), [runs, identity]);
  const readJournal = useEffectEvent(() => void api.unsettled().catch(() => undefined));
  useEffect(() => reader.state.subscribe((now, before) => now.fresh && !before.fresh && readJournal()), [reader.state]);
  const { own, ...state } = useStore(runs.state);
  const { lost, isSending } = useStore(api.openWrite);
  const busy = isSending || state.busy;
  const wayOut = { recover: runs.recover, isOwnWrite: lost !== null && lost === own, disabled: busy };
  return { busy, unknown: lost !== null, run: runs.run, wayOut };
}
