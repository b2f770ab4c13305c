import { network } from '../platform/network';

/** Runs at the next change that brings a network; the returned function gives the wait up. */
export function onceOnline(run: () => unknown): () => void {
  const stop = network.subscribe(({ isConnected, isInternetReachable }) => {
    if (!isConnected || isInternetReachable === false) return;
    stop();
    run();
  });
  return stop;
}
