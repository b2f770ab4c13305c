/*
 * Keeps a socket open for wake packets and passes them to the pages that listen. The shared watch
 * holds one entry for the current sign-in, fans packets and losses out to its listeners, and
 * starts an unshared watch beneath it. That one runs a cycle: connect, ping while open, and after
 * a close either wait and connect again or stop for good. A change of generation ends the cycle,
 * so a socket never outlives the sign-in it was opened for.
 */
import { apiBaseToWsBase } from '../../../core_api/addresses';
import { kelvoProfile } from '../../../core_api/edition_profile';
import type { OpenSocket, PhoneSocket } from '../../../platform/socket.types';
import { readJson } from '../../../toolkit/lenient_values';
import { type ProtocolPacket, protocolPacket } from './protocol_packet';

export type ProtocolWatchConfiguration = {
  /** Counts sign-ins; a renewed token leaves it as it is. */
  generation(): number;
  /**
   * May be a promise, so the sign-in can change while it is awaited.
   */
  token(): string | null | Promise<string | null>;
  enabled(): boolean;
  baseURL(): string;
  subscribe(listener: () => void): () => void;
  socket: OpenSocket;
};

type Receive = (packet: ProtocolPacket) => void;
type Lost = (code?: number) => void;

/** Returns the function that ends the subscription. */
export type ProtocolWatch = (receive: Receive, lost: Lost) => () => void;

const SIGNED_OUT = 4401;
const REFUSALS = [4403, 1008];
const LONGEST_FRAME = 2048;
const PING = '{"type":"ping"}';
const PING_MS = 25_000;
/**
 * Indexed by `attempts`: after the sixth reconnect without a ready packet there is no entry, and
 * no further one is planned.
 */
const RECONNECT_MS = [1000, 2000, 4000, 8000, 15_000, 15_000];

/** The token goes to the edition's own server and to no other. */
export function kelvoSocketRoot(baseURL: string): string {
  // Without a profile the left side is undefined, so that case is refused as well.
  if (kelvoProfile()?.coreApiBaseUrl !== baseURL) throw new Error('ORVA_SOCKET_CORE_IDENTITY_REQUIRED');
  return apiBaseToWsBase(baseURL);
}

/** A socket of its own for each subscription, with its ping and its reconnects. */
export function createUnsharedProtocolWatch(configuration: ProtocolWatchConfiguration): ProtocolWatch {
  return (receive, lost) => {
    const generation = configuration.generation();
    let isStopped = false;
    let socket: PhoneSocket | null = null;
    let attempts = 0;
    // The ping's while a socket is open, the reconnect's while there is none.
    let timer: ReturnType<typeof setTimeout> | undefined;

    const isCurrent = () => !isStopped && generation === configuration.generation() && configuration.enabled();
    const endAuthListening = configuration.subscribe(() => {
      // Listeners are also called for changes that leave the sign-in as it is; those must not end
      // the socket.
      if (generation === configuration.generation()) return;
      lost(SIGNED_OUT);
      stop();
    });

    function cancelTimer(): void {
      if (timer !== undefined) clearTimeout(timer);
      timer = undefined;
    }

    function stop(): void {
      if (isStopped) return;
      isStopped = true;
      cancelTimer();
      endAuthListening();
      // `socket` is emptied before the close, so the close event that follows finds no match in
      // `onClose` and is neither told nor answered with a reconnect.
      const closing = socket;
      socket = null;
      closing?.close();
    }

    function reconnectLater(): void {
      const delay = RECONNECT_MS[attempts];
      if (!isCurrent()) stop();
      if (isStopped || delay === undefined) return;
      attempts += 1;
      timer = setTimeout(connect, delay);
    }

    async function connect(): Promise<void> {
      if (!isCurrent()) return stop();
      try {
        // The address is checked before the token is asked for, so a wrong server fails without
        // the token being read.
        const url = `${kelvoSocketRoot(configuration.baseURL())}/ws/kelvo/protocol`;
        const token = await configuration.token();
        // Checked a second time because the person may have signed out or the page may have left
        // during the wait for the token.
        if (!isCurrent()) return stop();
        if (!token) throw new Error('ORVA_PROTOCOL_SESSION_REQUIRED');
        open(url, token);
      } catch {
        // A missing token or a failed opening is told as a loss and uses up one of the reconnect
        // waits.
        if (isCurrent()) lost();
        reconnectLater();
      }
    }

    function open(url: string, token: string): void {
      // Events from a socket that has been replaced or stopped are ignored. The handlers read
      // `opened`, so the opener has to return before any of them is called.
      const isLive = () => isCurrent() && socket === opened;
      // `socket` is left set here, so that the close event still passes the check in `onClose`,
      // which plans the reconnect.
      const giveUp = () => {
        if (!isLive()) return;
        lost();
        opened.close();
      };
      const pingLater = () => {
        if (!isLive()) return;
        cancelTimer();
        // Each ping plans the next, and the chain ends by itself once the socket is no longer
        // live.
        timer = setTimeout(() => {
          try {
            if (isLive()) opened.send(PING);
            pingLater();
          } catch {
            opened.close();
          }
        }, PING_MS);
      };
      const opened: PhoneSocket = configuration.socket(url, token, {
        onOpen: pingLater,
        onError: giveUp,
        onBinary: giveUp,
        onMessage(text) {
          if (!isLive()) return;
          try {
            // An overlong frame becomes undefined, which no packet shape accepts, so it takes the
            // same way out as a malformed one. An error thrown by `receive` ends there too.
            const packet = protocolPacket(text.length > LONGEST_FRAME ? undefined : readJson(text));
            // Only a ready packet resets the waits. Resetting on open would let a server that
            // accepts and drops at once be called every second without end.
            if (packet?.type === 'orva.protocol.ready') attempts = 0;
            if (packet) receive(packet);
          } catch {
            giveUp();
          }
        },
        onClose({ code }) {
          if (socket !== opened) return;
          socket = null;
          cancelTimer();
          if (!isCurrent()) return stop();
          // The sign-in still stands, or the generation would have moved: only this token has run out.
          lost(code === SIGNED_OUT ? undefined : code);
          // After these codes the same sign-in would be refused again, so no reconnect is planned.
          if (REFUSALS.includes(code)) stop();
          else reconnectLater();
        },
      });
      socket = opened;
    }

    void connect();
    return stop;
  };
}

type Listener = { receive: Receive; lost: Lost };

/** One socket a sign-in, shared by every page that listens. */
export function createProtocolWatch(configuration: ProtocolWatchConfiguration): ProtocolWatch {
  const start = createUnsharedProtocolWatch(configuration);
  let shared: { generation: number; listeners: Set<Listener>; stop(): void } | null = null;

  return (receive, lost) => {
    const generation = configuration.generation();
    if (shared && shared.generation !== generation) {
      const earlier = shared;
      // Emptied before the old listeners are told, so one that subscribes again from within its
      // `lost` call gets a new entry, which the check below then finds and shares.
      shared = null;
      earlier.stop();
      for (const listener of [...earlier.listeners]) listener.lost(SIGNED_OUT);
      earlier.listeners.clear();
    }
    if (!shared) {
      const listeners = new Set<Listener>();
      // Goes through a copy, since a listener may unsubscribe, or another may join, while being
      // told.
      const tellAll = (tell: (listener: Listener) => void) => [...listeners].forEach(tell);
      const stop = start(
        (packet) => tellAll((listener) => listener.receive(packet)),
        (code) => tellAll((listener) => listener.lost(code)),
      );
      shared = { generation, listeners, stop };
    }
    // The returned function keeps to this entry even when `shared` has moved on to a later
    // sign-in.
    const entry = shared;
    const listener = { receive, lost };
    entry.listeners.add(listener);
    return () => {
      entry.listeners.delete(listener);
      if (entry.listeners.size > 0) return;
      entry.stop();
      // A late ending of an old entry must not drop the newer one. Stopping the old one again does
      // nothing, as `stop` acts once.
      if (shared === entry) shared = null;
    };
  };
}
