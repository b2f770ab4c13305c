import * as platform from '../platform/socket';

export type FakeSocket = {
  url: string;
  isOpen: boolean;
  isClosed: boolean;
  /** What the app has sent, parsed. */
  sent: unknown[];
  open(): void;
  hear(frame: unknown): void;
  lose(code?: number): void;
};

/** From now on the app's sockets are these, oldest first; each does only what the test tells it to. */
export function fakeSockets(): FakeSocket[] {
  const sockets: FakeSocket[] = [];
  jest.spyOn(platform, 'openSocket').mockImplementation((url, _token, handlers) => {
    const socket = {
      url,
      isOpen: false,
      isClosed: false,
      sent: [] as unknown[],
      send: (text: string) => void socket.sent.push(JSON.parse(text)),
      close: () => void Object.assign(socket, { isOpen: false, isClosed: true }),
      open() {
        socket.isOpen = true;
        handlers.onOpen?.();
      },
      hear: (frame: unknown) => handlers.onMessage?.(typeof frame === 'string' ? frame : JSON.stringify(frame)),
      lose(code = 1006) {
        socket.close();
        handlers.onClose?.({ code, reason: '' });
      },
    };
    sockets.push(socket);
    return socket;
  });
  return sockets;
}
