import { openSocket } from '../platform/socket';
import type { PhoneSocket } from '../platform/socket.types';
import { backOffMs } from '../toolkit/back_off';
import { clamp } from '../toolkit/numbers';
import { initializeAuth } from './core_client';

const SHORTEST_DELAY_MS = 250;
const MOST_DOUBLINGS = 10;

/** `jitterUnit` in [0, 1] spreads the phones that lost the same server at the same moment. */
export function getPassengerActiveRideWebSocketReconnectDelayMs({
  attempt,
  baseDelayMs = 1000,
  maxDelayMs = 30_000,
  jitterRatio = 0.2,
  jitterUnit = 0.5,
}: {
  attempt: number;
  baseDelayMs?: number;
  maxDelayMs?: number;
  jitterRatio?: number;
  jitterUnit?: number;
}): number {
  const firstMs = Math.max(SHORTEST_DELAY_MS, baseDelayMs);
  const longestMs = Math.max(firstMs, maxDelayMs);
  const raw = backOffMs(clamp(Math.floor(attempt) || 0, 0, MOST_DOUBLINGS), firstMs, longestMs);
  const jitter = raw * clamp(jitterRatio, 0, 0.5) * (2 * clamp(jitterUnit, 0, 1) - 1);
  return clamp(Math.round(raw + jitter), SHORTEST_DELAY_MS, longestMs);
}

/** Keeps a socket of the core API open, with the session's token, until the returned function is called. */
export function keepSocketOpen(wanted: {
  url: string;
  onMessage: (text: string) => void;
  onOpenChange?: (isOpen: boolean) => void;
}): () => void {
  let current: PhoneSocket | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let attempt = 0;
  let isTornDown = false;

  function drop(): void {
    const socket = current;
    current = null;
    socket?.close();
    wanted.onOpenChange?.(false);
  }

  function connectLater(): void {
    if (isTornDown) return;
    drop();
    timer = setTimeout(
      connect,
      getPassengerActiveRideWebSocketReconnectDelayMs({ attempt, jitterUnit: Math.random() }),
    );
    attempt += 1;
  }

  function open(token: string | null): void {
    if (isTornDown) return;
    if (!token) throw new Error('socket_token_missing');
    const lost = () => socket === current && connectLater();
    const socket: PhoneSocket = openSocket(wanted.url, token, {
      onOpen() {
        if (socket !== current) return socket.close();
        attempt = 0;
        wanted.onOpenChange?.(true);
      },
      onMessage: (text) => socket === current && wanted.onMessage(text),
      onError: lost,
      onClose: lost,
    });
    current = socket;
  }

  function connect(): void {
    initializeAuth().then(open).catch(connectLater);
  }

  connect();
  return () => {
    isTornDown = true;
    clearTimeout(timer);
    drop();
  };
}
