import { appIdentity } from './app_identity.web';
import { simulatedPhone } from './browser_phone/phone.web';
import type { OpenSocket, PhoneSocket, SocketHandlers } from './socket.types';
import { driveSocket } from './socket_events';

function servesThisPage(address: URL): boolean {
  const origin = appIdentity.pageOrigin();
  return origin !== null && new URL(origin).host === address.host;
}

function failSoon(handlers: SocketHandlers, reason: string): PhoneSocket {
  setTimeout(() => {
    handlers.onError?.();
    handlers.onClose?.({ code: 1006, reason });
  }, 0);
  return { isOpen: false, send() {}, close() {} };
}

export const openSocket: OpenSocket = (url, token, handlers) => {
  const address = new URL(url);
  if (token !== null) {
    if (!servesThisPage(address)) {
      console.error(`No token for ${address.host}: it doesn't serve this page.`);
      return failSoon(handlers, 'token_refused');
    }
    address.searchParams.set('token', token);
  }
  if (!simulatedPhone.network.read().isConnected) return failSoon(handlers, '');

  const socket = driveSocket(new WebSocket(address.href), {
    ...handlers,
    onClose(event) {
      loss.removeEventListener('abort', socket.lose);
      handlers.onClose?.(event);
    },
  });
  const loss = simulatedPhone.network.lossSignal();
  loss.addEventListener('abort', socket.lose);
  return socket;
};
