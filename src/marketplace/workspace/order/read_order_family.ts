import { z } from 'zod';
import { orderExpenseSchema } from '../../buyer/history/expense_record';
import {
  deliverySchema,
  type FollowedOrder,
  followedOrderSchema,
  participantSchema,
  planReadSchema,
  serviceQuoteSchema,
} from '../../buyer/order/order_reads';
import { recoveryCaseSchema } from '../../buyer/payment/recovery_case';
import { refusalResolutionSchema } from '../../buyer/problems/refusal_records';
import { recipientProjectionSchema } from '../../buyer/recipient/recipient_records';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { ReadStage } from '../../runtime/core/read_trace';
import { optional } from '../../ui_kit/format/optional_read';
import { rows } from '../../ui_kit/format/reads';
import type { Reading } from '../engine/page_engine';
import type { OrderFamily } from './order_family';

export async function readOrder(api: KelvoAPI, id: string, { actor, trace }: Reading): Promise<FollowedOrder> {
  const order = followedOrderSchema.parse(await trace.read('order', () => api.order(id)));
  trace.guard('order', order.id === id && order.buyer_id === actor, 'KELVO_ORDER_HISTORY_SCOPE_CHANGED');
  return order;
}

/** The order's supporting records, side by side. It fails when they don't tell of the same revision. */
export async function readOrderFamily(api: KelvoAPI, order: FollowedOrder, { trace }: Reading): Promise<OrderFamily> {
  const { id } = order;
  const query = { context_generation: order.context_generation };
  const assignment = order.assignment_reference?.id;
  const ofAssignment = <Read>(
    stage: ReadStage,
    schema: z.ZodType<Read>,
    ask: (assignment: string) => Promise<unknown>,
  ) => (assignment ? trace.read(stage, () => optional(schema, ask(assignment))) : null);
  const [recipient, expenses, quotes, plan, participant, refusal, delivery, paymentCases] = await Promise.all([
    trace.read('recipient', () => optional(recipientProjectionSchema, api.recipient(id))),
    // It only informs: one that can't be read doesn't stop the order.
    trace.read('expenses', () => optional(orderExpenseSchema.nullable().catch(null), api.expenses(id))),
    trace.read('quotes', async () => z.array(serviceQuoteSchema).parse(rows(await api.quotes(id, query)))),
    trace.read('plan', () => optional(planReadSchema, api.plan(id, query))),
    ofAssignment('participant', participantSchema, (work) => api.participant(work, query)),
    ofAssignment('refusal', refusalResolutionSchema, () => api.refusal(id, query)),
    ofAssignment('delivery', deliverySchema, (work) => api.delivery(work, query)),
    trace.read('other', () => readPaymentCases(api, order)),
  ]);
  const isOfOrder = (record: { order_id?: string | null; order_revision?: number | null } | null) =>
    !record?.order_id || (record.order_id === id && record.order_revision === order.current_revision);
  trace.guard('recipient', isOfOrder(recipient), 'KELVO_RECIPIENT_REVISION_CHANGED');
  trace.guard('expenses', isOfOrder(expenses), 'KELVO_EXPENSE_REVISION_CHANGED');
  return {
    order,
    partial: false,
    recipient,
    expenses,
    quotes,
    plan,
    participant,
    refusal,
    delivery,
    paymentCases,
  };
}

async function readPaymentCases(api: KelvoAPI, { id, payment_workspace: payments }: FollowedOrder) {
  const named = [
    ...(payments?.financial_recovery_cases ?? []).map((one) => one.id),
    ...(payments?.cards ?? []).flatMap(({ recovery_case_id }) => recovery_case_id ?? []),
  ];
  const read = (one: string) => optional(recoveryCaseSchema, api.paymentRecoveryCase(id, one));
  return (await Promise.all([...new Set(named)].map(read))).filter((held) => held !== null);
}

export const orderAlone = (order: FollowedOrder): OrderFamily => ({
  order,
  partial: true,
  recipient: null,
  expenses: null,
  quotes: [],
  plan: null,
  participant: null,
  refusal: null,
  delivery: null,
  paymentCases: [],
});
