import axios from 'axios';

import type { AppendLocalFile, CreateHttpClient, EndAfterSilence } from './http.types';

export const createHttpClient: CreateHttpClient = (defaults) => axios.create(defaults);

export const appendLocalFile: AppendLocalFile = async (form, field, { uri, name, type }) => {
  // React Native reads the file itself when a part has this shape, which the browser's types don't know.
  form.append(field, { uri, name, type } as unknown as Blob);
};

export const endAfterSilence: EndAfterSilence = async (limitMs, send) => {
  const silence = new AbortController();
  const wait = () => setTimeout(() => silence.abort(), limitMs);
  let timer = wait();
  const onUploadProgress = () => {
    clearTimeout(timer);
    timer = wait();
  };
  try {
    return await send({ timeout: 0, signal: silence.signal, onUploadProgress });
  } finally {
    clearTimeout(timer);
  }
};

export const isLocalFileUri = (uri: string): boolean => uri.startsWith('file://');
