import { appendLocalFile } from '../../platform/http';
import { bearerHeaders } from '../bearer_headers';
import { plainCoreApi } from '../plain_core_api';

export type LocalPhoto = { uri: string; name?: string | null; mimeType?: string | null };

/**
 * Sends a photo of the phone as a form, past the shared client and its short limit. Every HTTP status resolves; only a
 * connection that is lost or takes too long rejects.
 */
export async function uploadPhoto(
  path: string,
  upload: { photo: LocalPhoto; fields: Record<string, string>; timeoutMs?: number },
): Promise<{ status: number; text: string }> {
  const { photo, fields, timeoutMs = 120_000 } = upload;
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  await appendLocalFile(form, 'file', {
    uri: photo.uri,
    name: photo.name || 'photo.jpg',
    type: photo.mimeType || 'image/jpeg',
  });
  const reply = await plainCoreApi.post<string>(path, form, {
    headers: { ...(await bearerHeaders()), 'Content-Type': 'multipart/form-data' },
    timeout: timeoutMs,
    responseType: 'text',
    transformResponse: (body) => body,
    validateStatus: () => true,
  });
  return { status: reply.status, text: typeof reply.data === 'string' ? reply.data : '' };
}
