import type { AxiosInstance } from 'axios';
import { createHttpClient } from '../platform/http';
import { assertPerfRuntimeContract, profileCoreApiUrl } from './build_guards';
import { coreApiBaseUrl } from './build_settings';
import { dropForeignReplies } from './foreign_reply';
import { followServerTime } from './server_clock';

/** Without a trailing "/". A build whose configuration names another service than its own stops here. */
export const coreApiUrl = assertPerfRuntimeContract({
  buildChannel: 'production',
  coreApiUrl: profileCoreApiUrl(coreApiBaseUrl()),
});

export const createCoreClient = (headers: Record<string, string> = {}): AxiosInstance =>
  followServerTime(dropForeignReplies(createHttpClient({ baseURL: coreApiUrl, timeout: 8000, headers })));

/** For the calls that obtain a session, and uploads: no bearer, no capability, no recovery. */
export const plainCoreApi = createCoreClient();
