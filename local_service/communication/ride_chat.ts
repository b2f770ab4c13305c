/*
 * Carries the talk between a ride's passenger and driver: chat over HTTP, a socket that announces
 * new messages, and another that passes call signals across. `serve` sets up the same routes for
 * both roles, and `rideOf` settles which ride a request may use. Messages and open sockets share
 * one part of the world. A chat message goes through `write`, which stores it and then announces
 * it; a call frame goes through `relay` and is not stored.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { WebSocket } from 'ws';
import { capabilitiesOf } from '../accounts/capabilities';
import { people } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { runningRideOf } from '../rides/driver/ride_operations';
import { hasDriver, type Ride } from '../rides/ride';
import { rides } from '../rides/rides';
import type { World } from '../world';

type Role = 'passenger' | 'driver';
type Channel = 'messages' | 'call';
type Listener = { socket: WebSocket; rideId: string; channel: Channel; role: Role };

type ChatMessage = {
  id: string;
  client_message_id: string;
  ride_id: string;
  sender_role: Role;
  sender_user_id: string;
  body: string;
  created_at: string;
};

/**
 * `world.part` is asked with this same function wherever the state is needed, so that the readers
 * and writers here meet in one place.
 */
const create = () => ({ messages: [] as ChatMessage[], listeners: new Set<Listener>() });

/** Who has which socket of a ride open. */
export const listenersOf = (world: World, rideId: string, channel: Channel): Listener[] =>
  [...world.part(create).listeners].filter((listener) => listener.rideId === rideId && listener.channel === channel);

const messagesOf = (world: World, ride: Ride) =>
  world.part(create).messages.filter(({ ride_id }) => ride_id === ride.id);

function write(world: World, ride: Ride, role: Role, text: unknown, clientId?: unknown): ChatMessage {
  const body = String(text ?? '').trim();
  if (!body) throw new Refusal(422, 'message_required');
  // Checked before the search for a repeat, so resending a message once the ride has no driver is
  // refused, even if the first attempt was stored.
  if (!hasDriver(ride) || !ride.driver) throw new Refusal(409, 'ride_chat_closed');
  // A phone that sends 'a1' twice for one ride gets the held message back, with no second entry
  // and no second frame.
  const sent = clientId ? messagesOf(world, ride).find((held) => held.client_message_id === clientId) : undefined;
  if (sent) return sent;
  const message: ChatMessage = {
    id: world.random.uuid(),
    client_message_id: String(clientId ?? world.random.uuid()),
    ride_id: ride.id,
    sender_role: role,
    sender_user_id: role === 'driver' ? ride.driver.id : ride.personId,
    body,
    created_at: world.clock.iso(),
  };
  world.part(create).messages.push(message);
  const frame = JSON.stringify({ type: 'ride.chat_message', ride_id: ride.id, message });
  // Both roles are told, the sender included, so the sender's other open pages stay current.
  for (const { socket } of listenersOf(world, ride.id, 'messages')) socket.send(frame);
  return message;
}

/** A signal goes to the other side only, with the ride and the sender as the service knows them. */
function relay(world: World, { rideId, role }: Listener, frame: string): void {
  let signal: object;
  try {
    // The service's own fields are spread last and so replace any `ride_id` or `from_role` in the
    // frame. A frame that is not JSON is dropped.
    signal = { ...JSON.parse(frame), ride_id: rideId, from_role: role };
  } catch {
    return;
  }
  for (const other of listenersOf(world, rideId, 'call')) {
    if (other.role !== role) other.socket.send(JSON.stringify(signal));
  }
}

/** The chat and the call signals of a ride: the passenger's under the API, the driver's beside the driver's page. */
export function registerRideChat(app: FastifyInstance, world: World): void {
  // The driver's routes have no session: `person` is null for them, and the checks of ownership
  // and capability apply to the passenger alone.
  function rideOf(request: FastifyRequest, role: Role): Ride {
    const person = role === 'passenger' ? passengerOf(world, request) : null;
    const ride = rides(world).get((request.params as { id: string }).id);
    if (!ride || (person && ride.personId !== person.id)) throw new Refusal(404, 'ride_not_found');
    if (person && !capabilitiesOf(person).active_ride_message.allowed) throw new Refusal(403, 'Verification required');
    return ride;
  }

  function serve(scope: FastifyInstance, path: string, role: Role): void {
    // Answers with the newest messages in the order they were written: `limit=10` gives the last
    // ten, and a missing, zero or non-numeric limit gives 50.
    scope.get<{ Querystring: { limit?: string } }>(`${path}/messages`, async (request) => ({
      messages: messagesOf(world, rideOf(request, role)).slice(-(Number(request.query.limit) || 50)),
    }));

    scope.post<{ Body: Partial<ChatMessage> | undefined }>(`${path}/messages`, async (request) =>
      write(world, rideOf(request, role), role, request.body?.body, request.body?.client_message_id),
    );

    for (const channel of ['messages', 'call'] as const) {
      // Runs before the upgrade, so a refused client gets an HTTP status instead of a socket that
      // opens and closes.
      const preValidation = async (request: FastifyRequest) => void rideOf(request, role);
      scope.get<{ Params: { id: string } }>(
        `${path}/${channel}/ws`,
        { websocket: true, preValidation },
        (socket, request) => {
          const { listeners } = world.part(create);
          const listener = { socket, rideId: request.params.id, channel, role };
          listeners.add(listener);
          socket.on('close', () => listeners.delete(listener));
          // The messages channel speaks in one direction: what a client sends there is not read,
          // and writing goes through the POST route.
          if (channel === 'call') socket.on('message', (frame) => relay(world, listener, String(frame)));
        },
      );
    }
  }

  // A registered scope runs after the plugins registered before it have loaded, which websocket
  // routes depend on.
  app.register(async (scope) => {
    serve(scope, '/api/rides/:id', 'passenger');
    serve(scope, '/control/driver/rides/:id', 'driver');
  });

  // Read from disk at each request, so an edited page shows on reload without a restart.
  const page = (name: string) => readFileSync(join(__dirname, 'driver_page', name));
  app.get('/control/driver', async (_request, reply) => reply.type('text/html').send(page('index.html')));
  for (const script of ['chat.js', 'call.js']) {
    app.get(`/control/driver/${script}`, async (_request, reply) => reply.type('text/javascript').send(page(script)));
  }
  app.get('/control/driver/rides', async () =>
    people(world)
      .all()
      .flatMap((person) => {
        // An empty array adds nothing to the flattened list, which leaves out people without a
        // running ride or without a driver.
        const ride = rides(world).runningOf(person);
        return ride?.driver ? { id: ride.id, passenger: person.fullName, driver: ride.driver.fullName } : [];
      }),
  );

  // Uses the same `write` as the routes, so listeners are told and an empty text is refused. No
  // client id is passed, so running it twice writes two messages.
  world.operations.add(
    'driver_writes',
    "The driver writes into the chat of a passenger's ride",
    { phone: '+12695550100', text: 'I am at the corner, by the bakery.' },
    ({ phone, text = 'I am at the corner, by the bakery.' }) =>
      write(world, runningRideOf(world, phone), 'driver', text),
  );
}
