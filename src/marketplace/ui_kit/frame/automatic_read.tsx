import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { ReadWake } from './read_wake';

const ReadWakeContext = createContext<ReadWake | null>(null);

/** Gives no wake when it starts or when `identity` changes: the page reads for itself then. */
export function AutomaticReadProvider({
  children,
  inactive = false,
  identity,
  watch,
  blocked = false,
}: {
  children: ReactNode;
  inactive?: boolean;
  identity?: unknown;
  watch?: ProtocolWatch;
  blocked?: boolean;
}) {
  const [wake] = useState(() => new ReadWake());
  useLayoutEffect(() => wake.block(blocked), [wake, blocked]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: reads owed to another identity are dropped.
  useEffect(() => (inactive ? undefined : wake.run(watch)), [wake, inactive, identity, watch]);
  return <ReadWakeContext value={wake}>{children}</ReadWakeContext>;
}

/** Registers a read with the frame around it; outside a frame it does nothing. */
export function AutomaticRead({ onRead, blocked = false }: { onRead: () => unknown; blocked?: boolean }) {
  const wake = useContext(ReadWakeContext);
  const latest = useRef({ onRead, blocked });
  useLayoutEffect(() => {
    latest.current = { onRead, blocked };
  });
  useEffect(
    () =>
      wake?.bind(
        () => latest.current.onRead(),
        () => latest.current.blocked,
      ),
    [wake],
  );
  useEffect(() => {
    if (!blocked) wake?.drain();
  }, [wake, blocked]);
  return null;
}

/** Whether a failed read will be tried again by itself, so that no retry button is needed. */
export const useAutomaticReadOwner = (): boolean => useContext(ReadWakeContext) !== null;
