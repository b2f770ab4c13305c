/*
 * Lets a buyer see the terms for a shopper at one venue group, choose or search for one, and
 * decide on the goods that a shopper found. groupOf recomputes the terms from the order on every
 * request, and a write has to repeat the terms it relies on, so a choice made on outdated figures
 * ends in a conflict. Both ways of choosing run through the offer helper and differ in how they
 * pick the person. registerShoppers also connects the collections to the order descriptions, the
 * people of an order, the holds and the played moves.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf } from '../../../src/toolkit/lenient_values';
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import type { Line } from '../baskets/lines';
import { idOf } from '../goods/products';
import { peopleSources } from '../order_life/delivery/delivery_routes';
import { type Collection, orderLives, type Shopper } from '../order_life/life';
import { conflict, decisionOn, lifeOfRequest, missing, paramOf, requireSame } from '../order_life/requests';
import { ownOrder } from '../orders/order_routes';
import { orders } from '../orders/orders';
import { collectionProgress, linesIn, rewardFor, shoppersOfOrder } from './collection_wire';
import {
  AT_WORK,
  collectionAt,
  feeTerms,
  holdForShoppers,
  isUnderWay,
  offerCollection,
  shoppersFor,
} from './collections';
import { decideCandidate, isUndecided, playShoppers } from './played_shopper';
import { registerTrust, trustedAt } from './trust_routes';

const GROUP = '/api/kelvo/orders/:order/venue-groups/:group';
const TERMS_STALE = 'KELVO_ZEMRA_SELECTION_PREVIEW_STALE';
const CANDIDATE_STALE = 'KELVO_ZEMRA_CANDIDATE_DECISION_STALE';

/**
 * States left out here, such as ACCEPTED, are reported as ASSIGNED by the dispatch route.
 */
const DISPATCH_STATES: Partial<Record<Collection['state'], string>> = {
  OFFERED: 'OFFERED',
  DECLINED: 'WAITING_TRUSTED_CHOICE',
};

/**
 * A find is tested first, so it counts as FIND_FOR_ME even if its source has a point.
 */
function coverageOf({ find, source }: Line, driverId: unknown): string {
  if (find) return 'FIND_FOR_ME';
  if (source.point) return 'REGISTERED_COLLECTION';
  return source.terms.observer_id === driverId ? 'OWN_OBSERVATION' : 'OTHER_OBSERVER';
}

/**
 * Resolves the order and the group named in the path, where the group is the venue's groupId and
 * not its id. The request token is built from that id and the order's revision, so a token from a
 * preview belongs to that revision.
 */
function groupOf(world: World, request: FastifyRequest) {
  const order = ownOrder(world, request);
  const { life } = order;
  const venue = life.venues.find(({ groupId }) => groupId === paramOf(request, 'group'));
  if (!venue) throw missing('VENUE_GROUP_NOT_FOUND');
  const lines = linesIn(order, venue);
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
    maximum_find_reward_exposure: rewardFor(order, lines),
  };
  const collection = collectionAt(life, venue.id);
  // Nobody counts as free while a collection is under way; after a decline the shoppers are
  // offered again.
  const free = isUnderWay(collection) ? [] : shoppersFor(life, venue.id);
  return { life, venue, lines, terms, collection, free };
}

type Group = ReturnType<typeof groupOf>;

export function registerShoppers(app: FastifyInstance, world: World): void {
  orders(world).describers.push(collectionProgress);
  world.part(peopleSources).push(shoppersOfOrder);
  orderLives(world).listen(holdForShoppers);
  playShoppers(world);
  registerTrust(app, world);

  // Wraps a way of picking a shopper into a full handler. The pick runs after the shared checks
  // and may add its own; the order is changed only once they have passed.
  const offer = (pick: (group: Group, body: Fields) => Shopper | undefined) => async (request: FastifyRequest) => {
    const group = groupOf(world, request);
    const { life, venue, terms } = group;
    const body = decisionOn(life, request);
    // The buyer has to send back the exact limits and acknowledge both. With a base fare of 5 the
    // fee limit is 5 × 200 = 1000, formatted by exactMoney.
    const limits = {
      group_revision: terms.group_revision,
      maximum_zemra_fee: terms.compensation_terms.maximum_fee,
      acknowledge_zemra_fee: true,
      maximum_find_reward_exposure: terms.maximum_find_reward_exposure,
      acknowledge_find_reward_exposure: true,
    };
    requireSame(body, limits, TERMS_STALE);
    // Must come before the pick: with an empty free list the pick would find nobody, and the buyer
    // would be told that the terms are stale.
    if (isUnderWay(group.collection)) throw conflict(AT_WORK);
    const shopper = pick(group, body);
    if (!shopper) throw conflict(TERMS_STALE);
    // Anything but a literal true counts as no, so a missing field means that no substitute is
    // asked after a refusal.
    offerCollection(life, venue.id, shopper, body.allow_general_fallback === true);
    orderLives(world).changed(life);
    return { order_id: life.id, group_id: venue.groupId, state: 'OFFERED' };
  };

  app.get(`${GROUP}/zemra-dispatch/preview`, async (request) => groupOf(world, request).terms);
  app.get(`${GROUP}/zemra-dispatch`, async (request) => {
    const { life, venue, collection, free } = groupOf(world, request);
    // Without anybody left to ask in person, the general search is open again.
    const hasTrusted = trustedAt(world, life.buyerId, venue.id).some(
      ({ shopper }) => shopper.id !== collection?.shopper.id,
    );
    // A declined collection is reported as waiting for a trusted choice only while another trusted
    // shopper remains. Otherwise it is treated like a group that was never offered.
    if (collection && (isUnderWay(collection) || hasTrusted))
      return { state: DISPATCH_STATES[collection.state] ?? 'ASSIGNED' };
    // Null says that somebody can be asked and no search is running.
    return { state: free.length > 0 ? null : 'NO_EXECUTOR' };
  });
  // With A and B free and only A trusted, a search picks B; if both are trusted it falls back to
  // A, the first. In TRUSTED mode the named driver must be both free and trusted.
  app.post(
    `${GROUP}/zemra-dispatch`,
    offer(({ life, venue, terms, free }, body) => {
      requireSame(body, { request_token: terms.request_token }, TERMS_STALE);
      const trusted = trustedAt(world, life.buyerId, venue.id).map(({ shopper }) => shopper.id);
      // A search brings somebody new, so that a buyer can come to know them all.
      return body.mode === 'TRUSTED'
        ? free.find(({ id }) => id === body.driver_id && trusted.includes(id))
        : (free.find(({ id }) => !trusted.includes(id)) ?? free[0]);
    }),
  );
  app.post(
    `${GROUP}/primary-zemra`,
    offer(({ collection, free }, body) => {
      // The generation is 0 before the first offer and 1 after that offer was declined, so a
      // request prepared before the decline no longer matches.
      requireSame(body, { expected_generation: collection?.generation ?? 0 }, TERMS_STALE);
      return free.find(({ id }) => id === body.driver_id);
    }),
  );
  // Previews a choice without making it. can_select is false for a driver who isn't free, which
  // includes everyone while a collection is under way.
  app.get(`${GROUP}/zemra-selection`, async (request) => {
    const { lines, terms, collection, free } = groupOf(world, request);
    const { driver_id } = fieldsOf(request.query);
    return {
      ...terms,
      driver_id,
      coverage: lines.map((line) => ({
        line_id: line.id,
        names: line.source.terms.names,
        quantity: line.quantity,
        unit: line.source.terms.unit,
        coverage: coverageOf(line, driver_id),
        maximum_goods_exposure: exactMoney(line.maximum),
      })),
      expected_generation: collection?.generation ?? 0,
      can_select: free.some(({ id }) => id === driver_id),
      estimated_operation_seconds: 1800,
    };
  });

  for (const [action, state] of [
    ['approve', 'APPROVED_TO_PURCHASE'],
    ['decline', 'BUYER_DECLINED'],
  ] as const) {
    app.post(`/api/kelvo/orders/:order/zemra-candidates/:candidate/${action}`, async (request) => {
      const life = lifeOfRequest(world, request);
      // A cancelled order gives an empty loop and so ends in the conflict below, as do an unknown
      // candidate and one already decided or expired. Pressing approve twice therefore succeeds
      // once.
      for (const { candidates, generation } of life.cancelled ? [] : life.collections) {
        const candidate = candidates.find(({ id }) => id === paramOf(request, 'candidate'));
        if (!candidate || !isUndecided(candidate)) continue;
        // The body must agree with the path: true for approve, false for decline. The generation
        // ties the answer to the collection that holds the candidate.
        const decided = { assignment_generation: generation, approve_exact_successor_terms: action === 'approve' };
        requireSame(fieldsOf(request.body), { ...decided, candidate_revision: 1 }, CANDIDATE_STALE);
        decideCandidate(world, life, candidate, state);
        return { order_id: life.id, candidate_id: candidate.id, state };
      }
      throw conflict(CANDIDATE_STALE);
    });
  }
}
