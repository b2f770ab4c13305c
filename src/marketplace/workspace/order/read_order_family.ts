import { z } from 'zod';
import { failureStatus } from '../../../core_api/api_failure';
import { orderExpenseSchema } from '../../buyer/history/expense_record';
import {
  deliverySchema,
  followedOrderSchema,
  participantSchema,
  planReadSchema,
  serviceQuoteSchema,
} from '../../buyer/order/order_reads';
import { recipientProjectionSchema } from '../../buyer/recipient/recipient_records';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { rows } from '../../ui_kit/format/reads';
import type { OrderFamily } from './order_view';

/** Null for a record that the server doesn't have yet. */
async function optional<Read>(schema: z.ZodType<Read>, answer: Promise<unknown>): Promise<Read | null> {
  try {
    return schema.parse(await answer);
  } catch (error) {
    if ([404, 409].includes(failureStatus(error) ?? 0)) return null;
    throw error;
  }
}

/** The order and its supporting records, one after another. It fails when they don't tell of the same revision. */
export async function readOrderFamily(api: KelvoAPI, id: string, buyer: string): Promise<OrderFamily> {
  const order = followedOrderSchema.parse(await api.order(id));
  if (order.id !== id || order.buyer_id !== buyer) throw new Error('KELVO_ORDER_HISTORY_SCOPE_CHANGED');
  const isOfAnother = (record: { order_id?: string | null; order_revision?: number | null } | null) =>
    record?.order_id && (record.order_id !== id || record.order_revision !== order.current_revision);

  const recipient = await optional(recipientProjectionSchema, api.recipient(id));
  if (isOfAnother(recipient)) throw new Error('KELVO_RECIPIENT_REVISION_CHANGED');
  const expenses = await optional(orderExpenseSchema, api.expenses(id));
  if (isOfAnother(expenses)) throw new Error('KELVO_EXPENSE_REVISION_CHANGED');

  const query = { context_generation: order.context_generation };
  const assignment = order.assignment_reference?.id;
  return {
    order,
    recipient,
    expenses,
    quotes: z.array(serviceQuoteSchema).parse(rows(await api.quotes(id, query))),
    plan: await optional(planReadSchema, api.plan(id, query)),
    participant: assignment ? await optional(participantSchema, api.participant(assignment, query)) : null,
    delivery: assignment ? await optional(deliverySchema, api.delivery(assignment, query)) : null,
  };
}
