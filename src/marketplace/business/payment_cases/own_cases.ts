/*
 * Reads payment recovery cases in one of two ways. Without an order it returns the single page at
 * the given offset; with one it walks from the first page until something of that order turns up.
 * Replies are checked against the schema, and a malformed page throws instead of passing for an
 * empty one.
 */
import { z } from 'zod';
import { recoverySourceSchema } from '../../buyer/payment/recovery_case';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

export const PAGE_SIZE = 50;
const LAST_OFFSET = 10_000;

/**
 * An item must carry a case id or a source; one item with neither fails the whole page.
 */
const itemSchema = z
  .object({
    order_id: z.string(),
    order_revision: z.number(),
    case_id: maybeText,
    source: recoverySourceSchema.nullish(),
  })
  .refine(({ case_id, source }) => case_id || source);
const pageSchema = z.object({ items: z.array(itemSchema), has_more: maybeFlag });

export type OwnCase = z.infer<typeof itemSchema>;
export type OwnCases = { items: OwnCase[]; hasMore: boolean };

/**
 * Builds a string key from the ids. Missing parts become null in the JSON array and keep their
 * place, so equal ids in different positions still give different keys.
 */
export const handleOf = ({ order_id, case_id, source }: OwnCase): string =>
  JSON.stringify([
    order_id,
    case_id,
    source?.source_kind,
    source?.attempt_id,
    source?.goods_case_id,
    source?.financial_source_id,
  ]);

/** For one order: the first page that holds something of it. The search ends when `isWanted` does. */
export async function readOwnCases(
  api: Pick<KelvoAPI, 'ownPaymentRecovery'>,
  { orderId, offset }: { orderId?: string | null; offset: number },
  isWanted: () => boolean,
): Promise<OwnCases> {
  for (let at = orderId ? 0 : offset; ; at += PAGE_SIZE) {
    const page = pageSchema.safeParse(await api.ownPaymentRecovery(at, orderId)).data;
    if (!page) throw new Error('EXACT_PAYMENT_RECOVERY_HANDLES_REQUIRED');
    if (!orderId) return { items: page.items, hasMore: page.has_more === true };
    const items = page.items.filter(({ order_id }) => order_id === orderId);
    // A search that finds nothing, or is no longer wanted, ends with an empty list rather than an
    // error. `hasMore` is false because the search has no next page to offer.
    if (items.length > 0 || !page.has_more || !isWanted()) return { items, hasMore: false };
    // Checked after the page was read, so offset 10,000 is still searched before the error.
    if (at >= LAST_OFFSET) throw new Error('PAYMENT_RECOVERY_PAGE_LIMIT');
  }
}
