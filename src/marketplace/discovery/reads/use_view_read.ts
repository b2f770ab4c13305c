import { useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { useStore } from 'zustand';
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
  enabled: boolean;
  refreshVersion?: unknown;
  /** Where the first question's list resumes. */
  resume?: PagePosition;
};

export function useViewRead<Page>(options: Options<Page>) {
  const { key, enabled, refreshVersion } = options;
  const source = useSteady(() => options);
  const resume = useRef(options.resume);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each key has an owner of its own.
  const view = useMemo(() => new ViewRead<Page>(source, resume.current), [key, source]);
  useEffect(() => {
    resume.current = undefined;
    return enabled ? () => view.stop() : undefined;
  }, [view, enabled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version asks for a read.
  useEffect(() => {
    if (enabled) void view.refresh();
  }, [view, enabled, refreshVersion]);
  const state = useStore(view.store);
  return { ...state, page: enabled ? state.page : null, view };
}
