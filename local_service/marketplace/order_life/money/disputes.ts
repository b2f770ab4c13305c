/*
 * Runs the cases in which payer and receiver settle what happened to a payment, or return the
 * unspent part of an advance. Two tables, one for each side, map the state of a case and an action
 * to the next state. stateStep checks a statement against them and hands over to moveDispute,
 * which changes the case and, for some outcomes, its payment. Played receivers skip those checks
 * and go from receiverStepOf straight to moveDispute.
 */
import type { Fields } from '../../../../src/toolkit/lenient_values';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import type { Dispute, OrderLife, Payment, Portion } from '../life';
import { conflict, requireSame } from '../requests';
import { courierGoods, movePayment } from './payments';

/** What the payer may state in each state, and where it leads. */
const PAYER_STEPS: Record<string, Record<string, string>> = {
  NO_TRANSFER_RECONCILIATION_REQUIRED: {
    'payer-no-transfer': 'AWAITING_RECEIVER_STATEMENT',
    'transfer-statement': 'TRANSFER_ESTABLISHED_WITHOUT_PRIOR_SENT',
  },
  NO_TRANSFER_ESTABLISHED: { regenerate: 'SUCCESSOR_AWAITING_TRANSFER', 'cancel-unused': 'CANCELLED_NOT_SENT' },
  SUCCESSOR_AWAITING_TRANSFER: { 'successor-sent': 'SUCCESSOR_PAYER_REPORTED_SENT' },
  EXTERNAL_RETURN_CLAIMED: { confirm: 'SETTLED_RETURNED' },
};

/**
 * Each state here offers a single action, and receiverStepOf relies on that when it takes the
 * first value. A second action in a state would be ignored for played receivers.
 */
const RECEIVER_STEPS: typeof PAYER_STEPS = {
  AWAITING_RECEIVER_STATEMENT: { 'receiver-no-receipt': 'NO_TRANSFER_ESTABLISHED' },
  TRANSFER_ESTABLISHED_WITHOUT_PRIOR_SENT: { 'confirm-receipt': 'PARTICIPANT_RECEIPT_RECONCILED' },
  SUCCESSOR_PAYER_REPORTED_SENT: { 'successor-receipt': 'PARTICIPANT_RECEIPT_RECONCILED' },
  RETURN_AUTHORIZED: { claim: 'EXTERNAL_RETURN_CLAIMED' },
};

export type Side = 'payer' | 'receiver';

/**
 * A state that is missing from the side's table gives no steps: the other side has to act, or the
 * case has ended.
 */
const stepsOf = (side: Side, { state }: Dispute) => (side === 'payer' ? PAYER_STEPS : RECEIVER_STEPS)[state] ?? {};

/** Where the played receiver's statement leads. */
export const receiverStepOf = (dispute: Dispute): string | undefined => Object.values(stepsOf('receiver', dispute))[0];

/** None when the money went to the courier. */
export function receivingPortion(life: OrderLife, dispute: Dispute): Portion | undefined {
  const payment = life.payments.find(({ id }) => id === dispute.paymentId);
  return life.portions.find(({ id }) => id === payment?.portionId);
}

/** What is left of an advance once the goods are bought, while no case asks for it. */
export function excessOf(life: OrderLife, payment: Payment): number {
  // While the courier is still preparing, the goods can change, so nothing counts as left over
  // yet.
  const isSpent =
    payment.kind === 'A1_PREFUND' && payment.state === 'RECEIVED' && life.assignment?.state !== 'PREPARING';
  // A case in any state blocks the excess, even a settled one, so the same money cannot be claimed
  // twice. Otherwise an advance of 45 for goods of 40 leaves 5.
  if (!isSpent || life.disputes.some(({ paymentId }) => paymentId === payment.id)) return 0;
  return Math.max(0, payment.amount - courierGoods(life));
}

export function openDispute(world: World, life: OrderLife, family: Dispute['family'], payment: Payment): Dispute {
  const isReturn = family === 'PARTICIPANT_RETURN';
  // The amount is fixed before the case joins the list, because excessOf gives 0 as soon as a case
  // names the payment.
  const dispute = {
    id: world.random.uuid(),
    revision: 1,
    family,
    state: isReturn ? 'RETURN_AUTHORIZED' : 'NO_TRANSFER_RECONCILIATION_REQUIRED',
    paymentId: payment.id,
    amount: isReturn ? excessOf(life, payment) : payment.amount,
    claims: [],
  };
  life.disputes.push(dispute);
  return dispute;
}

export function moveDispute(world: World, life: OrderLife, dispute: Dispute, state: string): void {
  dispute.state = state;
  dispute.revision += 1;
  const payment = life.payments.find(({ id }) => id === dispute.paymentId) as Payment;
  if (state === 'PARTICIPANT_RECEIPT_RECONCILED') movePayment(payment, 'RECEIVED');
  // The details are closed, the debt is not.
  if (state === 'CANCELLED_NOT_SENT') movePayment(payment, 'DUE');
  // The payer must quote the id of this claim to confirm the return.
  if (state === 'EXTERNAL_RETURN_CLAIMED') dispute.claims.push({ id: world.random.uuid(), amount: dispute.amount });
}

export function stateStep(
  world: World,
  life: OrderLife,
  dispute: Dispute,
  side: Side,
  action: string,
  body: Fields,
): void {
  const steps = stepsOf(side, dispute);
  // The action can come straight from a request path. The own-property check keeps a word such as
  // "constructor" from finding an inherited member.
  const next = Object.hasOwn(steps, action) ? steps[action] : undefined;
  // The revision is compared before the action, so a statement based on an old view is refused as
  // stale and not as forbidden.
  requireSame(body, { expected_revision: dispute.revision }, 'PAYMENT_RECOVERY_REVISION_STALE');
  if (!next) throw conflict('PAYMENT_RECOVERY_ACTION_NOT_ALLOWED');
  // These actions state that money moved, so they must repeat the exact amount and currency of the
  // case.
  if (['transfer-statement', 'successor-sent', 'confirm', 'confirm-receipt', 'successor-receipt'].includes(action)) {
    const exact = { amount: exactMoney(dispute.amount), currency: life.town.currency.code };
    requireSame(body, exact, 'PAYMENT_RECOVERY_AMOUNT_MISMATCH');
  }
  if (action === 'confirm')
    requireSame(body, { claim_id: dispute.claims.at(-1)?.id }, 'PAYMENT_RECOVERY_REVISION_STALE');
  moveDispute(world, life, dispute, next);
}

/**
 * The same case reads differently for each side, since allowed_actions comes from that side's
 * table. A return stays due in full until it is settled.
 */
export function disputeRecord(life: OrderLife, dispute: Dispute, side: Side) {
  const currency = life.town.currency.code;
  const amount = exactMoney(dispute.amount);
  return {
    id: dispute.id,
    order_id: life.id,
    revision: dispute.revision,
    family: dispute.family,
    state: dispute.state,
    allowed_actions: Object.keys(stepsOf(side, dispute)),
    binding: { amount, currency },
    data:
      dispute.family === 'PARTICIPANT_RETURN'
        ? {
            return_due: amount,
            remaining_return: dispute.state === 'SETTLED_RETURNED' ? exactMoney(0) : amount,
            claims: dispute.claims.map((claim) => ({ id: claim.id, amount: exactMoney(claim.amount), currency })),
          }
        : {},
  };
}
