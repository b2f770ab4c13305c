import { useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { useStore } from 'zustand';
import { steadyAppState } from '../../../platform/system_dialogs';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { readAgain } from '../../../toolkit/once_online';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { cursorPaging } from '../controls/cursor_paging';
import { type PagePosition, PartReader, type ReadSource } from './part_reader';

const POLL_MS = 30_000;

/** A function that stays the same and calls the one of the newest drawing. */
export function useSteady<Given extends unknown[], Result>(run: (...given: Given) => Result) {
  const latest = useRef(run);
  useLayoutEffect(() => {
    latest.current = run;
  });
  return useCallback((...given: Given) => latest.current(...given), []);
}

type Options<Value> = ReadSource<Value> & {
  /** All that the read depends on. Another key is another question: nothing of the one before is shown. */
  key: string;
  /** False during a pause: nothing is read then. */
  enabled: boolean;
  /** The page's count of its own reads: the part reads with it. */
  refreshVersion?: unknown;
};

type ViewOptions<Value> = Options<Value> & {
  /** Counts the searches that the person has started: another one begins at the first page, for the same words too. */
  searches?: number;
  /** Where the first question's list resumes. */
  resume?: PagePosition;
};

/** For a part that is read whenever its page is. */
export function useViewRead<Value>(options: ViewOptions<Value>) {
  const { key, enabled, refreshVersion, searches } = options;
  const source = useSteady(() => options);
  const resume = useRef(options.resume);
  const answered = useRef(searches);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each key has a reader of its own.
  const reader = useMemo(() => new PartReader<Value>(source, resume.current), [key, source]);
  useEffect(() => {
    resume.current = undefined;
    if (!enabled) return;
    reader.open();
    return reader.pause;
  }, [reader, enabled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version asks for a read.
  useEffect(() => {
    if (!enabled) return;
    const isNewSearch = answered.current !== searches;
    answered.current = searches;
    void (isNewSearch ? reader.first() : reader.refresh());
  }, [reader, enabled, refreshVersion, searches]);
  const state = useStore(reader.state);
  const paging = cursorPaging(
    { cursor: state.position.cursor, nextCursor: textOf(fieldsOf(state.value).next_cursor) },
    (cursor) => (cursor === null ? reader.first() : reader.next(cursor)),
  );
  return { ...state, paging, reader };
}

type PanelOptions<Value> = Options<Value> & {
  api: Pick<KelvoAPI, 'openWrite'>;
  keepsInBackground?: boolean;
};

/**
 * Reads now, at each return to the app and half a minute after the last read, until the returned function is called. What
 * a bad network has cost is read again much sooner, but not while a write needs that network.
 */
function readByItself<Value>(reader: PartReader<Value>, options: () => PanelOptions<Value>): () => void {
  let poll: ReturnType<typeof setTimeout> | undefined;
  let endRetries: (() => void) | null = null;
  async function retry(): Promise<boolean> {
    const isSending = options().api.openWrite.getState().isSending;
    if (!isSending && !reader.state.getState().reading) await reader.refresh();
    // Whichever read succeeds ends the retries.
    return false;
  }
  function stopWaiting(): void {
    clearTimeout(poll);
    endRetries?.();
    endRetries = null;
  }
  const endWatching = reader.state.subscribe(({ reading, failure }, before) => {
    if (reading === before.reading) return;
    clearTimeout(poll);
    if (reading || !reader.isVisible()) return;
    if (failure === 'connection' || failure === 'read') {
      endRetries ??= readAgain(retry);
      return;
    }
    stopWaiting();
    poll = setTimeout(reader.refresh, POLL_MS);
  });
  function rest(): void {
    reader.pause();
    stopWaiting();
    reader.invalidate(!options().keepsInBackground);
  }
  function begin(): void {
    if (steadyAppState.current() !== 'active') return;
    reader.open();
    void reader.refresh();
  }
  const endListening = steadyAppState.subscribe(() => {
    rest();
    begin();
  });
  begin();
  return () => {
    endListening();
    rest();
    endWatching();
  };
}

/** For a panel that acts on what it shows, and therefore reads by itself. */
export function usePanelRead<Value>(options: PanelOptions<Value>) {
  const { key, enabled, refreshVersion } = options;
  const source = useSteady(() => options);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each key has a reader of its own.
  const reader = useMemo(() => new PartReader<Value>(source), [key, source]);
  useEffect(() => (enabled ? readByItself(reader, source) : undefined), [reader, enabled, source]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end of a version asks for a read.
  useEffect(() => () => queueMicrotask(reader.refresh), [reader, refreshVersion]);
  return { ...useStore(reader.state), reader };
}

/**
 * Whoever else on the page asked after a lost write, or sent it again, may have changed what the panel has read meanwhile:
 * it looks once the page is free.
 */
export function useAnswerFoundElsewhere<Value>(
  { openWrite }: Pick<KelvoAPI, 'openWrite'>,
  { state, refresh }: PartReader<Value>,
  isPageFree: boolean,
): void {
  useEffect(() => {
    if (isPageFree) return;
    let wasLost = openWrite.getState().lost !== null;
    const endWatching = openWrite.subscribe(({ lost }) => {
      wasLost ||= lost !== null;
    });
    return () => {
      endWatching();
      if (wasLost || !state.getState().fresh) void refresh();
    };
  }, [openWrite, state, refresh, isPageFree]);
}
