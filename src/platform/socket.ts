import type { OpenSocket } from './socket.types';
import { driveSocket } from './socket_events';

type SocketWithHeaders = new (
  url: string,
  protocols: undefined,
  options: { headers: Record<string, string> },
) => WebSocket;

export const openSocket: OpenSocket = (url, token, handlers) => {
  const headers: Record<string, string> = token === null ? {} : { Authorization: `Bearer ${token}` };
  return driveSocket(new (WebSocket as unknown as SocketWithHeaders)(url, undefined, { headers }), handlers);
};
