/*
 * Shows a seller the transfers due to them for one portion and lets them confirm that the money
 * arrived. Both paths go through transfersOf, which checks access to the portion and the
 * assignment before picking the payments. A confirmation must repeat the current terms, revisions
 * and amount before the payment moves to RECEIVED and the order's change is announced.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf } from '../../../../src/toolkit/lenient_values';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { type OrderLife, orderLives, type Payment } from '../../order_life/life';
import { movePayment, openDisputeOf, paymentsOf } from '../../order_life/money/payments';
import { referenceOf } from '../../order_life/money/transfer_workspace';
import { conflict, missing, paramOf, requireSame } from '../../order_life/requests';
import { portionAccessOf } from './portions';

const STATES = {
  DUE: 'AWAITING_TRANSFER',
  SENT: 'PAYER_REPORTED_SENT',
  RECEIVED: 'SELLER_CONFIRMED_RECEIVED',
  PROBLEM: 'PROBLEM_REPORTED',
};

/**
 * A reported problem can still be settled by confirming, unless a dispute is open on it. A payment
 * that is DUE or already RECEIVED cannot be confirmed, so a repeated confirmation is refused.
 */
const mayConfirm = (life: OrderLife, payment: Payment) =>
  payment.state === 'SENT' || (payment.state === 'PROBLEM' && !openDisputeOf(life, payment));

const termsOf = ({ plan }: OrderLife) => ({ plan_id: plan?.id, plan_revision: plan?.revision });

/**
 * can_reconcile_receipt marks just the problem case; a SENT payment has it false and can be
 * confirmed all the same.
 */
const attemptWire = (life: OrderLife, payment: Payment) => ({
  attempt_id: payment.id,
  revision: payment.revision,
  kind: payment.kind,
  state: STATES[payment.state],
  portion_id: payment.portionId,
  can_reconcile_receipt: payment.state === 'PROBLEM' && mayConfirm(life, payment),
  data: {
    ...termsOf(life),
    amount: exactMoney(payment.amount),
    currency: life.town.currency.code,
    instruction: { data: { reference: referenceOf(life, payment) } },
  },
});

/**
 * The business and portion ids come from the caller, as these routes have none in their path.
 */
function transfersOf(world: World, request: FastifyRequest, domain: string, ids: Fields) {
  const { life, portion } = portionAccessOf(world, request, domain, ids);
  // An order without an assignment fails this comparison too and is answered as not found.
  if (life.assignment?.id !== paramOf(request, 'assignment')) throw missing('ASSIGNMENT_NOT_FOUND');
  return { life, transfers: paymentsOf(life, 'C_SELLER').filter(({ portionId }) => portionId === portion.id) };
}

/** The participant payments, asked for by the seller of one portion. */
export function sellerPayments(world: World, request: FastifyRequest) {
  // Reading asks for the right to handle goods, while confirming below asks for the right to
  // handle payments.
  const { life, transfers } = transfersOf(world, request, 'fulfillment_manage', fieldsOf(request.query));
  return { attempts: transfers.map((payment) => ({ attempt: attemptWire(life, payment) })) };
}

export function registerSellerMoney(app: FastifyInstance, world: World): void {
  app.post('/api/kelvo/assignments/:assignment/participant-payments/confirm', async (request) => {
    const body = fieldsOf(request.body);
    const { life, transfers } = transfersOf(world, request, 'payments_manage', body);
    const payment = transfers.find(({ id }) => id === body.attempt_id);
    // An unknown attempt and one that cannot be confirmed get the same code as a stale revision.
    if (!payment || !mayConfirm(life, payment)) throw conflict('PAYMENT_ATTEMPT_REVISION_STALE');
    // What the seller must have seen when confirming. The amount is compared in its exactMoney
    // form, as attemptWire sends it.
    const now = {
      ...termsOf(life),
      order_revision: life.revision,
      assignment_generation: life.assignment?.generation,
      expected_revision: payment.revision,
      received_amount: exactMoney(payment.amount),
    };
    requireSame(body, now, 'PAYMENT_ATTEMPT_REVISION_STALE');
    movePayment(payment, 'RECEIVED');
    orderLives(world).changed(life);
    return { attempt: attemptWire(life, payment) };
  });
}
