import {
  api,
  getAccessToken,
  getApiBaseUrl,
  getSignInGeneration,
  subscribeSignInGeneration,
  uuidv4,
} from '../../core_api/core_client';
import { kelvoDevProfile, kelvoProfile } from '../../core_api/edition_profile';
import { type CurrentUser, usersAPI } from '../../core_api/endpoints/users_api';
import { secureStore } from '../../platform/secure_store';
import { openSocket } from '../../platform/socket';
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

let runtime: KelvoRuntime | null = null;

function createRuntime(prefix: string): KelvoRuntime {
  const created = new KelvoRuntime(
    api,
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
    currentUser: () => usersAPI.getMe(),
    authGeneration: getSignInGeneration,
    subscribeAuth: subscribeSignInGeneration,
    watchProtocol,
    readDiagnostic,
  };
}
