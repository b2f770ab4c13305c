/*
 * Takes an order from its service quote to the search for a courier, and lets a buyer keep
 * couriers who have delivered. A posted request finds the order, compares what the body names with
 * the ids and revisions held now, and refuses with a conflict code when they differ. The steps
 * build on each other: a plan needs an agreement, consent needs a plan, and a search needs a
 * consented plan, no blockers and prepared portions. Their state is kept on the shared OrderLife,
 * while trust is kept in a list per buyer.
 */
import type { FastifyInstance } from 'fastify';
import { canonicalJson } from '../../../../src/toolkit/canonical_json';
import { type Fields, fieldsOf } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import type { World } from '../../../world';
import { type OrderLife, orderLives } from '../life';
import { conflict, decisionOn, lifeOfRequest, ownLife, paramOf, requireOrdererPays, requireSame } from '../requests';
import { trustOf } from './couriers';
import { consentToPlan, planRecord, readinessOf, routesFor } from './plan';
import { acceptQuote, makeQuote, quoteRecord } from './quotes';

/**
 * Only active relations count towards this; ended ones stay in the list without taking a place.
 */
const MOST_TRUSTED = 3;
const ORDER = '/api/kelvo/orders/:order';

export function registerAgreement(app: FastifyInstance, world: World): void {
  registerQuotes(app, world);
  registerPlan(app, world);
  registerDispatch(app, world);
}

function registerQuotes(app: FastifyInstance, world: World): void {
  app.get(`${ORDER}/service-quotes`, async (request) => {
    const life = lifeOfRequest(world, request);
    // Quotes are kept newest first, so this gives the current one, or an empty list before the
    // first quote.
    return life.quotes.slice(0, 1).map((quote) => quoteRecord(life, quote));
  });

  app.post(`${ORDER}/service-quotes`, async (request) => {
    const life = lifeOfRequest(world, request);
    const body = decisionOn(life, request, 'expected_order_revision');
    // Before the first quote the client has to name generation 0, and after two quotes generation
    // 2. A repeated request still names the old number and so doesn't make a second quote.
    requireSame(body, { expected_service_generation: life.quotes[0]?.generation ?? 0 }, 'SERVICE_QUOTE_STALE');
    return quoteRecord(life, makeQuote(world, life, body.destination));
  });

  app.post(`${ORDER}/service-quotes/accept`, async (request) => {
    const life = lifeOfRequest(world, request);
    const body = decisionOn(life, request, 'expected_order_revision');
    // Older quotes are found here too; acceptQuote then refuses each one but the newest.
    const quote = life.quotes.find(({ id }) => id === body.quote_id);
    if (!quote) throw conflict('SERVICE_QUOTE_STALE');
    // The quote's revision is a constant 1 because asking again makes a new quote with a higher
    // generation, and the old one isn't edited.
    requireSame(
      body,
      { service_generation: quote.generation, quote_revision: 1, consent: true },
      'SERVICE_QUOTE_STALE',
    );
    acceptQuote(world, life, quote);
    return quoteRecord(life, quote);
  });
}

function requireAgreedTerms(life: OrderLife, body: Fields): void {
  if (!life.agreement) throw conflict('SERVICE_AGREEMENT_REQUIRED');
  requireSame(body, { quote_id: life.agreement.quote.id, quote_revision: 1 }, 'SERVICE_QUOTE_STALE');
  // The client sends back the portion revisions it has seen. A missing, extra or outdated portion
  // makes the two texts differ, while the canonical form keeps the order of the keys from
  // mattering. A portion's progress from PENDING to READY doesn't disturb this, since its revision
  // follows its goods.
  const portions = Object.fromEntries(life.portions.map(({ id, revision }) => [id, revision]));
  if (canonicalJson(fieldsOf(body.seller_ready_generations)) !== canonicalJson(portions)) {
    throw conflict('ORDER_REVISION_STALE');
  }
}

function registerPlan(app: FastifyInstance, world: World): void {
  app.get(`${ORDER}/payment-plan`, async (request) => {
    const life = lifeOfRequest(world, request);
    if (!life.agreement) throw conflict('SERVICE_AGREEMENT_REQUIRED');
    return planRecord(life, passengerOf(world, request).language);
  });

  app.post(`${ORDER}/payment-plan`, async (request) => {
    const life = lifeOfRequest(world, request);
    const body = decisionOn(life, request);
    requireAgreedTerms(life, body);
    // A second choice is refused and doesn't replace the first; the order must be without a plan
    // before another can be made.
    if (life.plan) throw conflict('PAYMENT_PLAN_REVISION_STALE');
    const route = routesFor(life, passengerOf(world, request).language).find(({ id }) => id === body.route_id);
    // An unknown route id leaves route undefined, whose family matches no order, so it ends in the
    // same conflict. An order of family A is left with A1 only, while family C may choose between
    // transfer and cash.
    if (route?.family !== life.family || route.a_route === 'A2') throw conflict('PAYMENT_ROUTE_NOT_PERMITTED');
    requireSame(body, { route_revision: route.revision }, 'PAYMENT_ROUTE_REVISION_STALE');
    // Only the route's id is stored, so that each record can look the route up again in its
    // reader's language.
    life.plan = { id: world.random.uuid(), revision: 1, routeId: route.id, consented: false };
    orderLives(world).changed(life);
    return planRecord(life, passengerOf(world, request).language);
  });

  app.post(`${ORDER}/payment-plan/consent`, async (request) => {
    const life = lifeOfRequest(world, request);
    const body = decisionOn(life, request);
    requireAgreedTerms(life, body);
    requireOrdererPays(life);
    // A new plan has revision 1 and consent raises it to 2, so a repeated consent that still names
    // 1 no longer matches. Without a plan both values are undefined, and consentToPlan refuses
    // that case by itself.
    const now = { plan_id: life.plan?.id, expected_plan_revision: life.plan?.revision, consent: true };
    requireSame(body, now, 'PAYMENT_PLAN_REVISION_STALE');
    consentToPlan(world, life);
    return planRecord(life, passengerOf(world, request).language);
  });
}

function registerDispatch(app: FastifyInstance, world: World): void {
  const trusted = (life: OrderLife) => trustOf(world, life.buyerId).filter(({ active }) => active);
  // A courier can be judged only after delivering this order. Until then this is null, which
  // leaves out the feedback and blocks an ADD.
  const qualified = ({ assignment }: OrderLife) => (assignment?.state === 'DELIVERED' ? assignment.courier : null);

  app.post(`${ORDER}/courier-offers`, async (request) => {
    const life = lifeOfRequest(world, request);
    const body = decisionOn(life, request);
    if (life.assignment) throw conflict('ORDER_GROUP_EXECUTOR_ALREADY_OFFERED');
    // A search may be replaced as long as nobody is assigned, but the client has to name the token
    // of the one it replaces, or null when there is none.
    requireSame(body, { expected_search_id: life.search?.token ?? null }, 'COURIER_SEARCH_STALE');
    if (readinessOf(life).state !== 'PREASSIGNMENT_MODE_READY') throw conflict('PAYMENT_PLAN_NOT_READY');
    const chosen = trusted(life).find(({ courier }) => courier.id === body.trusted_driver_id)?.courier ?? null;
    // Naming a courier without an active relation is refused; otherwise the request would quietly
    // turn into a general search. Without a name, chosen is null and the search is open to all
    // couriers.
    if (body.trusted_driver_id && !chosen) throw conflict('COURIER_NOT_TRUSTED');
    life.search = {
      token: world.random.uuid(),
      state: chosen ? 'PERSONAL_WAITING' : 'SEARCHING',
      chosen,
      fallback: body.allow_general_fallback === true,
    };
    orderLives(world).changed(life);
    return { order_id: life.id, state: life.search.state, request_token: life.search.token };
  });

  app.get('/api/kelvo/courier/trusted', async (request) => {
    const life = ownLife(world, request, ({ id }) => id === fieldsOf(request.query).order_id);
    const courier = qualified(life);
    // Ended relations are searched as well, so that the client learns the revision it must name to
    // add the courier again. The couriers are compared as objects and not by id, so they mustn't
    // be copied on their way into an assignment or a relation.
    const known = trustOf(world, life.buyerId).find((trust) => trust.courier === courier);
    return {
      context_generation: life.contextGeneration,
      available: true,
      relations: trusted(life).map((trust) => ({
        relation_id: trust.id,
        driver_id: trust.courier.id,
        public_name: trust.courier.name,
        can_select: true,
        revision: trust.revision,
      })),
      feedback: courier && {
        qualified: true,
        active: known?.active ?? false,
        driver_id: courier.id,
        expected_revision: known?.revision ?? 0,
      },
    };
  });

  app.post('/api/kelvo/courier/trusted/:driver', async (request) => {
    const body = fieldsOf(request.body);
    const life = ownLife(world, request, ({ id }) => id === body.order_id);
    const all = trustOf(world, life.buyerId);
    const known = all.find(({ courier }) => courier.id === paramOf(request, 'driver'));
    // No relation counts as revision 0. Adding a courier gives 1, removing gives 2 and adding
    // again gives 3, because the ended relation is found and used again.
    requireSame(body, { expected_revision: known?.revision ?? 0 }, 'COURIER_TRUST_REVISION_STALE');
    const adds = body.operation === 'ADD';
    // Adding needs the courier who delivered this order, while removing needs only a relation that
    // exists. Either way the next line ties the result to the id in the path, and a courier who
    // wasn't found fails there too.
    const courier = adds ? qualified(life) : known?.courier;
    if (courier?.id !== paramOf(request, 'driver')) throw conflict('COURIER_NOT_QUALIFIED');
    // Tested before anything is written and only for adding, so a buyer at the limit can still
    // remove somebody.
    if (adds && trusted(life).length >= MOST_TRUSTED) throw conflict('COURIER_TRUST_LIMIT_REACHED');
    const trust = known ?? { id: world.random.uuid(), courier, revision: 0, active: false };
    // The list is the stored one and not a copy, so this push is what saves the relation.
    if (!known) all.push(trust);
    trust.revision += 1;
    trust.active = adds;
    return { relation_id: trust.id, revision: trust.revision, active: trust.active };
  });
}
