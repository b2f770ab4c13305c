import { z } from 'zod';
import { phoneCrypto } from '../../platform/crypto';
import { within } from '../../toolkit/time_limit';
import { failureDetail, failureStatus } from '../api_failure';
import {
  api,
  getAccessToken,
  getAuthGeneration,
  holdStoredAccessToken,
  initializeAuth,
  raiseSignInGeneration,
  setAccessToken,
  setSessionRecovery,
} from '../core_client';
import { plainCoreApi } from '../plain_core_api';
import { serverNow } from '../server_clock';
import {
  clearLegacyPassengerRegistrationIdentity,
  credentialRecords,
  serializeMobileSessionWrite,
} from './credential_store';
import type { PassengerMobileDeviceBinding } from './device_binding';

export type PassengerSessionFailureKind = 'retryable' | 'unavailable';

export class PassengerSessionRecoveryError extends Error {
  override readonly name = 'PassengerSessionRecoveryError';

  constructor(readonly kind: PassengerSessionFailureKind) {
    super(`passenger_session_${kind}`);
  }
}

export function passengerSessionFailureKind(error: unknown): PassengerSessionFailureKind {
  if (error instanceof PassengerSessionRecoveryError) return error.kind;
  const status = failureStatus(error);
  return status === 401 || status === 403 ? 'unavailable' : 'retryable';
}

/** The server's answer to an installation that never had an account here. */
export function isUnregisteredInstallation(error: unknown, hadCredential: boolean): boolean {
  return !hadCredential && failureStatus(error) === 401 && failureDetail(error) === 'mobile_session_resume_unavailable';
}

/** A token counts as expired 15 seconds early, so that a request sent with it still arrives in time. */
export function isAccessTokenExpired(token: string): boolean {
  try {
    const payload = (token.split('.')[1] ?? '').replace(/-/g, '+').replace(/_/g, '/');
    const { exp } = JSON.parse(atob(payload.padEnd(Math.ceil(payload.length / 4) * 4, '='))) as { exp?: unknown };
    return !(Number.isFinite(exp) && Number(exp) > Math.floor(serverNow() / 1000) + 15);
  } catch {
    return true;
  }
}

let loginEpoch = 0;

function beginLoginEpoch(): void {
  loginEpoch += 1;
  raiseSignInGeneration();
}

/**
 * Belongs to a piece of work that will write credentials, and fails the work as soon as a sign-out, a newer login or
 * another change of the token has overtaken it.
 */
class SignInClaim {
  private readonly epoch = loginEpoch;
  private readonly beganWithoutToken = getAccessToken() === null;
  private generation = getAuthGeneration();

  isCurrent(): boolean {
    return this.epoch === loginEpoch && this.generation === getAuthGeneration();
  }

  assertCurrent(): void {
    if (!this.isCurrent()) throw new PassengerSessionRecoveryError('retryable');
  }

  /** For queued work. Holding the stored token is no change of the person, whichever request did it first. */
  async holdStoredToken(): Promise<string | null> {
    // With a token in hand, a moved generation means that another one has come: perhaps another person's.
    if (this.beganWithoutToken) this.generation = getAuthGeneration();
    this.assertCurrent();
    const token = await holdStoredAccessToken();
    this.generation = getAuthGeneration();
    return token;
  }

  takeToken(token: string, isSignIn: boolean): void {
    setAccessToken(token, isSignIn);
    this.generation = getAuthGeneration();
  }
}

const sessionReply = z.object({ access_token: z.string().trim().min(1), resume_token: z.string().trim().min(1) });
type SessionTokens = z.infer<typeof sessionReply>;

/** What a resume presents and what it proposes. */
type ResumePair = { resumeToken: string; pendingToken: string };

const makeResumeToken = () =>
  Array.from(phoneCrypto.randomBytes(32), (byte) => byte.toString(16).padStart(2, '0')).join('');

/**
 * The proposal for the next resume is written while there may be room: a phone that has filled up by then would keep it in
 * memory alone, and a restart couldn't repeat it. Never first: beside the replaced resume token it would settle nothing.
 */
async function storeResumeToken(token: string): Promise<void> {
  await credentialRecords.writeResumeToken(token);
  await credentialRecords.replacePendingToken(makeResumeToken());
}

/** On a full phone the pair that was sent stays, as a restart will find it. It settles the next resume, too. */
async function renewResumeToken(token: string, sent: ResumePair): Promise<void> {
  await storeResumeToken(token);
  if (await credentialRecords.areKept()) return;
  await credentialRecords.writePendingToken(sent.pendingToken);
  await credentialRecords.writeResumeToken(sent.resumeToken);
}

/**
 * For queued work. The resume token goes first: if it can't be written, the new access token must not be used. `sent` is
 * what the session was renewed with; without it, somebody has signed in.
 */
async function storeSession(
  claim: SignInClaim,
  tokens: SessionTokens,
  binding: PassengerMobileDeviceBinding,
  sent?: ResumePair,
): Promise<void> {
  const isSignIn = !sent;
  claim.assertCurrent();
  if (isSignIn) await credentialRecords.writePerson('');
  await (sent ? renewResumeToken(tokens.resume_token, sent) : storeResumeToken(tokens.resume_token));
  claim.assertCurrent();
  await credentialRecords.persistAccessToken(tokens.access_token);
  claim.assertCurrent();
  if (isSignIn) await credentialRecords.forgetUnheardSignOut();
  claim.assertCurrent();
  rememberBinding(binding);
  claim.takeToken(tokens.access_token, isSignIn);
}

function rememberBinding(binding: PassengerMobileDeviceBinding): void {
  const remembered = { ...binding };
  setSessionRecovery(async () => {
    try {
      return await restoreOrResumeMobileSession(remembered, { force: true });
    } catch (error) {
      if (passengerSessionFailureKind(error) === 'retryable') throw error;
      return null;
    }
  });
}

type RestoreFlight = { installationId: string; appPackage: string; outcome: Promise<string | null> };
let flight: RestoreFlight | null = null;

/**
 * The access token, resumed with the server when the stored one has expired (or `force` is set); null when this
 * installation has nothing to resume. Fails only with `PassengerSessionRecoveryError`. Callers share one restore.
 */
export async function restoreOrResumeMobileSession(
  binding: PassengerMobileDeviceBinding,
  options: { force?: boolean } = {},
): Promise<string | null> {
  const force = options.force ?? false;
  const installationId = binding.installation_id.trim();
  const appPackage = binding.app_package.trim();

  if (flight) {
    if (flight.installationId !== installationId || flight.appPackage !== appPackage) {
      throw new PassengerSessionRecoveryError('unavailable');
    }
    const held = getAccessToken();
    const token = await flight.outcome;
    // The restore only handed back the token that the server has just refused.
    return force && token !== null && token === held ? restoreOrResumeMobileSession(binding, options) : token;
  }

  rememberBinding(binding);
  const started: RestoreFlight = {
    installationId,
    appPackage,
    outcome: restore({ ...binding, installation_id: installationId, app_package: appPackage }, force).finally(() => {
      if (flight === started) flight = null;
    }),
  };
  flight = started;
  return started.outcome;
}

async function restore(binding: PassengerMobileDeviceBinding, force: boolean): Promise<string | null> {
  const claim = new SignInClaim();
  let hadCredential = false;
  try {
    const token = await serializeMobileSessionWrite(() => claim.holdStoredToken());
    hadCredential = token !== null;
    claim.assertCurrent();
    if (token && !force && !isAccessTokenExpired(token)) return token;

    const proposal = await serializeMobileSessionWrite(() => proposeResumeToken(claim));
    hadCredential ||= proposal.resumeToken !== '';
    claim.assertCurrent();

    const reply = await plainCoreApi.post('/auth/mobile/session/resume', {
      installation_id: binding.installation_id,
      app_package: binding.app_package,
      app_version: binding.app_version.trim() || undefined,
      resume_token: proposal.resumeToken || undefined,
      next_resume_token: proposal.pendingToken,
    });
    const tokens = sessionReply.parse(reply.data);
    await serializeMobileSessionWrite(() => storeSession(claim, tokens, binding, proposal));
    claim.assertCurrent();
    return tokens.access_token;
  } catch (error) {
    claim.assertCurrent();
    if (isUnregisteredInstallation(error, hadCredential)) return null;
    throw new PassengerSessionRecoveryError(passengerSessionFailureKind(error));
  }
}

/**
 * For queued work. The token proposed for the next resume stays on disk until a resume has succeeded: when its reply
 * was lost, the server knows the new token already, and the same proposal settles it.
 */
async function proposeResumeToken(claim: SignInClaim): Promise<ResumePair> {
  const resumeToken = (await credentialRecords.readResumeToken())?.trim() ?? '';
  claim.assertCurrent();
  const stored = await credentialRecords.readPendingToken();
  claim.assertCurrent();
  if (stored) return { resumeToken, pendingToken: stored };
  const made = makeResumeToken();
  await credentialRecords.writePendingToken(made);
  return { resumeToken, pendingToken: made };
}

/** Sends one of the calls that sign a person in, and takes over the session of its reply. */
async function signIn(path: string, body: object, binding: PassengerMobileDeviceBinding): Promise<void> {
  beginLoginEpoch();
  const claim = new SignInClaim();
  const reply = await plainCoreApi.post(path, body, { timeout: 15_000 });
  const tokens = sessionReply.safeParse(reply.data);
  if (!tokens.success) throw new Error('mobile_credentials_response_invalid');
  await serializeMobileSessionWrite(() => storeSession(claim, tokens.data, binding));
}

export type PasswordlessFinishBody = { app_package: string; installation_id: string };

/** Finishes an approved passwordless access request. */
export async function completePasswordlessMobileAccess(
  binding: PassengerMobileDeviceBinding,
  body: PasswordlessFinishBody,
): Promise<void> {
  if (body.app_package !== binding.app_package || body.installation_id !== binding.installation_id) {
    throw new Error('mobile_access_binding_changed');
  }
  await signIn('/auth/mobile/access/finish', body, binding);
}

export async function loginExistingMobileAccount(
  binding: PassengerMobileDeviceBinding,
  phone: string,
  password: string,
  identityRole?: string,
): Promise<void> {
  const body = { ...binding, phone, password, ...(identityRole ? { identity_role: identityRole } : {}) };
  await signIn('/auth/mobile/login', body, binding);
}

const registrationReply = z.object({
  access_token: z.string().trim().catch(''),
  resume_token: z.string().trim().catch(''),
});

/** Takes over what a registration's reply holds of a session; either token may be missing. */
export async function storeRegisteredSession(reply: unknown): Promise<void> {
  const tokens = registrationReply.safeParse(reply).data ?? { access_token: '', resume_token: '' };
  beginLoginEpoch();
  await serializeMobileSessionWrite(async () => {
    await credentialRecords.writePerson('');
    if (tokens.access_token) {
      setAccessToken(tokens.access_token, true);
      await credentialRecords.persistAccessToken(tokens.access_token);
    }
    if (tokens.resume_token) await storeResumeToken(tokens.resume_token);
    else if (tokens.access_token) {
      // Kept, the token of an earlier account on this phone would bring that account back at the next resume.
      await credentialRecords.discardResumeToken();
      await credentialRecords.replacePendingToken(makeResumeToken());
    } else await credentialRecords.discardPendingToken();
    await credentialRecords.forgetUnheardSignOut();
  });
}

/** With a bad network the sign-out goes on without the server. */
const SERVER_SIGN_OUT_MS = 10_000;

/** Ends the session on the server, reached or not, and forgets every credential. Fails only when one can't be deleted. */
export async function logout(): Promise<void> {
  const isSignedIn = (await initializeAuth()) !== null;
  let isHeard = false;
  // While the session can still be renewed: with an expired token it would live on, and its pushes arrive here.
  if (isSignedIn) {
    await serializeMobileSessionWrite(credentialRecords.markBegunSignOut);
    isHeard = await within(SERVER_SIGN_OUT_MS, api.delete('/auth/mobile/session')).then(
      () => true,
      () => false,
    );
  }
  beginLoginEpoch();
  setSessionRecovery(null);
  await serializeMobileSessionWrite(async () => {
    setAccessToken(null);
    try {
      await credentialRecords.deleteAll();
      if (isHeard) await credentialRecords.forgetUnheardSignOut();
      else if (isSignedIn) await credentialRecords.markUnheardSignOut();
    } finally {
      await clearLegacyPassengerRegistrationIdentity();
    }
  });
}
