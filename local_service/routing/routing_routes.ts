/*
 * Answers routing questions over HTTP: whole routes by POST or GET, and the nearest street spot
 * for each point of a list. Each question is first read in the same way, which picks the town by
 * country code and turns the locations into numbers, or throws a Refusal. A route is then searched
 * between neighbouring locations, joined into one way for alternates and annotations, and told as
 * a trip.
 */
import type { FastifyInstance } from 'fastify';
import { type Costing, nearestSpot } from '../../src/platform/offline_routing/street_graph';
import { tripOver } from '../../src/platform/offline_routing/trip';
import { REACH_M } from '../../src/platform/offline_routing/way_search';
import { Refusal } from '../refusal';
import { type Point, type TownCountry, townIn } from '../town/countries';
import { annotationsOf } from './annotations';
import { townGraph } from './town_graph';
import { detours, joined, waysThrough } from './ways';

type Question = {
  locations?: Array<{ lat?: unknown; lon?: unknown }>;
  country_code?: string | null;
  costing?: string;
  language?: string;
  route_options?: { alternates?: number };
};

export function registerRouting(app: FastifyInstance): void {
  app.get('/health', async () => ({ status: 'ok' }));

  app.post<{ Body: Question }>('/api/routing/route', async ({ body }) => answerRoute(body ?? {}));

  app.get<{ Querystring: { json?: string } }>('/api/routing/route', async ({ query }) => {
    try {
      return answerRoute(JSON.parse(query.json ?? '') as Question);
    } catch (error) {
      // `answerRoute` is synchronous, so what it throws lands here too. Just unparsable text
      // becomes `invalid_json`; a Refusal keeps its own status.
      throw error instanceof SyntaxError ? new Refusal(400, 'invalid_json') : error;
    }
  });

  app.post<{ Body: Question }>('/api/routing/locate', async ({ body }) => {
    const { town, points } = readQuestion(body ?? {}, 1);
    return points.map((point) => {
      const spot = nearestSpot(townGraph(town), point, REACH_M, () => true);
      // A point without a spot still gets its entry, with empty `edges`, so answers line up with
      // the locations.
      const edges = spot ? [{ correlated_lat: spot.at.lat, correlated_lon: spot.at.lon }] : [];
      return { input_lat: point.lat, input_lon: point.lon, edges, nodes: [] };
    });
  });
}

function answerRoute(question: Question) {
  const { town, points } = readQuestion(question, 2);
  const costing: Costing = question.costing === 'pedestrian' ? 'pedestrian' : 'auto';
  const narration = { costing, language: question.language || 'en-US' };
  const ways = waysThrough(town, points, costing);
  const whole = joined(ways);
  // Alternates exist just between two locations, and two at most: asking for 5 gives 2, and a
  // third location gives 0.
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
  // `Number` makes NaN of a missing coordinate, and comparisons with NaN are false, so such a
  // point fails here as well.
  const readable = points.every(({ lat, lon }) => Math.abs(lat) <= 90 && Math.abs(lon) <= 180);
  if (points.length < fewest || !readable) throw new Refusal(400, 'insufficient_locations');
  return { town, points };
}
