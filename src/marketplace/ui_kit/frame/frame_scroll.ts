import { createContext, type RefObject, useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { View } from 'react-native';

/** Asks the frame around the caller to scroll to its top. */
export const FrameScrollContext = createContext<() => void>(() => {});

/** Asks it to scroll to a box, unless all of the box is in sight. */
export const FrameRevealContext = createContext<(box: View | null) => void>(() => {});

/** For the box that says why a press failed: it comes into sight whenever `count` rises. */
export function useRevealed(count: number): RefObject<View | null> {
  const box = useRef<View>(null);
  const reveal = useEffectEvent(useContext(FrameRevealContext));
  useEffect(() => {
    if (count > 0) reveal(box.current);
  }, [count]);
  return box;
}

/** For a next step that appears above the finger. On a page that opens with it nothing moves. */
export function useNextStep(isThere: boolean): RefObject<View | null> {
  const [wasAwaited, setWasAwaited] = useState(!isThere);
  if (!isThere && !wasAwaited) setWasAwaited(true);
  return useRevealed(wasAwaited && isThere ? 1 : 0);
}

/** The reason stands at the top, and the press may have come from the end of a long form. */
export function ScrollToRefusal({ count }: { count: number }): null {
  const scrollToTop = useEffectEvent(useContext(FrameScrollContext));
  useEffect(() => {
    if (count > 0) scrollToTop();
  }, [count]);
  return null;
}
