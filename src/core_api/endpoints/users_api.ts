import { z } from 'zod';

import { clock } from '../../platform/clock';
import { api, whileSamePerson } from '../core_client';
import { readReply, serverText } from '../reply';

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

const REUSE_MS = 2000;
/** One read of the current user; `readAt` is set once it has answered. */
type Read = { user: Promise<CurrentUser>; isSamePerson: () => boolean; readAt: number | null };
let latest: Read | null = null;
/** Whom the last answer named. No change of theirs makes them another. */
let named: { id: string; isSamePerson: () => boolean } | null = null;

function isReusable({ isSamePerson, readAt }: Read, reuseMs: number): boolean {
  return isSamePerson() && (readAt === null || clock.monotonic() - readAt <= reuseMs);
}

async function readCurrentUser(): Promise<CurrentUser> {
  const isSamePerson = whileSamePerson();
  const { data } = await api.get('/users/me');
  if (!isSamePerson()) throw new Error('passenger_session_generation_changed');
  const user = readReply(currentUser, data, 'current_user_invalid');
  named = user.id ? { id: user.id, isSamePerson } : null;
  return user;
}

async function change(path: string, fields: object): Promise<unknown> {
  try {
    return (await api.patch(path, fields)).data;
  } finally {
    latest = null;
  }
}

export const usersAPI = {
  /** Callers share one read, and its answer for two seconds or as long as they say. */
  async getMe(reuseMs = REUSE_MS): Promise<CurrentUser> {
    if (latest && isReusable(latest, reuseMs)) return latest.user;
    const read: Read = { user: readCurrentUser(), isSamePerson: whileSamePerson(), readAt: null };
    latest = read;
    try {
      const user = await read.user;
      read.readAt = clock.monotonic();
      return user;
    } catch (error) {
      if (latest === read) latest = null;
      throw error;
    }
  },

  /** Asks only whoever hasn't been named since they signed in. */
  getMyId: async (): Promise<string> => (named?.isSamePerson() ? named.id : ((await usersAPI.getMe()).id ?? '')),

  async updateMe(fields: object): Promise<CurrentUser> {
    return readReply(currentUser, await change('/users/me', fields), 'current_user_invalid');
  },

  updateOperatingContext: (context: object): Promise<unknown> => change('/users/me/operating-context', context),
};
