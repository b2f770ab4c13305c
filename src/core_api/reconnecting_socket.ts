import { openSocket } from '../platform/socket';
import type { PhoneSocket } from '../platform/socket.types';
import { backOffMs } from '../toolkit/back_off';
import { initializeAuth } from './core_client';

const FIRST_DELAY_MS = 1000;
const LONGEST_DELAY_MS = 30_000;
const JITTER_RATIO = 0.2;

/** `jitterUnit` in [0, 1] spreads the phones that lost the same server at the same moment. */
export function getPassengerActiveRideWebSocketReconnectDelayMs(attempt: number, jitterUnit: number): number {
  const raw = backOffMs(attempt, FIRST_DELAY_MS, LONGEST_DELAY_MS);
  return Math.min(LONGEST_DELAY_MS, Math.round(raw + raw * JITTER_RATIO * (2 * jitterUnit - 1)));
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
    timer = setTimeout(connect, getPassengerActiveRideWebSocketReconnectDelayMs(attempt++, Math.random()));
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
