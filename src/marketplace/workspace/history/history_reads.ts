import { z } from 'zod';
import { failureStatus } from '../../../core_api/api_failure';
import { buyerOrderSchema } from '../../buyer/checkout/order_record';
import {
  EXPENSES_PAGE,
  expenseHistorySchema,
  expenseOf,
  ORDERS_PAGE,
  orderExpenseSchema,
} from '../../buyer/history/expense_record';
import { rows } from '../../ui_kit/format/reads';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';
import type { Reading } from '../engine/page_engine';
import type { BuyerRead } from '../store/buyer_state';
import type { BuyerStore } from '../store/buyer_store';

const listedSchema = z.array(z.object({ id: z.string(), current_revision: z.number() }));

/** Two at a time, and no more once the buyer has left the page. */
async function inPairs<Row, Read>(all: readonly Row[], { isCurrent }: Reading, read: (row: Row) => Promise<Read>) {
  const done: Read[] = [];
  for (let at = 0; at < all.length && isCurrent(); at += 2)
    done.push(...(await Promise.all(all.slice(at, at + 2).map(read))));
  return done;
}

export async function readOrders({ owner: { api }, get }: BuyerStore, reading: Reading): Promise<BuyerRead> {
  const { trace, actor } = reading;
  const listed = listedSchema.parse(
    rows(await trace.read('history', () => api.orders({ limit: ORDERS_PAGE, offset: get().offset }))),
  );
  const orders = await inPairs(listed, reading, async ({ id, current_revision }) => {
    const order = buyerOrderSchema.parse(await trace.read('history', () => api.order(id)));
    const isListed = order.id === id && order.current_revision === current_revision && order.buyer_id === actor;
    trace.guard('history', isListed, 'KELVO_ORDER_HISTORY_SCOPE_CHANGED');
    const answer = await trace
      .read('expenses', () => api.expenses(id))
      .catch((error) => {
        if (['auth', 'privacy', 'revision'].includes(recoveryKind(error))) throw error;
      });
    return { ...order, _history_expense: expenseOf(order, orderExpenseSchema.safeParse(answer).data) };
  });
  return { orders, historyMore: listed.length === ORDERS_PAGE };
}

export async function readExpenses({ owner: { api }, get }: BuyerStore, reading: Reading): Promise<BuyerRead> {
  const expenseHistory = expenseHistorySchema.parse(
    await api.expenseHistory({ limit: EXPENSES_PAGE, offset: get().offset }),
  );
  const found = await inPairs(expenseHistory.orders.slice(0, EXPENSES_PAGE), reading, async (entry) => {
    const answer = await reading.trace
      .read('history', () => api.order(entry.order_id))
      .catch((error) => {
        if (![404, 409].includes(failureStatus(error) ?? 0)) throw error;
      });
    const order = buyerOrderSchema.safeParse(answer).data;
    const isListed =
      order?.id === entry.order_id &&
      order.buyer_id === reading.actor &&
      order.current_revision === entry.order_revision;
    return isListed ? [[order.id, order] as const] : [];
  });
  return { expenseHistory, expenseOrders: Object.fromEntries(found.flat()) };
}
