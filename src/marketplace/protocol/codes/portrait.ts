import { z } from 'zod';
import { type Fields, fieldsOf } from '../../../toolkit/lenient_values';

const imageSchema = z.object({
  portrait_revision: z.number(),
  byte_length: z.number().max(65_536),
  content_type: z.enum(['image/png', 'image/jpeg', 'image/webp']),
  content_base64: z.string(),
});

/** What each portrait of the protocol is answered with. @public */
export type VerifiedPortraitImage = z.infer<typeof imageSchema>;

/** `asked` is the person's id, under the name that the reply gives it, and their `portrait_revision`. */
export function verifiedPortraitUri(reply: unknown, asked: Fields): string | null {
  const image = imageSchema.safeParse(reply).data;
  const isMeant = Object.entries(asked).every(
    ([name, value]) => value !== undefined && fieldsOf(reply)[name] === value,
  );
  return image && isMeant ? `data:${image.content_type};base64,${image.content_base64}` : null;
}
