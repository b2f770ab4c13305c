import { AxiosHeaders, type AxiosInstance, type AxiosResponse } from 'axios';
import { clock } from '../platform/clock';

/** What the server's clock showed, and the phone's two clocks at that moment. */
type Reading = { serverMs: number; wallMs: number; monotonicMs: number };

declare module 'axios' {
  interface AxiosRequestConfig {
    /** When the request left, on the monotonic clock. */
    __veskSentAtMs?: number;
  }
}

let last: Reading | null = null;

/** The date of a reply leaves out the fraction. */
const SECOND_MS = 1000;

/**
 * Now, by the server's clock; by the phone's until a reply has told. Whatever is compared with a time that the phone
 * didn't write itself is compared with this one: people set the phone's clock by hand.
 */
export function serverNow(): number {
  if (!last) return clock.now();
  // Android's monotonic clock stands still while the phone sleeps. The wall clock's lead counts until the next reply.
  const elapsedMs = Math.max(clock.monotonic() - last.monotonicMs, clock.now() - last.wallMs);
  return last.serverMs + elapsedMs;
}

/** How far the phone's clock is ahead of the server's. */
export const phoneClockErrorMs = (): number => clock.now() - serverNow();

/**
 * Takes the time that a reply tells. The reply may have spent all of its round trip on the way back, so a reckoning that
 * is ahead by no more goes on: a slow network would set it back at each reply.
 */
export function hearServerTime(toldMs: number, sentAtMs: number): void {
  if (!Number.isFinite(toldMs)) return;
  const [wallMs, monotonicMs] = [clock.now(), clock.monotonic()];
  const reckonedMs = last ? last.serverMs + monotonicMs - last.monotonicMs : toldMs;
  const fits = reckonedMs >= toldMs && reckonedMs <= toldMs + SECOND_MS + monotonicMs - sentAtMs;
  last = { serverMs: fits ? reckonedMs : toldMs, wallMs, monotonicMs };
}

const headerOf = (reply: AxiosResponse | undefined, name: string) =>
  AxiosHeaders.from(reply?.headers as AxiosHeaders | undefined).get(name);

/** A cache has kept it: its date may be the old one or the cache's own, and a time in its body is old. */
export const isKeptReply = (reply: AxiosResponse | undefined): boolean => Number(headerOf(reply, 'age')) > 0;

function hearReply(reply: AxiosResponse | undefined): void {
  const sentAtMs = reply?.config.__veskSentAtMs;
  if (sentAtMs === undefined || isKeptReply(reply)) return;
  hearServerTime(Date.parse(String(headerOf(reply, 'date'))), sentAtMs);
}

/** Reads the date of every reply of this client, refusals included. */
export function followServerTime(client: AxiosInstance): AxiosInstance {
  client.interceptors.request.use((config) => {
    config.__veskSentAtMs = clock.monotonic();
    return config;
  });
  client.interceptors.response.use(
    (reply) => {
      hearReply(reply);
      return reply;
    },
    (failure) => {
      hearReply(failure?.response);
      throw failure;
    },
  );
  return client;
}
