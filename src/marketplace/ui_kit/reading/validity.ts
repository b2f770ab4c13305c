import { z } from 'zod';
import { instantOf } from '../../../localisation/dates';
import type { Fields } from '../../../toolkit/lenient_values';

export const contextChanged = () => new Error('KELVO_DISCOVERY_CONTEXT_CHANGED');

export const timeText = z.string().refine((text) => Number.isFinite(instantOf(text)));

/** Measured on the server's clock, so that a wrong clock in the phone neither shortens nor lengthens it. */
export const remainingValidity = (answer: Fields, spentMs: number): number =>
  Math.max(0, instantOf(answer.valid_until) - instantOf(answer.server_time) - spentMs) || 0;

/** The answer, if it has the schema's shape and echoes what was asked. */
export function echoed<Schema extends z.ZodType>(
  schema: Schema,
  answer: unknown,
  echoes: (page: z.output<Schema>) => boolean,
): z.output<Schema> {
  const read = schema.safeParse(answer);
  if (!read.success || !echoes(read.data)) throw contextChanged();
  return read.data;
}

/** Absent, null and empty all mean "none". */
export const sameOrNone = (one: unknown, other: unknown): boolean => (one || null) === (other || null);
