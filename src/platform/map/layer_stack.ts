import { createContext, use, useLayoutEffect, useState } from 'react';

import { nextAbove, useDrawingPlace } from './drawing_order';

type StackedLayer = { id: string; place: string; lostLayerAbove: () => void };

/** The layers that stand on the phone's map, which puts a new one on top unless told below which. */
export class LayerStack {
  private readonly layers = new Set<StackedLayer>();

  above(place: string): string | undefined {
    return nextAbove(this.layers, place)?.id;
  }

  add(layer: StackedLayer): () => void {
    this.layers.add(layer);
    return () => {
      this.layers.delete(layer);
      for (const other of this.layers) if (other.place < layer.place) other.lostLayerAbove();
    };
  }
}

export const CurrentLayerStack = createContext(new LayerStack());

/** The id of the layer that this one must stay below; it changes when that layer leaves. */
export function useLayerAbove(id: string): string | undefined {
  const stack = use(CurrentLayerStack);
  const place = useDrawingPlace();
  const [above, setAbove] = useState(() => stack.above(place));
  useLayoutEffect(
    () =>
      stack.add({
        id,
        place,
        lostLayerAbove: () => setAbove((current) => current && stack.above(place)),
      }),
    [stack, id, place],
  );
  return above;
}
