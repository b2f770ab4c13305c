import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fieldsOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import type { Line } from '../baskets/lines';
import { idOf } from '../goods/products';
import { shoppersOf, VENUES } from '../goods/venues';
import { orderLives } from '../order_life/life';
import { conflict, decisionOn, missing, paramOf, requireSame } from '../order_life/requests';
import { ownOrder } from '../orders/order_routes';
import {
  decideCandidate,
  describeTasks,
  feeTerms,
  holdForShoppers,
  linesIn,
  offerTask,
  shopperTasks,
} from './shopper_tasks';

const GROUP = '/api/kelvo/orders/:order/venue-groups/:group';

/** What one buyer thinks of one market shopper. */
type Regard = { trusted: boolean; trustRevision: number; rating: unknown; reviewRevision: number };

const shoppersAt = (venueId: unknown) => VENUES.filter(({ id }) => id === venueId).flatMap(shoppersOf);

function coverageOf({ find, source }: Line, driverId: unknown): string {
  if (find) return 'FIND_FOR_ME';
  if (source.point) return 'REGISTERED_COLLECTION';
  return source.terms.observer_id === driverId ? 'OWN_OBSERVATION' : 'OTHER_OBSERVER';
}

export function registerShoppers(app: FastifyInstance, world: World): void {
  describeTasks(world);
  orderLives(world).listen((life) => holdForShoppers(world, life));

  const regards = new Map<string, Regard>();
  function regardOf(request: FastifyRequest, driverId: unknown): Regard {
    const key = `${passengerOf(world, request).id}:${driverId}`;
    const regard = regards.get(key) ?? { trusted: false, trustRevision: 0, rating: null, reviewRevision: 0 };
    regards.set(key, regard);
    return regard;
  }

  function groupOf(request: FastifyRequest) {
    const order = ownOrder(world, request);
    const { life } = order;
    const venue = life.venues.find(({ groupId }) => groupId === paramOf(request, 'group'));
    if (!venue) throw missing('VENUE_GROUP_NOT_FOUND');
    const terms = {
      order_id: life.id,
      order_revision: life.revision,
      context_generation: life.contextGeneration,
      goods_revision: life.revision,
      group_id: venue.groupId,
      group_revision: 1,
      venue_id: venue.id,
      request_token: idOf('dispatch', venue.groupId, String(life.revision)),
      compensation_terms: feeTerms(life),
      maximum_find_reward_exposure: exactMoney(0),
    };
    return { order, venue, terms, task: shopperTasks(world).get(venue.groupId) };
  }

  async function start(request: FastifyRequest) {
    const { order, venue, terms, task } = groupOf(request);
    const body = decisionOn(order.life, request);
    requireSame(
      body,
      { group_revision: 1, maximum_zemra_fee: terms.compensation_terms.maximum_fee, acknowledge_zemra_fee: true },
      'EXACT_DISPATCH_PREVIEW_REQUIRED',
    );
    const shopper = shoppersAt(venue.id).find(({ id }) => !body.driver_id || id === body.driver_id);
    if (task || !shopper) throw conflict('KELVO_ZEMRA_SELECTION_PREVIEW_STALE');
    offerTask(world, order, venue, shopper.id);
    return { order_id: order.life.id, group_id: venue.groupId, state: 'OFFERED' };
  }

  app.get(`${GROUP}/zemra-dispatch/preview`, async (request) => groupOf(request).terms);
  app.get(`${GROUP}/zemra-dispatch`, async (request) => {
    const { venue, task } = groupOf(request);
    if (task) return { state: task.state === 'OFFERED' ? 'OFFERED' : 'ASSIGNED' };
    return { state: shoppersAt(venue.id).length > 0 ? null : 'NO_EXECUTOR' };
  });
  app.post(`${GROUP}/zemra-dispatch`, start);
  app.post(`${GROUP}/primary-zemra`, start);
  app.get(`${GROUP}/zemra-selection`, async (request) => {
    const { order, venue, terms, task } = groupOf(request);
    const { driver_id } = fieldsOf(request.query);
    const coverage = linesIn(order, venue).map((line) => ({
      line_id: line.id,
      names: line.source.terms.names,
      quantity: line.quantity,
      unit: line.source.terms.unit,
      coverage: coverageOf(line, driver_id),
      maximum_goods_exposure: exactMoney(line.maximum),
    }));
    return {
      ...terms,
      driver_id,
      coverage,
      expected_generation: 0,
      can_select: !task,
      estimated_operation_seconds: 1800,
    };
  });

  for (const [action, state] of [
    ['approve', 'APPROVED_TO_PURCHASE'],
    ['decline', 'BUYER_DECLINED'],
  ] as const) {
    app.post(`/api/kelvo/orders/:order/zemra-candidates/:candidate/${action}`, async (request) => {
      const order = ownOrder(world, request);
      for (const task of shopperTasks(world).values()) {
        const candidate = task.candidates.find(({ id }) => id === paramOf(request, 'candidate'));
        if (task.order !== order || candidate?.state !== 'AWAITING_BUYER_DECISION') continue;
        decideCandidate(world, task, candidate, state);
        return { order_id: order.life.id, candidate_id: candidate.id, state };
      }
      throw conflict('KELVO_ZEMRA_CANDIDATE_DECISION_STALE');
    });
  }

  app.get(`${GROUP}/zemra-feedback`, async (request) => {
    const { task } = groupOf(request);
    if (task?.state !== 'CONSOLIDATED_READY') return { qualified: false };
    const { trusted, trustRevision, reviewRevision } = regardOf(request, task.driverId);
    return {
      qualified: true,
      driver_id: task.driverId,
      trust_active: trusted,
      trust_revision: trustRevision,
      review_revision: reviewRevision,
    };
  });
  app.get('/api/kelvo/zemra/trusted', async (request) => {
    const { venue_id } = fieldsOf(request.query);
    const relations = shoppersAt(venue_id).flatMap(({ id, public_name }) => {
      const { trusted, trustRevision: revision, rating } = regardOf(request, id);
      return trusted
        ? [
            {
              relation_id: id,
              driver_id: id,
              public_name,
              availability: 'FREE',
              can_select: true,
              revision,
              statistics: { rating },
            },
          ]
        : [];
    });
    return { venue_id, relations };
  });
  app.post('/api/kelvo/zemra/reviews/:venue/:driver', async (request) => {
    const body = fieldsOf(request.body);
    const regard = regardOf(request, paramOf(request, 'driver'));
    requireSame(body, { expected_revision: regard.reviewRevision }, 'REVISION_STALE');
    regard.rating = body.rating;
    return { revision: ++regard.reviewRevision };
  });
  app.post('/api/kelvo/zemra/trusted/:venue/:driver', async (request) => {
    const body = fieldsOf(request.body);
    const regard = regardOf(request, paramOf(request, 'driver'));
    requireSame(body, { expected_revision: regard.trustRevision }, 'REVISION_STALE');
    regard.trusted = body.operation === 'ADD';
    return { revision: ++regard.trustRevision };
  });
}
