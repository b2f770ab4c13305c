/*
 * Serves the delivery of an order: its map, the courier's record, the decisions on it and the
 * people who work on it. A decision has to echo the delivery's binding and revision before its
 * action runs; afterwards the listeners are told and the fresh record is returned. People are
 * gathered from a list of sources at each request, and a portrait is found by the slot id that the
 * people list gave out.
 */
import type { FastifyInstance } from 'fastify';
import type { Fields } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { orderForParty } from '../../business/fulfilment/portions';
import { type Assignment, type OrderLife, orderLives } from '../life';
import { doorPayments } from '../money/courier_money';
import { reportSent } from '../money/payments';
import {
  assignmentOfRequest,
  conflict,
  decisionOn,
  lifeOfRequest,
  missing,
  paramOf,
  requireOrdererPays,
  requireSame,
} from '../requests';
import { deliveryBindingOf, deliveryRecord, isAccessOpen } from './delivery';
import type { OrderPerson } from './order_person';
import { portraitWire } from './portrait';
import { trackingRecord } from './tracking';

/** A readback repeats the id under this name. */
const DELIVERY = '/api/kelvo/assignments/:assignment_id/delivery';
const PEOPLE = '/api/kelvo/protocol/orders/:order/people';

/** A subject that brings people of its own to an order adds a function here. */
export const peopleSources = (): Array<(life: OrderLife) => OrderPerson[]> => [
  ({ portions }) =>
    portions.map(({ id, point }) => ({
      slot_id: id,
      role: 'SELLER',
      display_name: point.sellerName,
      business_name: point.sellerName,
      point_label: point.label,
    })),
  ({ assignment }) =>
    assignment ? [{ slot_id: assignment.id, role: 'COURIER', display_name: assignment.courier.name }] : [],
];

function chooseAccess(world: World, life: OrderLife, assignment: Assignment, body: Fields): void {
  const { access } = assignment;
  const choice = body.access_choice;
  const isChoice = choice === 'GROUND_LEVEL' || choice === 'PAID_STAIRS';
  // Each way of being out of date gives the same conflict: no proposal, another proposal's id, an
  // unknown choice, a choice already made or a passed deadline.
  if (!access || access.id !== body.access_proposal_id || !isChoice || !isAccessOpen(world, assignment)) {
    throw conflict('ACCESS_PROPOSAL_STALE');
  }
  // When the recipient pays, the body's own consent doesn't count. The stored subject names both
  // proposal and choice, so agreeing to GROUND_LEVEL doesn't cover PAID_STAIRS.
  const consents = life.recipient?.pays ? life.consents.has(`ACCESS:${access.id}:${choice}`) : body.consent === true;
  if (!consents) throw conflict('CURRENT_RECIPIENT_PAYER_ACCESS_CONSENT_REQUIRED');
  // This also closes the proposal, since an open one has no choice.
  access.choice = choice;
}

export function registerDelivery(app: FastifyInstance, world: World): void {
  // The list of sources belongs to the world, so a function added to it shows up in the next
  // answer.
  const peopleOf = (life: OrderLife) => world.part(peopleSources).flatMap((source) => source(life));

  app.get('/api/kelvo/orders/:order/commerce-map', async (request) =>
    trackingRecord(world, lifeOfRequest(world, request)),
  );

  app.get(DELIVERY, async (request) => deliveryRecord(world, ...assignmentOfRequest(world, request, 'assignment_id')));

  app.post(`${DELIVERY}/actions/:action`, async (request) => {
    const [life, assignment] = assignmentOfRequest(world, request, 'assignment_id');
    const body = decisionOn(life, request);
    // The binding covers the order's revision and expected_revision the assignment's, so a change
    // of either refuses the decision.
    const now = { ...deliveryBindingOf(life, assignment), expected_revision: assignment.revision };
    requireSame(body, now, 'DELIVERY_REVISION_STALE');
    const action = paramOf(request, 'action');
    // The attempt is looked for only among this order's door payments; an id from elsewhere
    // reaches reportSent as undefined.
    if (action === 'sent') {
      requireOrdererPays(life);
      reportSent(
        life,
        doorPayments(life).find(({ id }) => id === body.attempt_id),
        body.attempt_revision,
      );
    } else if (action === 'access-decide' || action === 'access-recipient-decision') {
      chooseAccess(world, life, assignment, body);
    } else {
      // Thrown before the listeners are told, so an unknown action leaves no trace.
      throw conflict('DELIVERY_ACTION_NOT_ALLOWED');
    }
    orderLives(world).changed(life);
    return deliveryRecord(world, life, assignment);
  });

  app.get(PEOPLE, async (request) => {
    const { life } = orderForParty(world, request);
    // The slot id doubles as the portrait's id, which is what the portrait route below looks for.
    const items = peopleOf(life).map((person) => ({
      ...person,
      assignment_state: 'ACCEPTED',
      verification_state: 'CURRENT_APPROVED_WORKING_PROFILE',
      portrait_evidence_id: person.slot_id,
      portrait_revision: 1,
    }));
    return { order_id: life.id, order_revision: life.revision, items, partial: false, next_after: null };
  });

  app.get(`${PEOPLE}/:slot/portrait`, async (request) => {
    // Searching only this order's people keeps a slot id of another order from being found.
    const person = peopleOf(orderForParty(world, request).life).find(
      ({ slot_id }) => slot_id === paramOf(request, 'slot'),
    );
    if (!person) throw missing('PORTRAIT_NOT_FOUND');
    return { slot_id: person.slot_id, portrait_revision: 1, ...portraitWire(person.display_name) };
  });
}
