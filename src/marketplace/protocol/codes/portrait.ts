import { useEffect, useEffectEvent, useState } from 'react';
import { z } from 'zod';
import { failureStatus } from '../../../core_api/api_failure';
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

export type Sitter = { asked: Fields; read: () => Promise<unknown> };

/**
 * The verified portraits of the people in `shown`, by what was asked for. Whatever is missing is asked for after each
 * read, one at a time; a picture stays as long as its person does.
 */
export function usePortraits<Shown>(shown: Shown | null, sittersOf: (shown: Shown) => Sitter[], refused?: () => void) {
  const [pictures, setPictures] = useState<Record<string, string>>({});
  const load = useEffectEvent(async (now: Shown, isWanted: () => boolean) => {
    const known = new Set(Object.keys(pictures));
    for (const { asked, read } of sittersOf(now)) {
      const key = JSON.stringify(asked);
      if (known.has(key) || !isWanted()) continue;
      const reply = await read().catch((error) => {
        if (isWanted() && [401, 403].includes(failureStatus(error) ?? 0)) refused?.();
      });
      const uri = verifiedPortraitUri(reply, asked);
      if (!uri) continue;
      known.add(key);
      setPictures((held) => ({ ...held, [key]: uri }));
    }
  });
  useEffect(() => {
    let isWanted = true;
    if (shown) void load(shown, () => isWanted);
    return () => {
      isWanted = false;
    };
  }, [shown]);
  return (asked: Fields): string | undefined => pictures[JSON.stringify(asked)];
}
