/*
 * Finds the order that a request is about and refuses requests that don't fit its present state.
 * Lookups go through ownLife, which ties each order to the person making the request; decisionOn
 * and requireSame then compare what the client saw with what holds now. Failures are thrown as
 * refusals, so callers go on only with a matching order and body.
 */
import type { FastifyRequest } from 'fastify';
import { type Fields, fieldsOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { type Assignment, type OrderLife, orderLives } from './life';

export const conflict = (code: string) => new Refusal(409, { code });
export const missing = (code: string) => new Refusal(404, { code });

export const paramOf = (request: FastifyRequest, name: string): string => String(fieldsOf(request.params)[name]);

/** Another buyer's order is as absent as one that never was. */
export function ownLife(world: World, request: FastifyRequest, isMeant: (life: OrderLife) => boolean): OrderLife {
  const buyer = passengerOf(world, request);
  const life = orderLives(world).all().find(isMeant);
  if (!life || life.buyerId !== buyer.id) throw missing('ORDER_NOT_FOUND');
  return life;
}

export const lifeOfRequest = (world: World, request: FastifyRequest): OrderLife =>
  ownLife(world, request, (life) => life.id === paramOf(request, 'order'));

export function assignmentOfRequest(
  world: World,
  request: FastifyRequest,
  param = 'assignment',
): [OrderLife, Assignment] {
  const life = ownLife(world, request, (one) => one.assignment?.id === paramOf(request, param));
  // The cast holds because the lookup matched on the assignment's own id.
  return [life, life.assignment as Assignment];
}

/** Refuses a decision that was made on something else than what holds now. */
export function requireSame(body: Fields, now: Fields, code: string): void {
  // The comparison is strict: a revision sent as "3" doesn't match 3, and a field left out matches
  // only where the present value is undefined too.
  if (Object.entries(now).some(([name, value]) => body[name] !== value)) throw conflict(code);
}

/** The body of a decision about a running order at its present revision. */
export function decisionOn(life: OrderLife, request: FastifyRequest, revisionField = 'order_revision'): Fields {
  const body = fieldsOf(request.body);
  // Cancellation is checked first, so the client hears of it rather than of a stale revision.
  if (life.cancelled) throw conflict('ORDER_CANCELLED');
  const now = { context_generation: life.contextGeneration, [revisionField]: life.revision };
  requireSame(body, now, 'ORDER_REVISION_STALE');
  return body;
}

export function requireOrdererPays(life: OrderLife): void {
  if (life.recipient?.pays) throw conflict('RECIPIENT_PAYER_GOODS_CONSENT_REQUIRED');
}
