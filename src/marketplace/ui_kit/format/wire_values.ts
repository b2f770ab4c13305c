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

const readableAmong = <Item extends z.ZodType>(item: Item, rows: readonly unknown[]) =>
  rows.flatMap((row) => {
    const read = item.safeParse(row);
    return read.success ? [read.data] : [];
  });

/** Rows that can't be read are left out: the server learns new kinds, and the phone's build may be older. */
export const readableOf = <Item extends z.ZodType>(item: Item) =>
  manyOf(z.unknown()).transform((rows) => readableAmong(item, rows));

/** The same for the rows that a page is made of: when some came and none can be read, the read has failed. */
export const pageOf = <Item extends z.ZodType>(item: Item) =>
  z.array(z.unknown()).transform((rows, { issues }) => {
    const read = readableAmong(item, rows);
    if (rows.length > 0 && read.length === 0) issues.push({ code: 'custom', input: rows });
    return read;
  });

/** A record without those of its fields that can't be read. */
export const readableFields = <Read extends z.ZodObject>(schema: Read) =>
  z.preprocess((record) => {
    const unreadable = schema.safeParse(record).error?.issues.map(({ path }) => path[0]) ?? [];
    return Object.fromEntries(Object.entries(fieldsOf(record)).filter(([name]) => !unreadable.includes(name)));
  }, schema);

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
