/*
 * Fetches the app context for the caller's query and returns it as it came.
 */
import { api } from '../core_client';

export const mobileAppContextAPI = {
  async get(query: object): Promise<unknown> {
    return (await api.get('/mobile/app-context', { params: query })).data;
  },
};
