/*
 * Decides which photo a source may show, checks the answer for it and limits how many reads run at
 * once. The binding made by `thumbnailBinding` is what `validThumbnail` compares the answer with,
 * so a photo of another source, revision or purpose is refused. The read limit is separate: its
 * counter and queue live at module level and know nothing of bindings.
 */
import { z } from 'zod';
import { instantOf } from '../../../localisation/dates';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { timeText } from '../../ui_kit/reading/validity';

const SHOWCASE = 'SUPPLEMENTAL_PRESENTATION';

export type ThumbnailBinding = { kind: string; id: string; revision: number; photo: string; purpose?: typeof SHOWCASE };

/** Which photo belongs to a source at its revision. A showcase photo wins over the camera's. */
export function thumbnailBinding(kind: string | null | undefined, source: unknown): ThumbnailBinding | null {
  const { id, revision, photo_evidence_id: photo, ...rest } = fieldsOf(source);
  if (typeof id !== 'string' || typeof revision !== 'number' || !Number.isInteger(revision) || revision < 1)
    return null;
  const { purpose, media_id } = fieldsOf(rest.presentation_photo);
  if (kind === 'REGISTERED_SELLER' && purpose === SHOWCASE && typeof media_id === 'string') {
    return { kind, id, revision, photo: media_id, purpose };
  }
  // Each kind has its own flag; any other kind has no photo.
  const isCurrent =
    (kind === 'REGISTERED_SELLER' && rest.primary_photo_current === true) ||
    (kind === 'ZEMRA_OBSERVED' && rest.usable_source === true);
  return isCurrent && typeof photo === 'string' ? { kind, id, revision, photo } : null;
}

const side = z.int().min(1).max(384);
const thumbnailSchema = z.object({
  source_type: z.string(),
  source_id: z.string(),
  source_revision: z.number(),
  photo_evidence_id: z.string(),
  photo_purpose: z.string().nullish(),
  evidence_renewed: z.literal(false),
  content_type: z.literal('image/jpeg'),
  width: side,
  height: side,
  byte_length: z.int().min(1).max(65_536),
  content_base64: z.string().regex(/^[A-Za-z0-9+/]+={0,2}$/),
  server_time: timeText,
  valid_until: timeText,
});

/**
 * Base64 turns each started group of 3 bytes into 4 characters, so 4 bytes need 8 characters, and
 * a text of any other length is refused. A missing purpose counts as PRIMARY_EVIDENCE on both
 * sides.
 */
export function validThumbnail(answer: unknown, binding: ThumbnailBinding) {
  const photo = thumbnailSchema.safeParse(answer).data;
  const fits =
    photo &&
    (photo.photo_purpose || 'PRIMARY_EVIDENCE') === (binding.purpose ?? 'PRIMARY_EVIDENCE') &&
    photo.source_type === binding.kind &&
    photo.source_id === binding.id &&
    photo.source_revision === binding.revision &&
    photo.photo_evidence_id === binding.photo &&
    photo.content_base64.length === Math.ceil(photo.byte_length / 3) * 4 &&
    instantOf(photo.valid_until) > instantOf(photo.server_time);
  if (!fits) throw new Error('PHOTO_THUMBNAIL_UNAVAILABLE');
  return photo;
}

const MOST_RUNNING = 2;
const MOST_WAITING = 24;
let running = 0;
const waiting: Array<() => void> = [];

/** All thumbnails of the app share two lanes, so that they never crowd out a page's own reads. */
export async function limitedRead<Result>(job: () => Promise<Result>): Promise<Result> {
  if (running < MOST_RUNNING) running += 1;
  else if (waiting.length >= MOST_WAITING) throw new Error('PHOTO_THUMBNAIL_BUSY');
  else await new Promise<void>((turn) => waiting.push(turn));
  try {
    return await job();
  } finally {
    // A finished job, failed or not, hands its lane to the one that has waited longest. `running`
    // stays at 2 then, so a newcomer can't slip in between; it falls only when nobody waits.
    const next = waiting.shift();
    if (next) next();
    else running -= 1;
  }
}
