import type { NetworkState } from '../network.types';
import { Listeners } from './listeners.web';
import { simulatedMemory } from './memory.web';

/** The HTTP client tells a lost connection from other failures by these words. */
const lost = () => new TypeError('fetch failed: the phone has no connection');
const changes = new Listeners<NetworkState>();
const connected: NetworkState = { isConnected: true, isInternetReachable: true };
let chosen = simulatedMemory.read<NetworkState>('network') ?? connected;
let cut = new AbortController();

function read(): NetworkState {
  const browserIsOnline = globalThis.navigator?.onLine !== false;
  return browserIsOnline ? chosen : { isConnected: false, isInternetReachable: false };
}

globalThis.addEventListener?.('online', () => changes.tell(read()));
globalThis.addEventListener?.('offline', () => changes.tell(read()));

/** The phone's connection. While it is off, also after a reload, every request, download and socket of the platform fails. */
export const simulatedNetwork = {
  read,
  subscribe: changes.add,

  set(state: Partial<NetworkState>): void {
    const isConnected = state.isConnected ?? chosen.isConnected;
    const reachable = state.isInternetReachable;
    chosen = { isConnected, isInternetReachable: reachable === undefined ? isConnected : reachable };
    simulatedMemory.write('network', chosen);
    if (!isConnected) {
      cut.abort(lost());
      cut = new AbortController();
    }
    changes.tell(read());
  },
  off(): void {
    simulatedNetwork.set({ isConnected: false });
  },
  on(): void {
    simulatedNetwork.set({ isConnected: true });
  },

  /** Aborts at the next loss of the connection. */
  lossSignal: (): AbortSignal => cut.signal,

  /** `fetch` over the phone's connection: rejects, also in the middle of a body, when it is lost. */
  async fetch(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
    if (!chosen.isConnected) throw lost();
    const own = init?.signal ?? (input instanceof Request ? input.signal : null);
    const signal = own ? AbortSignal.any([own, cut.signal]) : cut.signal;
    return fetch(input, { ...init, signal });
  },
};
