import type { FastifyInstance } from 'fastify';
import { people } from '../accounts/people';
import type { Switch } from '../switches';
import type { World } from '../world';

/** The developer's own side of the service: what the company's back end never had. */
export function registerControl(app: FastifyInstance, world: World): void {
  app.get('/control', async () => ({
    now: world.clock.iso(),
    speed: world.clock.speed,
    passengers: people(world)
      .all()
      .map(({ fullName, phone, password, recoveryCode }) => ({ fullName, phone, password, recoveryCode })),
    switches: world.switches.list(),
    operations: world.operations.list(),
  }));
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
    clock.speed = speed;
  });
}
