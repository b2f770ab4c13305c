import { z } from 'zod';

import { contractFailure } from './contract_failure';

export type ServerRecord = Record<string, unknown>;

export const serverRecord = z.record(z.string(), z.unknown());

/** An id or a word that some versions of the server send as a number. */
export const serverText = z
  .union([z.string(), z.number().transform(String)])
  .nullish()
  .catch(null);

export const serverTextOrEmpty = serverText.transform((value) => value ?? '');

/** A figure that comes as a number or as its text; anything else is null. */
export const serverFigure = z.union([z.number(), z.string()]).nullish().catch(null);

/** Fails like the server would when the reply isn't what the schema says. */
export function readReply<T>(schema: z.ZodType<T>, reply: unknown, code: string): T {
  const result = schema.safeParse(reply);
  if (!result.success) throw contractFailure(code);
  return result.data;
}

/** What stands in a field of the reply, when that is a record with something in it; else null. */
export function recordIn(reply: unknown, field: string): ServerRecord | null {
  const value = serverRecord.safeParse(serverRecord.safeParse(reply).data?.[field]).data;
  return value && Object.keys(value).length > 0 ? value : null;
}
