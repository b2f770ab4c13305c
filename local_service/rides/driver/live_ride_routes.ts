/*
 * Adds the passenger's routes for a ride under way. Each first finds the person or the ride that
 * the request stands for. A position is only passed on to the ride's room, while an answer to the
 * driver and a report of leaving the car change the ride itself.
 */
import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { requiredKey, rideOfRequest } from '../ordering/ride_requests';
import { asksToEndEarly, isRunning, type Ride } from '../ride';
import { goOn, noticeDeadlines } from '../ride_life';
import { rideRecord } from '../ride_record';
import { rides } from '../rides';
import { tellRideRoom } from './ride_room';
import { pickupWaitRecord } from './waits';

type OwnPosition = { lat?: unknown; lon?: unknown; ride_id?: string; ts?: unknown };
type EarlyEndAnswer = { response?: string; request_id?: string };

/** What a passenger reads and says while a driver has their ride. */
export function registerLiveRide(app: FastifyInstance, world: World): void {
  const held = rides(world);

  app.get('/api/rides/:id/wait_passenger', async (request) =>
    pickupWaitRecord(rideOfRequest(world, request), world.clock.now()),
  );

  app.post<{ Body: OwnPosition }>('/api/passenger/location', async (request) => {
    const person = passengerOf(world, request);
    const { lat, lon, ride_id = '', ts = world.clock.now() / 1000 } = request.body ?? {};
    if (typeof lat !== 'number' || typeof lon !== 'number') throw new Refusal(422, { code: 'location_invalid' });
    const ride = held.get(ride_id);
    // A position for an unknown ride, someone else's or one that isn't running is dropped, and the
    // answer is `ok` all the same.
    if (ride?.personId === person.id && isRunning(ride)) {
      const frame = { type: 'ride.participant.location', role: 'passenger', actor_id: person.id, lat, lon, ts };
      tellRideRoom(world, ride, frame);
    }
    return { ok: true };
  });

  app.post<{ Body: EarlyEndAnswer }>('/api/rides/:id/early_complete/respond', async (request, reply) => {
    const ride = rideOfRequest(world, request);
    requiredKey(request);
    const { response, request_id } = request.body ?? {};
    if (response !== 'yes' && response !== 'not_now') throw new Refusal(422, { code: 'response_invalid' });
    // Must come before the check: it closes a request whose time is up, so that a late yes gets
    // the 409.
    noticeDeadlines(held, ride);
    if (!asksToEndEarly(ride) || ride.earlyEnd?.id !== request_id) {
      return reply.code(409).send({ detail: { code: 'early_complete_not_pending' }, ride: rideRecord(world, ride) });
    }
    // A yes moves the ride on to its end. With `not_now` the request is cleared, and the car,
    // which stands while it is open, can drive again.
    if (response === 'yes') goOn(held, ride);
    else held.change(ride, 'halt', { earlyEnd: null });
    return { ride: rideRecord(world, ride) };
  });

  app.get('/api/rides/:id/passenger-exit', async (request) => claimOf(rideOfRequest(world, request)));

  app.post('/api/rides/:id/passenger-exit', async (request) => {
    const ride = rideOfRequest(world, request);
    if (ride.status !== 'in_progress' || !ride.dropoffArrival) throw new Refusal(409, { code: 'not_at_dropoff' });
    // The first report stands; a repeated post gets the same id and time back.
    if (!ride.exitClaim) held.change(ride, 'halt', { exitClaim: { id: world.random.uuid(), at: world.clock.iso() } });
    return claimOf(ride);
  });
}

const claimOf = ({ id, exitClaim }: Ride) => ({
  claim: exitClaim && { id: exitClaim.id, ride_id: id, status: 'reported', reported_at: exitClaim.at },
});
