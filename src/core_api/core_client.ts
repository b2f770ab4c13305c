import { type AxiosError, AxiosHeaders, type InternalAxiosRequestConfig } from 'axios';
import { phoneCrypto } from '../platform/crypto';
import { toSafeApiFailureDiagnostic } from './api_failure';
import { installDisposableTransport } from './build_guards';
import { switchSetting } from './build_settings';
import { kelvoDevProfile } from './edition_profile';
import { coreApiUrl, createCoreClient } from './plain_core_api';
import { credentialRecords, serializeMobileSessionWrite } from './session/credential_store';
import { createGeneration } from './session/generation';

declare module 'axios' {
  interface AxiosRequestConfig {
    /** The auth generation that the request's bearer belongs to. */
    __veskAuthGeneration?: number;
    /** Whether the person whose bearer it is can't have become another since. */
    __veskIsSamePerson?: () => boolean;
    __veskMobileSessionRetried?: boolean;
  }
}

const developmentBuild = typeof __DEV__ === 'undefined' ? process.env.NODE_ENV !== 'production' : __DEV__;

export const ACTIVE_RIDE_CHAT_ENABLED = switchSetting('rideChat') ?? true;
export const ACTIVE_RIDE_CALLING_ENABLED =
  ACTIVE_RIDE_CHAT_ENABLED && (switchSetting('rideCalling') ?? developmentBuild);

let accessToken: string | null = null;
const authGeneration = createGeneration();
const signInGeneration = createGeneration();

/** The token held in memory; storage isn't read. */
export function getAccessToken(): string | null {
  return accessToken;
}

/**
 * Rises by one with every change of the held token, also when the same person's was only renewed. So it doesn't tell
 * whether an answer still belongs to whoever asked: `whileSamePerson` does.
 */
export const getAuthGeneration = authGeneration.get;
export const subscribeAuthGeneration = authGeneration.subscribe;

/** Rises when the person may have become another: at a sign-in, a sign-out or a lost session, not at a resume. */
export const getSignInGeneration = signInGeneration.get;
export const subscribeSignInGeneration = signInGeneration.subscribe;
export const raiseSignInGeneration = signInGeneration.raise;

/** For work that waits: the returned function says whether the one who is signed in can't have become another since. */
export function whileSamePerson(): () => boolean {
  const signIn = getSignInGeneration();
  return () => signIn === getSignInGeneration();
}

/** `isSignIn`: the token comes from a sign-in, not from the session that was there before. */
export function setAccessToken(token: string | null, isSignIn = false): void {
  const isChanged = token !== accessToken;
  accessToken = token;
  // Before the token is announced: what its listeners begin belongs to the new person already.
  if (isSignIn || (isChanged && token === null)) signInGeneration.raise();
  if (isChanged) authGeneration.raise();
}

/** Tells of every change of the token but a renewal: another person, nobody, or the stored session that is held now. */
export function subscribeSession(listener: () => void): () => void {
  const read = () => ({ hadToken: accessToken !== null, isSamePerson: whileSamePerson() });
  let last = read();
  return subscribeAuthGeneration(() => {
    const isRenewed = last.hadToken && last.isSamePerson();
    last = read();
    if (!isRenewed) listener();
  });
}

/** For queued credential work: the held token, else the stored one, which is held from then on. */
export async function holdStoredAccessToken(): Promise<string | null> {
  if (!accessToken) {
    const stored = await credentialRecords.readAccessToken();
    if (stored && !accessToken) setAccessToken(stored);
  }
  return accessToken;
}

let restoring: Promise<string | null> | null = null;

/** Brings the stored token into memory unless one is held. Both are one step, so that no sign-out falls between. */
export function restoreAccessToken(): Promise<string | null> {
  restoring ??= serializeMobileSessionWrite(holdStoredAccessToken)
    .catch(() => accessToken)
    .finally(() => {
      restoring = null;
    });
  return restoring;
}

/** The held token, else the stored one. */
export async function initializeAuth(): Promise<string | null> {
  return accessToken ?? restoreAccessToken();
}

/** Yields a new token, or null when the session is gone; rejects when it may still come back. */
export type SessionRecovery = () => Promise<string | null>;

let recoverSession: SessionRecovery | null = null;
let authExpiredHandler: (() => void) | null = null;
let clearing = false;

/** Set by every restore and login with what can resume it, emptied by the sign-out. */
export function setSessionRecovery(recovery: SessionRecovery | null): void {
  recoverSession = recovery;
}

/** The one that hears when a session is over and can't be resumed. */
export function setAuthExpiredHandler(handler: (() => void) | null): void {
  authExpiredHandler = handler;
}

export const api = createCoreClient({ 'X-Pilot-Capability': 'okocq_fczrt_t4' });
installDisposableTransport(api, kelvoDevProfile());
console.log('coreApiBaseUrl:', coreApiUrl);

export function getApiBaseUrl(): string {
  return coreApiUrl;
}

export function uuidv4(): string {
  return phoneCrypto.uuidv4();
}

api.interceptors.request.use(async (config) => {
  if (config.headers.has('Authorization')) {
    config.__veskAuthGeneration ??= getAuthGeneration();
    return config;
  }
  if (!accessToken) await restoreAccessToken();
  // Without a wait between them: an old token must never carry a new stamp.
  config.__veskAuthGeneration = getAuthGeneration();
  config.__veskIsSamePerson = whileSamePerson();
  if (accessToken) config.headers.set('Authorization', `Bearer ${accessToken}`);
  return config;
});

const sessionFailures = new Set([
  'mobile_session_inactive',
  'token_expired',
  'token_invalid',
  'missing_token',
  'bad_token_claims',
]);

api.interceptors.response.use(null, async (error: AxiosError) => {
  const { status, code } = toSafeApiFailureDiagnostic(error);
  if (status !== 401 || !code || !sessionFailures.has(code)) throw error;

  const request = error.config;
  const stamp = request?.__veskAuthGeneration ?? getAuthGeneration();
  // The token has changed since the request left; the failure says nothing about the present session.
  if (stamp !== getAuthGeneration()) {
    const isRenewed = request?.__veskIsSamePerson?.() && !request.__veskMobileSessionRetried;
    if (!accessToken || !request || !isRenewed) throw error;
    request.__veskMobileSessionRetried = true;
    return replay(request, accessToken);
  }

  if (request && recoverSession && !request.__veskMobileSessionRetried) {
    request.__veskMobileSessionRetried = true;
    const token = await recoverSession();
    if (token && token === accessToken) return replay(request, token);
  }
  if (stamp === getAuthGeneration()) endExpiredSession(stamp);
  throw error;
});

function replay(request: InternalAxiosRequestConfig, token: string) {
  const headers = AxiosHeaders.from(request.headers).set('Authorization', `Bearer ${token}`);
  return api.request({ ...request, headers, __veskAuthGeneration: getAuthGeneration() });
}

/** Drops the access token alone: the resume token stays on disk for the next start. Nobody waits for this. */
function endExpiredSession(stamp: number): void {
  if (clearing) return;
  clearing = true;
  void serializeMobileSessionWrite(async () => {
    if (getAuthGeneration() !== stamp) return;
    setAccessToken(null);
    const cleared = getAuthGeneration();
    await credentialRecords.persistAccessToken(null);
    if (getAuthGeneration() === cleared && !accessToken) authExpiredHandler?.();
  })
    .catch(() => undefined)
    .finally(() => {
      clearing = false;
    });
}
