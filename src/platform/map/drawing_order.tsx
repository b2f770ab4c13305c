import { Children, createContext, type ReactNode, use, useState } from 'react';

/** Where in the tree something is drawn, as text that sorts from the bottom of the map to its top. */
const Place = createContext('');

export const useDrawingPlace = (): string => use(Place);

const step = (number: number) => `${String(number).padStart(6, '0')}/`;

let sources = 0;

/**
 * A layer that appears late must still be drawn where it stands among its siblings, and the map itself only knows the
 * order of arrival. So every child gets its place; an absent child keeps its number.
 */
export function InDrawingOrder({ children, ownStep = false }: { children: ReactNode; ownStep?: boolean }) {
  const above = useDrawingPlace();
  // Two sources that one component draws side by side share its place; their arrival then decides.
  const [arrival] = useState(() => (ownStep ? step(sources++) : ''));
  return Children.map(children, (child, index) =>
    child === null ? null : <Place value={above + arrival + step(index)}>{child}</Place>,
  );
}

/** The lowest of the layers that belong above `place`. */
export function nextAbove<Layer extends { place: string }>(layers: Iterable<Layer>, place: string): Layer | undefined {
  let next: Layer | undefined;
  for (const layer of layers) {
    if (layer.place > place && (!next || layer.place < next.place)) next = layer;
  }
  return next;
}
