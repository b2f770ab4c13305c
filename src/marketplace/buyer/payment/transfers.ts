/*
 * Describes the data of a buyer's payment page and builds the body by which a transfer is reported
 * as sent. The types are inferred from the schemas, so a change of a schema changes them too. A
 * card must pass isReportable before its revision and those of the order are bound into the
 * report.
 */
import { z } from 'zod';
import { required } from '../../ui_kit/format/bindings';
import { blockerCodes, maybeFlag, maybeText, readableOf } from '../../ui_kit/format/wire_values';
import { recoverySourceSchema } from './recovery_case';

export const COPY_KINDS = ['NUMBER', 'AMOUNT', 'COMMENT', 'ALL'] as const;
export type CopyKind = (typeof COPY_KINDS)[number];

/**
 * A card without a revision still parses, so code that needs one must check for it, as
 * transferSentBinding does.
 */
const transferCardSchema = z.object({
  id: z.string(),
  revision: z.number().nullish(),
  state: z.string(),
  can_report_sent: maybeFlag,
  can_open_pre_sent_recovery: maybeFlag,
  recovery_case_id: maybeText,
  problem: maybeText,
  action_blockers: blockerCodes,
  copy_values: z.object({ NUMBER: maybeText, AMOUNT: maybeText, COMMENT: maybeText, ALL: maybeText }).nullish(),
  instruction: z.object({
    recipient_label: maybeText,
    business_id: maybeText,
    venue_id: maybeText,
    receiving_identifier: maybeText,
    amount: maybeText,
    currency: maybeText,
    reference: maybeText,
    covered_lines: z.array(z.object({ basket_line_id: z.string(), quantity: maybeText, amount: maybeText })),
  }),
});

export const transferWorkspaceSchema = z.object({
  currency: maybeText,
  goods_total: maybeText,
  paid_seller_confirmed: maybeText,
  awaiting_seller_confirmation: maybeText,
  not_yet_paid: maybeText,
  problem_amount: maybeText,
  remaining: maybeText,
  cards: readableOf(transferCardSchema),
  next_payment_id: maybeText,
  financial_recovery_cases: readableOf(z.object({ id: z.string() })),
  financial_recovery_sources: readableOf(recoverySourceSchema),
});

export type TransferCard = z.infer<typeof transferCardSchema>;
export type TransferWorkspace = z.infer<typeof transferWorkspaceSchema>;

/**
 * A null or missing flag counts as no, even in the state NOT_PAID.
 */
export const isReportable = (card: TransferCard): boolean => card.state === 'NOT_PAID' && card.can_report_sent === true;

/**
 * Ties the report to what the buyer was looking at: order revision 5 and card revision 2 go out as
 * 5 and 2.
 */
export function transferSentBinding(
  order: { context_generation?: number | null; current_revision?: number | null },
  card: TransferCard,
) {
  // Comes before the revisions, so a card already reported gives this error even if its revision
  // is missing too.
  if (!isReportable(card)) throw new Error('KELVO_TRANSFER_RECONCILIATION_REQUIRED');
  return {
    reason: 'DEVICE_APP_D20_5_SUCCESSOR',
    context_generation: required(order.context_generation),
    order_revision: required(order.current_revision),
    attempt_id: required(card.id),
    expected_revision: required(card.revision),
  };
}
