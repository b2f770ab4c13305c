import type { FastifyInstance } from 'fastify';
import type { WebSocket } from 'ws';
import type { World } from '../../world';
import { rideOfRequest } from '../ordering/ride_requests';
import { isOver, type Ride } from '../ride';
import { type RideEvent, rides } from '../rides';
import { driverFix } from './car';
import { runningRideOf } from './ride_operations';

/** The open sockets, each with the id of its ride. */
const create = () => new Map<WebSocket, string>();

export function tellRideRoom(world: World, ride: Ride, message: object): { told: number } {
  const listening = [...world.part(create)].filter(([, rideId]) => rideId === ride.id);
  for (const [socket] of listening) socket.send(JSON.stringify({ ride_id: ride.id, ...message }));
  return { told: listening.length };
}

/** The channel of one ride: where its driver and its passenger are, and that something about it has changed. */
export function registerRideRoom(app: FastifyInstance, world: World): void {
  const sockets = world.part(create);

  app.register(async (scope) => {
    scope.get('/ws/ride/:id', { websocket: true }, (socket, request) => {
      try {
        sockets.set(socket, rideOfRequest(world, request).id);
      } catch {
        socket.close(4401, 'unauthorized');
        return;
      }
      socket.on('close', () => sockets.delete(socket));
    });
  });

  rides(world).listen((ride, event) => {
    for (const message of messagesOf(ride, event, world.clock.now())) tellRideRoom(world, ride, message);
  });

  world.operations.add(
    'ride_room_event',
    "Sends a message into the room of a passenger's ride, whatever the ride really does",
    { phone: '+12695550100', type: 'ride.route.updated' },
    ({ phone, ...message }) => tellRideRoom(world, runningRideOf(world, phone), message),
  );
}

function messagesOf(ride: Ride, event: RideEvent, nowMs: number): object[] {
  const { status, version } = ride;
  // The app reads a running ride again only for a route event; a bare status would wait for its next poll.
  const updated = { type: 'ride.route.updated', version };
  switch (event) {
    case 'driver_moved': {
      const fix = driverFix(ride, nowMs);
      return fix ? [{ type: 'ride.participant.location', role: 'driver', actor_id: ride.driver?.id, ...fix }] : [];
    }
    case 'status':
      return [{ type: 'ride.status', status, version }, ...(isOver(ride) ? [] : [updated])];
    case 'stop_completed':
      return [{ type: 'ride.stop_completed', version }];
    default:
      return [updated];
  }
}
