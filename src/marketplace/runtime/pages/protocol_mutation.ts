import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { isDefiniteRefusal } from '../../../core_api/api_failure';
import { type KelvoAPI, mayHoldWrite } from '../api/kelvo_api';

export type ProtocolCallbacks = {
  api: Pick<KelvoAPI, 'unsettled' | 'sending'>;
  /** What the page shows. With each new reading it learns whether a write from elsewhere was left behind. */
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

const IDLE = { busy: false, unknown: false, isOwnWrite: false };

function createProtocolRuns(first: Page) {
  const state = createStore(() => IDLE);
  let page = first;
  let isMounted = false;
  /** Rises with every operation and at the end of an identity: only the newest may touch the state. */
  let turn = 0;

  const note = (unknown: boolean, isOwn = state.getState().isOwnWrite) =>
    state.setState({ unknown, isOwnWrite: unknown && isOwn });
  const isShown = () => page.enabled && page.callbacks.reader.isVisible();
  const mayAct = () =>
    isMounted && isShown() && !state.getState().busy && !page.callbacks.api.sending.getState().isSending;
  const isHeld = () => mayHoldWrite(page.callbacks.api);

  async function operate<T>(operation: () => Promise<T>, isRecovery: boolean): Promise<T> {
    if (!mayAct() || (state.getState().unknown && !isRecovery)) throw new Error('PROTOCOL_ORIGINAL_OPERATION_REQUIRED');
    const own = ++turn;
    state.setState({ busy: true });
    let isOutcomeKnown = false;
    try {
      page.callbacks.before?.();
      const result = await operation();
      const unknown = isRecovery && (await isHeld());
      isOutcomeKnown = true;
      if (own !== turn) return result;
      note(unknown);
      if (unknown) page.callbacks.failed(true);
      if (isShown()) {
        page.callbacks.changed();
        await page.callbacks.reader.refresh();
      }
      return result;
    } catch (failure) {
      const mayBeHeld = isRecovery || !isDefiniteRefusal(failure);
      const isUnknown = isOutcomeKnown ? state.getState().unknown : mayBeHeld && (await isHeld());
      if (own === turn) {
        note(isUnknown, !isRecovery || undefined);
        page.callbacks.failed(isUnknown);
      }
      throw failure;
    } finally {
      if (own === turn) state.setState({ busy: false });
    }
  }

  async function restore(): Promise<void> {
    if (!mayAct()) return;
    const own = turn;
    const unknown = await isHeld();
    if (own === turn && isShown()) note(unknown);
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
    /** Looks into the journal whenever it may hold something new, until the returned function is called. */
    watch({ api, reader }: ProtocolCallbacks): () => void {
      const ends = [
        reader.state.subscribe((now, before) => now.fresh && !before.fresh && void restore()),
        api.sending.subscribe(({ isSending }) => isSending || void restore()),
      ];
      return () => {
        for (const end of ends) end();
      };
    },
    run: <T>(operation: () => Promise<T>) => operate(operation, false),
    recover: <T>(operation: () => Promise<T>) => operate(operation, true),
  };
}

/**
 * After a failure that may have reached the server the page is `unknown`, and only its `wayOut` may act until the
 * journal is empty. While any page's write is on its way it is busy: neither free nor unknown.
 */
export function useProtocolMutation(identity: string, enabled: boolean, callbacks: ProtocolCallbacks) {
  const { api, reader } = callbacks;
  const [runs] = useState(() => createProtocolRuns({ enabled, callbacks }));
  useLayoutEffect(() => runs.follow({ enabled, callbacks }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity alone resets the runs.
  useLayoutEffect(() => runs.begin(), [runs, identity]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: of the callbacks these two alone are listened to.
  useEffect(() => runs.watch(callbacks), [runs, api.sending, reader.state]);
  const { unknown, isOwnWrite, ...state } = useStore(runs.state);
  const busy = useStore(api.sending).isSending || state.busy;
  return { busy, unknown, run: runs.run, wayOut: { recover: runs.recover, isOwnWrite, disabled: busy } };
}
