import { appendLocalFile, endAfterSilence } from '../../platform/http';
import { initializeAuth, whileSamePerson } from '../core_client';
import { plainCoreApi } from '../plain_core_api';
import { getPassengerMobileDeviceBinding } from '../session/device_binding';
import { isAccessTokenExpired, restoreOrResumeMobileSession } from '../session/mobile_session';

export type LocalPhoto = { uri: string; name?: string | null; mimeType?: string | null };

/** A new token when the held one has run out or was `refused`; without one, the held token all the same. */
async function usableToken(refused?: string): Promise<string | null> {
  const held = await initializeAuth();
  if (!held || (held !== refused && !isAccessTokenExpired(held))) return held;
  try {
    return await restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding(), { force: held === refused });
  } catch {
    return held;
  }
}

/**
 * Sends a photo of the phone as a form, past the shared client, its short limit and its renewal of the session. Every
 * HTTP status resolves; a connection that is lost or stays silent for too long rejects, and so does another sign-in
 * before the photo has left.
 */
export async function uploadPhoto(
  path: string,
  upload: { photo: LocalPhoto; fields: Record<string, string>; silenceMs?: number },
): Promise<{ status: number; text: string }> {
  const { photo, fields, silenceMs = 120_000 } = upload;
  const isSamePerson = whileSamePerson();
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  await appendLocalFile(form, 'file', {
    uri: photo.uri,
    name: photo.name || 'photo.jpg',
    type: photo.mimeType || 'image/jpeg',
  });

  async function send(token: string | null): Promise<{ status: number; text: string }> {
    const authorization = token ? { Authorization: `Bearer ${token}` } : {};
    const reply = await endAfterSilence(silenceMs, (settings) =>
      plainCoreApi.post<string>(path, form, {
        ...settings,
        headers: { ...authorization, 'Content-Type': 'multipart/form-data' },
        responseType: 'text',
        transformResponse: (body) => body,
        validateStatus: () => true,
      }),
    );
    return { status: reply.status, text: typeof reply.data === 'string' ? reply.data : '' };
  }

  const token = await usableToken();
  // The first one's photo would become the next one's.
  if (!isSamePerson()) throw new Error('upload_person_changed');
  const reply = await send(token);
  if (reply.status !== 401 || !token) return reply;
  const renewed = await usableToken(token);
  return renewed && renewed !== token && isSamePerson() ? send(renewed) : reply;
}
