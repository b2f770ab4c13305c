import type { PhoneSocket, SocketHandlers } from './socket.types';

/** Ties the handlers to a socket of either platform; what comes after `onClose` is dropped. */
export function driveSocket(socket: WebSocket, handlers: SocketHandlers): PhoneSocket & { lose(): void } {
  let closed = false;
  const finish = (event: { code: number; reason: string }) => {
    if (closed) return;
    closed = true;
    handlers.onClose?.(event);
  };
  socket.onopen = () => {
    if (!closed) handlers.onOpen?.();
  };
  socket.onmessage = ({ data }) => {
    if (closed) return;
    if (typeof data === 'string') handlers.onMessage?.(data);
    else handlers.onBinary?.();
  };
  socket.onerror = () => {
    if (!closed) handlers.onError?.();
  };
  socket.onclose = (event) => finish({ code: event.code ?? 1006, reason: event.reason ?? '' });
  return {
    get isOpen() {
      return !closed && socket.readyState === 1;
    },
    send: (text) => socket.send(text),
    close: () => socket.close(),
    lose() {
      if (closed) return;
      handlers.onError?.();
      finish({ code: 1006, reason: '' });
      socket.close();
    },
  };
}
