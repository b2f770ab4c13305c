/** A number that only rises, and tells its listeners when it does. */
export function createGeneration() {
  let generation = 0;
  const listeners = new Set<(generation: number) => void>();
  return {
    get: (): number => generation,
    raise(): void {
      const reported = ++generation;
      for (const listener of [...listeners]) {
        try {
          listener(reported);
        } catch {
          // The change stands, whatever a listener makes of it.
        }
      }
    },
    subscribe(listener: (generation: number) => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
