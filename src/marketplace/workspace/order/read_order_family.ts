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
import { optional } from '../../ui_kit/format/optional_read';
import { rows } from '../../ui_kit/format/reads';
import type { Reading } from '../engine/page_engine';
import type { OrderFamily } from './order_family';

export async function readOrder(api: KelvoAPI, id: string, { actor, trace }: Reading): Promise<FollowedOrder> {
  const order = followedOrderSchema.parse(await trace.read('order', () => api.order(id)));
  trace.guard('order', order.id === id && order.buyer_id === actor, 'KELVO_ORDER_HISTORY_SCOPE_CHANGED');
  return order;
}

/** The order's supporting records, one after another. It fails when they don't tell of the same revision. */
export async function readOrderFamily(api: KelvoAPI, order: FollowedOrder, { trace }: Reading): Promise<OrderFamily> {
  const { id } = order;
  const isOfOrder = (record: { order_id?: string | null; order_revision?: number | null } | null) =>
    !record?.order_id || (record.order_id === id && record.order_revision === order.current_revision);

  const recipient = await trace.read('recipient', () => optional(recipientProjectionSchema, api.recipient(id)));
  trace.guard('recipient', isOfOrder(recipient), 'KELVO_RECIPIENT_REVISION_CHANGED');
  const expenses = await trace.read('expenses', () => optional(orderExpenseSchema, api.expenses(id)));
  trace.guard('expenses', isOfOrder(expenses), 'KELVO_EXPENSE_REVISION_CHANGED');

  const query = { context_generation: order.context_generation };
  const assignment = order.assignment_reference?.id;
  return {
    order,
    partial: false,
    recipient,
    expenses,
    quotes: z.array(serviceQuoteSchema).parse(rows(await trace.read('quotes', () => api.quotes(id, query)))),
    plan: await trace.read('plan', () => optional(planReadSchema, api.plan(id, query))),
    participant: assignment ? await optional(participantSchema, api.participant(assignment, query)) : null,
    refusal: assignment ? await optional(refusalResolutionSchema, api.refusal(id, query)) : null,
    delivery: assignment ? await optional(deliverySchema, api.delivery(assignment, query)) : null,
    paymentCases: await readPaymentCases(api, order),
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
