const listeners = new Set<() => void>();

/** Tells the map views that another style may be installed now. */
export function emitOfflineMapsChanged(): void {
  for (const listener of [...listeners]) {
    try {
      listener();
    } catch {
      // One view's failure must not keep the news from the others.
    }
  }
}

/** Returns the function that removes the listener. */
export function onOfflineMapsChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
