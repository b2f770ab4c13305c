/*
 * Small checks that ride routes share: whose ride the path names, and whether the request carries
 * an idempotency key.
 */
import type { FastifyRequest } from 'fastify';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import type { Ride } from '../ride';
import { rides } from '../rides';

/** The ride that the path names, for its own passenger only. */
export function rideOfRequest(world: World, request: FastifyRequest): Ride {
  const ride = rides(world).get((request.params as { id: string }).id);
  // A ride that doesn't exist has no personId either, so it gets the same 404 as somebody else's
  // ride.
  if (ride?.personId !== passengerOf(world, request).id) throw new Refusal(404, 'ride_not_found');
  return ride;
}

export function requiredKey(request: FastifyRequest): string {
  const key = request.headers['idempotency-key'];
  if (typeof key !== 'string' || key === '') throw new Refusal(422, { code: 'idempotency_key_required' });
  return key;
}
