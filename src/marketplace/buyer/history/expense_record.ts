import { z } from 'zod';
import { blockerCodes, manyOf, maybeFlag, maybeText, pageOf } from '../../ui_kit/format/wire_values';
import type { BuyerOrder } from '../checkout/order_record';

export const ORDERS_PAGE = 8;
export const EXPENSES_PAGE = 20;

const money = { amount: maybeText, currency: maybeText };

export const orderExpenseSchema = z.object({
  order_id: z.string(),
  order_revision: z.number(),
  currency: maybeText,
  receipt_method: maybeText,
  payer_kind: maybeText,
  final_total: maybeText,
  current_goods_and_services_estimate: maybeText,
  complete_total: maybeFlag,
  expense_categories: z.object({ goods: maybeText, collection_and_delivery: maybeText }).nullish(),
  paid_participant_confirmed: maybeText,
  awaiting_confirmation: maybeText,
  not_yet_paid: maybeText,
  problem_amount: maybeText,
  remaining_expense_receipt: maybeText,
  credit_pending: maybeText,
  maximum_potential_search_reward_exposure: maybeText,
  components: manyOf(
    z.object({
      id: z.string(),
      kind: maybeText,
      amount: maybeText,
      maximum_amount: maybeText,
      basis: maybeText,
      beneficiary: maybeText,
      venue_id: maybeText,
      case_id: maybeText,
    }),
  ),
  venue_goods_totals: manyOf(z.object({ venue_id: z.string(), venue_name: maybeText, amount: maybeText })),
  goods: manyOf(
    z.object({
      line_id: z.string(),
      basket_line_id: maybeText,
      title: maybeText.catch(null),
      amount: maybeText,
      venue_id: maybeText,
      basis: maybeText,
    }),
  ),
  resolution_financial_cases: manyOf(
    z.object({
      case_id: z.string(),
      venue_id: maybeText,
      replacement_goods_maximum: maybeText,
      currency: maybeText,
      original_financial_sources: manyOf(z.object({ ...money, receipt_state: maybeText })),
    }),
  ),
  extra_work_terms: manyOf(
    z.object({
      ...money,
      case_id: z.string(),
      state: maybeText,
      included_in_estimate: maybeFlag,
      execution_proved: maybeFlag,
      participant_receipt_confirmed: maybeFlag,
    }),
  ),
  reward_eligibility: manyOf(z.object({ ...money, id: z.string(), family: maybeText, buyer_charge_scope: maybeText })),
  payments: manyOf(z.object({ ...money, attempt_id: z.string(), beneficiary: maybeText, state: maybeText })),
  blockers: blockerCodes,
});
export type OrderExpense = z.infer<typeof orderExpenseSchema>;

export const expenseHistorySchema = z.object({
  orders: pageOf(orderExpenseSchema)
    .nullish()
    .transform((orders) => orders ?? []),
  next_offset: z.number().nullish(),
});
export type ExpenseHistoryPage = z.infer<typeof expenseHistorySchema>;

/** What a read leaves in the record's place: the record, the code of a 404 or 409, or nothing yet. */
export type ReadExpense = OrderExpense | { unavailable: string } | null | undefined;

export type HistoryOrder = BuyerOrder & { _history_expense?: OrderExpense | null };

/** The record, when it was computed for this very order, revision and currency. */
export function expenseOf(order: BuyerOrder, expense: ReadExpense): OrderExpense | null {
  if (!expense || !('order_id' in expense)) return null;
  const isCurrent = expense.order_id === order.id && expense.order_revision === order.current_revision;
  return isCurrent && expense.currency === order.data.totals?.currency_code ? expense : null;
}

export const historyExpense = (order: HistoryOrder): OrderExpense | null => expenseOf(order, order._history_expense);

export const expenseTotal = (expense: OrderExpense): string | null =>
  expense.final_total ?? expense.current_goods_and_services_estimate ?? null;
