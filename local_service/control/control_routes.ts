/*
 * Gives a developer a view of the running service and a way to steer it. `GET /control` describes
 * the state and the operations, and `POST /control/:name` runs an operation by its name with the
 * body as its input. The operations added here change the clock, the switches and the sockets.
 * Each comes with a description and an example input, from which the control page builds its
 * forms.
 */
import type { FastifyInstance } from 'fastify';
import { people } from '../accounts/people';
import { Refusal } from '../refusal';
import { rides } from '../rides/rides';
import type { Switch } from '../switches';
import type { World } from '../world';
import { CONTROL_PAGE } from './control_page';

/** The developer's own side of the service: what the company's back end never had. */
export function registerControl(app: FastifyInstance, world: World): void {
  const overview = () => ({
    now: world.clock.iso(),
    speed: world.clock.speed,
    passengers: people(world)
      .all()
      .map((person) => {
        const { fullName, phone, password, recoveryCode } = person;
        // The fields are picked one by one, so a new field of a person doesn't show up here by
        // itself. `ride` is null when no ride is running.
        return { fullName, phone, password, recoveryCode, ride: rides(world).runningOf(person)?.status ?? null };
      }),
    switches: world.switches.list(),
    operations: world.operations.list(),
  });
  app.get('/control', async (request, reply) => {
    // One address answers with a page or with JSON, so caches must tell the two apart by `accept`,
    // and a stored copy would show an old state.
    reply.header('vary', 'accept').header('cache-control', 'no-store');
    if (!request.headers.accept?.includes('text/html')) return overview();
    return reply.type('text/html; charset=utf-8').send(CONTROL_PAGE);
  });
  app.get('/control/requests', async () => world.requests);
  app.post<{ Params: { name: string } }>('/control/:name', async (request) => ({
    result: (await world.operations.run(request.params.name, request.body ?? {})) ?? null,
  }));

  const { operations, clock, switches } = world;
  operations.add(
    'switch',
    'What happens to the next matching requests: delayMs, refuse, dropReply, expireTokens',
    { match: 'POST /api/rides/', times: 1, dropReply: true },
    (entry: Switch) => switches.add(entry),
  );
  operations.add('clear_switches', 'Forgets every switch', {}, () => switches.clear());
  operations.add('advance', 'Moves the time of day ahead', { ms: 60000 }, ({ ms }) => {
    clock.advance(ms);
    return clock.iso();
  });
  operations.add('speed', 'Makes drivers and other events come this many times sooner', { speed: 10 }, ({ speed }) => {
    // Written as a negation so that NaN and a missing speed are refused too, which `speed <= 0`
    // would let through.
    if (!(speed > 0)) throw new Refusal(422, 'The speed must be above 0.');
    clock.speed = speed;
  });

  // Shared by the hook and the `cut_sockets` operation: the hook turns away new upgrades, while
  // the operation ends the sockets that are already open.
  let socketsCut = false;
  app.addHook('onRequest', async (request) => {
    if (socketsCut && request.headers.upgrade) throw new Refusal(503, 'sockets_cut');
  });
  operations.add(
    'cut_sockets',
    'Breaks every socket and refuses new ones, until `cut` is false',
    { cut: true },
    ({ cut = true }) => {
      // Set before the sockets are ended, so a client that reconnects at once is already refused.
      socketsCut = cut;
      if (cut) for (const socket of app.websocketServer.clients) socket.terminate();
    },
  );
}
