import { getApiBaseUrl } from './core_client';

export const httpToWs = (url: string): string => url.replace(/^http(s?):\/\//, 'ws$1://');

/** Where the sockets beside the core API are. */
export const apiBaseToWsBase = (url: string): string => httpToWs(url.replace(/\/+$/, '').replace(/\/api$/i, ''));

/** The chat's and the call's sockets lie under the API's own path, unlike the others. */
export const rideSocketUrl = (rideId: string, channel: 'messages' | 'call'): string =>
  `${httpToWs(getApiBaseUrl())}/rides/${encodeURIComponent(rideId)}/${channel}/ws`;

/** The address of a picture that the server names, by a path on its own origin or in full. */
export function communicationMediaUrl(value: string | null | undefined): string | null {
  const address = (value ?? '').trim();
  if (!address) return null;
  if (/^https?:\/\//i.test(address)) return address;
  const origin = getApiBaseUrl()
    .replace(/\/api\/?$/, '')
    .replace(/\/$/, '');
  return address.startsWith('/') ? origin + address : `${origin}/${address}`;
}

/** Whether scheme, host and port are those of the core API: nobody else may see the session. */
export function isCoreAddress(address: string): boolean {
  try {
    return new URL(address).origin === new URL(getApiBaseUrl()).origin;
  } catch {
    return false;
  }
}
