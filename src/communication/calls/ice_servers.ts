/*
 * Builds the ICE server list from build settings: a public STUN server stands in when none is set,
 * and TURN is listed only if it has an address.
 */
import { iceSetting } from '../../core_api/build_settings';
import type { IceServer } from '../../platform/call_media.types';

const PUBLIC_STUN = 'stun:stun.l.google.com:19302';

/**
 * Blank entries are dropped, so 'stun:a, ,stun:b' gives two addresses.
 */
const parseUrlsList = (list: string): string[] =>
  list
    .split(',')
    .map((url) => url.trim())
    .filter(Boolean);

/** The TURN credential is a secret: never show or log what this gives. */
export function getIceServersFromEnv(setting = iceSetting): IceServer[] {
  const stun = parseUrlsList(setting('stunUrls'));
  const turn = parseUrlsList(setting('turnUrls'));
  const [username, credential] = [setting('turnUsername'), setting('turnCredential')];
  return [
    { urls: stun.length > 0 ? stun : [PUBLIC_STUN] },
    ...(turn.length > 0 ? [{ urls: turn, ...(username && { username }), ...(credential && { credential }) }] : []),
  ];
}
