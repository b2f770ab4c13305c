/*
 * Starts the whole local service: one Fastify app with the route groups of `ROUTES`, and one
 * `World` that they share as their state. A request first meets the hook that applies switches,
 * then its route; failures become JSON with a `detail`, and replies carry the world's time as
 * their date. Parsers, error handler and hooks are set up before the routes, the static files and
 * the answer for unknown addresses after them. The extra fronts open once the app listens, because
 * they are given its server.
 */
import { existsSync } from 'node:fs';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import fastifyStatic from '@fastify/static';
import fastifyWebsocket from '@fastify/websocket';
import fastify, { type FastifyInstance } from 'fastify';
import { registerAccess } from './accounts/access_routes';
import { registerCurrentUser } from './accounts/current_user_routes';
import { registerMobileSession } from './accounts/session_routes';
import { registerSignIn } from './accounts/sign_in_routes';
import { registerVerification } from './accounts/verification_routes';
import { registerAgentNotices } from './communication/agent_notices';
import { registerInbox } from './communication/inbox_routes';
import { registerPassengerSocket } from './communication/passenger_socket';
import { registerPushes } from './communication/pushes';
import { registerRideChat } from './communication/ride_chat';
import { registerRideCheck } from './communication/ride_check';
import { registerUploads } from './communication/upload_routes';
import { registerControl } from './control/control_routes';
import { registerMapArtifacts } from './map_packs/map_artifact_routes';
import { registerMarketplace } from './marketplace/routes';
import { isAppPage, openMarketplaceFront } from './marketplace_front';
import { registerBonusRewards } from './payments/bonus_reward_routes';
import { registerBonus } from './payments/bonus_routes';
import { registerBonusSplit } from './payments/bonus_split_routes';
import { registerPastRides } from './payments/past_rides';
import { registerPayments } from './payments/payment_routes';
import { registerSettlement } from './payments/settlement_routes';
import { Refusal } from './refusal';
import { registerReleases } from './releases/release_routes';
import { registerCancellation } from './rides/changes/cancellation';
import { registerFareChanges } from './rides/changes/fare_change_routes';
import { registerLiveRide } from './rides/driver/live_ride_routes';
import { registerRideOperations } from './rides/driver/ride_operations';
import { registerRideRoom } from './rides/driver/ride_room';
import { registerAvailability } from './rides/ordering/availability_routes';
import { registerPilot } from './rides/ordering/pilot_routes';
import { registerPreRide } from './rides/ordering/pre_ride_routes';
import { registerReservations } from './rides/reservations';
import { registerRides } from './rides/ride_routes';
import { registerActiveRoute } from './routing/active_route_routes';
import { registerRouting } from './routing/routing_routes';
import { keepAnswersByKey } from './stored_answers';
import { registerAirports } from './town/airport_routes';
import { registerAppContext } from './town/app_context_routes';
import { registerGeocoding } from './town/geocoding_routes';
import { registerTrustedDrivers } from './trusted_drivers/trusted_driver_routes';
import { World } from './world';

/** Leaves the ports after the service's own: a phone's development build takes whatever is at 8081 for its Metro. */
export const frontPorts = (port: number) =>
  port === 0 ? { marketplace: 0, workbench: 0 } : { marketplace: port + 10, workbench: port + 11 };

/** Each answers for the endpoints of one subject, under the full paths that the app calls. */
const ROUTES: Array<(app: FastifyInstance, world: World) => void> = [
  registerControl,
  // Before the sockets: a ride is settled when they tell of its end.
  registerSettlement,
  registerMobileSession,
  registerSignIn,
  registerAccess,
  registerCurrentUser,
  registerVerification,
  registerAppContext,
  registerReleases,
  registerRouting,
  registerMapArtifacts,
  registerGeocoding,
  registerRides,
  registerRideOperations,
  registerLiveRide,
  registerRideRoom,
  registerActiveRoute,
  registerFareChanges,
  registerCancellation,
  registerAvailability,
  registerAirports,
  registerUploads,
  registerInbox,
  registerAgentNotices,
  registerRideCheck,
  registerRideChat,
  registerBonus,
  registerBonusRewards,
  registerPreRide,
  registerPayments,
  registerBonusSplit,
  registerTrustedDrivers,
  registerPilot,
  registerPassengerSocket,
  registerPushes,
  registerReservations,
  registerPastRides,
  registerMarketplace,
];

/**
 * What a caller holds of a running service. `world` is the very object the routes work on, so a
 * change to it shows in the next answer.
 */
export type LocalService = {
  url: string;
  /** Where the same app runs as the marketplace's edition; null without a built app. */
  marketplaceUrl: string | null;
  /**
   * Null when no workbench folder was given.
   */
  workbenchUrl: string | null;
  /**
   * The port really in use; it differs from the one asked for when that was 0.
   */
  port: number;
  world: World;
  server: Server;
  close(): Promise<void>;
};

export async function startLocalService(options: {
  port: number;
  host?: string;
  /** The built app; an address that names no file of it gives its first page. */
  staticFolder?: string;
  /** The built workbench, served at a port of its own. */
  workbenchFolder?: string;
  seed?: number;
}): Promise<LocalService> {
  const { port, host = '127.0.0.1', staticFolder, workbenchFolder, seed } = options;
  const world = new World(seed);
  // Closing the service also ends connections that clients keep open, instead of waiting for them.
  // The body limit of 64 MiB replaces Fastify's default of 1 MiB, and path parameters may be
  // longer than its usual 100 characters.
  const app = fastify({
    forceCloseConnections: true,
    bodyLimit: 64 * 1024 * 1024,
    routerOptions: { ignoreTrailingSlash: true, maxParamLength: 500 },
  });
  // Aborted in `close`, so a request that a switch is delaying doesn't hold up the end of the
  // service.
  const closing = new AbortController();

  acceptEmptyJson(app);
  answerFailures(app);
  // Awaited before the routes are added: the plugin has to be loaded to catch the websocket routes
  // among them.
  await app.register(fastifyWebsocket, {
    preClose(done) {
      // `terminate` cuts a socket at once, without the closing handshake that a silent client
      // might never answer.
      for (const socket of app.websocketServer.clients) socket.terminate();
      app.websocketServer.close();
      done();
    },
  });
  // Hooks of one kind run in the order they were added, so switches act ahead of hooks that the
  // calls below add.
  applySwitches(app, world, closing.signal);
  keepAnswersByKey(app);
  for (const register of ROUTES) register(app, world);
  await serveApp(app, [staticFolder, workbenchFolder]);

  await app.listen({ port, host });
  // With port 0 the system picks a free port, which is known just after listening.
  const address = app.server.address() as AddressInfo;
  // Counted from the port asked for: 8080 gives 8090 and 8091, while 0 lets the system choose
  // these as well.
  const ports = frontPorts(port);
  const frontOf = (folder: string | undefined, at: number) =>
    folder ? openMarketplaceFront(app.server, folder, host, at) : null;
  const front = await frontOf(staticFolder, ports.marketplace);
  const workbench = await frontOf(workbenchFolder, ports.workbench);
  return {
    marketplaceUrl: front?.url ?? null,
    workbenchUrl: workbench?.url ?? null,
    url: `http://${host}:${address.port}`,
    port: address.port,
    world,
    server: app.server,
    async close() {
      // Comes first, so delayed requests go on and can finish while the rest closes. The app's own
      // closing is the one step that is awaited.
      closing.abort();
      front?.close();
      workbench?.close();
      world.clock.stop();
      await app.close();
    },
  };
}

/** The app posts without a body where it has nothing to say. */
function acceptEmptyJson(app: FastifyInstance): void {
  // Fastify's own JSON parser answers an empty body with an error, so it gives way to one that
  // passes on `undefined`. Handlers have to expect that, as the routing ones do with `body ?? {}`.
  app.removeContentTypeParser('application/json');
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (_request, body, done) => {
    try {
      done(null, body === '' ? undefined : JSON.parse(String(body)));
    } catch {
      // Passed to `done`, the Refusal reaches the error handler and goes out as a 400.
      done(new Refusal(400, 'invalid_json'));
    }
  });
  // What some HTTP clients write on a request without a body.
  app.addContentTypeParser('application/x-www-form-urlencoded', { parseAs: 'string' }, (_request, _body, done) =>
    done(null, undefined),
  );
}

/**
 * Gives failures one shape, an object with `detail`, whether a route refused or something broke.
 */
function answerFailures(app: FastifyInstance): void {
  app.setErrorHandler((error, _request, reply) => {
    if (error instanceof Refusal) return reply.code(error.status).send({ detail: error.detail });
    // Fastify's own errors bring a status, such as 413 for a body over the limit. Whatever has
    // none counts as 500 and is logged; refusals and other client errors aren't.
    const status = (error as { statusCode?: number }).statusCode ?? 500;
    if (status >= 500) console.error(error);
    return reply.code(status).send({ detail: error instanceof Error ? error.message : 'internal_error' });
  });
}

/**
 * Lets a switch disturb the requests it matches. Its steps run in a fixed order: wait, delay,
 * expire tokens, mark for dropping, refuse. A switch with a delay and a refusal therefore refuses
 * late.
 */
function applySwitches(app: FastifyInstance, world: World, closing: AbortSignal): void {
  // Carries the mark from `onRequest` to `onSend`. It is weak, so a finished request needs no
  // removal.
  const dropped = new WeakSet<object>();
  app.addHook('onRequest', async (request, reply) => {
    const path = request.url.split('?')[0] ?? '';
    // Control requests pass untouched, so a switch with a broad match can't bar the way to the
    // controls.
    if (path.startsWith('/control')) return;
    const entry = world.switches.take(request.method, path);
    if (!entry) return;
    await entry.wait?.();
    // An aborted sleep rejects; that is swallowed, and the request goes on as if the delay were
    // over.
    if (entry.delayMs) await sleep(entry.delayMs, undefined, { signal: closing }).catch(() => undefined);
    if (entry.expireTokens) world.operations.run('expire_tokens');
    if (entry.dropReply) dropped.add(request);
    // Sending a reply in this hook ends the request, so the route doesn't run. Without a refusal
    // it does run, even when the reply is to be dropped.
    if (entry.refuse) return reply.code(entry.refuse.status).send(entry.refuse.body ?? { detail: 'refused_by_switch' });
  });
  app.addHook('onSend', async (request, reply) => {
    // Clients that read the time from this header follow the world's clock, also after it was
    // moved ahead.
    reply.header('date', new Date(world.clock.now()).toUTCString());
    // By now the route has done its work: its changes stay, but the client sees a broken
    // connection instead of a status.
    if (dropped.has(request)) reply.raw.destroy();
  });
  app.addHook('onResponse', async (request, reply) => {
    if (request.url.startsWith('/api')) {
      // Noted after the reply, with its final status. The path keeps its query here, unlike the
      // one that switches are matched with.
      world.seen({ method: request.method, path: request.url, status: reply.statusCode });
    }
  });
}

async function serveApp(app: FastifyInstance, folders: Array<string | undefined>): Promise<void> {
  // A folder without `index.html` is left out, so the service also starts when nothing has been
  // built.
  const root = folders.filter((folder): folder is string => !!folder && existsSync(join(folder, 'index.html')));
  const hasApp = root.length > 0;
  // With two folders the first that holds a file wins, so the app's `index.html` goes before the
  // workbench's.
  if (hasApp) await app.register(fastifyStatic, { root, wildcard: true });
  app.setNotFoundHandler((request, reply) => {
    // `sendFile` exists just when the static plugin was registered, so `hasApp` has to be checked
    // first.
    return hasApp && isAppPage(request) ? reply.sendFile('index.html') : reply.code(404).send({ detail: 'Not Found' });
  });
}
