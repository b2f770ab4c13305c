/*
 * Holds the event streams of simulated phones, stored by response with the token they connected
 * with, and lets an operation write to those whose token belongs to the passenger. Nothing is
 * queued, so a phone must be connected before the push is sent.
 */
import type { ServerResponse } from 'node:http';
import type { FastifyInstance } from 'fastify';
import { requiredPerson } from '../accounts/people';
import { sessions } from '../accounts/sessions';
import type { World } from '../world';

const create = () => new Map<ServerResponse, string>();

/** Stands for the platform's push service: simulated phones wait here for what is sent to their tokens. */
export function registerPushes(app: FastifyInstance, world: World): void {
  const phones = world.part(create);

  app.get<{ Querystring: { token?: string } }>('/control/pushes', (request, reply) => {
    // Fastify leaves the response alone from here, so the stream can stay open.
    reply.hijack();
    const { raw } = reply;
    raw.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
    // A line starting with a colon is a comment in an event stream: it starts the body without
    // causing an event.
    raw.write(':\n\n');
    phones.set(raw, request.query.token ?? '');
    raw.on('close', () => phones.delete(raw));
  });

  world.operations.add(
    'push',
    "Sends a push to a passenger's phones; `data` is what the app reads when it is tapped",
    {
      phone: '+12695550100',
      title: 'Your driver has arrived',
      body: 'A white Toyota Camry waits for you.',
      data: { type: 'ride_status', ride_id: 'a ride', status: 'driver_arrived' },
    },
    ({ phone, ...push }) => {
      const tokens = sessions(world).pushTokensOf(requiredPerson(world, phone).id);
      const reached = [...phones].filter(([, token]) => tokens.includes(token));
      // The blank line ends the event. JSON escapes line breaks, so the push stays on one data
      // line.
      for (const [raw] of reached) raw.write(`data: ${JSON.stringify(push)}\n\n`);
      return { told: reached.length };
    },
  );
}
