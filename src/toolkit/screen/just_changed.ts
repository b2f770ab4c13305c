import { useEffect, useState } from 'react';

/** What has come is still moving for a quarter of a second, and nobody can see it and press it in less than the rest. */
const ARRIVAL_MS = 700;

/**
 * True for a moment after `value` has changed: a press was meant for what stood there before. `atFirst`: what has just
 * been drawn has changed, too. The value must not follow a countdown or a height, or the buttons would stay deaf.
 */
export function useJustChanged(value: string, atFirst = false, forMs = ARRIVAL_MS): boolean {
  const [seen, setSeen] = useState(atFirst ? null : value);
  useEffect(() => {
    if (seen === value) return;
    const timer = setTimeout(() => setSeen(value), forMs);
    return () => clearTimeout(timer);
  }, [seen, value, forMs]);
  return seen !== value;
}

/** A finger doesn't reach it, but a screen reader does, which says what it presses. */
export const untouchable = { pointerEvents: 'none' } as const;

/**
 * The style of a button that costs money or the ride and asks nothing: it may come under a finger by itself, so no touch
 * reaches it for a moment after it has come, or after `place` has changed.
 */
export const useUnseen = (place = '') => useJustChanged(place, true) && untouchable;
