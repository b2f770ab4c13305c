import type { AxiosInstance, AxiosRequestConfig, CreateAxiosDefaults } from 'axios';

/** A client of its own with the transport of the platform; interceptors belong to the instance. */
export type CreateHttpClient = (defaults?: CreateAxiosDefaults) => AxiosInstance;

/** The part of a multipart form that holds a file of the phone. */
export type AppendLocalFile = (
  form: FormData,
  field: string,
  file: { uri: string; name: string; type: string },
) => Promise<void>;

/**
 * For an upload over a slow network: it may take as long as it needs, and fails once nothing has moved for `limitMs`.
 * `send` gives the settings to its request.
 */
export type EndAfterSilence = <T>(limitMs: number, send: (settings: AxiosRequestConfig) => Promise<T>) => Promise<T>;
