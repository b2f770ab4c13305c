import { useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { useStore } from 'zustand';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { type PagePosition, type ReadSource, ViewRead } from './view_read';

/** A function that stays the same and calls the one of the newest drawing. */
export function useSteady<Given extends unknown[], Result>(run: (...given: Given) => Result) {
  const latest = useRef(run);
  useLayoutEffect(() => {
    latest.current = run;
  });
  return useCallback((...given: Given) => latest.current(...given), []);
}

type Options<Page> = ReadSource<Page> & {
  /** All that the read depends on. Another key is another question: nothing of the one before is shown. */
  key: string;
  /** False during a pause: nothing is read then, and what was read stays. `view.stop` takes it away. */
  enabled: boolean;
  refreshVersion?: unknown;
  /** Counts the searches that the person has started: another one begins at the first page, for the same words too. */
  searches?: number;
  /** Where the first question's list resumes. */
  resume?: PagePosition;
};

export function useViewRead<Page>(options: Options<Page>) {
  const { key, enabled, refreshVersion, searches } = options;
  const source = useSteady(() => options);
  const resume = useRef(options.resume);
  const answered = useRef(searches);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each key has an owner of its own.
  const view = useMemo(() => new ViewRead<Page>(source, resume.current), [key, source]);
  useEffect(() => {
    resume.current = undefined;
    return enabled ? view.pause : undefined;
  }, [view, enabled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version asks for a read.
  useEffect(() => {
    if (!enabled) return;
    const isNewSearch = answered.current !== searches;
    answered.current = searches;
    void (isNewSearch ? view.first() : view.refresh());
  }, [view, enabled, refreshVersion, searches]);
  const state = useStore(view.store);
  const paging = cursorPaging(
    { cursor: state.position.cursor, nextCursor: textOf(fieldsOf(state.page).next_cursor) },
    (cursor) => (cursor === null ? view.first() : view.next(cursor)),
  );
  return { ...state, paging, view };
}
