export type SocketHandlers = {
  onOpen?: () => void;
  onMessage?: (text: string) => void;
  /** A frame that isn't text; nobody reads one. */
  onBinary?: () => void;
  onError?: () => void;
  /** Comes once, also after an error and after `close`. */
  onClose?: (event: { code: number; reason: string }) => void;
};

export interface PhoneSocket {
  readonly isOpen: boolean;
  send(text: string): void;
  close(): void;
}

/**
 * Opens a WebSocket. A token goes along as a bearer header. A browser can't send that header, so there it travels in
 * the query as "token", and only to the service that serves the page.
 */
export type OpenSocket = (url: string, token: string | null, handlers: SocketHandlers) => PhoneSocket;
