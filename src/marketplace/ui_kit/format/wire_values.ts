import { z } from 'zod';
import { fieldsOf, listOf, textOf } from '../../../toolkit/lenient_values';

export const maybeText = z.string().nullish();
export const maybeNumber = z.number().nullish();
/** A quantity or a coordinate, which comes as a number or as its text. */
export const maybeFigure = z.union([z.string(), z.number()]).nullish();
export const maybeFlag = z.boolean().nullish();

/** An absent list is an empty one. */
export const manyOf = <Item extends z.ZodType>(item: Item) =>
  z
    .array(item)
    .nullish()
    .transform((items) => items ?? []);

/** Whatever is no list is an empty one. */
export const manyOrNone = <Item extends z.ZodType>(item: Item) => z.preprocess(listOf, z.array(item)).default([]);

/** The server names a blocker by its code, or by a record that holds the code. */
export const blockerCode = (blocker: unknown): string =>
  textOf(blocker) || textOf(fieldsOf(blocker).code) || 'RECONCILIATION_REQUIRED';

/** An offer's record holds the reasons why it can't be bought. */
function withReasons(blocker: unknown): string[] {
  const code = blockerCode(blocker);
  if (code !== 'OFFER_NOT_ELIGIBLE') return [code];
  return [code, ...listOf(fieldsOf(fieldsOf(blocker).detail).blockers).flatMap(withReasons)];
}

export const blockerCodes = manyOf(z.unknown()).transform((blockers) => blockers.flatMap(withReasons));

/** By language code. */
export const localNames = z.record(z.string(), maybeText).nullish();
