/*
 * Answers route and location questions over the streets of a made-up town, and gives the route
 * that a running ride follows. `readQuestion` checks the input first; `linesThrough` then finds
 * one line per pair of neighbouring points, and the trip and its annotations are built from those
 * lines. The active route skips this search and uses the line that the ride already holds, with a
 * revision number so that a client can ask whether it has changed.
 */
import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../accounts/sessions';
import type { TownPoint } from '../map_packs/town';
import { Refusal } from '../refusal';
import { hasDriver, type Ride } from '../rides/ride';
import { rides } from '../rides/rides';
import { annotationsOf } from '../routing/annotations';
import { type Costing, pointOf, tripOver } from '../routing/trip';
import { metresBetween, type Point, type TownCountry, townIn } from '../town/countries';
import { streetMapOf } from '../town/street_map';
import { routeThroughTown } from '../town/streets';
import type { World } from '../world';

type Question = {
  locations?: Array<{ lat?: unknown; lon?: unknown }>;
  country_code?: string | null;
  costing?: string;
  language?: string;
  route_options?: { alternates?: number };
};

/** Beyond this a point belongs to no street of the town. */
const REACH_M = 3000;
/**
 * Compared with the number of points in a line, not with metres: a line of 10 points allows a
 * detour of up to 16.
 */
const LONGEST_DETOUR = 1.6;

export function registerRouting(app: FastifyInstance, world: World): void {
  app.get('/health', async () => ({ status: 'ok' }));

  app.post<{ Body: Question }>('/api/routing/route', async ({ body }) => answerRoute(body ?? {}));

  app.get<{ Querystring: { json?: string } }>('/api/routing/route', async ({ query }) => {
    try {
      return answerRoute(JSON.parse(query.json ?? '') as Question);
    } catch (error) {
      // Only unreadable JSON becomes this refusal; a missing `json` counts as such. Refusals from
      // `answerRoute` pass through unchanged.
      throw error instanceof SyntaxError ? new Refusal(400, 'invalid_json') : error;
    }
  });

  app.post<{ Body: Question }>('/api/routing/locate', async ({ body }) => {
    const { town, points } = readQuestion(body ?? {}, 1);
    return points.map((point) => {
      const spot = streetMapOf(town).nearest(point);
      // A point out of reach still gets its entry, with empty `edges`, so the answers stay in step
      // with the points asked about.
      const edges =
        spot && spot.metres <= REACH_M ? [{ correlated_lat: spot.at.lat, correlated_lon: spot.at.lon }] : [];
      return { input_lat: point.lat, input_lon: point.lon, edges, nodes: [] };
    });
  });

  // Made once per registration, because the counts live in its closure; made within the handler,
  // every request would start again at 1.
  const revisionOf = routeRevisions();
  app.get<{ Params: { id: string }; Querystring: { language?: string } }>(
    '/api/routing/rides/:id/active',
    async (request, reply) => {
      const ride = rides(world).get(request.params.id);
      if (!ride || ride.personId !== passengerOf(world, request).id) throw new Refusal(404, 'ride_not_found');
      // A ride without a leg or a driver exists but has no route to follow, hence 409 rather than
      // 404.
      if (!ride.leg || !hasDriver(ride)) throw new Refusal(409, 'active_route_unavailable');
      const targetKind = targetKindOf(ride);
      const revision = revisionOf(ride, targetKind);
      reply.header('etag', `"${revision}"`);
      // An unchanged revision ends here with an empty 304, before the trip and annotations are
      // worked out.
      if (request.headers['if-none-match'] === `"${revision}"`) return reply.code(304).send();
      const { line } = ride.leg.route;
      const language = request.query.language ?? 'en-US';
      // `_meta` is taken out so that the revision and target can be added to it below without
      // losing what it holds.
      const { _meta, ...annotations } = annotationsOf(line, ride.town);
      return {
        trip: tripOver([line], { town: ride.town, costing: 'auto', language }),
        ...annotations,
        _meta: { ..._meta, active_route_revision: revision, active_route_target_kind: targetKind },
      };
    },
  );
}

function answerRoute(question: Question) {
  const { town, points } = readQuestion(question, 2);
  const costing: Costing = question.costing === 'pedestrian' ? 'pedestrian' : 'auto';
  const language = question.language || 'en-US';
  const lines = linesThrough(town, points);
  // Alternatives are made only between exactly two points, and two at most: asking for 5 gives up
  // to 2, and with a stop between the ends it gives none.
  const wanted = points.length === 2 ? Math.min(2, question.route_options?.alternates ?? 0) : 0;
  return {
    trip: tripOver(lines, { town, costing, language }),
    alternates: detours(town, lines[0] ?? [], wanted).map((line) => ({
      trip: tripOver([line], { town, costing, language }),
    })),
    ...annotationsOf(joined(lines), town),
  };
}

function readQuestion(question: Question, fewest: number): { town: TownCountry; points: Point[] } {
  const town = townIn(question.country_code ?? '');
  if (!town) throw new Refusal(422, 'routing_country_required');
  const points = (question.locations ?? []).map(({ lat, lon }) => ({ lat: Number(lat), lon: Number(lon) }));
  // Text that isn't a number has become NaN, which fails these comparisons and so is refused along
  // with values out of range.
  const readable = points.every(({ lat, lon }) => Math.abs(lat) <= 90 && Math.abs(lon) <= 180);
  if (points.length < fewest || !readable) throw new Refusal(400, 'insufficient_locations');
  return { town, points };
}

function linesThrough(town: TownCountry, points: readonly Point[]): TownPoint[][] {
  // Dropping the first point shifts the indexes, so `points[index]` is the one before `to`. Three
  // points A, B, C give the lines A–B and B–C.
  return points.slice(1).map((to, index) => {
    const from = points[index] as Point;
    const { line } = routeThroughTown(town, from, to);
    // A line begins and ends on the town's streets; the larger gap between its ends and the points
    // asked for decides whether the question lies too far out.
    const strayed = Math.max(metresBetween(from, pointOf(line[0])), metresBetween(to, pointOf(line.at(-1))));
    if (strayed > REACH_M) throw new Refusal(400, 'no_suitable_edges_near_location');
    return line;
  });
}

/**
 * Each later line begins where the one before it ended, so its first point is dropped. Otherwise
 * the shared point would count as a repeat in `detours`.
 */
const joined = (lines: readonly TownPoint[][]): TownPoint[] =>
  lines.length === 1 && lines[0] ? lines[0] : lines.flatMap((line, index) => (index === 0 ? line : line.slice(1)));

/** Other ways between the ends of a line: led past a point beside its middle, unless they turn back on themselves. */
function detours(town: TownCountry, line: readonly TownPoint[], wanted: number): TownPoint[][] {
  const [from, to] = [pointOf(line[0]), pointOf(line.at(-1))];
  const found: TownPoint[][] = [];
  // The factor moves the middle sideways by that share of the distance, the sign choosing the
  // side. From lat 10, lon 20 to lat 10, lon 20.04, a factor of 0.25 gives lat 10.01, lon 20.02.
  // The nearer pair is tried first.
  for (const aside of [0.25, -0.25, 0.45, -0.45]) {
    if (found.length >= wanted) break;
    const past = {
      lat: (from.lat + to.lat) / 2 + (to.lon - from.lon) * aside,
      lon: (from.lon + to.lon) / 2 - (to.lat - from.lat) * aside,
    };
    const detour = joined(linesThrough(town, [from, past, to]));
    // Points are compared as text, as a set would tell equal arrays apart. A point that occurs
    // twice means that the way crosses or retraces itself.
    const turnsBack = new Set(detour.map(String)).size < detour.length;
    const known = [line, ...found].some((other) => String(other) === String(detour));
    if (!turnsBack && !known && detour.length <= line.length * LONGEST_DETOUR) found.push(detour);
  }
  return found;
}

function targetKindOf(ride: Ride): 'pickup' | 'stop' | 'dropoff' {
  // Until the ride is in progress the car is on its way to the passenger. After that, stops still
  // ahead come before the dropoff.
  if (ride.status !== 'in_progress') return 'pickup';
  return ride.leg?.stopsAhead.length ? 'stop' : 'dropoff';
}

/** Counts the routes that a ride has had; the car's progress along one doesn't make another. */
function routeRevisions() {
  // Held weakly by ride, so the counts don't keep a ride in memory.
  const last = new WeakMap<Ride, { revision: number; line: unknown; targetKind: string }>();
  return (ride: Ride, targetKind: string): number => {
    const held = last.get(ride);
    const line = ride.leg?.route.line;
    // The line is compared by identity, so a rerouted ride must get a new array, not a changed
    // one. First line to the pickup: 1; another line: 2; a new target: 3, even along the same
    // line.
    if (held && held.line === line && held.targetKind === targetKind) return held.revision;
    const revision = (held?.revision ?? 0) + 1;
    last.set(ride, { revision, line, targetKind });
    return revision;
  };
}
