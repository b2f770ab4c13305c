import { z } from 'zod';

export const maybeText = z.string().nullish();
export const maybeFlag = z.boolean().nullish();

/** An absent list is an empty one. */
export const manyOf = <Item extends z.ZodType>(item: Item) =>
  z
    .array(item)
    .nullish()
    .transform((items) => items ?? []);

/** The server names a blocker by its code, or by a record that holds the code. */
export const blockerCodes = manyOf(
  z.union([z.string(), z.object({ code: z.string() }).transform((blocker) => blocker.code)]),
);

/** By language code. */
export const localNames = z.record(z.string(), maybeText).nullish();
