import { createContext, use, useLayoutEffect, useState } from 'react';

import { nextAbove, useDrawingPlace } from './drawing_order';

type StackedLayer = { id: string; place: string; belowLayerId?: string; onLayerGone: (id: string) => void };

/** The layers that stand on the phone's map, which puts a new one on top unless told below which. */
export class LayerStack {
  private readonly layers = new Set<StackedLayer>();

  above(place: string, belowLayerId?: string): string | undefined {
    return nextAbove(this.layers, { place, belowLayerId })?.id ?? belowLayerId;
  }

  add(layer: StackedLayer): () => void {
    this.layers.add(layer);
    return () => {
      this.layers.delete(layer);
      for (const other of this.layers) other.onLayerGone(layer.id);
    };
  }
}

export const CurrentLayerStack = createContext(new LayerStack());

/**
 * The layer that this one must stay below; null until that is known. It is looked up after the drawing, not during it:
 * the library would wait for ever for a layer that leaves at the moment when this one comes.
 */
export function useStackPosition(id: string, belowLayerId?: string): { belowId: string | undefined } | null {
  const stack = use(CurrentLayerStack);
  const place = useDrawingPlace();
  const [position, setPosition] = useState<{ belowId: string | undefined } | null>(null);
  useLayoutEffect(
    () =>
      stack.add({
        id,
        place,
        belowLayerId,
        onLayerGone: (gone) => setPosition((held) => (held?.belowId === gone ? null : held)),
      }),
    [stack, id, place, belowLayerId],
  );
  useLayoutEffect(() => {
    if (!position) setPosition({ belowId: stack.above(place, belowLayerId) });
  }, [stack, place, belowLayerId, position]);
  return position;
}
