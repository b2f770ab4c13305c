import { appendLocalFile, endAfterSilence } from '../../platform/http';
import { bearerHeaders } from '../bearer_headers';
import { plainCoreApi } from '../plain_core_api';

export type LocalPhoto = { uri: string; name?: string | null; mimeType?: string | null };

/**
 * Sends a photo of the phone as a form, past the shared client and its short limit. Every HTTP status resolves; only a
 * connection that is lost or stays silent for too long rejects.
 */
export async function uploadPhoto(
  path: string,
  upload: { photo: LocalPhoto; fields: Record<string, string>; silenceMs?: number },
): Promise<{ status: number; text: string }> {
  const { photo, fields, silenceMs = 120_000 } = upload;
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  await appendLocalFile(form, 'file', {
    uri: photo.uri,
    name: photo.name || 'photo.jpg',
    type: photo.mimeType || 'image/jpeg',
  });
  const headers = { ...(await bearerHeaders()), 'Content-Type': 'multipart/form-data' };
  const reply = await endAfterSilence(silenceMs, (settings) =>
    plainCoreApi.post<string>(path, form, {
      ...settings,
      headers,
      responseType: 'text',
      transformResponse: (body) => body,
      validateStatus: () => true,
    }),
  );
  return { status: reply.status, text: typeof reply.data === 'string' ? reply.data : '' };
}
