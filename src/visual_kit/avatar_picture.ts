import { useEffect, useState, useSyncExternalStore } from 'react';
import { z } from 'zod';
import { api, getSignInGeneration, subscribeSignInGeneration } from '../core_api/core_client';
import { readReply } from '../core_api/reply';

const avatarReply = z.object({
  data_uri: z
    .string()
    .max(700_000)
    .regex(/^data:image\/jpeg;base64,[A-Za-z0-9+/=]+$/),
});

const avatarIdOf = (uri: string) => /\/api\/passenger-avatars\/([0-9a-fA-F-]{36})$/.exec(uri)?.[1];

/** Only the id is taken from the address, so the bearer goes to the core API and nowhere else. */
async function fetchAvatar(id: string): Promise<string> {
  return readReply(avatarReply, (await api.get(`/passenger-avatars/${id}`)).data, 'invalid_avatar').data_uri;
}

/** What an image can show of an avatar that the core API guards; any other address is its own `source`. */
export function useAvatarPicture(uri: string): { source: string | null; failed: boolean; retry: () => void } {
  const generation = useSyncExternalStore(subscribeSignInGeneration, getSignInGeneration);
  const [retries, setRetries] = useState(0);
  const [held, setHeld] = useState<{ request: string; picture: string | null } | null>(null);
  const id = avatarIdOf(uri);
  const request = `${generation} ${retries} ${uri}`;

  useEffect(() => {
    if (!id) return;
    let live = true;
    void fetchAvatar(id)
      .catch(() => null)
      .then((picture) => live && setHeld({ request, picture }));
    return () => {
      live = false;
    };
  }, [id, request]);

  const picture = held?.request === request ? held.picture : undefined;
  return { source: (id ? picture : uri) || null, failed: picture === null, retry: () => setRetries(retries + 1) };
}
