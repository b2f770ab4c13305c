/*
 * Serves the route that a driver's car is following and adds operations that disturb it: a wrong
 * turn, a silent stretch and alternatives. A listener on all ride events keeps the edition of the
 * route up to date, and the GET route answers with that edition, its narration and its
 * annotations. The revision of the edition serves as etag, so a client that polls gets the whole
 * answer only after the route has changed.
 */
import type { FastifyInstance } from 'fastify';
import { tripOver } from '../../src/platform/offline_routing/trip';
import type { Way } from '../../src/platform/offline_routing/way_search';
import { Refusal } from '../refusal';
import { runningRideOf } from '../rides/driver/ride_operations';
import { rideOfRequest } from '../rides/ordering/ride_requests';
import { hasDriver } from '../rides/ride';
import { rides } from '../rides/rides';
import type { World } from '../world';
import { activeRouteOf, leaveRoute, offerAlternatives } from './active_route';
import { annotationsOf } from './annotations';

export function registerActiveRoute(app: FastifyInstance, world: World): void {
  // An edition begins where the car was when its target changed, not where it is when somebody asks.
  rides(world).listen((ride) => {
    // Called for its effect of publishing a new edition when one is due. The condition matters:
    // without a leg or driver `activeRouteOf` throws, and that would break off the change that was
    // being told to the listeners.
    if (ride.leg && hasDriver(ride)) activeRouteOf(ride);
  });

  app.get<{ Params: { id: string }; Querystring: { language?: string } }>(
    '/api/routing/rides/:id/active',
    async (request, reply) => {
      const ride = rideOfRequest(world, request);
      const { revision, targetKind, way, alternates } = activeRouteOf(ride);
      reply.header('etag', `"${revision}"`);
      // Progress of the car alone keeps the revision, so polls along an unchanged route end here,
      // before any narration is worked out.
      if (request.headers['if-none-match'] === `"${revision}"`) return reply.code(304).send();
      const narrated = (one: Way) => ({
        trip: tripOver([one], { costing: 'auto', language: request.query.language ?? 'en-US' }),
      });
      // `_meta` is taken out because the answer has a single one, which joins these counts with
      // the revision and the target.
      const { _meta, ...annotations } = annotationsOf(way, ride.town);
      return {
        ...narrated(way),
        alternates: alternates.map(narrated),
        ...annotations,
        _meta: { ..._meta, active_route_revision: revision, active_route_target_kind: targetKind },
      };
    },
  );

  const { operations } = world;
  operations.add(
    'driver_leaves_route',
    'The driver turns into another street; the route follows when the car has gone these metres along it',
    { phone: '+12695550100', metres: 250 },
    ({ phone, metres = 250 }: { phone: string; metres?: number }) => leaveRoute(runningRideOf(world, phone), metres),
  );
  operations.add(
    'driver_in_tunnel',
    'The car drives on, but reports no position for these seconds; 0 brings it out',
    { phone: '+12695550100', seconds: 25 },
    ({ phone, seconds = 25 }: { phone: string; seconds?: number }) => {
      const { leg } = runningRideOf(world, phone);
      if (!leg) throw new Refusal(409, 'No driver has taken this ride yet.');
      // A moment on the service's clock in milliseconds: 25 seconds give now plus 25000, and 0
      // gives the present moment, so the silence is over at once.
      leg.silentUntil = world.clock.now() + seconds * 1000;
    },
  );
  operations.add(
    'route_has_alternatives',
    'The route gets other ways that part from it ahead of the car',
    { phone: '+12695550100' },
    ({ phone }: { phone: string }) => ({ ways: offerAlternatives(runningRideOf(world, phone)).alternates.length }),
  );
}
