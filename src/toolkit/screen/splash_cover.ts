import { useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { splash } from '../../platform/splash';

/** Nobody misses a page that would have stood for less. */
const MOMENT_MS = 700;
/** Until there is a page, and then for all that it waits for: an app that stays on its splash is worse than a flicker. */
const LONGEST_MS = 3000;

/** `pages`: how many stand, for the navigator keeps those below the top one. */
const cover = createStore(() => ({ isUp: false, pages: 0 }));
let waits = 0;
let limit: ReturnType<typeof setTimeout> | undefined;

function setLimit(): void {
  clearTimeout(limit);
  if (cover.getState().isUp) limit = setTimeout(endSplash, LONGEST_MS);
}

/** For the first lines of the program: the picture goes in time even if nothing is ever drawn. */
export function keepSplash(): void {
  splash.keep();
  cover.setState({ isUp: true });
  setLimit();
}

function endSplash(): void {
  if (!cover.getState().isUp) return;
  clearTimeout(limit);
  cover.setState({ isUp: false });
  // What it has covered is drawn first. No timer: they stand still while Android asks for a permission.
  queueMicrotask(splash.hide);
}

const count = (change: number) => cover.setState(({ pages }) => ({ pages: pages + change }));

const endWhenSettled = () => cover.getState().pages > 0 && waits === 0 && endSplash();

export const useIsSplashUp = (): boolean => useStore(cover, ({ isUp }) => isUp);

/** False while the app starts, also once it starts anew in the same process: the splash picture comes up only once. */
export const useHasPage = (): boolean => useStore(cover, ({ pages }) => pages > 0);

/**
 * For each page that can be the first to be seen, also for one that tells of a failure. `atOnce`: it can be used while
 * something beside or below it still waits.
 */
export function useSplashEnd(atOnce = false): void {
  // Counted before a page that it replaces is taken off, or each would begin the time anew.
  useLayoutEffect(() => {
    if (cover.getState().pages === 0) setLimit();
    count(1);
  }, []);
  useEffect(() => () => count(-1), []);
  useEffect(() => {
    if (atOnce) endSplash();
    else endWhenSettled();
  }, [atOnce]);
}

/**
 * For a page that only waits: at the start the splash picture covers its first moment, or it would be one more flicker.
 * While this answers true nobody sees the page, and it needn't be drawn.
 */
export function useSplashCover(isWaiting = true): boolean {
  const isCovered = useIsSplashUp() && isWaiting;
  useLayoutEffect(() => {
    if (!isCovered) return;
    waits += 1;
    const timer = setTimeout(endSplash, MOMENT_MS);
    return () => {
      clearTimeout(timer);
      waits -= 1;
      // The page after it, drawn in the same step, may wait as well.
      queueMicrotask(endWhenSettled);
    };
  }, [isCovered]);
  return isCovered;
}
