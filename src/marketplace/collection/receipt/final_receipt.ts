/*
 * Describes the receipt as the service answers it and the small part of an order and its expenses
 * that the receipt page reads. The predicates decide from the state and the confirmation together,
 * since either one alone doesn't tell how far the handoff has come.
 */
import { z } from 'zod';
import { purposeChallengeSchema } from '../../protocol/codes/purpose_code';
import { orderTotals } from '../../ui_kit/format/order_presentation';

export const finalReceiptSchema = z.object({
  assignment_id: z.string(),
  state: z.string(),
  confirmation_id: z.string().nullish(),
  challenge: purposeChallengeSchema.nullish(),
  recipient_kind: z.string().nullish(),
  server_as_of: z.string().nullish(),
  courier: z.object({ display_name: z.string().nullish() }).nullish(),
  packages: z.array(z.unknown()).nullish(),
});
export type FinalReceipt = z.infer<typeof finalReceiptSchema>;

type Text = string | null;

/** What the receipt reads of the buyer's order and of its expenses. */
export type ReceiptOrder = {
  id: string;
  current_revision: number;
  delivery_summary?: unknown;
  data: { lines: readonly { id: string }[] };
};
/**
 * Counts only for the order it names. For example, an expense of revision 3 is dropped by
 * `usableExpense` as soon as the order is at revision 4.
 */
export type ReceiptExpense = {
  order_id: string;
  order_revision: number;
  currency?: Text;
  components: readonly { id: string; kind?: Text; amount?: Text; basis?: Text }[];
  complete_total?: boolean | null;
  final_total?: Text;
  current_goods_and_services_estimate?: Text;
  awaiting_confirmation?: Text;
};

/**
 * DELIVERED without a confirmation id, or with an empty one, is not yet a delivery; neither is a
 * missing receipt.
 */
export const isDelivered = (receipt: FinalReceipt | null): boolean =>
  receipt?.state === 'DELIVERED' && Boolean(receipt.confirmation_id);

export const mayIssue = (receipt: FinalReceipt | null): boolean =>
  receipt?.state === 'HANDOFF_PENDING' && !receipt.confirmation_id;

/** Sums of another order, revision or currency would be wrong sums. */
export const usableExpense = (
  expense: ReceiptExpense | null | undefined,
  order: ReceiptOrder,
): ReceiptExpense | null =>
  expense?.order_id === order.id &&
  expense.order_revision === order.current_revision &&
  expense.currency === orderTotals(order).currency_code
    ? expense
    : null;
