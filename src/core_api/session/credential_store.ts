import { secureStore } from '../../platform/secure_store';
import { createQueue } from '../../toolkit/turns';
import { fixtureAccountStorageKey } from '../build_guards';

const accessTokenKey = fixtureAccountStorageKey('passenger_access_token');
const earlierAccessTokenKey = fixtureAccountStorageKey('access_token');
const resumeTokenKey = fixtureAccountStorageKey('passenger_mobile_session_resume_token');
const pendingTokenKey = fixtureAccountStorageKey('passenger_mobile_session_pending_token');
const personKey = fixtureAccountStorageKey('passenger_session_person');
const unheardSignOutKey = fixtureAccountStorageKey('passenger_unheard_sign_out');
/** The name and number of a registration whose answer hasn't come. */
export const registrationAttemptKey = fixtureAccountStorageKey('passenger_registration_attempt');
const lastPhoneKey = fixtureAccountStorageKey('passenger_last_phone');
const lastFullNameKey = fixtureAccountStorageKey('passenger_last_full_name');

/**
 * Runs `work` once all credential work queued before it has settled. Whoever touches the access, resume and pending
 * tokens on disk does it inside such work. Queued work must never wait for other queued work: that waits for it.
 */
export const serializeMobileSessionWrite = createQueue();

/** Tries every deletion before it reports the first that failed. */
async function deleteEach(...keys: string[]): Promise<void> {
  const results = await Promise.allSettled(keys.map((key) => secureStore.deleteItem(key)));
  const failure = results.find((result) => result.status === 'rejected');
  if (failure) throw failure.reason;
}

/** For what a sign-in replaces: a leftover that can't be deleted must neither be read again nor fail the sign-in. */
async function discard(key: string): Promise<void> {
  await secureStore.deleteItem(key).catch(() => secureStore.setItem(key, ''));
}

/** Never fails: the session that has just come is good without it. */
const discardPendingToken = () => discard(pendingTokenKey).catch(() => undefined);

/** What a sign-out leaves behind. */
const sessionKeys = [
  accessTokenKey,
  earlierAccessTokenKey,
  resumeTokenKey,
  pendingTokenKey,
  personKey,
  registrationAttemptKey,
];

const signOutBegun = 'begun';
const markUnheardSignOut = () => secureStore.setItem(unheardSignOutKey, 'yes').catch(() => undefined);

/** The app was closed while it waited for the server: whoever opens it next is signed out. */
async function finishBegunSignOut(): Promise<void> {
  if ((await secureStore.getItem(unheardSignOutKey)) !== signOutBegun) return;
  for (const key of sessionKeys) await discard(key);
  await markUnheardSignOut();
}

/** The records on disk, for queued work only. */
export const credentialRecords = {
  /** Whether a restart would find them as they are now. */
  areKept: () => secureStore.isKept(),

  /** Earlier versions kept the token under another key; it moves the first time it is read. */
  async readAccessToken(): Promise<string | null> {
    await finishBegunSignOut();
    const token = await secureStore.getItem(accessTokenKey);
    if (token) return token;
    const earlier = await secureStore.getItem(earlierAccessTokenKey);
    if (!earlier) return null;
    await secureStore.setItem(accessTokenKey, earlier);
    // What stays goes with the next write of the token.
    await secureStore.deleteItem(earlierAccessTokenKey).catch(() => undefined);
    return earlier;
  },

  /** Never fails: the token is held in memory all the same, and the resume token brings it back at the next start. */
  async persistAccessToken(token: string | null): Promise<void> {
    try {
      if (token) await secureStore.setItem(accessTokenKey, token);
      await deleteEach(earlierAccessTokenKey, ...(token ? [] : [accessTokenKey]));
    } catch {}
  },

  readResumeToken: () => secureStore.getItem(resumeTokenKey),
  writeResumeToken: (token: string) => secureStore.setItem(resumeTokenKey, token),
  discardResumeToken: () => discard(resumeTokenKey),

  readPendingToken: () => secureStore.getItem(pendingTokenKey),
  writePendingToken: (token: string) => secureStore.setItem(pendingTokenKey, token),
  /** Never fails: the next resume makes one when there is none. */
  replacePendingToken: (token: string) => secureStore.setItem(pendingTokenKey, token).catch(discardPendingToken),
  discardPendingToken,

  /** Whose session it is. Null for a session that began before this was kept. */
  readPerson: () => secureStore.getItem(personKey),
  writePerson: (person: string) => secureStore.setItem(personKey, person),

  /** Whether the server may not have heard of the last sign-out. Only a mark: there is no token left to repeat it with. */
  isSignOutUnheard: async () => !!(await secureStore.getItem(unheardSignOutKey)),
  markUnheardSignOut,
  forgetUnheardSignOut: () => discard(unheardSignOutKey).catch(() => undefined),

  /** Unlike the mark above, which may lie beside a live session, this one ends the session that is still stored. */
  markBegunSignOut: () => secureStore.setItem(unheardSignOutKey, signOutBegun).catch(() => undefined),

  deleteAll: () => deleteEach(...sessionKeys),
};

/** Forgets the phone number and name that earlier versions kept of a registration. Never fails. */
export async function clearLegacyPassengerRegistrationIdentity(): Promise<void> {
  await deleteEach(lastPhoneKey, lastFullNameKey).catch(() => undefined);
}
