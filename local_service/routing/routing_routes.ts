import type { FastifyInstance } from 'fastify';
import { runAtOnce } from '../../src/platform/offline_routing/steps';
import { type Costing, nearestSpot, type StreetSpot } from '../../src/platform/offline_routing/street_graph';
import { tripOver } from '../../src/platform/offline_routing/trip';
import { findWay, REACH_M, spotFor, type Way } from '../../src/platform/offline_routing/way_search';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { hasDriver, type Ride } from '../rides/ride';
import { rides } from '../rides/rides';
import { type Point, type TownCountry, townIn } from '../town/countries';
import type { World } from '../world';
import { annotationsOf } from './annotations';
import { townGraph } from './town_graph';

type Question = {
  locations?: Array<{ lat?: unknown; lon?: unknown }>;
  country_code?: string | null;
  costing?: string;
  language?: string;
  route_options?: { alternates?: number };
};

const LONGEST_DETOUR = 1.6;

export function registerRouting(app: FastifyInstance, world: World): void {
  app.get('/health', async () => ({ status: 'ok' }));

  app.post<{ Body: Question }>('/api/routing/route', async ({ body }) => answerRoute(body ?? {}));

  app.get<{ Querystring: { json?: string } }>('/api/routing/route', async ({ query }) => {
    try {
      return answerRoute(JSON.parse(query.json ?? '') as Question);
    } catch (error) {
      throw error instanceof SyntaxError ? new Refusal(400, 'invalid_json') : error;
    }
  });

  app.post<{ Body: Question }>('/api/routing/locate', async ({ body }) => {
    const { town, points } = readQuestion(body ?? {}, 1);
    return points.map((point) => {
      const spot = nearestSpot(townGraph(town), point, REACH_M, () => true);
      const edges = spot ? [{ correlated_lat: spot.at.lat, correlated_lon: spot.at.lon }] : [];
      return { input_lat: point.lat, input_lon: point.lon, edges, nodes: [] };
    });
  });

  const revisionOf = routeRevisions();
  app.get<{ Params: { id: string }; Querystring: { language?: string } }>(
    '/api/routing/rides/:id/active',
    async (request, reply) => {
      const ride = rides(world).get(request.params.id);
      if (!ride || ride.personId !== passengerOf(world, request).id) throw new Refusal(404, 'ride_not_found');
      if (!ride.leg || !hasDriver(ride)) throw new Refusal(409, 'active_route_unavailable');
      const targetKind = targetKindOf(ride);
      const revision = revisionOf(ride, targetKind);
      reply.header('etag', `"${revision}"`);
      if (request.headers['if-none-match'] === `"${revision}"`) return reply.code(304).send();
      const { route } = ride.leg;
      const { _meta, ...annotations } = annotationsOf(route, ride.town);
      return {
        trip: tripOver([route], { costing: 'auto', language: request.query.language ?? 'en-US' }),
        ...annotations,
        _meta: { ..._meta, active_route_revision: revision, active_route_target_kind: targetKind },
      };
    },
  );
}

function answerRoute(question: Question) {
  const { town, points } = readQuestion(question, 2);
  const costing: Costing = question.costing === 'pedestrian' ? 'pedestrian' : 'auto';
  const narration = { costing, language: question.language || 'en-US' };
  const ways = waysThrough(town, points, costing);
  const whole = joined(ways);
  const wanted = points.length === 2 ? Math.min(2, question.route_options?.alternates ?? 0) : 0;
  return {
    trip: tripOver(ways, narration),
    alternates: detours(town, whole, costing, wanted).map((way) => ({ trip: tripOver([way], narration) })),
    ...annotationsOf(whole, town),
  };
}

function readQuestion(question: Question, fewest: number): { town: TownCountry; points: Point[] } {
  const town = townIn(question.country_code ?? '');
  if (!town) throw new Refusal(422, 'routing_country_required');
  const points = (question.locations ?? []).map(({ lat, lon }) => ({ lat: Number(lat), lon: Number(lon) }));
  const readable = points.every(({ lat, lon }) => Math.abs(lat) <= 90 && Math.abs(lon) <= 180);
  if (points.length < fewest || !readable) throw new Refusal(400, 'insufficient_locations');
  return { town, points };
}

/** One way for each pair of locations that follow each other. */
function waysThrough(town: TownCountry, points: readonly Point[], costing: Costing): Way[] {
  const graph = townGraph(town);
  try {
    const spots = points.map((point) => spotFor(graph, point, costing));
    return spots.slice(1).map((spot, index) => runAtOnce(findWay(graph, spots[index] as StreetSpot, spot, costing)));
  } catch (error) {
    throw error instanceof Error ? new Refusal(400, error.message) : error;
  }
}

function possible<Result>(search: () => Result): Result | null {
  try {
    return search();
  } catch {
    return null;
  }
}

function joined(ways: readonly Way[]): Way {
  const [first = { line: [], streets: [], distanceM: 0 }, ...others] = ways;
  return others.reduce(
    (whole, way) => ({
      line: [...whole.line, ...way.line.slice(1)],
      streets: [...whole.streets, ...way.streets],
      distanceM: whole.distanceM + way.distanceM,
    }),
    first,
  );
}

/** Other ways between the ends of one: led past a point beside its middle, unless they turn back on themselves. */
function detours(town: TownCountry, way: Way, costing: Costing, wanted: number): Way[] {
  const [[fromLon, fromLat], [toLon, toLat]] = [way.line[0] ?? [0, 0], way.line.at(-1) ?? [0, 0]];
  const [from, to] = [
    { lat: fromLat, lon: fromLon },
    { lat: toLat, lon: toLon },
  ];
  const found: Way[] = [];
  for (const aside of [0.25, -0.25, 0.45, -0.45]) {
    if (found.length >= wanted) break;
    const past = {
      lat: (from.lat + to.lat) / 2 + (to.lon - from.lon) * aside,
      lon: (from.lon + to.lon) / 2 - (to.lat - from.lat) * aside,
    };
    const ways = possible(() => waysThrough(town, [from, past, to], costing));
    if (!ways) continue;
    const detour = joined(ways);
    const turnsBack = new Set(detour.line.map(String)).size < detour.line.length;
    const known = [way, ...found].some((other) => String(other.line) === String(detour.line));
    if (!turnsBack && !known && detour.distanceM <= way.distanceM * LONGEST_DETOUR) found.push(detour);
  }
  return found;
}

function targetKindOf(ride: Ride): 'pickup' | 'stop' | 'dropoff' {
  if (ride.status !== 'in_progress') return 'pickup';
  return ride.leg?.stopsAhead.length ? 'stop' : 'dropoff';
}

/** Counts the routes that a ride has had; the car's progress along one doesn't make another. */
function routeRevisions() {
  const last = new WeakMap<Ride, { revision: number; line: unknown; targetKind: string }>();
  return (ride: Ride, targetKind: string): number => {
    const held = last.get(ride);
    const line = ride.leg?.route.line;
    if (held && held.line === line && held.targetKind === targetKind) return held.revision;
    const revision = (held?.revision ?? 0) + 1;
    last.set(ride, { revision, line, targetKind });
    return revision;
  };
}
