/*
 * Serves the routes through which an order's recipient is asked and answers. A challenge is
 * created, then opened in the dev inbox, which shows its proof and terms, and then decided with
 * that proof. The rules of asking and deciding are in `invitations`; the routes find the order,
 * check revisions and announce changes.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { type Challenge, type OrderLife, orderLives } from '../life';
import { transferWorkspace } from '../money/transfer_workspace';
import { conflict, lifeOfRequest, ownLife, paramOf, requireSame } from '../requests';
import { decide, invite, stateOf } from './invitations';
import { preparationBlockers, rolesOf } from './roles';

const RECIPIENT = '/api/kelvo/orders/:order/recipient';

export function registerRecipient(app: FastifyInstance, world: World): void {
  const lives = orderLives(world);
  const challengeOf = (life: OrderLife, id: string) => life.challenges.find((challenge) => challenge.id === id);
  // The state is worked out for the present moment, so a challenge past its deadline reads as
  // EXPIRED and can't be opened. The proof is left out here and is given by the inbox alone.
  const recordOf = (challenge: Challenge) => ({
    challenge_id: challenge.id,
    purpose: challenge.purpose,
    state: stateOf(world, challenge),
    deadline: new Date(challenge.deadline).toISOString(),
    can_open: stateOf(world, challenge) === 'AWAITING',
  });

  app.get(RECIPIENT, async (request) => {
    const life = lifeOfRequest(world, request);
    return {
      order_id: life.id,
      order_revision: life.revision,
      roles: rolesOf(life),
      preparation_blockers: preparationBlockers(life),
      challenges: life.challenges.map(recordOf),
      payer_consent_keys: [...life.consents],
    };
  });

  app.post(`${RECIPIENT}/challenges`, async (request) => {
    const life = lifeOfRequest(world, request);
    const body = fieldsOf(request.body);
    if (!life.recipient || life.cancelled) throw conflict('RECIPIENT_ORDER_REVISION_STALE');
    // The caller has to name both revisions as they are now. A page loaded while willingness was
    // pending holds role revision 1 and is refused once it has become 2.
    const now = { order_revision: life.revision, expected_role_revision: rolesOf(life).revision };
    requireSame(body, now, 'RECIPIENT_ORDER_REVISION_STALE');
    const challenge = invite(world, life, body);
    lives.changed(life);
    return recordOf(challenge);
  });

  app.get(`${RECIPIENT}/dev-inbox/:challenge`, async (request) => {
    const life = lifeOfRequest(world, request);
    const challenge = challengeOf(life, paramOf(request, 'challenge'));
    if (!challenge || !recordOf(challenge).can_open) throw conflict('RECIPIENT_CHALLENGE_GENERATION_STALE');
    // Only the first opening is a change worth announcing; reading it again wakes nobody.
    if (!challenge.opened) {
      challenge.opened = true;
      lives.changed(life);
    }
    // The subject of a PAYMENT_SENT challenge is the payment's id, which is how a seller's
    // transfer is recognised. Other subjects get no workspace.
    const isTransfer = life.payments.some(({ id, kind }) => id === challenge.subject && kind === 'C_SELLER');
    return {
      ...recordOf(challenge),
      proof: challenge.proof,
      transfer_workspace: isTransfer ? transferWorkspace(life) : null,
      disclosure: {
        order_id: life.id,
        order_revision: life.revision,
        recipient: life.recipient?.name,
        destination: { address: life.destination?.address, instructions: life.destination?.instructions },
        timing_context: life.recipient?.timing,
        recipient_is_payer: life.recipient?.pays,
        ...challenge.terms,
      },
    };
  });

  app.post('/api/kelvo/recipient-challenges/:challenge/decision', async (request) => {
    const id = paramOf(request, 'challenge');
    // The path names no order, so the one that holds the challenge is looked for. That match is
    // also why the cast below holds.
    const life = ownLife(world, request, (one) => challengeOf(one, id) !== undefined);
    const challenge = challengeOf(life, id) as Challenge;
    // Throws on a refused decision, so the change is announced only when one was made.
    decide(world, life, challenge, fieldsOf(request.body));
    lives.changed(life);
    return recordOf(challenge);
  });
}
