/*
 * Exposes the order's money over HTTP: reporting transfers to sellers, agreeing to and paying the
 * courier's advance, and opening and stepping through recovery cases. Each handler finds the
 * order, compares what the client last saw with the present state, and leaves the change to the
 * payment and dispute modules. A changing handler then calls changed on the order's lives, which
 * lets listeners react, and answers with a fresh record. A refusal is thrown before that call.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, textOrNull } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import { sellerPayments } from '../../business/fulfilment/seller_money';
import { receivesFor } from '../../handover/seller/payment_cases';
import { type Dispute, type OrderLife, orderLives } from '../life';
import {
  assignmentOfRequest,
  conflict,
  decisionOn,
  lifeOfRequest,
  missing,
  paramOf,
  requireOrdererPays,
  requireSame,
} from '../requests';
import { advanceOf, participantRecord } from './courier_money';
import { disputeRecord, excessOf, openDispute, type Side, stateStep } from './disputes';
import { askPayment, openDisputeOf, paymentsOf, reportSent } from './payments';
import { transferWorkspace } from './transfer_workspace';

const ORDER = '/api/kelvo/orders/:order';
const PARTICIPANT = '/api/kelvo/assignments/:assignment/participant-payments';

export function registerMoney(app: FastifyInstance, world: World): void {
  const lives = orderLives(world);

  app.post(`${ORDER}/payment-workspace/sent`, async (request) => {
    const life = lifeOfRequest(world, request);
    const body = decisionOn(life, request);
    requireOrdererPays(life);
    // An unknown attempt id gives undefined here, which reportSent refuses in the same way as an
    // old revision.
    reportSent(
      life,
      paymentsOf(life, 'C_SELLER').find(({ id }) => id === body.attempt_id),
      body.expected_revision,
    );
    lives.changed(life);
    return transferWorkspace(life);
  });

  // The query decides who is asking: with a business_id the seller's payments are returned,
  // otherwise the courier's terms and attempts for the assignment.
  app.get(PARTICIPANT, async (request) =>
    fieldsOf(request.query).business_id
      ? sellerPayments(world, request)
      : participantRecord(...assignmentOfRequest(world, request)),
  );

  app.post(`${PARTICIPANT}/:action`, async (request) => {
    const [life, assignment] = assignmentOfRequest(world, request);
    const body = decisionOn(life, request);
    const plan = { plan_id: life.plan?.id, plan_revision: life.plan?.revision };
    // Consent and payment hold for one plan and one courier assignment. If either has changed
    // since the client read it, the request is refused.
    requireSame(body, { ...plan, assignment_generation: assignment.generation }, 'PAYMENT_PLAN_REVISION_STALE');
    requireOrdererPays(life);
    const [advance] = paymentsOf(life, 'A1_PREFUND');
    const terms = participantRecord(life, assignment).a1_terms;
    const action = paramOf(request, 'action');
    // Consent is possible only while there are terms and no advance yet, so repeating it cannot
    // ask for the money twice.
    if (action === 'a1-consent' && terms && !advance) {
      // The client sends back the amount and currency it was shown. If the goods have changed the
      // advance since, the old consent does not carry over to the new sum.
      requireSame(body, terms, 'A1_TERMS_STALE');
      askPayment(world, life, 'A1_PREFUND', advanceOf(life));
    } else if (action === 'sent' && advance?.id === body.attempt_id) {
      reportSent(life, advance, body.expected_revision);
    } else {
      throw conflict('PAYMENT_ATTEMPT_REVISION_STALE');
    }
    lives.changed(life);
    return participantRecord(life, assignment);
  });

  registerDisputes(app, world);
}

function registerDisputes(app: FastifyInstance, world: World): void {
  function disputeOf(life: OrderLife, request: FastifyRequest): Dispute {
    const dispute = life.disputes.find(({ id }) => id === paramOf(request, 'case'));
    if (!dispute) throw missing('PAYMENT_RECOVERY_CASE_NOT_FOUND');
    return dispute;
  }

  /** A seller takes part in a case that is there; only the buyer opens one. */
  function partyOf(request: FastifyRequest): [OrderLife, Side] {
    // The order is looked up directly because a seller is not its buyer. Whoever does not prove to
    // be the receiver goes through lifeOfRequest as payer.
    const life = orderLives(world).get(paramOf(request, 'order'));
    const dispute = life?.disputes.find(({ id }) => id === paramOf(request, 'case'));
    const { id } = passengerOf(world, request);
    // The buyer is ruled out first, so an account that also receives for the seller still acts as
    // payer on its own order.
    const isReceiver = life && dispute && life.buyerId !== id && receivesFor(world, id, life, dispute);
    return isReceiver ? [life, 'receiver'] : [lifeOfRequest(world, request), 'payer'];
  }

  // Wraps each recovery post in the same steps: find the party, demand a reason, let take make the
  // change, then announce it and return the case as that side sees it.
  function statement(
    path: string,
    take: (life: OrderLife, body: Fields, request: FastifyRequest, side: Side) => Dispute,
  ): void {
    app.post(`${ORDER}/payment-recovery/${path}`, async (request) => {
      const [life, side] = partyOf(request);
      const body = fieldsOf(request.body);
      if (!textOrNull(body.reason)) throw new Refusal(422, { code: 'REASON_REQUIRED' });
      const dispute = take(life, body, request, side);
      orderLives(world).changed(life);
      return disputeRecord(life, dispute, side);
    });
  }

  app.get(`${ORDER}/payment-recovery/:case`, async (request) => {
    const [life, side] = partyOf(request);
    return disputeRecord(life, disputeOf(life, request), side);
  });

  statement('pre-sent', (life, body) => {
    const payment = paymentsOf(life, 'C_SELLER').find(({ id }) => id === body.attempt_id);
    // A payment already reported as sent or received is not in doubt. One open case per payment is
    // the limit.
    const isInDoubt = payment?.state === 'DUE' || payment?.state === 'PROBLEM';
    if (!payment || !isInDoubt || openDisputeOf(life, payment)) throw conflict('PAYMENT_ATTEMPT_REVISION_STALE');
    const now = { order_revision: life.revision, attempt_revision: payment.revision };
    requireSame(body, now, 'PAYMENT_ATTEMPT_REVISION_STALE');
    return openDispute(world, life, 'PRE_SENT_PAYMENT', payment);
  });

  statement('returns', (life, body) => {
    const payment = life.payments.find(({ id }) => id === body.attempt_id);
    // The excess is 0 for an unknown surplus as well as for one that already has a case, so a
    // second return is refused here.
    if (!payment || excessOf(life, payment) === 0) throw conflict('PAYMENT_RECOVERY_SOURCE_NOT_FOUND');
    requireSame(body, { order_revision: life.revision, source_kind: 'A1_EXCESS' }, 'ORDER_REVISION_STALE');
    return openDispute(world, life, 'PARTICIPANT_RETURN', payment);
  });

  // One handler serves both families, because stateStep picks the possible actions from the state
  // of the case itself.
  for (const family of ['pre-sent', 'returns']) {
    statement(`${family}/:case/:action`, (life, body, request, side) => {
      const dispute = disputeOf(life, request);
      stateStep(world, life, dispute, side, paramOf(request, 'action'), body);
      return dispute;
    });
  }
}
