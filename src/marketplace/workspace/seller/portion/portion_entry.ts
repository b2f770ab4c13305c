import { useLayoutEffect, useRef } from 'react';

/** A portion that the host asks for, and the sign-in that it was named in. */
export type SellerPortionEntry = { actor: string; generation: number; portionId: string };

/** Settles the first entry once, as soon as there is a person to compare it with. */
export function useSellerPortionEntry(
  entry: SellerPortionEntry | undefined,
  actor: string | null,
  generation: number | null,
  apply: (entry: SellerPortionEntry) => void,
  refuse: () => void,
): void {
  const held = useRef(entry);
  useLayoutEffect(() => {
    const named = held.current;
    if (!named || !actor) return;
    held.current = undefined;
    if (named.actor === actor && named.generation === generation) apply(named);
    else refuse();
  });
}
