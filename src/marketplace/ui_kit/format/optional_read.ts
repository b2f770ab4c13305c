import type { z } from 'zod';
import { failureStatus } from '../../../core_api/api_failure';

/** Null for a record that the server doesn't have yet. */
export async function optional<Read>(schema: z.ZodType<Read>, answer: Promise<unknown>): Promise<Read | null> {
  try {
    return schema.parse(await answer);
  } catch (error) {
    if ([404, 409].includes(failureStatus(error) ?? 0)) return null;
    throw error;
  }
}
