import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { steadyAppState } from '../../platform/system_dialogs';
import type { RecoveryKind } from '../ui_kit/recovery/recovery_copy';
import { recoveryKind } from '../ui_kit/recovery/recovery_kind';

const POLL_MS = 30_000;

export type PanelState<Value> = {
  value: Value | null;
  /** The last read succeeded and nothing has been heard of since. Only then may the panel act. */
  fresh: boolean;
  loading: boolean;
  failure: RecoveryKind | null;
};

type Source<Value> = {
  /** Rejects an answer that doesn't echo its request. */
  read(): Promise<Value>;
  onRead?(): void;
  keepsInBackground?: boolean;
};

/** One read at a time; whatever asks during it makes one more. A failed read leaves the last value on screen. */
export function createPanelReader<Value>(source: () => Source<Value>) {
  const state = createStore<PanelState<Value>>(() => ({ value: null, fresh: false, loading: false, failure: null }));
  let isStarted = false;
  let epoch = 0;
  let flight: Promise<void> | null = null;
  let isAskedAgain = false;
  let poll: ReturnType<typeof setTimeout> | undefined;

  const isVisible = () => isStarted && steadyAppState.current() === 'active';

  function pollLater(): void {
    if (poll !== undefined) clearTimeout(poll);
    poll = isVisible() ? setTimeout(refresh, POLL_MS) : undefined;
  }

  function invalidate(clears = false): void {
    epoch += 1;
    state.setState({ fresh: false, ...(clears && { value: null }) });
  }

  async function readOnce(): Promise<void> {
    const own = epoch;
    try {
      const value = await source().read();
      if (own !== epoch) return;
      state.setState({ value, fresh: !isAskedAgain, failure: null });
      source().onRead?.();
    } catch (error) {
      if (own !== epoch) return;
      const failure = recoveryKind(error);
      state.setState({ failure, ...((failure === 'auth' || failure === 'privacy') && { value: null }) });
    }
  }

  async function readWhileAsked(): Promise<void> {
    do {
      isAskedAgain = false;
      await readOnce();
    } while (isAskedAgain && isVisible());
    flight = null;
    state.setState({ loading: false });
    pollLater();
  }

  /** Ends with a read that began after this call. */
  async function refresh(): Promise<void> {
    if (!isVisible()) return;
    isAskedAgain = true;
    state.setState({ fresh: false, loading: true });
    flight ??= readWhileAsked();
    return flight;
  }

  return {
    state,
    isVisible,
    invalidate,
    refresh,
    /** Reads until the returned function is called. */
    start(): () => void {
      isStarted = true;
      const endListening = steadyAppState.subscribe(() => {
        invalidate(!source().keepsInBackground);
        void refresh();
      });
      void refresh();
      return () => {
        isStarted = false;
        endListening();
        invalidate(!source().keepsInBackground);
        pollLater();
      };
    },
  };
}

/** Another `identity` starts with nothing read. */
export function usePanelRead<Value>(identity: string, enabled: boolean, source: Source<Value>) {
  const latest = useRef(source);
  useEffect(() => {
    latest.current = source;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity alone asks for a new reader.
  const reader = useMemo(() => createPanelReader(() => latest.current), [identity]);
  useEffect(() => (enabled ? reader.start() : undefined), [reader, enabled]);
  return { ...useStore(reader.state), reader };
}

/** What was read doesn't count while the page blocks the panel, and is read again afterwards. */
export function useRereadAfterBlock(reader: { invalidate(): void; refresh(): Promise<void> }, blocked: boolean): void {
  useEffect(() => {
    if (!blocked) return;
    reader.invalidate();
    return () => void reader.refresh();
  }, [blocked, reader]);
}

/** Whoever else on the page checked for a lost answer may have found the panel's too: it looks once the page is free. */
export function useAnswerFoundElsewhere(refresh: () => Promise<void>, isUnknown: boolean, isPageFree: boolean): void {
  const lookAgain = useEffectEvent(() => {
    if (isUnknown) void refresh();
  });
  useEffect(() => {
    if (isPageFree) lookAgain();
  }, [isPageFree]);
}

export function useLeavingForeground(left: () => void): void {
  const onLeft = useEffectEvent(left);
  useEffect(
    () =>
      steadyAppState.subscribe((state) => {
        if (state !== 'active') onLeft();
      }),
    [],
  );
}
