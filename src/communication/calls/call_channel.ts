/*
 * Opens a ride's call socket on demand, hands checked signals to `onSignal` and reports an
 * unexpected close through `onLost`. Queued signals go out in order, at once if the socket is open
 * and otherwise when it opens; `sendIfOpen` skips the queue and drops what can't go now. `socket`
 * names the current connection, and callbacks of a replaced one do nothing.
 */
import { rideSocketUrl } from '../../core_api/addresses';
import { initializeAuth } from '../../core_api/core_client';
import { openSocket } from '../../platform/socket';
import type { PhoneSocket } from '../../platform/socket.types';
import { type ReceivedCallSignal, type RideCallSignal, readCallSignal } from './call_signal';

const OPEN_WAIT_MS = 1500;

type Listeners = { onSignal(signal: ReceivedCallSignal): void; onLost(): void };

/** A ride's signalling socket, and the signals that wait for it to open. */
export function createCallChannel(rideId: string, { onSignal, onLost }: Listeners) {
  let socket: PhoneSocket | null = null;
  let queue: RideCallSignal[] = [];
  let opening: Promise<void> | null = null;
  let endWait = () => {};
  let isClosed = false;

  function sendIfOpen(signal: RideCallSignal): void {
    try {
      if (socket?.isOpen) socket.send(JSON.stringify(signal));
    } catch {
      // The call's timers end what a lost signal leaves hanging.
    }
  }

  function flushPendingCallEvents(): void {
    // splice empties the queue before the first send, so a signal is never sent twice.
    if (socket?.isOpen) for (const signal of queue.splice(0)) sendIfOpen(signal);
  }

  const waitForSocket = () =>
    new Promise<void>((done) => {
      const timer = setTimeout(done, OPEN_WAIT_MS);
      endWait = () => {
        clearTimeout(timer);
        done();
      };
    });

  function dropSocket(): void {
    const dropped = socket;
    // Cleared before closing, so that `onClose` no longer finds its socket current and doesn't
    // report a loss.
    socket = null;
    dropped?.close();
  }

  async function connect(): Promise<void> {
    // A socket that is still connecting from an earlier attempt gets another 1.5 seconds before it
    // is replaced.
    if (socket) await waitForSocket();
    if (socket?.isOpen) return;
    dropSocket();
    const token = await initializeAuth();
    // The channel may have been closed while the token was on its way; no socket may open then.
    if (!token || isClosed) return;
    const own: PhoneSocket = openSocket(rideSocketUrl(rideId, 'call'), token, {
      onOpen() {
        if (socket !== own) return;
        flushPendingCallEvents();
        endWait();
      },
      onMessage(frame) {
        const signal = socket === own && readCallSignal(frame, rideId);
        if (signal) onSignal(signal);
      },
      onClose() {
        if (socket !== own) return;
        socket = null;
        endWait();
        onLost();
      },
    });
    socket = own;
    await waitForSocket();
  }

  return {
    /** Resolves when the socket is open, or after a short wait for it. Never rejects. */
    async openCallWs(): Promise<void> {
      if (isClosed || socket?.isOpen) return;
      // Callers that come during an attempt share it instead of opening a second socket.
      opening ??= connect()
        .catch(() => {})
        .finally(() => {
          opening = null;
        });
      await opening;
    },
    sendCallEvent(signal: RideCallSignal): void {
      queue.push(signal);
      flushPendingCallEvents();
    },
    sendIfOpen,
    emptyQueue(): void {
      queue = [];
    },
    close(): void {
      isClosed = true;
      queue = [];
      // Releases whoever still awaits `openCallWs`, and stops the timer.
      endWait();
      dropSocket();
    },
  };
}
