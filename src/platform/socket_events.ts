import type { PhoneSocket, SocketHandlers } from './socket.types';

/** Ties the handlers to a socket of either platform; what comes after `onClose` is dropped. */
export function driveSocket(socket: WebSocket, handlers: SocketHandlers): PhoneSocket & { lose(): void } {
  let closed = false;
  let isLeft = false;
  const finish = (event: { code: number; reason: string }) => {
    if (closed) return;
    closed = true;
    handlers.onClose?.(event);
  };
  socket.onopen = () => {
    // Android leaves a socket alone that is closed while it connects: it opens, and would stay open.
    if (isLeft) socket.close();
    else if (!closed) handlers.onOpen?.();
  };
  socket.onmessage = ({ data }) => {
    if (closed || isLeft) return;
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
    close() {
      isLeft = true;
      socket.close();
    },
    lose() {
      if (closed) return;
      handlers.onError?.();
      finish({ code: 1006, reason: '' });
      socket.close();
    },
  };
}
