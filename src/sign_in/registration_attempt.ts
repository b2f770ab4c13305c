import { z } from 'zod';
import { isDefiniteRefusal } from '../core_api/api_failure';
import { authAPI } from '../core_api/endpoints/auth_api';
import { usersAPI } from '../core_api/endpoints/users_api';
import { registrationAttemptKey } from '../core_api/session/credential_store';
import { phoneCrypto } from '../platform/crypto';
import { secureStore } from '../platform/secure_store';
import { readJson } from '../toolkit/lenient_values';

const storedAttempt = z.object({
  key: z.string().min(1),
  body: z.looseObject({ full_name: z.string(), phone: z.string() }),
});
type Attempt = z.infer<typeof storedAttempt>;

async function openAttempt(body: Attempt['body']): Promise<Attempt> {
  const earlier = storedAttempt.safeParse(readJson((await secureStore.getItem(registrationAttemptKey)) ?? '')).data;
  if (earlier?.body.phone === body.phone) return earlier;
  const attempt = { key: phoneCrypto.uuidv4(), body };
  // A name of many hundred letters doesn't fit in. It registers all the same.
  await secureStore.setItem(registrationAttemptKey, JSON.stringify(attempt)).catch(() => undefined);
  return attempt;
}

const closeAttempt = () => secureStore.deleteItem(registrationAttemptKey).catch(() => undefined);

/**
 * Registers a number once, however often the answer is lost, also over a restart. With a new key the server would refuse
 * the number as taken, by an account that has no password and that nobody could enter.
 */
export async function registerOnce(body: Attempt['body']): Promise<unknown> {
  const attempt = await openAttempt(body);
  try {
    const reply = await authAPI.passengerRegister(attempt.body, attempt.key);
    await closeAttempt();
    // The account may stand since the first try, under the name of then.
    const { full_name } = body;
    if (full_name !== attempt.body.full_name) await usersAPI.updateMe({ full_name }).catch(() => undefined);
    return reply;
  } catch (error) {
    if (isDefiniteRefusal(error)) await closeAttempt();
    throw error;
  }
}
