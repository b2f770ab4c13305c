/*
 * Tells the apps that something changed and leaves it to them to read the new data. `wake` sends
 * an object's id and revision to its person's open sockets; `mapChanged` moves the public map's
 * generation, which is read over HTTP. The world's Changes object holds the sockets and both
 * counters.
 */
import type { FastifyInstance } from 'fastify';
import type { WebSocket } from 'ws';
import { passengerOf } from '../../accounts/sessions';
import { sha256 } from '../../sha256';
import type { World } from '../../world';

/** What the apps hear of changes: a wake for a person's own objects, and a generation for the public map. */
export class Changes {
  readonly sockets = new Map<WebSocket, string>();
  lastEventId = 0;
  private mapChanges = 0;

  wake(personId: string, objectId: string, revision: number): void {
    // Counts even when the person has no socket open, so the number in the next greeting shows
    // that there were events in between.
    this.lastEventId += 1;
    const packet = { event_id: this.lastEventId, object_id: objectId, revision, version: 1, requires_readback: true };
    for (const [socket, owner] of this.sockets) {
      if (owner === personId) socket.send(JSON.stringify({ type: 'orva.protocol.changed', ...packet }));
    }
  }

  mapChanged(): void {
    this.mapChanges += 1;
  }

  mapGeneration(): string {
    // Good for telling equal from different, not older from newer.
    return sha256(String(this.mapChanges));
  }
}

const create = () => new Changes();
export const changes = (world: World): Changes => world.part(create);

export function registerChanges(app: FastifyInstance, world: World): void {
  const all = changes(world);

  app.get<{ Querystring: Record<string, string> }>('/api/kelvo/commerce-map/changes', async (request) => {
    const { projection, country_code = null, city_id = null, business_id = null } = request.query;
    const scope = { country_code, city_id, business_id };
    return { actor_user_id: passengerOf(world, request).id, projection, scope, generation: all.mapGeneration() };
  });

  app.register(async (scope) => {
    scope.get('/ws/kelvo/protocol', { websocket: true }, (socket, request) => {
      try {
        // passengerOf throws when there is no session, so a refused socket gets no entry in the
        // map.
        all.sockets.set(socket, passengerOf(world, request).id);
      } catch {
        socket.close(4401, 'unauthorized');
        return;
      }
      socket.on('close', () => all.sockets.delete(socket));
      socket.on('message', () => socket.send('{"type":"pong"}'));
      // Sent once the socket is in the map: events up to this number are past, and later ones will
      // arrive here.
      socket.send(JSON.stringify({ type: 'orva.protocol.ready', last_event_id: all.lastEventId }));
    });
  });

  world.operations.add('market_map_changed', "Makes the buyers' apps read the marketplace's map again", {}, () =>
    all.mapChanged(),
  );
}
