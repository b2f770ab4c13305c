/*
 * Serves the seller's side of an order: listing portions, reading one with its history, and moving
 * it from acceptance through preparation to ready. A decision goes through one POST route, which
 * checks access and revisions, picks the handler that the portion's state allows, runs it and
 * announces the order's change. The listener set up by followPortions records state changes in the
 * history, whose length is the revision that the next decision must name.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, trimmed } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import { orderLives } from '../../order_life/life';
import { acceptPortion } from '../../order_life/moves';
import { preparationBlockers } from '../../order_life/recipient/roles';
import { conflict, paramOf, requireSame } from '../../order_life/requests';
import { accessOf, businesses } from '../businesses';
import { mayPrepare } from '../work_offers/work_offers';
import { portionRowWire, portionWire } from './portion_wire';
import {
  addRevision,
  type Fulfilment,
  followPortions,
  fulfilments,
  portionAccessOf,
  readingDomain,
  stateOf,
  takesWorkOffers,
} from './portions';
import { agreedLines, readPreparation, readyBlockers } from './preparation';
import { registerSellerMoney } from './seller_money';
import { followWorkedPoints, workPoint } from './worked_points';

const BUSINESS = '/api/kelvo/businesses/:business';
const PORTION = `${BUSINESS}/portions/:portion/fulfillment`;

/**
 * Reports just the first blocker; an empty list lets the action go on.
 */
function refuseBlocked([blocker]: string[]): void {
  if (blocker) throw conflict(blocker);
}

/** Nothing was paid for goods that nobody had accepted. The last goods take their order with them. */
function reject(world: World, one: Fulfilment, body: Fields): void {
  const { life, portion } = one;
  const reason = trimmed(body.reason);
  if (!reason || reason.length > 1000) throw new Refusal(422, { code: 'REASON_REQUIRED' });
  // Set before the order changes and is announced: followPortions then keeps the portion's last
  // lines, and stateOf says REJECTED where the missing lines would otherwise read as CANCELLED.
  one.rejection = reason;
  const others = life.lines.filter(({ point }) => point?.id !== portion.point.id);
  // When no other point has lines, the order is cancelled with its lines left in place. Otherwise
  // this point's lines and portion leave it and the rest goes on.
  if (others.length === 0) life.cancelled = true;
  else Object.assign(life, { lines: others, portions: life.portions.filter((other) => other !== portion) });
  orderLives(world).revised(life);
}

const BEFORE_ACCEPTANCE: Record<string, typeof reject> = {
  reject,
  accept(world, { life, portion }) {
    refuseBlocked(preparationBlockers(life));
    acceptPortion(world, life, portion);
  },
};

const IN_PREPARATION: Record<string, typeof reject> = {
  preparation(world, one, body) {
    // Throws on bad input before anything is assigned, so a refused preparation leaves the earlier
    // one intact. An accepted one replaces it whole.
    one.prepared = readPreparation(agreedLines(world, one), body.lines);
    one.portion.status = 'PREPARING';
    // The listener adds an entry only when the state changes, so saving again while PREPARING
    // would leave the revision as it was. Adding it here, after the status is set, also keeps the
    // listener from adding a second one.
    addRevision(world, one);
  },
  ready(world, one) {
    refuseBlocked(readyBlockers(world, one));
    one.portion.status = 'READY';
  },
};

/**
 * A state with no entry here gives an empty table, so whatever is asked ends in
 * fulfillment_state_conflict. Portions that take work offers have no actions here until they are
 * accepted.
 */
function actionsOn(one: Fulfilment): Record<string, typeof reject> {
  const state = stateOf(one);
  if (state === 'AGREED_PENDING_FULFILLMENT') return takesWorkOffers(one.portion) ? {} : BEFORE_ACCEPTANCE;
  return state === 'ACCEPTED' || state === 'PREPARING' ? IN_PREPARATION : {};
}

export function registerFulfilment(app: FastifyInstance, world: World): void {
  followWorkedPoints(world);
  followPortions(world);
  registerSellerMoney(app, world);

  const domainOf = (request: FastifyRequest) =>
    readingDomain(businesses(world).grantOf(passengerOf(world, request).id, paramOf(request, 'business')));

  app.get(`${BUSINESS}/fulfillment-portions`, async (request) => {
    const { business, grant } = accessOf(world, request, domainOf(request));
    const pointIds = grant.pointId
      ? [grant.pointId]
      : businesses(world)
          .pointsOf(business.id)
          .map(({ id }) => id);
    for (const id of pointIds) workPoint(world, id);
    // The map runs from oldest to newest, so reversing puts the newest portion first.
    return [...fulfilments(world).values()]
      .filter(({ portion }) => pointIds.includes(portion.point.id))
      .reverse()
      .map((one) => portionRowWire(world, one));
  });

  app.get(PORTION, async (request) => {
    const domain = domainOf(request);
    const { fulfilment } = portionAccessOf(world, request, domain);
    return { ...portionWire(world, fulfilment), cashier_only: domain === 'payments_manage' };
  });

  app.get(
    `${PORTION}/history`,
    async (request) => portionAccessOf(world, request, domainOf(request)).fulfilment.history,
  );

  app.post(`${PORTION}/:action`, async (request) => {
    const { life, portion, person, fulfilment } = portionAccessOf(world, request, 'fulfillment_manage');
    const body = fieldsOf(request.body);
    requireSame(body, { order_revision: life.revision }, 'order_revision_conflict');
    // With two history entries the client must send 2. Once a preparation has made it three,
    // repeating the same request is refused.
    requireSame(body, { expected_revision: fulfilment.history.length }, 'fulfillment_revision_conflict');
    // The action comes from the path. A Map finds just the listed names, where indexing the object
    // would also find inherited ones such as "constructor".
    const act = new Map(Object.entries(actionsOn(fulfilment))).get(paramOf(request, 'action'));
    if (!act) throw conflict('fulfillment_state_conflict');
    if (!mayPrepare(world, life, portion, person.id)) throw conflict('WORK_OFFER_ACCEPTANCE_REQUIRED');
    act(world, fulfilment, body);
    orderLives(world).changed(life);
    return portionWire(world, fulfilment);
  });
}
