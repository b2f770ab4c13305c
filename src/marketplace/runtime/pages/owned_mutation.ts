import { useLayoutEffect, useState } from 'react';

function createOwnedRuns(setBusy: (busy: boolean) => void) {
  let isMounted = false;
  let running: object | null = null;
  return {
    /** Begins an identity; the returned function ends it. */
    begin(): () => void {
      isMounted = true;
      setBusy(false);
      return () => {
        isMounted = false;
        running = null;
      };
    },
    async run<T>(operation: () => Promise<T>): Promise<T | false> {
      if (running || !isMounted) return false;
      const own = {};
      running = own;
      setBusy(true);
      try {
        return await operation();
      } finally {
        if (running === own) {
          running = null;
          setBusy(false);
        }
      }
    },
  };
}

/** One write of a page at a time; a second is answered with false. Another identity starts idle. */
export function useOwnedMutation(identity: string) {
  const [busy, setBusy] = useState(false);
  const [runs] = useState(() => createOwnedRuns(setBusy));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity alone resets the runs.
  useLayoutEffect(() => runs.begin(), [runs, identity]);
  return { busy, run: runs.run };
}
