/** How long the map must lie still before a price is asked for. */
export const MAP_FARE_SETTLE_MS = 1000;

/**
 * A load can ask stillCurrent between its own steps and stop early; it turns false with a newer
 * request or a cancel.
 */
type Load<T> = (stillCurrent: () => boolean) => Promise<T | null>;

/**
 * One request and the promise its callers share. It counts only while its epoch is the
 * controller's; ready says that its delay is over.
 */
type Entry<T> = {
  key: string;
  epoch: number;
  ready: boolean;
  load: Load<T>;
  promise: Promise<T | null>;
  resolve: (result: T | null) => void;
  reject: (failure: unknown) => void;
};

export type SettledMapFareController<T> = {
  /** Null when a newer request or `cancel` came first. */
  request(key: string, load: Load<T>, delayMs?: number): Promise<T | null>;
  cancel(): void;
};

/** Runs one load at a time, the latest that was asked for, once its delay is over. */
export function createSettledMapFareController<T>(): SettledMapFareController<T> {
  let epoch = 0;
  let waiting: Entry<T> | null = null;
  let running: Entry<T> | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function cancel(): void {
    // Makes the running entry outdated. Its load is not broken off, but whatever it brings, its
    // callers get null.
    epoch += 1;
    clearTimeout(timer);
    waiting?.resolve(null);
    waiting = null;
  }

  function start(): void {
    // Called when a delay ends and when a load ends; whichever comes last starts the waiting
    // entry.
    if (running || !waiting?.ready) return;
    const entry = waiting;
    const stillCurrent = () => entry.epoch === epoch;
    running = entry;
    waiting = null;
    // Calling the load inside a then turns an error it throws at once into a rejection, so the
    // steps below still run and free the place.
    void Promise.resolve()
      .then(() => (stillCurrent() ? entry.load(stillCurrent) : null))
      .then(
        (result) => entry.resolve(stillCurrent() ? result : null),
        (failure) => (stillCurrent() ? entry.reject(failure) : entry.resolve(null)),
      )
      .then(() => {
        running = null;
        start();
      });
  }

  function release(entry: Entry<T>): void {
    entry.ready = true;
    start();
  }

  return {
    cancel,
    request(key, load, delayMs = MAP_FARE_SETTLE_MS) {
      // The key alone isn't enough: after a cancel the same key needs a new load.
      const isCurrent = (entry: Entry<T> | null): entry is Entry<T> => entry?.key === key && entry.epoch === epoch;
      if (isCurrent(running)) return running.promise;
      if (isCurrent(waiting)) {
        const { promise } = waiting;
        if (delayMs === 0) {
          clearTimeout(timer);
          release(waiting);
        }
        return promise;
      }
      // Has to come before the new entry, which takes the epoch raised here. The other way round
      // it would be outdated from the start and give null.
      cancel();
      const entry = newEntry(key, epoch, load);
      waiting = entry;
      if (delayMs === 0) release(entry);
      else timer = setTimeout(() => release(entry), delayMs);
      return entry.promise;
    },
  };
}

function newEntry<T>(key: string, epoch: number, load: Load<T>): Entry<T> {
  const settle: Pick<Entry<T>, 'resolve' | 'reject'> = { resolve: () => {}, reject: () => {} };
  // The promise runs its function at once, so settle holds the real resolve and reject before they
  // are copied into the entry.
  const promise = new Promise<T | null>((resolve, reject) => Object.assign(settle, { resolve, reject }));
  return { key, epoch, ready: false, load, promise, ...settle };
}
