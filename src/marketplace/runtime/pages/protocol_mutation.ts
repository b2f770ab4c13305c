import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { failureStatus } from '../../../core_api/api_failure';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { isDefiniteStatus } from '../core/journal';

export type ProtocolCallbacks = {
  visible(): boolean;
  changed(): void;
  refresh(): Promise<unknown>;
  /** The journaled write, or null. */
  pending?(): Promise<unknown>;
  before?(): void;
  failed(isUnresolved: boolean): void;
};

type Page = { enabled: boolean; callbacks: ProtocolCallbacks };

function isRejection(failure: unknown): boolean {
  const status = failureStatus(failure) ?? fieldsOf(failure).status;
  return typeof status === 'number' && isDefiniteStatus(status);
}

function createProtocolRuns(first: Page) {
  const state = createStore(() => ({ busy: false, unknown: false }));
  let page = first;
  let isMounted = false;
  /** Rises with every operation and at the end of an identity: only the newest may touch the state. */
  let turn = 0;

  const isShown = () => page.enabled && page.callbacks.visible();
  const mayAct = () => isMounted && isShown() && !state.getState().busy;

  async function operate<T>(operation: () => Promise<T>, isRecovery: boolean): Promise<T> {
    if (!mayAct() || (state.getState().unknown && !isRecovery)) throw new Error('PROTOCOL_ORIGINAL_OPERATION_REQUIRED');
    const own = ++turn;
    state.setState({ busy: true });
    let isOutcomeKnown = false;
    try {
      page.callbacks.before?.();
      const result = await operation();
      const unknown = isRecovery && Boolean(await page.callbacks.pending?.());
      isOutcomeKnown = true;
      if (own !== turn) return result;
      state.setState({ unknown });
      if (unknown) page.callbacks.failed(true);
      if (isShown()) {
        page.callbacks.changed();
        await page.callbacks.refresh();
      }
      return result;
    } catch (failure) {
      if (own === turn) {
        const unknown = isOutcomeKnown ? state.getState().unknown : isRecovery || !isRejection(failure);
        state.setState({ unknown });
        page.callbacks.failed(unknown);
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
      state.setState({ busy: false, unknown: false });
      return () => {
        isMounted = false;
        turn += 1;
      };
    },
    run: <T>(operation: () => Promise<T>) => operate(operation, false),
    recover: <T>(operation: () => Promise<T>) => operate(operation, true),
    async restore(): Promise<void> {
      if (!mayAct() || !page.callbacks.pending) return;
      const own = turn;
      try {
        const intent = await page.callbacks.pending();
        if (own === turn && isShown()) state.setState({ unknown: Boolean(intent) });
      } catch {
        if (own === turn) state.setState({ unknown: true });
      }
    },
  };
}

/** After a failure that may have reached the server the page is `unknown`, and only `recover` may act until the journal is empty. */
export function useProtocolMutation(identity: string, enabled: boolean, callbacks: ProtocolCallbacks) {
  const [runs] = useState(() => createProtocolRuns({ enabled, callbacks }));
  useLayoutEffect(() => runs.follow({ enabled, callbacks }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity alone resets the runs.
  useLayoutEffect(() => runs.begin(), [runs, identity]);
  const { busy, unknown } = useStore(runs.state);
  return { busy, unknown, restore: runs.restore, run: runs.run, recover: runs.recover };
}
