/*
 * Reads a multipart request into text fields and one picture, refusing a picture that is missing,
 * empty or of an unsupported type.
 */
import type { FastifyRequest } from 'fastify';
import { Refusal } from './refusal';

export type Picture = { type: string; bytes: Buffer };

/** A multipart form with one picture; the route's scope must have the multipart plugin. */
export async function readPhotoForm(
  request: FastifyRequest,
): Promise<{ fields: Record<string, string>; file: Picture }> {
  const fields: Record<string, string> = {};
  let file: Picture | null = null;
  for await (const part of request.parts()) {
    // The file is read to its end here, since the parts arrive as one stream. Of several files the
    // last is kept.
    if (part.type === 'file') file = { type: part.mimetype, bytes: await part.toBuffer() };
    else fields[part.fieldname] = String(part.value);
  }
  if (!file || file.bytes.length === 0) throw new Refusal(422, 'file_required');
  if (!/^image\/(jpeg|png|webp)$/.test(file.type)) throw new Refusal(415, 'image_type_unsupported');
  return { fields, file };
}
