import { z } from 'zod';

import { clock } from '../platform/clock';
import { api, getAuthGeneration } from './core_client';
import { readReply, serverText } from './reply';

const currentUser = z.looseObject({
  id: serverText,
  passenger_id: serverText,
  role: serverText,
  full_name: serverText,
  phone: serverText,
  email: serverText,
  language: serverText,
  country_code: serverText,
  city_id: serverText,
  referral_code: serverText,
  created_at: serverText,
});

export type CurrentUser = z.infer<typeof currentUser>;

const reuseMs = 2000;
// Both carry the auth generation they were read in: what was read for one person is never given to the next.
let last: { generation: number; at: number; user: CurrentUser } | null = null;
let reading: { generation: number; user: Promise<CurrentUser> } | null = null;

async function readCurrentUser(generation: number): Promise<CurrentUser> {
  const reply = await api.get('/users/me');
  if (generation !== getAuthGeneration()) throw new Error('passenger_session_generation_changed');
  const user = readReply(currentUser, reply.data, 'current_user_invalid');
  last = { generation, at: clock.monotonic(), user };
  return user;
}

export const usersAPI = {
  async getMe(): Promise<CurrentUser> {
    const generation = getAuthGeneration();
    if (last?.generation === generation && clock.monotonic() - last.at <= reuseMs) return last.user;
    if (reading?.generation !== generation) {
      const started = {
        generation,
        user: readCurrentUser(generation).finally(() => {
          if (reading === started) reading = null;
        }),
      };
      reading = started;
    }
    return reading.user;
  },

  async updateMe(fields: object): Promise<CurrentUser> {
    return readReply(currentUser, (await api.patch('/users/me', fields)).data, 'current_user_invalid');
  },

  async updateOperatingContext(context: object): Promise<unknown> {
    return (await api.patch('/users/me/operating-context', context)).data;
  },
};
