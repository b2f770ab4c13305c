/*
 * Keeps the open sockets of passengers, mapped to their owners' ids, and sends events down them.
 * Status changes arrive through the rides listener, while two operations send events by hand. They
 * all go through `tell`, which reaches each socket of the person, so two open apps both hear it,
 * and returns how many were told.
 */
import type { FastifyInstance } from 'fastify';
import type { WebSocket } from 'ws';
import { type Person, requiredPerson } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { rides } from '../rides/rides';
import type { World } from '../world';

const create = () => new Map<WebSocket, string>();

/** The channel on which a passenger hears of their rides and reservations. */
export function registerPassengerSocket(app: FastifyInstance, world: World): void {
  const channels = world.part(create);
  const tell = (personId: string, event: object) => {
    let told = 0;
    for (const [socket, owner] of channels) {
      if (owner !== personId) continue;
      socket.send(JSON.stringify(event));
      told += 1;
    }
    return { told };
  };

  app.register(async (scope) => {
    scope.get('/ws/passenger', { websocket: true }, (socket, request) => {
      let person: Person;
      try {
        person = passengerOf(world, request);
      } catch {
        // The socket is already open here, so the refusal is a close code from the range left to
        // applications instead of an HTTP status.
        socket.close(4401, 'unauthorized');
        return;
      }
      channels.set(socket, person.id);
      socket.on('close', () => channels.delete(socket));
    });
  });

  const statuses = new Map<string, string>();
  rides(world).listen((ride, event) => {
    if (event !== 'status') return;
    // Must be read before the status is stored below. A reservation first heard of as 'accepted'
    // sends `ride.reservation_activated`, and its next status sends `ride.status`. One first heard
    // of as cancelled was not activated.
    const wasReserved =
      statuses.get(ride.id) === undefined && ride.dispatchType === 'reservation' && ride.status !== 'cancelled';
    statuses.set(ride.id, ride.status);
    tell(ride.personId, {
      type: wasReserved ? 'ride.reservation_activated' : 'ride.status',
      ride_id: ride.id,
      status: ride.status,
    });
  });

  world.operations.add(
    'ride_event',
    "Sends an event of a ride over the passenger's channel, whatever the ride really does",
    { phone: '+12695550100', type: 'ride.status', ride_id: 'a ride', status: 'accepted' },
    ({ phone, ...event }) => tell(requiredPerson(world, phone).id, event),
  );
  world.operations.add(
    'reservation_popup',
    "Tells a passenger about their reservation's driver: 'driver_committed', 'driver_released' or 'driver_no_show'",
    { phone: '+12695550100', news: 'driver_committed', message: 'Daler will drive you tomorrow at 08:30.' },
    ({ phone, news = 'driver_committed', message, ride_id = world.random.uuid() }) =>
      tell(requiredPerson(world, phone).id, { type: `reservation.${news}`, ride_id, message }),
  );
}
