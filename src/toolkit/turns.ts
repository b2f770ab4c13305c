/** Work under the same name runs one after another; a failure doesn't stop what waits behind it. */
export type TakeTurn = <T>(name: string, work: () => Promise<T>) => Promise<T>;

export function createTurns(): TakeTurn {
  const last = new Map<string, Promise<unknown>>();
  return (name, work) => {
    const result = (last.get(name) ?? Promise.resolve()).then(work);
    const settled = result
      .catch(() => undefined)
      .then(() => {
        if (last.get(name) === settled) last.delete(name);
      });
    last.set(name, settled);
    return result;
  };
}

/** The same for work that has only one line to stand in. */
export function createQueue(): <T>(work: () => Promise<T>) => Promise<T> {
  const takeTurn = createTurns();
  return (work) => takeTurn('', work);
}
