import type { OrderExpense } from '../../buyer/history/expense_record';
import type {
  Delivery,
  FollowedOrder,
  ParticipantPayments,
  PlanRead,
  ServiceQuote,
} from '../../buyer/order/order_reads';
import type { RecoveryCase } from '../../buyer/payment/recovery_case';
import type { RefusalResolution } from '../../buyer/problems/refusal_records';
import type { RecipientProjection } from '../../buyer/recipient/recipient_records';

/** One read of an order. A record that the server doesn't have yet is null. */
export type OrderFamily = {
  order: FollowedOrder;
  /** Only the order itself could be read: nothing is known of the records below. */
  partial: boolean;
  recipient: RecipientProjection | null;
  expenses: OrderExpense | null;
  quotes: readonly ServiceQuote[];
  plan: PlanRead | null;
  participant: ParticipantPayments | null;
  refusal: RefusalResolution | null;
  delivery: Delivery | null;
  /** The questions and returns of money that the order's payments name. */
  paymentCases: readonly RecoveryCase[];
};
