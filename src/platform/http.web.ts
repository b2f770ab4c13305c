import axios from 'axios';
import { simulatedPhone } from './browser_phone/phone.web';
import { files } from './files.web';
import type { AppendLocalFile, CreateHttpClient, EndAfterSilence } from './http.types';
import { missingStatus, readServedFile, servedPath } from './offline_maps/served_files.web';

const phoneFetch: typeof fetch = async (input, init) => {
  const served = servedPath(input instanceof Request ? input.url : String(input));
  if (served === null) return simulatedPhone.network.fetch(input, init);
  return readServedFile(served).then(
    (bytes) => new Response(new Uint8Array(bytes)),
    () => new Response(null, { status: missingStatus(served) }),
  );
};

export const createHttpClient: CreateHttpClient = (defaults) => {
  const client = axios.create({ ...defaults, adapter: 'fetch', env: { fetch: phoneFetch } });
  client.interceptors.response.use(undefined, (failure) => {
    // The phone's transport has this code for a request that took too long.
    if (failure.code === 'ETIMEDOUT') failure.code = 'ECONNABORTED';
    throw failure;
  });
  return client;
};

export const appendLocalFile: AppendLocalFile = async (form, field, { uri, name, type }) => {
  const blob = /^(blob|data):/.test(uri)
    ? await (await fetch(uri)).blob()
    : new Blob([new Uint8Array(await files.readBytes(uri))]);
  form.append(field, new Blob([blob], { type }), name);
};

/** The browser doesn't tell how a form gets on, so the limit counts for the whole. */
export const endAfterSilence: EndAfterSilence = (limitMs, send) => send({ timeout: limitMs });

export const isLocalFileUri = (uri: string): boolean => /^(file:\/\/|blob:)/.test(uri);
