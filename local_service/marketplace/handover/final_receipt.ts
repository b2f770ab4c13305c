/*
 * Closes a delivery with a six-digit code that the buyer shows and the courier enters. A POST
 * issues the code while the assignment is at handoff, the show route reveals it, and takeCode
 * checks the digits and hands the order over. Digits reach takeCode from a simulated courier's
 * move or from an operation, and both use the one map of codes.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf } from '../../../src/toolkit/lenient_values';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { handOver } from '../order_life/delivery/delivery';
import { type OrderLife, orderLives } from '../order_life/life';
import { move, otherMoves } from '../order_life/moves';
import { newestOrderOf } from '../order_life/order_operations';
import { assignmentOfRequest, conflict, requireSame } from '../order_life/requests';
import { type Code, challengeRecord, enterCode, isOpen, issueCode, showCode } from './codes';

/** A readback repeats the id under this name. */
const PATH = '/api/kelvo/protocol/assignments/:assignment_id/final';

export function registerFinalReceipt(app: FastifyInstance, world: World): void {
  // One code per order: issuing again overwrites the entry, so the earlier digits stop working.
  const codes = new Map<OrderLife, Code>();

  function takeCode(life: OrderLife, digits: unknown): boolean {
    const code = codes.get(life);
    // The code's own id is passed back, so just the digits, the deadline and the number of tries
    // decide. Without an issued code this is false.
    const accepted = enterCode(world, code, code?.id, digits);
    if (accepted) handOver(world, life);
    else orderLives(world).changed(life);
    return accepted;
  }

  app.get(PATH, async (request) => {
    const [life, assignment] = assignmentOfRequest(world, request, 'assignment_id');
    return {
      assignment_id: assignment.id,
      state: assignment.state,
      confirmation_id: assignment.confirmationId,
      challenge: challengeRecord(world, codes.get(life)),
      recipient_kind: life.recipient ? 'THIRD_PARTY' : 'SELF',
      server_as_of: world.clock.iso(),
      courier: { display_name: assignment.courier.name },
      packages: life.lines.map(({ id }) => ({ line_id: id })),
    };
  });

  app.post(PATH, async (request) => {
    const [life, assignment] = assignmentOfRequest(world, request, 'assignment_id');
    requireSame(fieldsOf(request.body), { context_generation: life.contextGeneration }, 'BUYER_CONTEXT_STALE');
    // The state is checked before issuing, so a refused request leaves an existing code in place.
    if (assignment.state !== 'HANDOFF_PENDING') throw conflict('DELIVERY_NOT_AT_HANDOFF');
    codes.set(life, issueCode(world, 'FINAL_DELIVERY_RECEIPT'));
    orderLives(world).changed(life);
    return { assignment_id: assignment.id, challenge: challengeRecord(world, codes.get(life)) };
  });

  app.get(`${PATH}/show`, async (request) => {
    const [life] = assignmentOfRequest(world, request, 'assignment_id');
    // With a third-party recipient the buyer can't display the code.
    if (life.recipient) throw conflict('CODE_BELONGS_TO_RECIPIENT');
    const shown = await showCode(world, codes.get(life));
    orderLives(world).changed(life);
    return shown;
  });

  // The move is offered once the buyer has shown the code, and disappears when the code is used,
  // expired or locked.
  otherMoves(world).push((life) => {
    const code = codes.get(life);
    if (!code?.wasShown || !isOpen(world, code)) return [];
    return move(`The courier enters the code of challenge ${code.id}`, 12, () => takeCode(life, code.digits));
  });

  world.operations.add(
    'delivery_enter_code',
    "The courier types the buyer's receipt code",
    { phone: '+992901234567', code: '123456' },
    ({ phone, code }) => {
      // A refused entry still counts: after five wrong ones even the right digits get this 409.
      if (!takeCode(newestOrderOf(world, phone), code)) throw new Refusal(409, 'This is not the current code.');
    },
  );
}
