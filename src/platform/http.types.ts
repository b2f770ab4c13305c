import type { AxiosInstance, CreateAxiosDefaults } from 'axios';

/** A client of its own with the transport of the platform; interceptors belong to the instance. */
export type CreateHttpClient = (defaults?: CreateAxiosDefaults) => AxiosInstance;

/** The part of a multipart form that holds a file of the phone. */
export type AppendLocalFile = (
  form: FormData,
  field: string,
  file: { uri: string; name: string; type: string },
) => Promise<void>;
