import { useCallback, useEffect, useRef, useState } from 'react';

type Held<T> = { value: T | null; loading: boolean; failure: { error: unknown } | null };

/**
 * What a screen has read from the server. It counts as loading until the first `load` has ended; a failed read leaves
 * the earlier value, and only the latest read is taken. `read` must keep its identity between drawings.
 */
export function useServerRead<T>(read: () => Promise<T>) {
  const [held, setHeld] = useState<Held<T>>({ value: null, loading: true, failure: null });
  const latest = useRef(0);
  useEffect(
    () => () => {
      latest.current += 1;
    },
    [],
  );

  const load = useCallback(async (): Promise<void> => {
    const number = ++latest.current;
    setHeld(({ value }) => ({ value, loading: true, failure: null }));
    try {
      const value = await read();
      if (number === latest.current) setHeld({ value, loading: false, failure: null });
    } catch (error) {
      if (number === latest.current) setHeld(({ value }) => ({ value, loading: false, failure: { error } }));
    }
  }, [read]);

  return { ...held, load };
}
