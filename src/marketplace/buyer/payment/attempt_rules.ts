/*
 * Tells from an attempt's state whose move it is, and builds the body with which a seller confirms
 * receipt. The two predicates accept different states, so an attempt never waits for both sides at
 * once. The builder doesn't test the state itself; callers check `awaitsSeller` first.
 */
import { type MutationBinding, reason, required } from '../../ui_kit/format/bindings';
import type { PaymentAttempt } from '../order/order_reads';

export const awaitsPayer = ({ state }: PaymentAttempt): boolean =>
  state === 'AWAITING_TRANSFER' || state === 'AWAITING_REIMBURSEMENT';

/** A disputed transfer can still be confirmed, where the server says so. */
export const awaitsSeller = ({ state, kind, can_reconcile_receipt }: PaymentAttempt): boolean =>
  state === 'PAYER_REPORTED_SENT' ||
  (state === 'PROBLEM_REPORTED' && kind === 'C_SELLER' && can_reconcile_receipt === true);

/**
 * The type lets both numbers be missing, but `required` guards them when the body is built, so a
 * portion without an assignment can't be confirmed.
 */
type SellerPortion = {
  id: string;
  order_current_revision?: number | null;
  assignment_reference?: { generation?: number | null } | null;
};

/** The body of a seller's "confirm": always the whole amount of the attempt. */
export const actualReceiptBinding = (
  businessId: string,
  portion: SellerPortion,
  { attempt_id, revision, data }: PaymentAttempt,
): MutationBinding => ({
  reason,
  business_id: businessId,
  portion_id: portion.id,
  assignment_generation: required(portion.assignment_reference?.generation),
  order_revision: required(portion.order_current_revision),
  plan_id: required(data?.plan_id),
  plan_revision: required(data?.plan_revision),
  attempt_id,
  expected_revision: required(revision),
  received_amount: required(data?.amount),
  observation: 'SELLER_DEVICE_ACTUAL_RECEIPT_CONFIRMATION',
});
