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

type Placed = { place: string; belowLayerId?: string };

/** The lowest of the layers that belong above this one. Those laid below the same layer keep their order there. */
export function nextAbove<Layer extends Placed>(
  layers: Iterable<Layer>,
  { place, belowLayerId }: Placed,
): Layer | undefined {
  let next: Layer | undefined;
  for (const layer of layers) {
    if (layer.belowLayerId === belowLayerId && layer.place > place && (!next || layer.place < next.place)) next = layer;
  }
  return next;
}
