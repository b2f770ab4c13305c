import axios from 'axios';

import type { AppendLocalFile, CreateHttpClient } from './http.types';

export const createHttpClient: CreateHttpClient = (defaults) => axios.create(defaults);

export const appendLocalFile: AppendLocalFile = async (form, field, { uri, name, type }) => {
  // React Native reads the file itself when a part has this shape, which the browser's types don't know.
  form.append(field, { uri, name, type } as unknown as Blob);
};

export const isLocalFileUri = (uri: string): boolean => uri.startsWith('file://');
