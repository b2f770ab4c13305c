import { initializeAuth } from './core_client';

/** For what is asked past the core API's client. Empty when nobody is signed in. */
export async function bearerHeaders(): Promise<Record<string, string>> {
  const token = await initializeAuth();
  return token ? { Authorization: `Bearer ${token}` } : {};
}
