import { z } from 'zod';
import { readJson } from '../../toolkit/lenient_values';
import { initializeAuth, whileSamePerson } from '../core_client';
import { usersAPI } from '../endpoints/users_api';
import { credentialRecords, serializeMobileSessionWrite } from './credential_store';

const storedPerson = z.object({ id: z.string().min(1), isEarlier: z.boolean() });

/** `isEarlier`: the session is older than what the app keeps of its person, so the phone's unnamed records are theirs. */
export type SessionPerson = z.infer<typeof storedPerson>;

/** Whose session the phone holds, also without a connection once the server has told it. Null when there is none. */
export async function getSessionPerson(): Promise<SessionPerson | null> {
  if (!(await initializeAuth())) return null;
  const isSamePerson = whileSamePerson();
  const stored = await serializeMobileSessionWrite(credentialRecords.readPerson);
  const known = storedPerson.safeParse(readJson(stored ?? '')).data;
  const person = known ?? { id: await usersAPI.getMyId(), isEarlier: stored === null };
  await serializeMobileSessionWrite(async () => {
    if (!isSamePerson() || !person.id) throw new Error('session_person_unknown');
    if (!known) await credentialRecords.writePerson(JSON.stringify(person)).catch(() => undefined);
  });
  return person;
}
