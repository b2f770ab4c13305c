import { appState } from '../platform/app_state';
import { network } from '../platform/network';
import type { NetworkState } from '../platform/network.types';
import { backOffMs } from './back_off';

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 30_000;

const isOnline = ({ isConnected, isInternetReachable }: NetworkState): boolean =>
  isConnected && isInternetReachable !== false;

/** Runs at the next change that brings a network; the returned function gives the wait up. */
export function onceOnline(run: () => unknown): () => void {
  const stop = network.subscribe((state) => {
    if (!isOnline(state)) return;
    stop();
    run();
  });
  return stop;
}

/** Runs whenever a network comes back that was away. Android also reports each change of the signal's strength. */
export function wheneverBack(run: () => unknown): () => void {
  let wasOnline: boolean | undefined;
  const stop = network.subscribe((state) => {
    const isBack = isOnline(state) && !wasOnline;
    wasOnline = isOnline(state);
    if (isBack) run();
  });
  network.read().then(
    (state) => {
      wasOnline ??= isOnline(state);
    },
    () => undefined,
  );
  return stop;
}

/**
 * For what couldn't be read: reads again once the network is back, and else after pauses that grow, since a phone with a
 * weak signal counts as connected. One read at a time, none in the background. Ends when `read` says that it got an
 * answer, or when the returned function is called.
 */
export function readAgain(read: () => Promise<boolean>): () => void {
  let pauses = 0;
  let isReading = false;
  let hasEnded = false;
  let timer: ReturnType<typeof setTimeout>;

  function end(): void {
    hasEnded = true;
    clearTimeout(timer);
    stopListening();
  }
  function wait(): void {
    // Spread, or all phones that lost the same server at the same moment would come back to it at the same moment.
    timer = setTimeout(tryNow, backOffMs(pauses, FIRST_PAUSE_MS, LONGEST_PAUSE_MS) * (0.75 + Math.random() / 2));
    pauses += 1;
  }
  async function tryNow(): Promise<void> {
    clearTimeout(timer);
    isReading = true;
    const hasAnswer = appState.current() === 'active' && (await read().catch(() => false));
    isReading = false;
    if (hasEnded) return;
    if (hasAnswer) end();
    else wait();
  }

  const stopListening = wheneverBack(() => {
    pauses = 0;
    if (!isReading) void tryNow();
  });
  wait();
  return end;
}
