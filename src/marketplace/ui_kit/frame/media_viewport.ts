import { createContext, useCallback, useContext, useEffect, useState } from 'react';
import type { View } from 'react-native';
import type { StoreApi } from 'zustand';

/** The frame's visible area in window coordinates. Every measurement is a new record, also after a mere scroll. */
export type MediaViewport = { top: number; bottom: number; enabled: boolean };

/** A store, so that scrolling draws nothing but the pictures that come or go. */
export const MediaViewportContext = createContext<StoreApi<MediaViewport> | null>(null);

type Answer = (top: number, height: number) => void;

function createWindowMeasure() {
  let box: View | null = null;
  let sequence = 0;
  let frame: number | null = null;
  function cancel(): void {
    sequence += 1;
    if (frame !== null) cancelAnimationFrame(frame);
    frame = null;
  }
  function now(answer: Answer): void {
    cancel();
    const own = sequence;
    box?.measureInWindow((_left, top, _width, height) => {
      if (own === sequence) answer(top, height);
    });
  }
  return {
    attach(view: View | null): void {
      box = view;
    },
    cancel,
    now,
    soon(answer: Answer): void {
      cancel();
      frame = requestAnimationFrame(() => now(answer));
    },
  };
}

/** Where a box stands in the window. Only the newest question gets its answer. */
export const useWindowMeasure = () => useState(createWindowMeasure)[0];

/** Whether a box is in the frame's visible area, or within `margin` of it. `measure` is its `onLayout`. */
export function useOnScreen(enabled: boolean, margin = 0) {
  const viewport = useContext(MediaViewportContext);
  const { attach, soon, cancel } = useWindowMeasure();
  const [isOnScreen, setOnScreen] = useState(false);
  const measure = useCallback(() => {
    const area = viewport?.getState();
    if (enabled && area?.enabled) {
      soon((top, height) => setOnScreen(height > 0 && top < area.bottom + margin && top + height > area.top - margin));
    } else {
      cancel();
      setOnScreen(false);
    }
  }, [enabled, margin, viewport, soon, cancel]);
  useEffect(() => {
    measure();
    const unsubscribe = viewport?.subscribe(measure);
    return () => {
      unsubscribe?.();
      cancel();
    };
  }, [viewport, measure, cancel]);
  return { isOnScreen, attach, measure };
}
