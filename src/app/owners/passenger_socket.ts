/*
 * Keeps one WebSocket open for the signed-in passenger and turns its messages into events. Every
 * new attempt starts with `leave`, so there is at most one current socket and one waiting timer. A
 * lost connection, a failed sign-in check or a missing token leads to another attempt after two
 * seconds, while a new token reconnects at once.
 */
import { z } from 'zod';
import { apiBaseToWsBase } from '../../core_api/addresses';
import { getAccessToken, getApiBaseUrl, initializeAuth, subscribeAuthGeneration } from '../../core_api/core_client';
import { serverText } from '../../core_api/reply';
import { openSocket } from '../../platform/socket';
import type { PhoneSocket } from '../../platform/socket.types';

const RECONNECT_MS = 2000;

export type PassengerEvent = { type: string; rideId: string; status: string; message: string };

const text = serverText.transform((value) => (value ?? '').trim());
/**
 * Outer fields win over those in `payload`, which fill in only what is empty: a message with just
 * `payload.ride_id` 'r3' gives `rideId` 'r3'. A malformed payload becomes null instead of spoiling
 * the whole message.
 */
const eventForm = z
  .object({
    type: text,
    ride_id: text,
    status: text,
    message: text,
    payload: z.object({ ride_id: text, status: text }).nullish().catch(null),
  })
  .transform(
    ({ type, ride_id, status, message, payload }): PassengerEvent => ({
      type,
      rideId: ride_id || (payload?.ride_id ?? ''),
      status: status || (payload?.status ?? ''),
      message,
    }),
  );

/**
 * Text that isn't JSON or doesn't fit the form gives null and is skipped; the connection stays
 * open.
 */
function readEvent(message: string): PassengerEvent | null {
  try {
    return eventForm.parse(JSON.parse(message));
  } catch {
    return null;
  }
}

/**
 * Keeps the passenger's channel open for whoever is signed in. `onSignedOut` is told when nobody is any more. Returns
 * the function that ends it.
 */
export function runPassengerSocket(onEvent: (event: PassengerEvent) => void, onSignedOut: () => void): () => void {
  let socket: PhoneSocket | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Rises when a connection is given up; what belongs to an earlier one is ignored. */
  let connection = 0;

  // The number rises before the socket is closed, so the close event that follows belongs to an
  // earlier connection and starts no reconnect.
  function leave(): void {
    connection += 1;
    clearTimeout(timer);
    socket?.close();
    socket = null;
  }

  // An error is often followed by a close. The first of them gives the connection up, so the
  // second is ignored and one timer runs.
  function connectLater(): void {
    leave();
    timer = setTimeout(connect, RECONNECT_MS);
  }

  function connect(): void {
    leave();
    const own = connection;
    // Wraps a callback so that it runs only while this attempt is still the current one.
    const whileOwn =
      <Args extends unknown[]>(run: (...args: Args) => void) =>
      (...args: Args) => {
        if (own === connection) run(...args);
      };
    const open = (token: string | null) => {
      // Without a token it looks again every two seconds, until there is one or the runner is
      // ended.
      if (!token) return connectLater();
      const address = `${apiBaseToWsBase(getApiBaseUrl())}/ws/passenger?token=${encodeURIComponent(token)}`;
      socket = openSocket(address, null, {
        onOpen: whileOwn(() => socket?.send(JSON.stringify({ type: 'ping' }))),
        onMessage: whileOwn((message: string) => {
          const event = readEvent(message);
          if (event) onEvent(event);
        }),
        onError: whileOwn(connectLater),
        onClose: whileOwn(connectLater),
      });
    };
    // The catch also covers an error thrown while opening the socket, not just a failed sign-in
    // check.
    initializeAuth().then(whileOwn(open)).catch(whileOwn(connectLater));
  }

  // On a sign-out `connectLater` closes the old socket immediately; only the new attempt waits.
  const endAuth = subscribeAuthGeneration(() => {
    if (getAccessToken()) connect();
    else {
      onSignedOut();
      connectLater();
    }
  });
  connect();
  // The subscription ends first, so no token change can reopen the channel. `leave` then also
  // voids a sign-in check still under way.
  return () => {
    endAuth();
    leave();
  };
}
