import { failureStatus } from '../../core_api/api_failure';
import {
  api,
  getAccessToken,
  getApiBaseUrl,
  getAuthGeneration,
  getSignInGeneration,
  subscribeSignInGeneration,
  uuidv4,
} from '../../core_api/core_client';
import { kelvoDevProfile, kelvoProfile } from '../../core_api/edition_profile';
import { type CurrentUser, usersAPI } from '../../core_api/endpoints/users_api';
import { secureStore } from '../../platform/secure_store';
import { openSocket } from '../../platform/socket';
import { fieldsOf } from '../../toolkit/lenient_values';
import { secureChunkStorage } from '../../toolkit/secure_chunk_storage';
import { createKelvoAPI, type KelvoAPI } from './api/kelvo_api';
import { boundedReadDiagnosticSink, type ReadDiagnosticSink } from './core/read_trace';
import { KelvoRuntime } from './kelvo_runtime';
import { createProtocolWatch, type ProtocolWatch } from './wake/protocol_watch';

/** All that a page of the marketplace reaches the server through. A screen keeps one for as long as it is mounted. */
export type KelvoOwner = {
  runtime: KelvoRuntime;
  api: KelvoAPI;
  currentUser(): Promise<CurrentUser>;
  /** Counts sign-ins: a renewed token is no new person. */
  authGeneration(): number;
  subscribeAuth(listener: () => void): () => void;
  watchProtocol: ProtocolWatch;
  readDiagnostic?: ReadDiagnosticSink;
};

const watchProtocol = createProtocolWatch({
  generation: getSignInGeneration,
  token: getAccessToken,
  enabled: () => kelvoProfile() !== null,
  baseURL: getApiBaseUrl,
  subscribe: subscribeSignInGeneration,
  socket: openSocket,
});

const readDiagnostic = boundedReadDiagnosticSink(kelvoDevProfile() !== null, (event) =>
  console.info('[ORVA_DEV_READ]', JSON.stringify(event)),
);

/** The core client passes on a 401 that comes back after its token was renewed. Here that would mean "not allowed". */
async function overRenewal<Reply>(ask: () => Promise<Reply>): Promise<Reply> {
  const signIn = getSignInGeneration();
  try {
    return await ask();
  } catch (failure) {
    const stamp = fieldsOf(fieldsOf(failure).config).__veskAuthGeneration;
    const isOfOldToken = failureStatus(failure) === 401 && stamp !== getAuthGeneration();
    if (!isOfOldToken || signIn !== getSignInGeneration()) throw failure;
    return ask();
  }
}

let runtime: KelvoRuntime | null = null;

function createRuntime(prefix: string): KelvoRuntime {
  const created = new KelvoRuntime(
    { request: (config) => overRenewal(() => api.request(config)) },
    secureChunkStorage(secureStore, uuidv4),
    prefix,
    getSignInGeneration,
    uuidv4,
    readDiagnostic,
  );
  // Not a page's task: the settings, where a person signs out, have taken the shop's pages down.
  subscribeSignInGeneration(() => created.logout().catch(() => undefined));
  return created;
}

export function customerKelvo(): KelvoOwner {
  const profile = kelvoProfile();
  if (!profile?.enabledBusinessContexts.includes('BUYER')) throw new Error('KELVO_NOT_ENABLED');
  runtime ??= createRuntime(`${profile.storageNamespace}_kelvo`);
  return {
    runtime,
    api: createKelvoAPI(runtime),
    currentUser: () => overRenewal(usersAPI.getMe),
    authGeneration: getSignInGeneration,
    subscribeAuth: subscribeSignInGeneration,
    watchProtocol,
    readDiagnostic,
  };
}
