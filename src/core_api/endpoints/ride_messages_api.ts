/*
 * Reads and posts the messages of one ride through the shared client; a page asks for 50 unless a
 * numeric limit is given, and an empty `before` becomes undefined.
 */
import { api } from '../core_client';

const messagesPath = (rideId: string) => `/rides/${encodeURIComponent(rideId)}/messages`;

export const rideMessagesAPI = {
  async list(rideId: string, page: { limit?: number; before?: string | null } = {}): Promise<unknown> {
    const params = { limit: typeof page.limit === 'number' ? page.limit : 50, before: page.before || undefined };
    return (await api.get(messagesPath(rideId), { params })).data;
  },

  async send(rideId: string, message: object): Promise<unknown> {
    return (await api.post(messagesPath(rideId), message)).data;
  },
};
